/**
 * What a slash is: a division, or the start of a regular expression. What stands before it decides, and
 * every reader of Kawung or JavaScript asks here, with as much of it as that reader knows.
 */
import { KATA_KUNCI } from "../bahasa/kata-kunci.ts";
import { OPERATOR_KATA } from "../bahasa/operator.ts";
import { apakahKodeNama, apakahKodeSpasi } from "./leksikal.ts";

/** Whether a slash opens a regular expression; "spekulatif": only if what follows is convincingly one. */
export type KeputusanRegex = "boleh" | "tidak" | "spekulatif";

/** A brace opens a statement block, or an object literal or other expression. */
export type JenisKurawal = "blok" | "ekspr";

/** The words that decide in a language. Behind a member dot each of them is only a name. */
export interface KataPenentu {
  /** An operand follows them, so "{" behind them opens an object. */
  sebelumOperan: ReadonlySet<string>;
  /** No division can stand behind them either, but "{" opens a block there. */
  sebelumPernyataan: ReadonlySet<string>;
  /** Their "(" holds the head of a control statement. */
  kendali: ReadonlySet<string>;
  /** Words that are names in other places: what a slash behind them is, by what stands before them. */
  kontekstual: ReadonlyMap<string, (sebelumnya: string) => KeputusanRegex>;
}

/*
 * What stands before a place is given as the text of the word or sign there.
 */

/** Stands for the text before the first word. */
export const AWAL_TEKS = "";
/** Stands for whatever ends an operand and is no word: a string, a template, a regular expression. */
export const NILAI = "0";

/** Signs after which an operand follows; those that end one are left out. */
export const TANDA_SEBELUM_OPERAN = "([{,;:?=!+-*/%<>&|^~";

export const KATA_KAWUNG: KataPenentu = {
  sebelumOperan: new Set([
    ..."kembalikan lempar tunggu jenis_dari baru hasilkan hasilkan_dari".split(" "),
    ...OPERATOR_KATA.keys(),
  ]),
  sebelumPernyataan: new Set(KATA_KUNCI.keys()),
  kendali: new Set(["jika", "atau_jika", "selama", "untuk", "untuk tunggu"]),
  kontekstual: new Map<string, (sebelumnya: string) => KeputusanRegex>([
    ["hasilkan", () => "spekulatif"],
    ["hasilkan_dari", () => "spekulatif"],
    ["kasus", (sebelumnya) => (apakahAwalPernyataan(sebelumnya) ? "spekulatif" : "tidak")],
  ]),
};

export const KATA_JS: KataPenentu = {
  sebelumOperan: new Set(
    "return typeof instanceof in of new delete void throw case default extends yield await".split(
      " ",
    ),
  ),
  sebelumPernyataan: new Set(["do", "else"]),
  kendali: new Set(["if", "while", "for", "with", "for await"]),
  kontekstual: new Map([
    ["of", (sebelumnya) => (apakahAkhirSasaran(sebelumnya) ? "boleh" : "tidak")],
  ]),
};

/**
 * What a slash is behind the last word or sign. `pembukaPernyataan` counts only after ")" and "}":
 * whether that bracket opened the head of a control statement, or a statement block.
 */
export function bolehRegexSesudah(
  bahasa: KataPenentu,
  terakhir: string,
  sebelumItu: string,
  pembukaPernyataan: boolean,
): KeputusanRegex {
  if (terakhir === ")" || terakhir === "}") return pembukaPernyataan ? "boleh" : "tidak";
  if (!apakahKata(terakhir)) return apakahSebelumOperan(terakhir) ? "boleh" : "tidak";
  if (apakahTitikAkses(sebelumItu)) return "tidak";
  const kontekstual = bahasa.kontekstual.get(terakhir);
  if (kontekstual) return kontekstual(sebelumItu);
  const { sebelumOperan, sebelumPernyataan } = bahasa;
  return sebelumOperan.has(terakhir) || sebelumPernyataan.has(terakhir) ? "boleh" : "tidak";
}

/** Whether a "(" there holds the head of a control statement. */
export function apakahKurungKendali(
  { kendali }: KataPenentu,
  terakhir: string,
  sebelumItu: string,
): boolean {
  if (kendali.has(terakhir)) return !apakahTitikAkses(sebelumItu);
  return kendali.has(`${sebelumItu} ${terakhir}`);
}

/** What a "{" there opens. */
export function jenisKurawal(
  { sebelumOperan }: KataPenentu,
  terakhir: string,
  sebelumItu: string,
): JenisKurawal {
  if (apakahKata(terakhir)) {
    return sebelumOperan.has(terakhir) && !apakahTitikAkses(sebelumItu) ? "ekspr" : "blok";
  }
  if (terakhir === "=>" || apakahAwalPernyataan(terakhir)) return "blok";
  return apakahSebelumOperan(terakhir) && terakhir !== AWAL_TEKS ? "ekspr" : "blok";
}

/**
 * What a slash in Kawung is, from the text before it alone. Behind ")" and "}" it is a division: a
 * statement's head is followed by a block, and no program begins a statement with a pattern.
 */
export function bolehRegexSetelahTeks(teks: string, garisMiring: number): KeputusanRegex {
  const terakhir = satuanSebelum(teks, garisMiring);
  const sebelumItu = satuanSebelum(teks, terakhir.awal);
  return bolehRegexSesudah(KATA_KAWUNG, terakhir.satuan, sebelumItu.satuan, false);
}

/** The word or sign before an index and where it starts. Of a sign only its last character is read. */
function satuanSebelum(teks: string, i: number): { satuan: string; awal: number } {
  let akhir = i;
  while (akhir > 0 && apakahKodeSpasi(teks.charCodeAt(akhir - 1))) akhir--;
  let awal = akhir;
  while (awal > 0 && apakahKodeKata(teks.charCodeAt(awal - 1))) awal--;
  if (awal < akhir) return { satuan: teks.slice(awal, akhir), awal };
  if (akhir === 0) return { satuan: AWAL_TEKS, awal };
  if (teks.endsWith("...", akhir)) return { satuan: "...", awal: akhir - 3 };
  // This slash ends a regular expression: nobody divides by one.
  const satuan = teks.charAt(akhir - 1);
  return { satuan: satuan === "/" ? NILAI : satuan, awal: akhir - 1 };
}

function apakahSebelumOperan(tanda: string): boolean {
  if (tanda === AWAL_TEKS || tanda === "...") return true;
  return TANDA_SEBELUM_OPERAN.includes(tanda.charAt(tanda.length - 1));
}

/** A "}" counts as the end of a block. */
function apakahAwalPernyataan(sebelumnya: string): boolean {
  return sebelumnya === "{" || sebelumnya === "}" || sebelumnya === ";";
}

/** Whether a loop's variable or pattern can end there. The name "of" has no place behind one. */
function apakahAkhirSasaran(sebelumnya: string): boolean {
  if (sebelumnya === "]" || sebelumnya === "}") return true;
  return apakahKata(sebelumnya) && !KATA_JS.sebelumOperan.has(sebelumnya);
}

function apakahTitikAkses(tanda: string): boolean {
  return tanda === "." || tanda === "?.";
}

function apakahKata(satuan: string): boolean {
  return satuan !== "" && apakahKodeKata(satuan.charCodeAt(satuan.length - 1));
}

function apakahKodeKata(kode: number): boolean {
  return apakahKodeNama(kode) || kode === 36;
}
