/**
 * Numbers in texts. What a form, an address or an environment file gives is always a text, and people write
 * fifteen thousand as "15.000", which JavaScript takes for fifteen.
 */

const ANGKA_JS = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;
/** Points between the thousands, and a decimal comma. */
const ANGKA_INDONESIA = /^[+-]?(?:\d+|[1-9]\d{0,2}(?:\.\d{3})+)(?:,\d+)?$/;
/** One point before exactly three digits: thousands, or a fraction. */
const DUA_ARTI = /^[+-]?[1-9]\d{0,2}\.\d{3}$/;
const RIBUAN_DI_AWAL = /^\s*[+-]?[1-9]\d{0,2}(?:\.\d{3})+(?!\d)/;
/**
 * As others set thousands apart, "15,000" and "15 000": to read fifteen there would lose the rest unseen. But a new line
 * begins another number.
 */
const RIBUAN_LAIN = /^\s*([+-]?[1-9]\d{0,2}(?:[,\p{Zs}]\d{3})+)(?!\d)/u;
const ANGKA_DI_AWAL = /^\s*([+-]?[\d.,]*\d(?:e[+-]?\d+)?)/i;

/** The number that an error refuses for not being clear. */
const takJelas = new WeakMap<object, string>();

/** What has to be written in another way, most often by the visitor who has typed it; of other errors nothing. */
export function angkaTakJelas(galat: object): string | undefined {
  return takJelas.get(galat);
}

function tolakTakJelas(angka: string, sebab: string): never {
  const galat = new Error(`"${angka}" ${sebab}`);
  takJelas.set(galat, angka);
  throw galat;
}

/** "15.000": fifteen thousand for people, fifteen for JavaScript. */
export function berartiDua(teks: string): boolean {
  return DUA_ARTI.test(teks.trim());
}

/** The number that a function gets which calculates; refuses what is none. */
export function bacaAngka(nilai: unknown): number {
  if (typeof nilai === "number") return nilai;
  if (nilai === undefined || nilai === null || nilai === "") {
    throw new Error("Di sini diharapkan angka, tetapi nilainya belum diisi");
  }
  if (Array.isArray(nilai)) {
    throw new Error(
      "Di sini diharapkan angka, bukan larik. Isi larik dibuka dengan tiga titik, mis. matematika.maks(...daftar)",
    );
  }
  if (typeof nilai === "string") {
    if (ANGKA_JS.test(nilai.trim()) && !berartiDua(nilai)) return Number(nilai);
    // "Rp 15.000": none of the two reads it either.
    const berawalan = /\d/.test(nilai) && !ANGKA_DI_AWAL.test(nilai);
    const cara = berawalan
      ? "Tulis angkanya saja, mis. 15000"
      : "Teks dibaca dulu dengan angka.urai_bulat, atau dengan angka.urai_desimal bila ada pecahannya";
    throw new Error(`"${nilai}" bukan angka. ${cara}`);
  }
  // A date counts as its time.
  const angka = +(nilai as number);
  if (Number.isNaN(angka)) throw new Error("Di sini diharapkan angka, bukan objek atau fungsi");
  return angka;
}

/** `larik` is there when `petakan` calls this for each of its texts; `dasar` is only their place then. */
export function uraiBulat(nilai: unknown, dasar?: number, larik?: unknown): number {
  const sistem = larik === undefined ? dasar : undefined;
  const puluhan = sistem === undefined || sistem === 10;
  // Its text may be "1e-7" or "3.125", which reads as three thousand.
  if (puluhan && typeof nilai === "number" && Number.isFinite(nilai)) return Math.trunc(nilai);
  const teks = String(nilai);
  const [, ribuan] = (puluhan && RIBUAN_LAIN.exec(teks)) || [];
  if (ribuan !== undefined) {
    const utuh = ribuan.replace(/[,\s]/g, "");
    tolakTakJelas(
      ribuan,
      `dapat berarti ${Number.parseInt(ribuan, 10)} atau ${utuh}. Tulis ribuan dengan titik atau tanpa tanda, mis. ${utuh}`,
    );
  }
  return Number.parseInt(puluhan ? teks.replace(RIBUAN_DI_AWAL, tanpaTitik) : teks, sistem);
}

export function uraiDesimal(nilai: unknown): number {
  if (typeof nilai !== "string") return Number.parseFloat(String(nilai));
  const [, angka] = ANGKA_DI_AWAL.exec(nilai) ?? [];
  if (angka === undefined) return Number.NaN;
  if (berartiDua(angka)) {
    const utuh = tanpaTitik(angka);
    // Three digits get a zero: a field for numbers sends a point for the comma, and would be refused again.
    const pecahan = String(Number(angka))
      .replace(/\.\d{3}$/, "$&0")
      .replace(".", ",");
    tolakTakJelas(angka, `dapat berarti ${pecahan} atau ${utuh}. Tulis ${pecahan} atau ${utuh}`);
  }
  if (ANGKA_JS.test(angka)) return Number(angka);
  if (ANGKA_INDONESIA.test(angka)) return Number(tanpaTitik(angka).replace(",", "."));
  return tolakTakJelas(angka, "bukan angka yang jelas: tulis seperti 1500 atau 1500,75");
}

function tanpaTitik(teks: string): string {
  return teks.replace(/\./g, "");
}
