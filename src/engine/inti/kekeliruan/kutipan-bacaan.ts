/** Shows in a message how a line would read with a change. */
import { membukaObjek } from "../tata-letak.ts";
import type { TipeToken, Token } from "../token.ts";
import { mengakhiriNilai, tulisan } from "./dasar.ts";
import type { Bacaan } from "./percobaan.ts";

/** In UTF-16 units. */
const KUTIPAN_TERPANJANG = 60;
const RAPAT_KIRI: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "KOMA",
  "TITIK_KOMA",
  "RPAREN",
  "RBRACKET",
  "TITIK",
  "TANYA_TITIK",
]);
const RAPAT_KANAN: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "LPAREN",
  "LBRACKET",
  "TITIK",
  "TANYA_TITIK",
  "SPREAD",
]);

/** The statement as it would read, as much of it around the change as a message has room for. */
export function kutipanBacaan({ tokens, diUbah }: Bacaan): string {
  // Behind a sign that was the last one, nothing is left.
  let awal = tokens[diUbah].tipe === "EOF" && diUbah > 0 ? diUbah - 1 : diUbah;
  let akhir = awal;
  const { baris } = tokens[awal];
  const muat = (dari: number, sampai: number) =>
    tokens[dari]?.baris === baris &&
    tokens[sampai]?.baris === baris &&
    tokens[sampai].tipe !== "EOF" &&
    tulisanRapi(tokens.slice(dari, sampai + 1)).length <= KUTIPAN_TERPANJANG;
  for (let lanjut = true; lanjut; ) {
    const kiri = !membatasi(tokens, awal - 1) && muat(awal - 1, akhir);
    if (kiri) awal--;
    const utuh = tokens[akhir].tipe === "TITIK_KOMA" || membatasi(tokens, akhir + 1, "LBRACE");
    const kanan = !utuh && !membatasi(tokens, akhir, "LBRACE") && muat(awal, akhir + 1);
    if (kanan) akhir++;
    lanjut = kiri || kanan;
  }
  return tulisanRapi(tokens.slice(awal, akhir + 1));
}

/** Whether another statement ends, or a block begins, with a token; or only the latter. */
function membatasi(tokens: readonly Token[], k: number, jenis?: "LBRACE"): boolean {
  const tipe = tokens[k]?.tipe;
  return (!jenis && tipe === "TITIK_KOMA") || (tipe === "LBRACE" && !membukaObjek(tokens, k));
}

/** Tokens with the blanks that belong between them: those of a changed line have lost their places. */
function tulisanRapi(tokens: readonly Token[]): string {
  let pilihan = false;
  return tokens
    .map((token, k) => {
      const [dua, kiri] = [tokens[k - 2], tokens[k - 1]];
      const titikDua = token.tipe === "TITIK_DUA" && !pilihan;
      if (token.tipe === "TANYA") pilihan = true;
      if (token.tipe === "TITIK_DUA") pilihan = false;
      const negatif = kiri?.nilai === "-" && !mengakhiriNilai(dua);
      const pembuka = token.tipe === "LPAREN" || token.tipe === "LBRACKET";
      const rapat =
        !kiri ||
        titikDua ||
        negatif ||
        kiri.nilai === "!" ||
        RAPAT_KIRI.has(token.tipe) ||
        RAPAT_KANAN.has(kiri.tipe) ||
        ["++", "--"].includes(String(token.nilai)) ||
        (pembuka && mengakhiriNilai(kiri) && kiri.tipe !== "KATA_KUNCI");
      return (rapat ? "" : " ") + tulisan(token);
    })
    .join("");
}
