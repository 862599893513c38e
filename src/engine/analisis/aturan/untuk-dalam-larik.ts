import type { Ekspresi, UntukDalam } from "../../inti/simpul.ts";
import { simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "untuk-dalam-larik";

/** How many constants are followed from the loop's source to a literal. */
const BATAS_KONSTANTA = 8;

/** `untuk ... dalam` over an array or a text walks property names, not elements. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const jenisNilai = (nilai: Ekspresi | undefined, kedalaman: number): string | null => {
    if (!nilai || kedalaman > BATAS_KONSTANTA) return null;
    switch (nilai.tipe) {
      case "Array":
        return "larik";
      case "String":
      case "TemplateLiteral":
        return "teks";
      case "Identifier":
        return jenisNilai(tabel.deklarasiDari(nilai)?.nilaiAwal, kedalaman + 1);
      default:
        return null;
    }
  };
  return simpulBerjenis(ast, "UntukDalam").flatMap((untuk) => {
    const { sumber, kataBaris, kataKolom } = untuk;
    const nama = jenisNilai(sumber, 0);
    if (nama === null || sebagaiNomor(untuk)) return [];
    const pesan = `'untuk ... dalam' pada ${nama} menelusuri NAMA properti (indeks sebagai teks "0", "1", ...), bukan elemennya. Untuk elemen pakai 'untuk (tetap x dari ...)'.`;
    return [{ jenis: id, nama, pesan, baris: kataBaris, kolom: kataKolom, saran: null }];
  });
}

/** `daftar[i]`: the number is wanted. It is a text, though, which can be joined to a text, but not added to a number. */
function sebagaiNomor({ nama, badan }: UntukDalam): boolean {
  const apakahNama = (simpul: Ekspresi) => simpul.tipe === "Identifier" && simpul.nama === nama;
  const bukanTeks = (simpul: Ekspresi) =>
    !/^(?:String|TemplateLiteral)$/.test(simpul.tipe === "Biner" ? simpul.kanan.tipe : simpul.tipe);
  let indeks = false;
  let dihitung = false;
  telusuri(badan, (simpul) => {
    if (simpul.tipe === "AksesIndeks") indeks ||= apakahNama(simpul.indeks);
    if (simpul.tipe === "AssignmentGabungan") dihitung ||= apakahNama(simpul.nilai);
    if (simpul.tipe !== "Biner" || !["+", "===", "!=="].includes(simpul.operator)) return;
    const { kiri, kanan } = simpul;
    dihitung ||= apakahNama(kiri) && bukanTeks(kanan);
    dihitung ||= apakahNama(kanan) && bukanTeks(kiri);
  });
  return indeks && !dihitung;
}
