import type { Panggilan } from "../../inti/simpul.ts";
import { gantiSepanjang, sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { Suntingan } from "../../kesalahan.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";
import { tulisanPendek } from "../util/tulisan.ts";

export const id = "bukan-fungsi";
export const bolehDiabaikan = false;

const HITUNGAN: ReadonlySet<string> = new Set(["+", "-", "*", "/", "%", "**"]);

/** `2(a + b)` of the school book, and `daftar(0)` */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(konteks.ast, "Panggilan").flatMap((panggilan): Temuan[] => {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe === "Biner" && HITUNGAN.has(pemanggil.operator)) {
      const { baris, kolom } = panggilan;
      const pesan = "Hasil hitungan bukan fungsi. Tanda kali selalu ditulis: (…) * (…)";
      return [{ jenis: id, nama: "", pesan, baris, kolom, saran: null }];
    }
    if (pemanggil.tipe === "String" || pemanggil.tipe === "TemplateLiteral") {
      const { baris, kolom } = pemanggil;
      const pesan = 'Sesudah teks ini kurang tanda: "+" menyambung, "," memisahkan';
      // With the blank in the text they were to be one.
      const teks = /^"[^"]* "|^'[^']* '/.exec(konteks.sisaBaris(pemanggil))?.[0];
      const perbaikan = teks
        ? [sisipSebelum({ baris, kolom: kolom + teks.length }, " +")]
        : undefined;
      return [{ jenis: id, nama: "", pesan, baris, kolom, saran: null, perbaikan }];
    }
    if (pemanggil.tipe !== "Identifier" && pemanggil.tipe !== "Angka") return [];
    const jenis = jenisNilai(pemanggil, konteks.tabel);
    const maksud =
      jenis === "angka"
        ? kali(panggilan)
        : jenis === "larik" || jenis === "teks"
          ? indeks(panggilan, konteks)
          : null;
    if (!maksud) return [];
    const { baris, kolom } = pemanggil;
    const nama = tulisanPendek(pemanggil) ?? "";
    return [{ jenis: id, nama, baris, kolom, saran: null, ...maksud }];
  });
}

/** Any other sign may be missing there as well. */
function kali({ pemanggil }: Panggilan) {
  const angka = tulisanPendek(pemanggil) ?? "";
  return { pesan: `${angka} bukan fungsi. Tanda kali selalu ditulis: ${angka} * (…)` };
}

function indeks({ pemanggil, argumen }: Panggilan, { sisaBaris }: KonteksAnalisis) {
  const nama = tulisanPendek(pemanggil) ?? "";
  const [nomor] = argumen;
  const isi = nomor && nomor.tipe !== "Sebar" ? (tulisanPendek(nomor) ?? "…") : "0";
  const hasil = `${nama}[${isi}]`;
  const tulisan = `${nama}(${isi})`;
  const perbaikan: Suntingan[] | undefined = sisaBaris(pemanggil).startsWith(tulisan)
    ? [gantiSepanjang(pemanggil, tulisan.length, hasil)]
    : undefined;
  return {
    pesan: `"${nama}" bukan fungsi. Isinya diambil dengan kurung siku: ${hasil}`,
    perbaikan,
  };
}
