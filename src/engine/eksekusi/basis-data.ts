/** The database handle of a run: checks every query before it leaves for the device. */
import { Antrean } from "../util/antrean.ts";

export type JenisKueri = "tanya" | "jalankan";
export type NilaiSql = null | boolean | bigint | number | string;

export type KueriBasisData = (
  root: string,
  koneksi: string,
  jenis: JenisKueri,
  sql: string,
  parameter: readonly NilaiSql[],
  /** Once it tells, nobody waits for the answer: what has not changed anything yet never does. */
  signal?: AbortSignal,
) => unknown;

export interface KoneksiBasisData {
  tanya(sql: string, parameter?: readonly NilaiSql[]): Promise<unknown>;
  jalankan(sql: string, parameter?: readonly NilaiSql[]): Promise<unknown>;
}

const POLA_KONEKSI = /^[A-Za-z][A-Za-z0-9_-]{0,63}$/;
/** In bytes of UTF-8, also for one text parameter. */
const MAKS_SQL = 65_536;
const MAKS_PARAMETER = 999;
const MAKS_UKURAN_PARAMETER = 1_048_576;
const UKURAN_SKALAR = 16;
/** The others wait: programs take turns at the database, and none should fill its queue. */
const MAKS_BERJALAN = 8;
/** Whoever has more has a loop that should wait for its queries, or be one statement. */
const MAKS_MENUNGGU = 10_000;

export function buatBasisData(
  kueri: KueriBasisData | undefined,
  root: string,
  signal?: AbortSignal,
): Readonly<{ buka(nama: string): Readonly<KoneksiBasisData> }> {
  const antrean = new Antrean(MAKS_BERJALAN);

  async function kirim(
    koneksi: string,
    jenis: JenisKueri,
    sql: unknown,
    parameter: unknown,
  ): Promise<unknown> {
    if (!sqlSah(sql)) {
      throw new TypeError(
        `SQL harus berupa satu pernyataan tidak kosong, maksimal ${MAKS_SQL / 1024} KiB`,
      );
    }
    if (!parameterSah(parameter)) {
      throw new TypeError(
        `Parameter SQLite harus berupa larik nilai skalar${saranParameter(parameter)}`,
      );
    }
    const ukuran = parameter.reduce<number>((n, p) => n + ukuranNilai(p), 0);
    if (ukuran > MAKS_UKURAN_PARAMETER) {
      throw new RangeError("Parameter SQLite melebihi batas ukuran");
    }
    if (signal?.aborted) throw dibatalkan();
    if (!kueri) {
      throw new Error(
        "basisData tidak tersedia di sini: program ini berjalan tanpa basis data proyeknya.",
      );
    }
    if (antrean.panjang >= MAKS_MENUNGGU) {
      throw new Error(
        `Basis data sedang sibuk: ${MAKS_MENUNGGU} kueri program ini masih menunggu. Tulis "tunggu" di depan masing-masing`,
      );
    }
    const nilai = parameter.map((p) => (typeof p === "boolean" ? Number(p) : p));
    return antrean.jalankan(async () => {
      if (signal?.aborted) throw dibatalkan();
      return kueri(root, koneksi, jenis, sql, nilai, signal);
    });
  }

  return Object.freeze({
    buka(nama: string) {
      if (typeof nama !== "string") {
        throw new TypeError("Nama koneksi basis data harus berupa teks");
      }
      if (!POLA_KONEKSI.test(nama)) throw new TypeError("Nama koneksi basis data tidak sah");
      return Object.freeze<KoneksiBasisData>({
        tanya: (sql, parameter = []) => kirim(nama, "tanya", sql, parameter),
        jalankan: (sql, parameter = []) => kirim(nama, "jalankan", sql, parameter),
      });
    },
  });
}

function sqlSah(sql: unknown): sql is string {
  return typeof sql === "string" && sql.trim() !== "" && teksMuat(sql) && !sql.includes("\0");
}

function parameterSah(parameter: unknown): parameter is NilaiSql[] {
  return (
    Array.isArray(parameter) && parameter.length <= MAKS_PARAMETER && parameter.every(nilaiSah)
  );
}

/** Which value is at fault: most often a field of a form that was not filled in. */
function saranParameter(parameter: unknown): string {
  if (!Array.isArray(parameter)) return ". Apit nilainya dengan kurung siku, mis. [nama]";
  const salah = parameter.findIndex((nilai) => !nilaiSah(nilai));
  if (salah === -1) return "";
  return `. Nilai ke-${salah + 1} ${keadaanNilai(parameter[salah])}`;
}

function keadaanNilai(nilai: unknown): string {
  if (nilai === undefined) return "belum ada isinya";
  if (typeof nilai === "string") {
    return nilai.includes("\0")
      ? "memuat tanda kosong (NUL), yang tidak dapat diketik orang: tolak isian ini"
      : `terlalu panjang: satu teks paling besar ${MAKS_SQL / 1024} KB`;
  }
  if (Number.isNaN(nilai)) {
    return "adalah NaN, bukan angka: mungkin isiannya kosong. Periksa dulu, atau tulis gantinya, mis. angka.urai_bulat(isian.harga) atau 0";
  }
  if (typeof nilai === "number") return `adalah ${nilai}: periksa hitungannya`;
  if (nilai instanceof Date) {
    return 'adalah Tanggal: simpan waktu setempatnya dengan tanggal.ke_teks_lokal("sv-SE"), atau hanya harinya dengan tanggal.ke_teks_tanggal_lokal("sv-SE")';
  }
  return "bukan teks atau angka: objek dan larik disimpan dengan json.ke_teks(nilai)";
}

function nilaiSah(nilai: unknown): boolean {
  // Some versions of SQLite's libraries end a text there.
  if (typeof nilai === "string") return teksMuat(nilai) && !nilai.includes("\0");
  if (typeof nilai === "number") return Number.isFinite(nilai);
  return nilai === null || typeof nilai === "boolean" || typeof nilai === "bigint";
}

function ukuranNilai(nilai: NilaiSql): number {
  return typeof nilai === "string" ? panjangUtf8(nilai) : UKURAN_SKALAR;
}

/** A UTF-16 unit takes one to three bytes, so that few texts have to be encoded. */
function teksMuat(teks: string): boolean {
  if (teks.length <= MAKS_SQL / 3) return true;
  return teks.length <= MAKS_SQL && panjangUtf8(teks) <= MAKS_SQL;
}

function panjangUtf8(teks: string): number {
  return new TextEncoder().encode(teks).length;
}

function dibatalkan(): Error {
  return new Error("Kueri basis data dibatalkan");
}
