/**
 * What is broken in a database: rows that point to none, and tables, views and triggers that name what is not
 * there. SQLite itself only tells whoever uses them.
 */
import { pesanGalat } from "../kesalahan.ts";
import type { BasisDataTerbuka, NilaiKolom } from "./penggerak.ts";
import { terjemahkanGalatSqlite } from "./terjemah-galat.ts";

/** What is wrong, in a sentence → how often. */
type Kerusakan = Map<string, number>;

/**
 * Lets `ubah` change the database, and throws for what is broken by then: what was so before must not keep
 * anybody from mending it. `menghapus` says whether the change removes tables; else a table may well name one
 * that the next change makes.
 */
export function ubahTanpaMerusak(
  basisData: BasisDataTerbuka,
  menghapus: boolean,
  ubah: () => void,
): void {
  const lama = cariKerusakan(basisData, menghapus);
  ubah();
  for (const [salah, jumlah] of cariKerusakan(basisData, menghapus)) {
    if (jumlah > (lama.get(salah) ?? 0)) throw new Error(salah);
  }
}

function cariKerusakan(basisData: BasisDataTerbuka, menghapus: boolean): Kerusakan {
  const hasil: Kerusakan = new Map();
  const catat = (salah: string) => void hasil.set(salah, (hasil.get(salah) ?? 0) + 1);
  if (menghapus) {
    periksaRujukanTabel(basisData, catat);
    periksaViewDanTrigger(basisData, catat);
  }
  for (const [tabel] of tanya(basisData, "SELECT name FROM sqlite_schema WHERE type = 'table'")) {
    periksaBaris(basisData, String(tabel), catat);
  }
  return hasil;
}

function periksaRujukanTabel(basisData: BasisDataTerbuka, catat: (salah: string) => void): void {
  const rujukan = tanya(
    basisData,
    `SELECT asal.name, tujuan."table" FROM sqlite_schema asal, pragma_foreign_key_list(asal.name) tujuan
     WHERE asal.type = 'table' AND tujuan."table" COLLATE NOCASE NOT IN
       (SELECT name FROM sqlite_schema WHERE type = 'table')`,
  );
  for (const [asal, tujuan] of rujukan) {
    catat(
      `Tabel "${asal}" menunjuk ke tabel "${tujuan}", yang dihapus di migrasi ini. Ubah dulu rujukan di tabel "${asal}"`,
    );
  }
}

/** To prepare a statement is enough: that reads whatever belongs to it. */
function periksaViewDanTrigger(basisData: BasisDataTerbuka, catat: (salah: string) => void): void {
  const coba = (apa: string, sql: string) => {
    try {
      basisData.siapkan(sql);
    } catch (galat) {
      catat(`${apa} tidak dapat dipakai lagi: ${terjemahkanGalatSqlite(pesanGalat(galat))}`);
    }
  };
  for (const [view] of tanya(basisData, "SELECT name FROM sqlite_schema WHERE type = 'view'")) {
    coba(`View "${view}"`, `SELECT * FROM ${kutip(view)}`);
  }
  const bertrigger = "SELECT DISTINCT tbl_name FROM sqlite_schema WHERE type = 'trigger'";
  for (const [tabel] of tanya(basisData, bertrigger)) {
    const kolom = tanya(basisData, "SELECT name FROM pragma_table_info(?)", tabel);
    const sama = kolom.map(([nama]) => `${kutip(nama)} = ${kutip(nama)}`).join(", ");
    for (const sql of [
      `INSERT INTO ${kutip(tabel)} DEFAULT VALUES`,
      `UPDATE ${kutip(tabel)} SET ${sama}`,
      `DELETE FROM ${kutip(tabel)}`,
    ]) {
      coba(`Trigger di "${tabel}"`, sql);
    }
  }
}

/** Names the rows by what they point to: a table that is made anew gives them other numbers. */
function periksaBaris(
  basisData: BasisDataTerbuka,
  tabel: string,
  catat: (salah: string) => void,
): void {
  const rujukan = tanya(basisData, 'SELECT id, "from" FROM pragma_foreign_key_list(?)', tabel);
  if (rujukan.length === 0) return;
  // Without numbers there is no way from a finding to its row.
  const [[tanpaNomor]] = tanya(basisData, "SELECT wr FROM pragma_table_list(?)", tabel);
  const kolom = Number(tanpaNomor) === 1 ? [] : rujukan;
  const isi = kolom.map(([, nama]) => `, asal.${kutip(nama)}`).join("");
  const asal = kolom.length > 0 ? `LEFT JOIN ${kutip(tabel)} asal ON asal.rowid = putus.rowid` : "";
  try {
    const putus = basisData.siapkan(
      `SELECT putus.parent, putus.fkid${isi} FROM pragma_foreign_key_check(?) putus ${asal}`,
    );
    for (const [tujuan, nomor, ...nilai] of putus.baris([tabel])) {
      const letak = kolom
        .flatMap(([id, nama], i) => (id === nomor ? [`${nama} = ${nilai[i]}`] : []))
        .join(", ");
      catat(
        `Ada baris di tabel "${tabel}" yang menunjuk ke baris "${tujuan}" yang tidak ada${letak && ` (${letak})`}. Kembalikan baris yang ditunjuk, atau ubah atau hapus yang menunjuk, di migrasi ini juga`,
      );
    }
  } catch (galat) {
    catat(pesanGalat(galat));
  }
}

function tanya(
  basisData: BasisDataTerbuka,
  sql: string,
  ...nilai: NilaiKolom[]
): readonly (readonly NilaiKolom[])[] {
  return basisData.siapkan(sql).semua(nilai);
}

function kutip(nama: NilaiKolom): string {
  return `"${String(nama).replaceAll('"', '""')}"`;
}
