// Closing brackets that are left over.
//
// The editor writes the end of what is opened, on a line of its own and as far indented as the beginning,
// and each line that is typed begins below the one above. So whoever types the ends again, as they stand in a
// book, gets a sound program whose lines only ever move to the right, and below it the ends once more:
//
//     fungsi ganda(x) {
//       kembalikan x * 2;
//       }
//       konsol.catat(ganda(2));
//     }
//
// In a text that is indented by hand, the same "}" below the `kembalikan` would be the one too many.

import { ganti } from "../../sunting.ts";
import { awalBaris, indentasi, mengawaliBaris } from "../../tata-letak.ts";
import type { Token } from "../../token.ts";
import {
  apakahPembukaKurung,
  apakahPenutupKurung,
  awalPernyataan,
  diTempatNamaBaru,
  type Kekeliruan,
  kurungTerdalam,
  kutipan,
  mengakhiriNilai,
  type Pencari,
  sebaris,
} from "../dasar.ts";

/** In tokens: how far above a bracket without a beginning the one is looked for that took it. */
const SISA_TERJAUH = 500;

/** The name behind them is known outside of the block as well. */
const MENAMAI_BLOK: ReadonlySet<unknown> = new Set(["fungsi", "kelas"]);
/** What only the block may hold that begins with such a word: a library returns nothing itself. */
const KATA_DI_BLOK: ReadonlyMap<unknown, string> = new Map([
  ["asinkron", "tunggu"],
  ["ekspor", "kembalikan"],
]);

/** `}` or `})` without anything to close: all that is left over there goes at once. */
export const penutupSendiri: Pencari = (tokens, i, kurang) => {
  if (kurang !== undefined || !apakahPenutupKurung(tokens[i])) return null;
  // `});` that was typed once more within a block: its "}" has ended the block, whose lines begin further left.
  const kurawal = tokens[i - 1];
  if (kurawal?.tipe === "RBRACE" && mengawaliBaris(tokens, i - 1) && sebaris(kurawal, tokens[i])) {
    const blok = kurungTerdalam(tokens, i - 1);
    if (blok !== -1 && indentasi(tokens, blok) < kurawal.kolom) {
      return hapusPenutup(tokens, i - 1, i);
    }
  }
  if (kurungTerdalam(tokens, i) !== -1) return null;
  // Behind a value, its beginning may be missing.
  const sesudahNilai = tokens[i - 1]?.tipe !== "RBRACE" && mengakhiriNilai(tokens[i - 1]);
  if (sesudahNilai && !mengawaliBaris(tokens, i)) return null;
  let akhir = i;
  while (apakahPenutupKurung(tokens[akhir + 1])) akhir++;
  // Several in one place were written there by the editor. A single one may belong to a block above.
  const sisa = akhir > i ? -1 : sisaDiAtas(tokens, i);
  if (sisa !== -1) return hapusPenutup(tokens, sisa, sisa);
  if (akhir === i && tokens[i - 1]?.tipe === "TITIK_KOMA" && tanpaIndentasi(tokens, i)) {
    const pesan = `Tanda "${tokens[i].nilai}" ini tidak punya pembuka. Mungkin yang berlebih ada di atasnya`;
    return { letak: tokens[i], pesan };
  }
  return hapusPenutup(tokens, i, akhir);
};

/** `tarik(jumlah) { }` below a `}}`, which has ended the class around it. */
export const penutupDiAtas: Pencari = (tokens, i) => {
  const awal = awalPernyataan(tokens, i);
  if (tokens[awal].kolom === 1 || kurungTerdalam(tokens, awal) !== -1) return null;
  const sisa = sisaDiAtas(tokens, awal);
  return sisa === -1 || sisa === awal ? null : hapusPenutup(tokens, sisa, sisa);
};

/** Whether the last block above a token begins its lines no deeper than itself: they don't show its end. */
function tanpaIndentasi(tokens: readonly Token[], i: number): boolean {
  for (let k = i - 2; k >= Math.max(0, i - SISA_TERJAUH); k--) {
    if (tokens[k].tipe !== "LBRACE" || !mengawaliBaris(tokens, k + 1)) continue;
    if (!apakahPenutupKurung(tokens[k + 1])) return tokens[k + 1].kolom <= indentasi(tokens, k);
  }
  return false;
}

/**
 * The index of the bracket up to `i` that is left over although it has closed a block; -1 when the lines
 * show none. What they show is a block that a "}" closes which is further indented than its first line.
 */
