/** How a query travels to the program that holds the databases, and its result back. */
import type { NilaiSql } from "../eksekusi/basis-data.ts";

export interface PermintaanKueri {
  /** The project's root. */
  folder: string;
  connection: string;
  action: string;
  /** JSON: the statement and its parameters. */
  payload: string;
  /** The answer shall say how long the statement took. */
  ukur?: boolean;
}

export interface JawabanKueri {
  hasil?: unknown;
  /** In milliseconds. */
  lamaMs?: number;
  /** The query of a trial has written. */
  ditahan?: unknown;
}

/** `uji` is the number of the trial that the query belongs to. */
export function susunMuatan(sql: string, parameter: readonly NilaiSql[], uji?: number): string {
  return JSON.stringify({ sql, param: susunParameter(parameter), uji });
}

/** JSON has no big integers. */
export function susunParameter(parameter: readonly NilaiSql[]): unknown[] {
  return parameter.map((nilai) => (typeof nilai === "bigint" ? { bigint: String(nilai) } : nilai));
}

/** Throws what the query has failed with. */
export function bacaJawaban(teks: string): JawabanKueri {
  let jawaban: unknown;
  try {
    jawaban = JSON.parse(teks);
  } catch {
    throw new Error("Hasil query basis data tidak sah dari proses Node.");
  }
  const { ok, galat, ...lain } = (jawaban ?? {}) as JawabanKueri & {
    ok?: unknown;
    galat?: unknown;
  };
  if (ok === true) return lain;
  throw new Error(typeof galat === "string" && galat !== "" ? galat : "Query basis data gagal.");
}
