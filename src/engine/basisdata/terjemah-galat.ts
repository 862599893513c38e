/** What SQLite says about a failed query, in Indonesian. Names stay as they are written. */

/** Whoever adds a column to his program's CREATE TABLE finds that nothing has changed. */
const KOLOM_BARU =
  'Kolom baru ditambahkan dengan migrasi dan "kwg db migrasi": baca "Menambah kolom baru" di Dokumentasi';

/** $1 and $2 are what the pattern's groups match. */
const ATURAN: readonly (readonly [pola: RegExp, arti: string])[] = [
  [
    /^no such table: (?:main\.)?(.+)$/,
    'Tabel "$1" tidak ada. Periksa ejaannya, atau buat dulu dengan CREATE TABLE. Bila itu ada di folder migrasi, jalankan "kwg db migrasi" di folder proyeknya',
  ],
  [
    /^no such column: "?(.+?)"?(?: - should this be .*)?$/,
    `Kolom "$1" tidak ada. Teks diapit kutip tunggal, atau ditulis sebagai ? di dalam SQL. ${KOLOM_BARU}`,
  ],
  [/^no such function: (.+)$/, 'SQLite tidak punya fungsi "$1"'],
  [/^table (.+) has no column named (.+)$/, `Tabel "$1" tidak punya kolom "$2". ${KOLOM_BARU}`],
  [/^table "?(.+?)"? already exists$/, 'Tabel "$1" sudah ada. Tulis CREATE TABLE IF NOT EXISTS'],
  [/^index (.+) already exists$/, 'Indeks "$1" sudah ada. Tulis CREATE INDEX IF NOT EXISTS'],
  [/^no such (index|view|trigger): (.+)$/, 'Tidak ada $1 yang bernama "$2"'],
  [
    /^there is already another table or index with this name: (.+)$/,
    'Nama "$1" sudah dipakai tabel atau indeks lain',
  ],
  [
    /^Cannot add a NOT NULL column with default value NULL$/,
    "Kolom baru yang NOT NULL membutuhkan nilai untuk baris yang sudah ada, misalnya DEFAULT ''",
  ],
  [
    /^Cannot add a column with non-constant default$/,
    "DEFAULT sebuah kolom baru harus berupa nilai yang tetap, misalnya '' atau 0",
  ],
  [
    /^Cannot add a (UNIQUE|PRIMARY KEY) column$/,
    "Kolom baru tidak dapat langsung $1. Buat dulu kolomnya, lalu CREATE UNIQUE INDEX",
  ],
  [/^duplicate column name: (.+)$/, 'Kolom "$1" sudah ada, atau ditulis dua kali'],
  [
    /^table (.+) has (\d+) columns but (\d+) values were supplied$/,
    'Tabel "$1" punya $2 kolom, tetapi mendapat $3 nilai',
  ],
  [/^(\d+) values for (\d+) columns$/, "Ada $1 nilai untuk $2 kolom"],
  [/^near "(.*)": syntax error$/s, 'SQL ini salah tulis di dekat "$1"'],
  [/^incomplete input$/, "SQL ini belum selesai"],
  [/^unrecognized token: "(.*)"$/s, 'SQL ini memuat tanda yang tidak dikenal: "$1"'],
  [/^UNIQUE constraint failed: (.+)$/, 'Nilai untuk "$1" sudah dipakai baris lain'],
  [/^NOT NULL constraint failed: (.+)$/, '"$1" harus diisi'],
  [/^CHECK constraint failed: (.+)$/, 'Nilainya tidak memenuhi syarat "$1"'],
  [
    /^FOREIGN KEY constraint failed$/,
    "Nilai ini menunjuk ke baris yang tidak ada, atau barisnya masih dipakai tabel lain",
  ],
  [
    /^foreign key mismatch - "(.+)" referencing "(.+)"$/,
    'Tabel "$1" menunjuk ke kolom di tabel "$2" yang bukan PRIMARY KEY dan tidak UNIQUE',
  ],
  [
    /^error in (view|trigger) (.+?)(?: after .+?)?: /,
    'Perubahan ini membuat $1 "$2" tidak dapat dipakai. Hapus dulu dengan DROP, lalu buat lagi sesudahnya',
  ],
  [
    /^(?:cannot change into wal mode from within a transaction|Safety level may not be changed inside a transaction)$/,
    "PRAGMA journal_mode dan synchronous tidak dapat diubah di dalam transaksi, jadi juga tidak di migrasi",
  ],
  [/^datatype mismatch$/, "Jenis nilainya tidak cocok dengan kolomnya"],
  [
    /^(?:database is locked|database table is locked.*)$/,
    "Basis data sedang dipakai program lain. Coba lagi sebentar lagi",
  ],
  [
    /^attempt to write a readonly database$/,
    "Basis data ini hanya dapat dibaca: penyimpanannya penuh, atau tidak boleh ditulisi",
  ],
  [
    /^(?:file is not a database|database disk image is malformed)$/,
    "Berkas basis data ini rusak, atau bukan basis data",
  ],
  [/^database or disk is full$/, "Penyimpanan penuh"],
  [/^disk I\/O error$/, "Penyimpanan gagal membaca atau menulis"],
  [
    /^(?:Failed to open database: )?unable to open database file$/,
    "Berkas basis data ini tidak dapat dibuka",
  ],
  [
    /^(?:Too few parameter values were provided|Too many parameter values were provided|column index out of range|bind or column index out of range)$/,
    "Banyaknya nilai tidak sama dengan banyaknya tanda ? di SQL",
  ],
];

/** Other messages, those of the engine among them, come back as they are. */
export function terjemahkanGalatSqlite(pesan: string): string {
  for (const [pola, arti] of ATURAN) {
    const cocok = pola.exec(pesan);
    if (cocok) return arti.replace(/\$(\d)/g, (_, nomor) => cocok[Number(nomor)] ?? "");
  }
  return pesan;
}
