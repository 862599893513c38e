import type { Ekspresi } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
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
  return simpulBerjenis(ast, "UntukDalam").flatMap(({ sumber, kataBaris, kataKolom }) => {
    const nama = jenisNilai(sumber, 0);
    if (nama === null) return [];
    const pesan = `'untuk ... dalam' pada ${nama} menelusuri NAMA properti (indeks sebagai teks "0", "1", ...), bukan elemennya. Untuk elemen pakai 'untuk (tetap x dari ...)'.`;
    return [{ jenis: id, nama, pesan, baris: kataBaris, kolom: kataKolom, saran: null }];
  });
}
