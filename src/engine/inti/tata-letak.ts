// What the layout of a text tells about a fault. Nobody has to indent, and sound code is read without a
// look at it. But where reading fails, most texts are half-typed or lack one sign at the end of a line,
// and then the lines show better than the grammar which of them is at fault and where the next statement
// begins.

import { apakahPenutupNilai, apakahTitikAkses, type TipeToken, type Token } from "./token.ts";

/** How many tokens are looked at on the way back from an error: a text may be one long line. */
const JANGKAUAN = 500;

/** Keywords that go on with a statement of the lines above. */
const KATA_LANJUTAN: ReadonlySet<Token["nilai"]> = new Set([
  "atau_jika",
  "melainkan",
  "tangkap",
  "akhirnya",
]);

/** At the end of a line these can only be half-typed: nobody goes on below. */
const KATA_AWAL: ReadonlySet<Token["nilai"]> = new Set(["tetap", "ubah", "fungsi", "kasus"]);

/** They are a statement by themselves. */
const KATA_UTUH: ReadonlySet<Token["nilai"]> = new Set(["berhenti", "lanjut", "awakutu"]);

/** Their brackets hold one expression, and a body follows. */
export const KATA_KEPALA: ReadonlySet<Token["nilai"]> = new Set([
  "jika",
  "atau_jika",
  "selama",
  "pilih",
]);

const PASANGAN: ReadonlyMap<TipeToken, TipeToken> = new Map<TipeToken, TipeToken>([
  ["LPAREN", "RPAREN"],
  ["LBRACKET", "RBRACKET"],
  ["LBRACE", "RBRACE"],
]);
const SEBELUM_OBJEK: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "LPAREN",
  "LBRACKET",
  "KOMA",
  "TITIK_DUA",
  "TANYA",
  "OPERATOR",
  "OPERATOR_KATA",
]);
const PENUGASAN: ReadonlySet<Token["nilai"]> = new Set(["=", "+=", "-=", "*=", "/=", "%=", "**="]);
const PEMBUKA: ReadonlySet<TipeToken> = new Set(PASANGAN.keys());
const PENUTUP: ReadonlySet<TipeToken> = new Set(PASANGAN.values());

/** A line that ends too early. `akhir` is the index of its last token. */
export interface BarisTerputus {
  akhir: number;
  /** That token cannot end a statement: something must follow it. */
  menggantung: boolean;
}

export function mengawaliBaris(tokens: readonly Token[], i: number): boolean {
  return i === 0 || tokens[i - 1].akhirBaris < tokens[i].baris;
}

/** The index of the first token on the line of a token. */
export function awalBaris(tokens: readonly Token[], i: number): number {
  const batas = Math.max(0, i - JANGKAUAN);
  let awal = i;
  while (awal > batas && !mengawaliBaris(tokens, awal)) awal--;
  return awal;
}

export function indentasi(tokens: readonly Token[], i: number): number {
  return tokens[awalBaris(tokens, i)].kolom;
}

/**
 * The line above the error at a token, if that is the one at fault. `kurang` is the kind of token that is
 * missing, if only one would do, and `awalPernyataan` the index at which the failed statement begins.
 */
