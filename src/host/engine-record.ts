/** An engine package as the app keeps it from one start to the next. */
import {
  adalahNamaPaket,
  adalahObjek,
  adalahVersi,
  type BerkasEngine,
  type EnginePackageInfo,
  validasiBerkas,
} from "./engine-package.ts";

export interface EngineMeta extends EnginePackageInfo {
  /** ISO 8601, in UTC. */
  importedAt: string;
  /** Else the package is active only until the app closes. */
  persisted: boolean;
}

export interface StoredEngine {
  meta: EngineMeta;
  files: BerkasEngine;
}

/** Null for a text that this app has not written, or not like this. */
export function readStoredEngine(teks: string): StoredEngine | null {
  let tersimpan: unknown;
  try {
    tersimpan = JSON.parse(teks);
  } catch {
    return null;
  }
  if (!adalahObjek(tersimpan)) return null;
  const { meta, files } = tersimpan;
  return adalahMeta(meta) && validasiBerkas(files).ok
    ? { meta, files: files as BerkasEngine }
    : null;
}

function adalahMeta(nilai: unknown): nilai is EngineMeta {
  if (!adalahObjek(nilai)) return false;
  const { packageName, version, namaArsip, fileCount, ignoredCount, importedAt, persisted } = nilai;
  return (
    adalahNamaPaket(packageName) &&
    adalahVersi(version) &&
    typeof namaArsip === "string" &&
    adalahJumlah(fileCount) &&
    adalahJumlah(ignoredCount) &&
    typeof importedAt === "string" &&
    importedAt !== "" &&
    typeof persisted === "boolean"
  );
}

function adalahJumlah(nilai: unknown): boolean {
  return Number.isInteger(nilai) && Number(nilai) >= 0;
}
