/** What is said of a sign that is missing, too many, or another one than it should be. */
import type { TipeToken, Token } from "../token.ts";
import type { CalonTanda } from "./calon-tanda.ts";
import { PEMBANDING } from "./tanda-hilang.ts";

/** How the signs are written that the grammar can miss. */
export const TANDA_TOKEN: ReadonlyMap<TipeToken | undefined, string> = new Map<TipeToken, string>([
  ["TITIK_KOMA", ";"],
  ["TITIK_DUA", ":"],
  ["KOMA", ","],
  ["LPAREN", "("],
  ["RPAREN", ")"],
  ["RBRACKET", "]"],
  ["LBRACE", "{"],
  ["RBRACE", "}"],
]);
/** Signs that are easily overlooked between quotes. */
const NAMA_TANDA: ReadonlyMap<string, string> = new Map([
  [",", "koma"],
  [";", "titik koma"],
  [":", "titik dua"],
  [".", "titik"],
]);
const HITUNGAN: readonly string[] = ["+", "-"];
const PASANGAN: readonly string[] = ["()", "[]", "{}"];

export function pesanTanda({ tanda, lebih, asli }: CalonTanda): string {
  if (lebih) return `Tanda "${tanda}" ini berlebih`;
  return asli ? `Di sini seharusnya "${tanda}", bukan "${asli}"` : `Kurang ${namaTanda(tanda)}`;
}

/** What two changes have in common that only their author can choose between; null if that is nothing. */
export function pesanPilihan(satu: CalonTanda, dua: CalonTanda): string | null {
  const kurang = (calon: CalonTanda) => !calon.lebih && !calon.asli;
  const keduanya = (tanda: readonly string[]) =>
    tanda.includes(satu.tanda) && tanda.includes(dua.tanda);
  if (kurang(satu) && kurang(dua)) {
    if (satu.tanda === dua.tanda) return pesanTanda(satu);
    if (keduanya(HITUNGAN)) return "Kurang tanda hitung";
    if (keduanya(PEMBANDING)) return "Kurang pembanding";
    return `Kurang ${namaTanda(satu.tanda)} atau ${namaTanda(dua.tanda)}`;
  }
  if (satu.asli && satu.asli === dua.asli) {
    return `Di sini seharusnya "${satu.tanda}" atau "${dua.tanda}", bukan "${satu.asli}"`;
  }
  if (satu.asli && dua.asli) return "Tanda kurungnya tidak cocok";
  const pasangan = PASANGAN.find((isi) => keduanya(Array.from(isi)));
  return pasangan ? `Tanda "${pasangan[0]}" dan "${pasangan[1]}" tidak sama banyak` : null;
}

export function pesanBelumDitutup({ nilai, baris }: Token): string {
  const penutup = PASANGAN.find((isi) => isi.charAt(0) === nilai)?.charAt(1);
  return `Tanda "${nilai}" di baris ${baris} belum ditutup: tambahkan "${penutup}" sesudah isinya`;
}

export function namaTanda(tanda: string): string {
  return NAMA_TANDA.get(tanda) ?? `"${tanda}"`;
}