function sisaDiAtas(tokens: readonly Token[], i: number): number {
  const penutup: number[] = [];
  for (let k = i - 1; k >= Math.max(0, i - SISA_TERJAUH); k--) {
    // What begins at the edge is inside of nothing, so the blocks above it are sound.
    if (penutup.length === 0 && tokens[k].kolom === 1 && !apakahPenutupKurung(tokens[k])) return -1;
    if (apakahPenutupKurung(tokens[k])) penutup.push(k);
    if (!apakahPembukaKurung(tokens[k])) continue;
    const pasangan = penutup.pop();
    if (pasangan === undefined) return -1;
    if (tokens[k].tipe !== "LBRACE" || sebaris(tokens[k], tokens[pasangan])) continue;
    if (indentasi(tokens, pasangan) <= indentasi(tokens, k)) continue;
    const ketikan = sisaKetikan(tokens, k, pasangan, i);
    return ketikan === -1 ? pasangan : ketikan;
  }
  return -1;
}

/**
 * The index of the end that the editor has written for a block; -1 when its own end, at `penutup`, is the one
 * too many.
 */
function sisaKetikan(
  tokens: readonly Token[],
  pembuka: number,
  penutup: number,
  sampai: number,
): number {
  // `jika (a) { f(); }}`: nobody ends a block behind another one that is a line of its own.
  const sebelum = penutup - 1;
  if (tokens[sebelum].tipe === "RBRACE" && !mengawaliBaris(tokens, sebelum)) {
    const dalam = kurungTerdalam(tokens, sebelum);
    if (dalam !== -1 && sebaris(tokens[dalam], tokens[sebelum])) return -1;
  }
  const kolom = indentasi(tokens, pembuka);
  let luar = penutup + 1;
  while (luar < sampai && !(mengawaliBaris(tokens, luar) && tokens[luar].kolom <= kolom)) luar++;
  // Statements below the block that begin where it does are no part of it.
  if (luar < sampai && !apakahPenutupKurung(tokens[luar])) return sampai;
  // `} melainkan {`, `}, 500);`: something needs this end.
  const sesudah = tokens[penutup + 1];
  if (sebaris(tokens[penutup], sesudah) && sesudah.tipe !== "RBRACE") return luar;
  for (let k = pembuka + 1; k < luar; k++) {
    if (mengawaliBaris(tokens, k) && !sepertiDiketik(tokens, k)) return -1;
  }
  return memakai(tokens, penutup, luar, milikBlok(tokens, pembuka, penutup)) ? -1 : luar;
}

/** Whether a line begins where typing leads: below the one above, or at the edge below an empty one. */
function sepertiDiketik(tokens: readonly Token[], i: number): boolean {
  const { baris, kolom } = tokens[i];
  const atas = tokens[awalBaris(tokens, i - 1)];
  if (apakahPembukaKurung(tokens[i - 1])) return kolom > atas.kolom;
  return kolom >= atas.kolom || (kolom === 1 && baris - atas.baris > 1);
}

/** The names and words that the block of a "{" has for itself. */
function milikBlok(tokens: readonly Token[], pembuka: number, penutup: number): Set<string> {
  const hasil = new Set<string>();
  for (let k = awalBaris(tokens, pembuka); k < penutup; k++) {
    const { tipe, nilai } = tokens[k];
    const kata = k < pembuka && KATA_DI_BLOK.get(nilai);
    if (kata) hasil.add(kata);
    const milikLuar = k < pembuka && MENAMAI_BLOK.has(tokens[k - 1]?.nilai);
    if (tipe === "IDENTIFIER" && !milikLuar && diTempatNamaBaru(tokens, k)) hasil.add(nilai);
  }
  return hasil;
}

/** Whether a stretch of tokens needs one of these. What it declares or allows itself is taken out. */
function memakai(
  tokens: readonly Token[],
  awal: number,
  sampai: number,
  milik: Set<string>,
): boolean {
  for (let k = awal; k < sampai; k++) {
    const token = tokens[k];
    if (token.tipe === "TEMPLATE" || token.tipe === "HTML_BLOK") {
      for (const bagian of token.nilai) {
        if (bagian.tipe !== "ekspresi") continue;
        if (memakai(bagian.tokens, 0, bagian.tokens.length, milik)) return true;
      }
    } else if (token.nilai === "fungsi") {
      for (const kata of KATA_DI_BLOK.values()) milik.delete(kata);
    } else if (token.tipe === "KATA_KUNCI" && milik.has(token.nilai)) {
      return true;
    } else if (token.tipe === "IDENTIFIER" && milik.has(token.nilai)) {
      if (diTempatNamaBaru(tokens, k)) milik.delete(token.nilai);
      else if (tokens[k - 1]?.tipe !== "TITIK" && tokens[k + 1].tipe !== "TITIK_DUA") return true;
    }
  }
  return false;
}

function hapusPenutup(tokens: readonly Token[], awal: number, sampai: number): Kekeliruan {
  const letak = tokens[awal];
  const akhir = tokens[sampai + 1].tipe === "TITIK_KOMA" ? sampai + 1 : sampai;
  const pesan = `Tanda "${kutipan(tokens, awal, akhir)}" ini tidak punya pembuka`;
  return { letak, pesan, tambahan: true, perbaikan: [ganti(letak, "", tokens[akhir])] };
}
