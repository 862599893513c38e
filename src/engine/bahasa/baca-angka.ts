/**
 * Numbers in texts. What a form, an address or an environment file gives is always a text, and people write
 * fifteen thousand as "15.000", "Rp15.000" or "15rb". JavaScript reads 15 there, or nothing.
 *
 * What can be meant in two ways, as "15,000", or is abbreviated is refused, and not guessed: nobody would notice that the
 * shop's sum is wrong. A site shows the refusal to the visitor who has typed the number, so it says how to write it.
 */

const ANGKA_JS = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;
/** Points between the thousands, and a decimal comma. */
const ANGKA_INDONESIA = /^[+-]?(?:\d+|[1-9]\d{0,2}(?:\.\d{3})+)(?:,\d+)?$/;
/** One sign before exactly three digits, as in "15.000", "15,000" and "15 000": thousands, or a fraction. */
const DUA_ARTI = /^[+-]?[1-9]\d{0,2}[.,\p{Zs}]\d{3}$/u;
/** Thousands that are set apart, before a fraction or the text's end. */
const RIBUAN = /^[+-]?[1-9]\d{0,2}(?:[.,\p{Zs}]\d{3})+(?!\d)/u;

/** What may stand before the number. */
const RUPIAH = /^\s*(?:(?:rp|idr)\.?\s*)?/i;
/** With all signs between its digits. But a new line begins another number, as does a blank that parts no thousands. */
const ANGKA_DI_AWAL =
  /^(?:[+-]?[1-9]\d{0,2}(?:\p{Zs}\d{3})+(?!\p{Zs}?\d)|[+-]?[\d.,]*\d(?:e[+-]?\d+)?)/iu;
/**
 * What follows where those digits are only a part of it: "75rb", "1,5 juta", "1/2", "1 1/2". But "17/8/2027" is a day, and
 * "2027/2028" a school year.
 */
const LANJUTAN_ANGKA =
  /^(?:\s*(?:ribu|juta|mil[iy]ar|(?:rb|k|jt)(?!\p{L}))|[\d\s]*\/\s*\d{1,2}(?![\d/]))/iu;

/** How all refusals begin, also those of the database, whose errors reach a page as texts. */
const DITOLAK = /^"(.+)" (?:dapat berarti|bukan angka yang jelas)/;

/** The number that an error refuses for not being clear. */
export function angkaTakJelas(pesan: string): string | undefined {
  return DITOLAK.exec(pesan)?.[1];
}

export function pesanTakJelas(angka: string): string {
  return `"${angka}" bukan angka yang jelas. Tulis angkanya saja, misalnya 15000 atau 2.5`;
}

/** "15.000": fifteen thousand for people, fifteen for JavaScript. */
export function berartiDua(teks: string): boolean {
  return DUA_ARTI.test(teks.trim());
}

/** The number that JavaScript makes of what a function calculates with; refuses what is none, and "15.000". */
export function bacaAngka(nilai: unknown): number {
  if (typeof nilai === "number") return nilai;
  // JavaScript reads a list of one as its number: `matematika.maks(daftar)` would fail only when it has grown.
  if (Array.isArray(nilai)) {
    throw new Error(
      "Di sini harus ada angka, bukan larik. Isi larik dibuka dengan tiga titik, mis. matematika.maks(...daftar)",
    );
  }
  const angka = +(nilai as number);
  const teks = typeof nilai === "string";
  if (!Number.isNaN(angka) && !(teks && berartiDua(nilai))) return angka;
  if (nilai === undefined) {
    throw new Error(
      "Di sini harus ada angka, tetapi nilainya belum diisi. Bila boleh kosong, tulis (nilai atau 0)",
    );
  }
  throw new Error(
    teks
      ? `${pesanTakJelas(nilai)}\nTeks dibaca dulu dengan angka.urai_bulat, atau dengan angka.urai_desimal bila ada pecahannya`
      : "Di sini harus ada angka, bukan objek atau fungsi",
  );
}

/** `larik` is there when `petakan` calls this for each of its texts; `dasar` is only their place then. */
export function uraiBulat(nilai: unknown, dasar?: number, larik?: unknown): number {
  const sistem = larik === undefined ? dasar : undefined;
  if (sistem !== undefined && sistem !== 10) return Number.parseInt(String(nilai), sistem);
  // Its text may be "1e-7" or "3.125", which reads as three thousand.
  if (typeof nilai === "number" && Number.isFinite(nilai)) return Math.trunc(nilai);
  const teks = String(nilai).replace(RUPIAH, "");
  const [ribuan = ""] = RIBUAN.exec(angkaDiAwal(teks)) ?? [];
  // Only a point can't be a fraction's here.
  if (/[,\s]/.test(ribuan)) tolakDuaArti(ribuan, String(Number.parseInt(ribuan, 10)));
  return Number.parseInt(tanpaTanda(ribuan) || teks, sistem);
}

export function uraiDesimal(nilai: unknown): number {
  if (typeof nilai !== "string") return Number.parseFloat(String(nilai));
  const angka = angkaDiAwal(nilai);
  if (angka === "") return Number.NaN;
  if (DUA_ARTI.test(angka)) {
    // Three digits get a zero: a field for numbers sends a point for the comma, and would be refused again.
    const pecahan = String(Number(angka.replace(/[,\s]/, ".")))
      .replace(/\.\d{3}$/, "$&0")
      .replace(".", ",");
    tolakDuaArti(angka, pecahan);
  }
  if (ANGKA_JS.test(angka)) return Number(angka);
  if (ANGKA_INDONESIA.test(angka)) return Number(angka.replace(/\./g, "").replace(",", "."));
  throw new Error(pesanTakJelas(angka));
}

/** As it is written there, without "Rp". Empty where the text begins otherwise. */
function angkaDiAwal(teks: string): string {
  const isi = teks.replace(RUPIAH, "");
  const [angka = ""] = ANGKA_DI_AWAL.exec(isi) ?? [];
  const [lanjutan] = (angka !== "" && LANJUTAN_ANGKA.exec(isi.slice(angka.length))) || [];
  if (lanjutan !== undefined) throw new Error(pesanTakJelas(angka + lanjutan));
  return angka;
}

function tolakDuaArti(angka: string, pecahan: string): never {
  const utuh = tanpaTanda(angka);
  throw new Error(
    `"${angka}" dapat berarti ${pecahan} atau ${utuh}. Tulis ${pecahan} atau ${utuh}`,
  );
}

function tanpaTanda(angka: string): string {
  return angka.replace(/[.,\s]/g, "");
}
