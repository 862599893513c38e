/**
 * Texts that would count as another number than people mean. SQLite makes 15 of "15.000", and for a sum also of
 * "15,000", which a column for numbers keeps as a text; and in one whose type it does not know, such as STRING, a
 * telephone number loses its zero. Nobody notices before it is late.
 */
import type { BasisDataTerbuka, NilaiKolom } from "./penggerak.ts";
import { type Kolom, tujuanNilai } from "./tujuan-nilai.ts";

/** The same everywhere. */
const ANGKA_JELAS = /^(?:0|[1-9]\d{0,14})$/;
const ANGKA = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?$/i;
/** Stays the same number, and everybody writes it so: 5, 05, 5.50, .5, -6.200000. */
const ANGKA_BIASA = /^-?(?:0?\d?|[1-9]\d{0,14})(?:\.\d*)?$/;
/** May be a whole number with its thousands set apart. */
const RIBUAN = /^-?[1-9]\d{0,2}\.\d{3}$/;
/** What else people write: Rp15.000, 15,000, 1 000, 15.000,-, 2,5, 15rb. But no days, and no telephone numbers. */
const JUMLAH =
  /^[+-]?(?:(?:rp|idr)\.?\s?)?[+-]?(?:[1-9]\d{0,2}(?:[.,\s]\d{3})+|\d+)(?:[.,]\d+)?(?:[.,]-+)?(?:\s?(?:rb|ribu|k|jt|juta|rupiah))?$/i;
/** What may be an amount with words behind it: 2,5 kg, 15.000/kg, 15rb lunas. */
const AWAL_JUMLAH =
  /^[+-]?(?:(?:rp|idr)\.?\s?)?[+-]?\d+(?:[.,]\d+)*(?:\s?(?:rb|ribu|k|jt|juta)(?!\p{L}))?(?=\D*$)/iu;
/** These `angka.urai_bulat` and `angka.urai_desimal` read as they are meant. */
const TERURAI_BULAT = /^[+-]?[1-9]\d{0,2}(?:\.\d{3})+$/;
const TERURAI_DESIMAL = /^[+-]?(?:\d+|[1-9]\d{0,2}(?:\.\d{3})+),(?!\d{3}$)\d+$/;
const MAKS_BULAT = 2n ** 63n;

/** The types whose columns leave a text as it is. */
const TIPE_TEKS = /^$|CHAR|CLOB|TEXT|BLOB/i;
const TIPE_BULAT = /INT/i;
const TIPE_PECAHAN = /REAL|FLOA|DOUB|NUM|DEC/i;

/** Throws for the first one, and says what to do. */
export function tolakTeksBerubah(
  basisData: BasisDataTerbuka,
  sql: string,
  nilai: readonly NilaiKolom[],
): void {
  if (!nilai.some(mencurigakan)) return;
  const tujuan = tujuanNilai(sql);
  if (tujuan === null) return;
  const kolom = bacaKolom(basisData, tujuan.tabel);
  for (const { nomor, kolom: tempat, dihitung } of tujuan.nilai) {
    const satu = nilai[nomor];
    if (!mencurigakan(satu)) continue;
    const [nama, tipe] = cariKolom(kolom, tempat) ?? [];
    if (tipe !== undefined) periksa(satu.trim(), String(nama), String(tipe), dihitung);
  }
}

function mencurigakan(nilai: NilaiKolom | undefined): nilai is string {
  if (typeof nilai !== "string" || ANGKA_JELAS.test(nilai)) return false;
  const teks = nilai.trim();
  return ANGKA.test(teks) || JUMLAH.test(teks) || jumlahBerkata(teks) !== null;
}

/** The amount that words follow, unless it counts as what it is, as in "5 kg". */
function jumlahBerkata(teks: string): string | null {
  const [awal] = AWAL_JUMLAH.exec(teks) ?? [];
  if (awal === undefined || !JUMLAH.test(awal)) return null;
  return ANGKA.test(awal) && !RIBUAN.test(awal) ? null : awal;
}

function bacaKolom(basisData: BasisDataTerbuka, tabel: string): readonly (readonly NilaiKolom[])[] {
  return basisData.siapkan("SELECT name, type FROM pragma_table_info(?)").semua([tabel]);
}

function cariKolom(
  kolom: readonly (readonly NilaiKolom[])[],
  tempat: Kolom,
): readonly NilaiKolom[] | undefined {
  if (typeof tempat === "number") return kolom[tempat];
  return kolom.find(([nama]) => String(nama).toLowerCase() === tempat.toLowerCase());
}

function untukTulisan(tipe: string): boolean {
  return !TIPE_BULAT.test(tipe) && TIPE_TEKS.test(tipe);
}

function periksa(teks: string, kolom: string, tipe: string, dihitung: boolean): void {
  const bulat = TIPE_BULAT.test(tipe);
  const tulisan = untukTulisan(tipe);
  if (tulisan && !dihitung) return;
  const pecahan = !bulat && !tulisan && TIPE_PECAHAN.test(tipe);
  const berangka = bulat || pecahan || dihitung;
  const terbaca = ANGKA.test(teks);
  const menjadi = sebagaiAngka(teks);
  const ribuan = RIBUAN.test(teks) && !(pecahan && menjadi === teks);
  if (berangka && (ribuan || !terbaca)) {
    const jumlah = jumlahBerkata(teks) ?? teks;
    const arti =
      pecahan && RIBUAN.test(jumlah)
        ? `dapat berarti ${menjadi} atau ${jumlah.replace(".", "")}`
        : `akan terhitung sebagai ${menjadi}`;
    throw new Error(`"${teks}" untuk kolom "${kolom}" ${arti}. ${caraBaca(jumlah, pecahan)}`);
  }
  if (dihitung || !terbaca || menjadi === teks || (berangka && ANGKA_BIASA.test(teks))) return;
  throw new Error(
    `Kolom "${kolom}" bertipe ${tipe} dan akan menyimpan "${teks}" sebagai ${menjadi}. Untuk tulisan tipenya TEXT. Tabel yang sudah ada diubah dengan migrasi: baca "Mengganti tipe kolom" di Dokumentasi`,
  );
}

/** What a program can do about a value. */
function caraBaca(jumlah: string, pecahan: boolean): string {
  if (pecahan && RIBUAN.test(jumlah)) {
    return 'Mintalah ribuan tanpa titik dan pecahan dengan koma, di <input inputmode="decimal">, dan bacalah dengan angka.urai_desimal';
  }
  const saja = "Mintalah angkanya saja, mis. 15000";
  if (TERURAI_BULAT.test(jumlah)) return `${saja}, atau bacalah dulu dengan angka.urai_bulat`;
  if (TERURAI_DESIMAL.test(jumlah)) return `${saja}, atau bacalah dulu dengan angka.urai_desimal`;
  return saja;
}

/** As SQLite reads it: as far as it goes, and else 0. */
function sebagaiAngka(teks: string): string {
  if (/^[+-]?\d+$/.test(teks)) {
    const bulat = BigInt(teks.replace("+", ""));
    if (bulat < MAKS_BULAT && bulat >= -MAKS_BULAT) return String(bulat);
  }
  return String(Number.parseFloat(teks) || 0);
}
