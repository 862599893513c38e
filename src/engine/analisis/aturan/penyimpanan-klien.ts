import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "penyimpanan-klien";
export const bolehDiabaikan = "tertulis";

const PENYIMPANAN = new Set(["penyimpanan_lokal", "penyimpanan_sesi"]);
const METODE_PENYIMPAN = new Set(["simpan", "simpan_aman", "simpan_json"]);
/** These turn any value into a text. */
const METODE_TEKS = new Set(["simpan", "simpan_aman"]);
/** Whole words: "pinjaman" is no PIN. At the end of a key they name what is stored: "sandi_morse" is a game. */
const KUNCI_RAHASIA =
  /(?:^| )(?:(?:kata )?sandi|token|pin|otp)$|(?:^| )(?:password|passwd|pwd|secret|api ?key|kunci api|credentials?|kredensial|jwt|bearer|session ?id|sesi id)(?: |$)/;

/** Secrets in the browser's storage, and values that it would turn into a useless text. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    if (panggilan.pemanggil.tipe !== "AksesAnggota") continue;
    const { objek: penerima, properti: metode } = panggilan.pemanggil;
    if (penerima.tipe !== "Identifier" || !PENYIMPANAN.has(penerima.nama)) continue;
    if (tabel.resolusi.get(penerima)?.asal !== "bawaan") continue;
    const objek = penerima.nama;

    const kunci = METODE_PENYIMPAN.has(metode) ? argumenKe(panggilan, 0) : null;
    if (kunci?.tipe === "String" && KUNCI_RAHASIA.test(kataKunci(kunci.nilai))) {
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
    const hilang =
      nilai?.tipe === "Objek" ||
      (nilai?.tipe === "Array" && !memanggil(ast, "bagi") && !memanggil(ast, "split"));
    if (hilang) {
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

/** "apiKey", "api-key" → "api key" */
function kataKunci(kunci: string): string {
  return kunci
    .replace(/([a-z\d])([A-Z])/g, "$1 $2")
    .replace(/[^A-Za-z\d]+/g, " ")
    .toLowerCase()
    .trim();
}

function memanggil(ast: KonteksAnalisis["ast"], metode: string): boolean {
  return simpulBerjenis(ast, "AksesAnggota").some(({ properti }) => properti === metode);
}
