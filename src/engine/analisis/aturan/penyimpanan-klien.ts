import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "penyimpanan-klien";

const PENYIMPANAN = new Set(["penyimpanan_lokal", "penyimpanan_sesi"]);
const METODE_BERKUNCI = new Set([
  "simpan",
  "simpan_aman",
  "simpan_json",
  "ambil",
  "ambil_aman",
  "ambil_json",
]);
/** These turn any value into a text. */
const METODE_TEKS = new Set(["simpan", "simpan_aman"]);
/** "topping" is no PIN. */
const KUNCI_RAHASIA =
  /token|sandi|password|passwd|pwd|secret|rahasia|api[_\-. ]?key|kunci[_\-. ]?api|credential|kredensial|jwt|bearer|session[_\-. ]?id|sesi[_\-. ]?id|(?:otp|pin)(?![a-z])/i;

/** Secrets in the browser's storage, and values that it would turn into a useless text. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  const membagi = simpulBerjenis(ast, "AksesAnggota").some(({ properti }) => properti === "bagi");
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    if (panggilan.pemanggil.tipe !== "AksesAnggota") continue;
    const { objek: penerima, properti: metode } = panggilan.pemanggil;
    if (penerima.tipe !== "Identifier" || !PENYIMPANAN.has(penerima.nama)) continue;
    if (tabel.resolusi.get(penerima)?.asal !== "bawaan") continue;
    const objek = penerima.nama;

    const kunci = METODE_BERKUNCI.has(metode) ? argumenKe(panggilan, 0) : null;
    if (kunci?.tipe === "String" && KUNCI_RAHASIA.test(kunci.nilai)) {
      temuan.push({
        jenis: id,
        nama: kunci.nilai,
        pesan: `Kunci "${kunci.nilai}" terlihat seperti rahasia. ${objek} terbaca oleh skrip APA PUN di origin yang sama (XSS, pustaka pihak ketiga) dan bertahan di perangkat: jangan simpan token, sandi, atau kunci API di sini. Simpan sesi di cookie HttpOnly yang diatur server.`,
        baris: kunci.baris,
        kolom: kunci.kolom,
        saran: null,
        rincian: "rahasia",
      });
    }

    const nilai = METODE_TEKS.has(metode) ? argumenKe(panggilan, 1) : null;
    // A list that is read back with `bagi` comes through.
    if (nilai?.tipe === "Objek" || (nilai?.tipe === "Array" && !membagi)) {
      const bentuk = nilai.tipe === "Objek" ? "objek" : "larik";
      temuan.push({
        jenis: id,
        nama: `${objek}.${metode}`,
        pesan: `Nilai bertipe ${bentuk} disimpan sebagai teks ("[object Object]" / daftar tergabung) sehingga datanya hilang diam-diam. Pakai ${objek}.simpan_json(kunci, nilai) dan ambil kembali dengan ${objek}.ambil_json(kunci, bawaan).`,
        baris: nilai.baris,
        kolom: nilai.kolom,
        saran: null,
        rincian: "bukan-teks",
      });
    }
  }
  return temuan;
}
