/** The SQLite library of this device: that of Node.js, else the one that somebody has installed. */
import { penggerakBetterSqlite } from "./better-sqlite.ts";
import { penggerakNode, VERSI_DENGAN_SQLITE } from "./node-sqlite.ts";
import type { Penggerak } from "./penggerak.ts";

let penggerak: Penggerak | null = null;

/** Throws one sentence that says what is missing. */
export function penggerakSqlite(): Penggerak {
  penggerak ??= penggerakNode() ?? penggerakBetterSqlite();
  if (penggerak !== null) return penggerak;
  throw new Error(
    `Basis data membutuhkan Node.js ${VERSI_DENGAN_SQLITE} atau lebih baru; yang berjalan ${process.versions.node}. Dengan versi ini, pasang dulu paket "better-sqlite3" memakai npm.`,
  );
}
