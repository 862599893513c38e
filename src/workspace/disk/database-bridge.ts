/**
 * Brings the engine's database work to the device. The engine knows the project below its in-memory
 * root, the programs that hold the database know the real folder; nothing outside the project passes.
 */
import { bacaJawaban, type JawabanKueri, susunMuatan } from "../../engine/basisdata/pesan.ts";
import type { KueriBasisData } from "../../engine/eksekusi/basis-data.ts";
import { type PelaksanaKwgDb, WORKSPACE_ROOT } from "../../host/engine-facade.ts";
import { normalize } from "../../host/shims/path.ts";
import { jalankanKwgDbNative, queryBasisDataNative } from "./native-bridge.ts";

/** Gets one line of text. */
type LineSink = (line: string) => void;

/** The queries of a run whose writes nobody else may see. */
export interface TrialDatabase {
  query: KueriBasisData;
  /** The run has changed something, which is gone when it ends. */
  hasWritten: () => boolean;
}

let lastTrial = 0;

/** The real folder is null before the workspace is open. */
export function basisDataQueryAt(realRoot: string | null): KueriBasisData {
  return async (...query) => (await ask(realRoot, query)).hasil;
}

/** For one run, which sees its own writes. */
export function trialDatabaseAt(realRoot: string | null): TrialDatabase {
  const uji = ++lastTrial;
  let hasWritten = false;
  return {
    // Leaves nothing behind, so the device need not call it off while its user types on. Only the run hears of its end.
    query: async (root, connection, action, sql, parameters, signal) => {
      const ended = new Promise<never>((_, reject) => {
        signal?.addEventListener("abort", () => reject(new Error("Kueri basis data dibatalkan")));
      });
      const query = [root, connection, action, sql, parameters] as const;
      const { hasil, ditahan } = await Promise.race([ask(realRoot, query, uji), ended]);
      hasWritten ||= ditahan === true;
      return hasil;
    },
    hasWritten: () => hasWritten,
  };
}

async function ask(
  realRoot: string | null,
  [root, connection, action, sql, parameters, signal]: Readonly<Parameters<KueriBasisData>>,
  uji?: number,
): Promise<JawabanKueri> {
  if (realRoot === null) {
    throw new Error("basisData tidak tersedia: folder proyek nyata tidak ditemukan.");
  }
  const folder = toRealFolder(realRoot, root);
  if (folder === null) {
    throw new Error("basisData hanya tersedia untuk proyek di workspace yang sedang dibuka.");
  }
  const payload = susunMuatan(sql, parameters, uji);
  return bacaJawaban(await queryBasisDataNative(folder, connection, action, payload, signal));
}

/** `afterRun` follows every run, also a failed one: migrations write files into the project. */
export function kwgDbRunnerAt(
  realRoot: string | null,
  run: typeof jalankanKwgDbNative = jalankanKwgDbNative,
  afterRun?: () => Promise<unknown>,
): PelaksanaKwgDb {
  return async (args, folder, out, err, signal) => {
    if (args[0] !== "db") throw new Error("Runner ini hanya untuk kwg db.");
    if (realRoot === null) {
      throw new Error("kwg db tidak tersedia: folder proyek nyata tidak ditemukan.");
    }
    const realFolder = toRealFolder(realRoot, folder);
    if (realFolder === null) {
      throw new Error("kwg db hanya tersedia untuk proyek di workspace yang sedang dibuka.");
    }
    try {
      const { keluar, galat, kode } = await run(realFolder, [...args], signal);
      cetak(keluar, out);
      cetak(galat, err);
      return kode;
    } finally {
      await afterRun?.();
    }
  };
}

/** Prints what a terminal would show: without colour codes and blank lines. */
export function cetak(text: string, sink: LineSink): void {
  const plain = text.replace(/\x1b\[[0-9;]*[A-Za-z]/g, "");
  for (const line of plain.split(/\r?\n/)) if (line.trim() !== "") sink(line);
}

/** Null for a path that leads out of the workspace, also by "..". */
function toRealFolder(realRoot: string, enginePath: string): string | null {
  const path = normalize(enginePath);
  const isInside = path === WORKSPACE_ROOT || path.startsWith(`${WORKSPACE_ROOT}/`);
  return isInside ? realRoot + path.slice(WORKSPACE_ROOT.length) : null;
}
