import { apakahPenutupKurung } from "../kekeliruan/dasar.ts";
import { indentasi, mengawaliBaris, mungkinAwalPernyataan, penutupBadan } from "../tata-letak.ts";
import type { KeadaanParser } from "./keadaan.ts";
import type { KesalahanParser } from "./kesalahan.ts";

/**
 * Moves the cursor from the error to where the next statement or class member most likely begins: behind
 * the ";" or the block that ends the failed one, or at a line that is indented no more than it. `awal` is
 * the index of the failed one's first token.
 */
export function cariLanjutan(parser: KeadaanParser, awal: number, galat: KesalahanParser): void {
  const { tokens } = parser;
  if (galat.diAkhirBaris) kembaliKeBaris(parser, awal, galat);
  if (parser.posisi === awal) {
    parser.maju();
    // Directly in the program, closing brackets side by side are left over for the same reason.
    if (apakahPenutupKurung(tokens[awal]) && parser.bagian.luar === null) {
      while (apakahPenutupKurung(parser.tokenSekarang())) parser.maju();
    }
  }
  const kolom = indentasi(tokens, awal);
  let kedalaman = kedalamanKurawal(parser, awal);
  /** The brace that opened the outermost block since the error. */
  let pembuka = -1;
  /** The indented lines that the cursor is in are known to have no bracket that closes them. */
  let tanpaPenutup = false;
  while (!parser.apakahSelesai()) {
    const i = parser.posisi;
    const { tipe, kolom: kolomToken } = tokens[i];
    if (mengawaliBaris(tokens, i)) {
      const mungkinAwal = mungkinAwalPernyataan(tokens, i);
      if (kolomToken <= kolom && mungkinAwal) {
        const penutup = pembuka === -1 ? -1 : parser.pasanganUmum(pembuka);
        if (penutup < i || tokens[penutup].kolom !== kolom) return;
        // Nothing is indented here, and the lines up to the bracket are the body.
        parser.posisi = penutup;
        kedalaman = 1;
        continue;
      }
      // The header lacks its brace, but the lines below it are its body all the same.
      const penutup = kedalaman > 0 || tanpaPenutup ? -1 : penutupBadan(tokens, i, kolom);
      if (penutup !== -1) {
        parser.posisi = penutup + 1;
        continue;
      }
      if (kedalaman === 0 && mungkinAwal && galat.diAkhirBaris) return;
      tanpaPenutup = kolomToken > kolom;
    }
    if (tipe === "RBRACE" && kedalaman === 0) return;
    parser.maju();
    if (tipe === "LBRACE" && ++kedalaman === 1) pembuka = i;
    if (tipe === "RBRACE" && --kedalaman === 0) {
      // Within a list or an argument, the statement goes on behind the brace.
      if (parser.cek("TITIK_KOMA")) parser.maju();
      else if (!mungkinAwalPernyataan(tokens, parser.posisi)) continue;
      return;
    }
    if (tipe === "TITIK_KOMA" && kedalaman === 0) return;
  }
}

/** Takes back what the failed statement has read of the lines below its own. */
function kembaliKeBaris(parser: KeadaanParser, awal: number, { baris }: KesalahanParser): void {
  while (parser.posisi > awal + 1 && parser.tokens[parser.posisi - 1].baris > baris) {
    parser.posisi--;
  }
}

/** The braces still open at the cursor since the statement began. */
function kedalamanKurawal(parser: KeadaanParser, awal: number): number {
  let kedalaman = 0;
  for (let i = awal; i < parser.posisi; i++) {
    const { tipe } = parser.tokens[i];
    if (tipe === "LBRACE") kedalaman++;
    else if (tipe === "RBRACE" && kedalaman > 0) kedalaman--;
  }
  return kedalaman;
}
