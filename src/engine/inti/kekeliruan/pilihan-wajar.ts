// Which of several readings is meant, where people write one of them and hardly ever the other.

import type { Token } from "../token.ts";
import type { CalonTanda } from "./calon-tanda.ts";
import { kurungTerdalam } from "./dasar.ts";

/** Drops a reading of two that differ in one sign; all others stay. */
type Aturan = (satu: CalonTanda, lain: CalonTanda, tokens: readonly Token[]) => boolean;

/** Each tells whether the second one is hardly meant beside the first. */
const ATURAN: readonly Aturan[] = [
  // Of `f(nilai[i])` somebody forgets the last sign, and not one in the middle of a value.
  (_satu, { tanda, di }, tokens) =>
    tanda === ")" && ["TITIK", "LBRACKET"].includes(tokens[di].tipe),
  // `bulat(isian.harga));`: only what is a function for certain was to be called.
  (satu, lain, tokens) =>
    satu.lebih === true &&
    lain.tanda === "(" &&
    lain.di === satu.di &&
    tokens[satu.di + 1]?.tipe === "RPAREN",
  (satu, lain, tokens) =>
    satu.di === lain.di &&
    [satu.tanda, lain.tanda].sort().join("") === "+," &&
    pemisah(tokens, satu) === satu.tanda,
];

export function pilihanWajar<Calon extends CalonTanda>(
  tokens: readonly Token[],
  semua: readonly Calon[],
): readonly Calon[] {
  const wajar = semua.filter(
    (satu) =>
      !semua.some((lain) => lain !== satu && ATURAN.some((aturan) => aturan(lain, satu, tokens))),
  );
  return wajar.length > 0 ? wajar : semua;
}

/** What belongs between two values in brackets; undefined where both signs are common, as in `"Rp" harga`. */
function pemisah(tokens: readonly Token[], { di, asli }: CalonTanda): "," | "+" | undefined {
  const k = asli ? di + 1 : di;
  const [kiri, kanan] = [tokens[di - 1], tokens[k]];
  const daftar = tokens[kurungTerdalam(tokens, di)]?.tipe === "LBRACKET";
  const [awal, akhir] = [kiri, kanan].map(({ tipe, nilai }) => (tipe === "STRING" ? nilai : ""));
  // `"Total: " harga`: with the blank in the text they were to be one.
  if (/\s$/.test(awal) || /^\s/.test(akhir)) return daftar ? undefined : "+";
  // `harga * 2 3`
  if (tokens[di - 2].tipe === "OPERATOR" || tokens[k + 1].tipe === "OPERATOR") return undefined;
  const angka = kiri.tipe === "ANGKA" && kanan.tipe === "ANGKA";
  return daftar || angka || /[:.,!?=]$/.test(awal) ? "," : undefined;
}