export function barisTerputus(
  tokens: readonly Token[],
  galat: number,
  kurang: TipeToken | undefined,
  awalPernyataan: number,
): BarisTerputus | null {
  const pembuka = kurungTerbuka(tokens, galat);
  // A statement that only lacks its ";" has nothing to do with a bracket that one above has left open.
  const diDalam = pembuka >= (kurang === "TITIK_KOMA" ? awalPernyataan : 0);
  if (diDalam && !berlanjutKeBawah(tokens, pembuka)) {
    const akhir = akhirBarisToken(tokens, pembuka);
    // Behind an html block, which is one token, the error still stands on the line of the bracket.
    if (akhir < galat) return { akhir, menggantung: false };
  }
  const awal = awalBaris(tokens, galat);
  const akhir = awal - 1;
  if (akhir < 0 || !mengawaliBaris(tokens, awal)) return null;
  const menggantung = apakahMenggantung(tokens, akhir, galat);
  if (awal === galat) {
    const { tipe } = tokens[akhir];
    // An object whose next line is no part of it, by its indentation.
    if (membukaObjek(tokens, akhir) && tokens[awal].kolom <= indentasi(tokens, akhir)) {
      return { akhir, menggantung: false };
    }
    // Behind these the token begins something new, and the error is its own.
    if (tipe === "TITIK_KOMA" || tipe === "LBRACE") return null;
    if (kurang === undefined) {
      if (tipe === "RBRACE") return null;
      if (apakahPenutupNilai(tipe) && PENUTUP.has(tokens[galat].tipe)) return null;
    }
    return { akhir, menggantung };
  }
  if (PENUTUP.has(tokens[awal].tipe)) return null;
  if (KATA_AWAL.has(tokens[akhir].nilai)) return { akhir, menggantung: true };
  if (pernyataanDiBawah(tokens, akhir, galat, menggantung)) return { akhir, menggantung: true };
  // The first words of a line may have gone into the statement above: `konsol.` takes in a `tetap`.
  const menjorok = tokens[awal].kolom > indentasi(tokens, akhir);
  // With its ":" the first word below is the key of an object that lacks its "{".
  const kunci = tokens[galat].tipe === "TITIK_DUA" && galat === awal + 1;
  return menggantung && (kunci || !menjorok) ? { akhir, menggantung } : null;
}

/**
 * Whether the line of the error is a whole statement, or an item of a list, though the line above has
 * taken in its beginning.
 */
function pernyataanDiBawah(
  tokens: readonly Token[],
  akhir: number,
  galat: number,
  menggantung: boolean,
): boolean {
  const { tipe, nilai } = tokens[galat];
  // Behind another one it is too many.
  if (tipe === "KOMA") {
    return menggantung && mengawaliBaris(tokens, galat + 1) && tokens[galat - 1].tipe !== "KOMA";
  }
  if (tipe !== "OPERATOR" || !PENUGASAN.has(nilai)) return false;
  if (!menggantung && tokens[akhir].tipe !== "KOMA") return false;
  for (let i = galat; i < galat + JANGKAUAN; i++) {
    const { tipe: satu } = tokens[i];
    if (satu === "TITIK_KOMA") return true;
    if (PENUTUP.has(satu) || satu === "EOF") return false;
  }
  return false;
}

/** Whether a "{" opens an object, and not a block. */
export function membukaObjek(tokens: readonly Token[], i: number): boolean {
  const sebelum = tokens[i - 1];
  if (tokens[i]?.tipe !== "LBRACE" || !sebelum) return false;
  if (sebelum.tipe === "KATA_KUNCI") return sebelum.nilai === "kembalikan";
  return SEBELUM_OBJEK.has(sebelum.tipe) && sebelum.nilai !== "=>";
}

/** Whether a line that begins with this token can be the beginning of a statement. */
export function mungkinAwalPernyataan(tokens: readonly Token[], i: number): boolean {
  const { tipe, nilai } = tokens[i];
  if (tipe === "KATA_KUNCI") return !KATA_LANJUTAN.has(nilai);
  // The next member of a class.
  if (tipe === "PRIVAT") return true;
  const berikut = tokens[i + 1]?.tipe;
  return tipe === "IDENTIFIER" && berikut !== "TITIK_DUA" && berikut !== "KOMA";
}

/**
 * The index of the bracket that closes the indented lines from `i` on, at the column of the statement
 * above them; -1 when they are not indented, or nothing closes them.
 */
export function penutupBadan(tokens: readonly Token[], i: number, kolom: number): number {
  if (tokens[i].kolom <= kolom) return -1;
  const bawah = akhirMenjorok(tokens, i, kolom) + 1;
  return tokens[bawah].kolom === kolom && PENUTUP.has(tokens[bawah].tipe) ? bawah : -1;
}

/**
 * The bracket of an earlier line that is open at the error although the layout closes it, or that nothing
 * closes; -1 when there is none. A bracket that begins a line closes one of a line with the same
 * indentation.
 */
