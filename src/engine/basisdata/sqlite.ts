/** The SQLite library of this device: that of Node.js, else the one that somebody has installed. */

import { NODE_DENGAN_SQLITE } from "../info.ts";
import { penggerakBetterSqlite } from "./better-sqlite.ts";
import { penggerakNode } from "./node-sqlite.ts";
import type { Penggerak } from "./penggerak.ts";

let penggerak: Penggerak | null = null;

/** Throws one sentence that says what is missing. */
export function penggerakSqlite(): Penggerak {
  penggerak ??= penggerakNode() ?? penggerakBetterSqlite();
  if (penggerak !== null) return penggerak;
  throw new Error(
    `Basis data membutuhkan Node.js ${NODE_DENGAN_SQLITE} atau lebih baru, atau paket "better-sqlite3" dari npm; yang berjalan Node.js ${process.versions.node}.`,
  );
}
