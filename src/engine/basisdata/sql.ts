/** Looks at SQL no closer than is needed to tell what its statements are for. */

/** One step through SQL; what is not closed goes on to the end, so that no text takes long. */
const TOKEN_SQL =
  /\s+|--[^\n]*|\/\*[\s\S]*?(?:\*\/|$)|'[^']*(?:'|$)|"[^"]*(?:"|$)|`[^`]*(?:`|$)|\[[^\]]*(?:\]|$)|\w+|[\s\S]/g;
const KOSONG = /^(?:\s|--|\/\*)/;
/** A table's name may have blanks where it is quoted. */
const NAMA_TABEL = /(["'`[][^"'`\]]+["'`\]]|[^\s;(]+)/.source;
/** Statements that would open or write files which the connection does not name. */
const BERKAS_LAIN = new Set(["ATTACH", "DETACH", "VACUUM"]);
const MEMBACA = new Set(["SELECT", "VALUES"]);
const TANPA_JEJAK = new Set([...MEMBACA, "WITH", "INSERT", "REPLACE", "UPDATE", "DELETE"]);
const BERTUMBUH = /\b(?:with|zeroblob|randomblob|printf|format|replace)\b/i;
const MAKS_DIKENAL = 200;

/** Throws when one of the statements is not for its own connection alone. */
export function periksaPernyataan(sql: string): void {
  if (awalPernyataan(sql).some(([kata = ""]) => BERKAS_LAIN.has(kata))) {
    throw new Error(
      "ATTACH, DETACH, dan VACUUM tidak didukung: kueri hanya untuk koneksinya sendiri",
    );
  }
}

export interface SifatKueri {
  /** Changes nothing. */
  membaca: boolean;
  /** Can share a connection: sets nothing there, as PRAGMA does, and asks for nothing that others did, as changes(). */
  tanpaJejak: boolean;
  /** Only reads, and ends whatever a visitor has typed: no recursion, and no function that makes long texts. */
  berujung: boolean;
  /** Ends in a LIMIT of a few thousand rows. */
  berbatas: boolean;
  /** The first value that it asks for by a name, such as ":nama". */
  bernama?: string;
}

interface KueriTerbaca {
  awal: readonly (readonly string[])[];
  sifat: SifatKueri;
}

/** A site runs the same few statements all the time. */
const dikenal = new Map<string, KueriTerbaca>();

export function sifatKueri(sql: string): SifatKueri {
  return baca(sql).sifat;
}

/** The first words of each statement, in capitals. What stands in a trigger is part of it. */
export function awalPernyataan(sql: string): readonly (readonly string[])[] {
  return baca(sql).awal;
}

function baca(sql: string): KueriTerbaca {
  const lama = dikenal.get(sql);
  if (lama) return lama;
  if (dikenal.size === MAKS_DIKENAL) dikenal.clear();
  const { awal, akhir } = bacaAwalAkhir(sql);
  const baru = { awal, sifat: bacaSifat(sql, awal, akhir) };
  dikenal.set(sql, baru);
  return baru;
}

function bacaSifat(sql: string, awal: readonly string[][], akhir: string): SifatKueri {
  const kata = awal.length === 1 ? (awal[0][0] ?? "") : "";
  const tanpaJejak = TANPA_JEJAK.has(kata) && !/last_insert_rowid|changes/i.test(sql);
  return {
    berujung: kata === "SELECT" && tanpaJejak && !BERTUMBUH.test(sql),
    membaca:
      MEMBACA.has(kata) || (kata === "WITH" && !/\b(?:INSERT|UPDATE|DELETE|REPLACE)\b/i.test(sql)),
    tanpaJejak,
    berbatas: /^LIMIT \d{1,4}$/i.test(akhir),
    bernama: tempatBernama(sql),
  };
}

function tempatBernama(sql: string): string | undefined {
  if (!/[:@$]/.test(sql)) return undefined;
  const token = Array.from(sql.matchAll(TOKEN_SQL), ([isi]) => isi);
  // Within a name "$" is a letter.
  const letak = token.findIndex(
    (isi, i) => /^[:@$]$/.test(isi) && /^\w/.test(token[i + 1]) && !/^\w/.test(token[i - 1]),
  );
  return letak === -1 ? undefined : token[letak] + token[letak + 1];
}

/** Makes a pattern for statements of one in which "@" stands for a table's name. */
export function polaTabel({ source, flags }: RegExp): RegExp {
  return new RegExp(source.replaceAll("@", NAMA_TABEL), flags);
}

/** With a blank for each comment. */
export function tanpaCatatan(sql: string): string {
  return sql.replace(TOKEN_SQL, (isi) => (/^(?:--|\/\*)/.test(isi) ? " " : isi));
}

/** Without blanks and comments. */
export function tokenBerarti(sql: string): string[] {
  return Array.from(sql.matchAll(TOKEN_SQL), ([isi]) => isi).filter((isi) => !KOSONG.test(isi));
}

/** The texts of the statements, which together are the whole text. */
export function pisahkanPernyataan(sql: string): string[] {
  const { batas } = bacaAwalAkhir(sql);
  return [...batas, sql.length].map((akhir, i) => sql.slice(batas[i - 1] ?? 0, akhir));
}

/** The number of each value that is asked for with "?", from 1, by the place of its token. */
export function nomorTempat(token: readonly string[]): Map<number, number> {
  const tempat = new Map<number, number>();
  let terbesar = 0;
  token.forEach((isi, i) => {
    if (isi !== "?") return;
    const nomor = /^\d+$/.test(token[i + 1] ?? "") ? Number(token[i + 1]) : terbesar + 1;
    terbesar = Math.max(terbesar, nomor);
    tempat.set(i, nomor);
  });
  return tempat;
}

/** How many values the statement asks for with "?". */
export function banyakTempat(sql: string): number {
  return Math.max(0, ...nomorTempat(tokenBerarti(sql)).values());
}

/** `akhir` are the last two words, and `batas` the places behind the semicolons that end a statement. */
function bacaAwalAkhir(sql: string): { awal: string[][]; akhir: string; batas: number[] } {
  const semua: string[][] = [];
  const batas: number[] = [];
  let akhir = ["", ""];
  let awal: string[] = [];
  let dalamPemicu = false;
  const akhiri = () => {
    if (dalamPemicu) dalamPemicu = awal[0] !== "END";
    else if (awal.length > 0) {
      semua.push(awal);
      dalamPemicu = /^CREATE (?:TEMP(?:ORARY)? )?TRIGGER\b/.test(awal.join(" "));
    }
    awal = [];
  };
  for (const { 0: token, index } of sql.matchAll(TOKEN_SQL)) {
    if (KOSONG.test(token)) continue;
    if (token === ";") {
      akhiri();
      if (!dalamPemicu) batas.push(index + 1);
      continue;
    }
    if (awal.length < 3) awal.push(token.toUpperCase());
    akhir = [akhir[1], token];
  }
  akhiri();
  return { awal: semua, akhir: akhir.join(" "), batas };
}