export function kurungTerbuka(tokens: readonly Token[], galat: number): number {
  const penutup: number[] = [];
  const diAkhir = tokens[galat].tipe === "EOF";
  const batas = diAkhir ? 0 : Math.max(0, galat - JANGKAUAN);
  for (let i = galat - 1; i >= batas; i--) {
    const { tipe, baris } = tokens[i];
    if (PENUTUP.has(tipe)) {
      penutup.push(i);
    } else if (tipe === "TITIK_KOMA" && penutup.length === 0 && !diAkhir) {
      return -1;
    } else if (PEMBUKA.has(tipe)) {
      const pasangan = penutup.pop();
      const sejajar =
        pasangan === undefined ||
        !mengawaliBaris(tokens, pasangan) ||
        tokens[pasangan].kolom >= indentasi(tokens, i);
      if (pasangan !== undefined && sejajar) continue;
      return baris < tokens[galat].baris ? i : -1;
    }
  }
  return -1;
}

/**
 * Whether a bracket was meant to be closed on a later line: its own ends in a bracket, a "," or an
 * operator, and what stands below can belong to it.
 */
export function berlanjutKeBawah(tokens: readonly Token[], pembuka: number): boolean {
  const akhir = akhirBarisToken(tokens, pembuka);
  const { tipe } = tokens[akhir];
  const terbuka =
    PEMBUKA.has(tipe) || tipe === "KOMA" || apakahMenggantung(tokens, akhir, akhir + 1);
  if (!terbuka || tokens[pembuka].tipe === "LBRACE") return terbuka;
  // Nobody ends a list where its line has just begun it.
  if (akhir === pembuka && tipe === "LBRACKET") return true;
  const kolom = indentasi(tokens, pembuka);
  const bawah = akhir + 1;
  if (tokens[bawah].kolom <= kolom) return !mungkinAwalPernyataan(tokens, bawah);
  // In a condition, indented lines are most likely the body already.
  if (akhir !== pembuka && !KATA_KEPALA.has(tokens[pembuka - 1]?.nilai)) return true;
  const { tipe: sejajar, kolom: kolomSejajar } = tokens[akhirIsi(tokens, pembuka) + 1];
  if (sejajar === "EOF" || sejajar === PASANGAN.get(tokens[pembuka].tipe)) return true;
  // `menu.saring(` above its argument: a body would end in a bracket at the same column.
  const dipanggil = tokens[pembuka - 1]?.tipe === "IDENTIFIER" && akhir === pembuka;
  return dipanggil && !(sejajar === "RBRACE" && kolomSejajar === kolom);
}

/** The index of the last token on the indented lines below a bracket, or on its own without any. */
export function akhirIsi(tokens: readonly Token[], pembuka: number): number {
  return akhirMenjorok(tokens, pembuka, indentasi(tokens, pembuka));
}

/** The index of the last token before the next line that is indented no more than to a column. */
function akhirMenjorok(tokens: readonly Token[], i: number, kolom: number): number {
  let akhir = akhirBarisToken(tokens, i);
  while (tokens[akhir + 1].tipe !== "EOF" && tokens[akhir + 1].kolom > kolom) {
    akhir = akhirBarisToken(tokens, akhir + 1);
  }
  return akhir;
}

/** The index of the last token on the line of a token; the end of the text is no part of a line. */
export function akhirBarisToken(tokens: readonly Token[], i: number): number {
  let akhir = i;
  while (tokens[akhir + 1].tipe !== "EOF" && !mengawaliBaris(tokens, akhir + 1)) akhir++;
  return akhir;
}

function apakahMenggantung(tokens: readonly Token[], i: number, galat: number): boolean {
  const { tipe, nilai } = tokens[i];
  switch (tipe) {
    case "OPERATOR":
      return nilai !== "++" && nilai !== "--";
    case "OPERATOR_KATA":
    case "TANYA":
    case "LPAREN":
    case "LBRACKET":
      return true;
    case "KATA_KUNCI":
      return !KATA_UTUH.has(nilai) && !apakahTitikAkses(tokens[i - 1]?.tipe);
    case "TITIK_DUA":
      // The name below was taken for the value, and has a colon of its own.
      return tokens[galat].tipe === "TITIK_DUA";
    default:
      return apakahTitikAkses(tipe);
  }
}
