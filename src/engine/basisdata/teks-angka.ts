/**
 * Texts that would count as another number than people mean. SQLite makes 15 of "15.000", and for a sum also of
 * "15,000", which a column for numbers keeps as a text; and in one whose type it does not know, such as STRING, a
 * telephone number loses its zero. Nobody notices before it is late.
 */
import type { BasisDataTerbuka, NilaiKolom, Pernyataan } from "./penggerak.ts";
import { type Kolom, type Olahan, type Salinan, tujuanNilai } from "./tujuan-nilai.ts";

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
/** A column that is copied as it is. */
const DITERUSKAN: Olahan = { dihitung: false, mentah: true };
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
  const tujuan = tujuanNilai(sql);
  if (tujuan === null) return;
  if (nilai.some(mencurigakan)) {
    const kolom = bacaKolom(basisData, tujuan.tabel);
    for (const { nomor, kolom: tempat, dihitung } of tujuan.nilai) {
      const satu = nilai[nomor];
      if (!mencurigakan(satu)) continue;
      const [nama, tipe] = cariKolom(kolom, tempat) ?? [];
      if (tipe !== undefined) periksa(satu.trim(), String(nama), String(tipe), dihitung, caraBaca);
    }
  }
  // Of a value that is missing the change itself tells.
  if (tujuan.salinan?.langsung && tujuan.salinan.nilai.every((nomor) => nomor in nilai)) {
    periksaSalinan(basisData, tujuan.tabel, tujuan.salinan, nilai, false);
  }
}

/**
 * The same for what a migration takes from other rows. There a text that would stay a text, such as "Rp15.000", is refused
 * as well when it comes from a column for texts into one for numbers.
 */
export function tolakSalinanBerubah(basisData: BasisDataTerbuka, sql: string): void {
  // Most are long lists of values, which need no closer look.
  if (!/\b(?:SELECT|UPDATE)\b/i.test(sql)) return;
  const tujuan = tujuanNilai(sql);
  if (tujuan?.salinan) periksaSalinan(basisData, tujuan.tabel, tujuan.salinan, [], true);
}

/**
 * Reads the rows once more than the change itself, but only for a table that could change a text. `ketat` refuses also
 * texts that would stay texts, when they come from a column for texts.
 */
function periksaSalinan(
  basisData: BasisDataTerbuka,
  tabel: string,
  { sql, nilai: nomor, nama, olahan }: Salinan,
  nilai: readonly NilaiKolom[],
  ketat: boolean,
): void {
  const semua = bacaKolom(basisData, tabel);
  const tujuan = nama.length > 0 ? nama.map((satu) => cariKolom(semua, satu)) : semua;
  const berdampak = tujuan.some((kolom) => kolom && !untukTulisan(String(kolom[1])));
  if (!berdampak && !Array.from(olahan.values()).some(({ dihitung }) => dihitung)) return;
  const sumber = siapkan(basisData, sql);
  if (sumber === null) return;
  const tipeAsal = ketat ? sumber.tipe() : [];
  for (const baris of sumber.baris(nomor.map((satu) => nilai[satu]))) {
    for (const [i, satu] of baris.entries()) {
      const kolom = tujuan[i];
      if (!kolom || typeof satu !== "string") continue;
      const { dihitung, mentah } = olahan.get(i) ?? olahan.get(i - baris.length) ?? DITERUSKAN;
      if ((!dihitung && untukTulisan(String(kolom[1]))) || !mencurigakan(satu)) continue;
      const teks = satu.trim();
      const tipe = tipeAsal[i];
      // What has no type may have stood in a column for numbers before, unless somebody makes numbers of texts.
      const dariTulisan =
        ketat &&
        (typeof tipe === "string" ? untukTulisan(tipe) : !mentah && /\breplace\b/i.test(sql));
      if (ANGKA.test(teks) ? !mentah : !dihitung && !dariTulisan) continue;
      periksa(teks, String(kolom[0]), String(kolom[1]), dihitung, caraSalin);
    }
  }
}

/** Null for what is wrong in itself, which the change is about to tell. */
function siapkan(basisData: BasisDataTerbuka, sql: string): Pernyataan | null {
  try {
    return basisData.siapkan(sql);
  } catch {
    return null;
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
  // In a strict table ANY keeps each value as it is; elsewhere it is a type that SQLite does not know.
  return basisData
    .siapkan(
      `SELECT name, iif(type = 'ANY' AND (SELECT strict FROM pragma_table_list(k.arg)), '', type)
       FROM pragma_table_info(?) k`,
    )
    .semua([tabel]);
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

function periksa(
  teks: string,
  kolom: string,
  tipe: string,
  dihitung: boolean,
  cara: (jumlah: string, pecahan: boolean) => string,
): void {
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
    throw new Error(`"${teks}" untuk kolom "${kolom}" ${arti}. ${cara(jumlah, pecahan)}`);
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

/** What SQL can do about a text that stands in a table. */
function caraSalin(jumlah: string, pecahan: boolean): string {
  if (!TERURAI_BULAT.test(jumlah)) return "Ubahlah dulu menjadi angkanya saja di tabel asalnya";
  const ribuan = "Untuk ribuan, tulis replace(nama_kolom, '.', '') di SQL ini";
  return pecahan && RIBUAN.test(jumlah)
    ? `${ribuan}; untuk pecahan, CAST(nama_kolom AS REAL)`
    : ribuan;
}

/** As SQLite reads it: as far as it goes, and else 0. */
function sebagaiAngka(teks: string): string {
  if (/^[+-]?\d+$/.test(teks)) {
    const bulat = BigInt(teks.replace("+", ""));
    if (bulat < MAKS_BULAT && bulat >= -MAKS_BULAT) return String(bulat);
  }
  return String(Number.parseFloat(teks) || 0);
}
