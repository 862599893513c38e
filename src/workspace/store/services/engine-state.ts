/**
 * Which engine is active. Only here are engine packages taken in, kept from one start to the next, and
 * dropped.
 *
 * The way of a package: `host/engine-package.ts` reads the archive, and the user is asked before anything in it
 * runs. `host/engine-install.ts` makes it the active engine and tries it out; if that fails, the engine from before
 * is back. The package is kept and installed again at each start, behind a mark that goes once editor and console
 * work with it. A package that hangs leaves its mark, and the next start does without it.
 */
import {
  activeEngine,
  type EngineMeta,
  engineVersion,
  installEngine,
  MAKS_ARSIP_ENGINE,
  readEnginePackage,
  readStoredEngine,
  restoreBundledEngine,
  type StoredEngine,
} from "../../../host/engine-facade.ts";
import { pickFile, ZIP_FILES } from "../../../platform/device-picker.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { pickedFailure } from "../../../platform/picked-failure.ts";
import { createStore, useStore } from "../../../platform/store.ts";
import { confirmAppDialog } from "../../../ui/dialog/queue.ts";
import { refuse } from "../state.ts";
import {
  engineTrust,
  forgetEngineStart,
  noteEngineStart,
  noteSilentEngine,
  noteWorkingEngine,
  withoutBlame,
} from "./engine-trust.ts";
import { reloadEngineServices } from "./services.ts";

export interface EngineState {
  readonly source: "bawaan" | "impor";
  readonly version: string;
  /** The package that is active. */
  readonly meta: EngineMeta | null;
  /** A package that is kept, but could not be used at the start. */
  readonly unused: { readonly name: string; readonly reason: string } | null;
}

export interface EngineResult {
  ok: boolean;
  message: string;
  /** The user wanted no other engine. */
  cancelled?: true;
}

const ENGINE_STORAGE_KEY = "kawung-ide.engine-import.v1";
/** The last kept package that was damaged. */
const ENGINE_QUARANTINE_KEY = `${ENGINE_STORAGE_KEY}.karantina`;
/** In UTF-16 units of the record. */
const MAX_STORED_ENGINE = 4_500_000;
const BYTES_PER_MB = 1024 * 1024;
const TRY_AGAIN = "Coba lagi lewat Setelan, Engine Kawung.";
const TIME = new Intl.DateTimeFormat("id-ID", { dateStyle: "medium", timeStyle: "medium" });
const CANCELLED: EngineResult = { ok: false, cancelled: true, message: "Impor dibatalkan." };

const engine = createStore<EngineState>(stateWith({}));
let operation: Promise<EngineResult> | null = null;

export function useEngineState(): EngineState {
  return useStore(engine);
}

/** Makes the kept package the active engine again. Never rejects; gives notes for the user. */
export async function restoreImportedEngine(): Promise<string[]> {
  await operation?.catch(() => {});
  // It is still active when only the workspace was opened anew.
  if (activeEngine() === "impor") return [];
  try {
    const text = await keyValue.get(ENGINE_STORAGE_KEY);
    return text === null ? [] : await restore(text);
  } catch (error) {
    return [`Paket engine tersimpan gagal dimuat (${reasonOf(error)}); engine bawaan aktif.`];
  }
}

/** Lets the user pick an engine package, which then takes the place of the active engine. */
export function importEngineFromPicker(): Promise<EngineResult> {
  return alone(pickAndInstall);
}

/** Starts the kept package that was not used. */
export function retryKeptEngine(): Promise<EngineResult> {
  return alone(tryAgain);
}

/** Drops the kept package, also one that was not used. */
export function switchToBundledEngine(): Promise<EngineResult> {
  return alone(switchBack);
}

async function restore(text: string): Promise<string[]> {
  const stored = readStoredEngine(text);
  if (stored === null) {
    await keyValue.set(ENGINE_QUARANTINE_KEY, text);
    await keyValue.remove(ENGINE_STORAGE_KEY);
    return ["Paket engine tersimpan rusak dan disisihkan; engine bawaan aktif."];
  }
  const reason = await install(stored);
  if (reason === null) {
    engine.set(stateWith({ meta: { ...stored.meta, persisted: true } }));
    return [];
  }
  const name = nameOf(stored.meta);
  engine.set(stateWith({ unused: { name, reason } }));
  return [`Paket engine ${name} tidak dipakai, engine bawaan aktif. ${reason}`];
}

/** Gives why the package was not installed, or null. */
async function install({ files }: StoredEngine): Promise<string | null> {
  const { trust, since } = await engineTrust();
  if (trust === "hangs") {
    // The time makes it news each time: what stands in the console already is not said again.
    const when = since ? ` (${TIME.format(since)})` : "";
    return `Aplikasi berhenti mendadak saat terakhir kali memakainya${when}. ${TRY_AGAIN}`;
  }
  if (trust === "silent") return `Engine itu tidak menjawab saat diuji. ${TRY_AGAIN}`;
  await noteEngineStart();
  const result = await installEngine(files, trust === "works");
  if (result.ok) return null;
  await (result.tanpaJawaban ? noteSilentEngine() : forgetEngineStart());
  return result.message;
}

async function tryAgain(): Promise<EngineResult> {
  await forgetEngineStart();
  const text = await keyValue.get(ENGINE_STORAGE_KEY);
  const notes = text === null ? ["Paket tersimpan sudah tidak ada."] : await restore(text);
  if (activeEngine() !== "impor") return refuse(notes.join(" "));
  return { ok: true, message: `Engine dari paket aktif.${reloadServices()}` };
}

async function pickAndInstall(): Promise<EngineResult> {
  let file: File | null;
  try {
    file = await pickFile(ZIP_FILES);
  } catch (error) {
    return refuse(`Pemilih berkas gagal dibuka: ${pickedFailure(error)}.`);
  }
  if (file === null) return CANCELLED;
  if (!/\.zip$/i.test(file.name)) return refuse("Pilih berkas .zip paket Kawung.");
  if (file.size > MAKS_ARSIP_ENGINE) {
    return refuse(
      `Arsip ${Math.round(file.size / BYTES_PER_MB)} MB melewati batas ${MAKS_ARSIP_ENGINE / BYTES_PER_MB} MB.`,
    );
  }
  let bytes: Uint8Array<ArrayBuffer>;
  try {
    bytes = new Uint8Array(await file.arrayBuffer());
  } catch (error) {
    return refuse(`Tidak dapat membaca arsip: ${pickedFailure(error)}.`);
  }
  const read = await readEnginePackage(bytes, file.name);
  if (!read.ok) return read;
  const { files, info } = read;
  if (!(await confirmCode(nameOf(info), bytes))) return CANCELLED;
  const tryOut = () => installEngine(files);
  const installed = await (activeEngine() === "impor" ? withoutBlame(tryOut) : tryOut());
  if (!installed.ok) return installed;

  const meta = { ...info, importedAt: new Date().toISOString(), persisted: true };
  const loss = await keep({ meta, files });
  const notes = (loss ?? "") + reloadServices();
  engine.set(stateWith({ meta: { ...meta, persisted: loss === null } }));
  return {
    ok: true,
    message: `Engine ${nameOf(info)} aktif (${info.fileCount} berkas engine; ${info.ignoredCount} berkas lain seperti dokumentasi/test/media diabaikan).${notes}`,
  };
}

/** Nothing of the package has run before the user knows what it is and what it may do. */
async function confirmCode(name: string, bytes: Uint8Array<ArrayBuffer>): Promise<boolean> {
  const hash = new Uint8Array(await crypto.subtle.digest("SHA-256", bytes));
  const digits = Array.from(hash, (byte) => byte.toString(16).padStart(2, "0")).join("");
  return confirmAppDialog({
    title: "Pasang engine ini?",
    message: `${name}\n\nSHA-256: ${digits}\n\nKode di dalamnya akan berjalan dengan hak aplikasi ini: berkas dan terminal. Pasang hanya bila Anda mengenali asalnya.`,
    confirmText: "Pasang",
  });
}

/** Null when the package will be there after a restart, else what the user should know. */
async function keep(stored: StoredEngine): Promise<string | null> {
  const text = JSON.stringify(stored);
  let loss = " Paket terlalu besar untuk disimpan: aktif hanya sampai aplikasi ditutup.";
  if (text.length <= MAX_STORED_ENGINE) {
    try {
      await noteEngineStart();
      await keyValue.set(ENGINE_STORAGE_KEY, text);
      return null;
    } catch (error) {
      loss = ` Paket gagal disimpan (${reasonOf(error)}): aktif hanya sampai aplikasi ditutup.`;
    }
  }
  try {
    await keyValue.remove(ENGINE_STORAGE_KEY);
    return `${loss} Engine tersimpan sebelumnya dilepas, jadi setelah aplikasi ditutup engine bawaan yang aktif.`;
  } catch (error) {
    return `${loss} PERINGATAN: engine tersimpan sebelumnya gagal dilepas (${reasonOf(error)}), jadi saat aplikasi dibuka ulang engine lama itu dapat kembali aktif.`;
  }
}

async function switchBack(): Promise<EngineResult> {
  try {
    await keyValue.remove(ENGINE_STORAGE_KEY);
  } catch (error) {
    return refuse(
      `Gagal melepas engine tersimpan (${reasonOf(error)}): engine impor tetap aktif dan akan kembali saat aplikasi dibuka ulang.`,
    );
  }
  try {
    restoreBundledEngine();
  } catch (error) {
    return refuse(
      `Engine tersimpan sudah dilepas, tetapi kembali ke engine bawaan gagal (${reasonOf(error)}): buka ulang aplikasi untuk memakai engine bawaan.`,
    );
  }
  const note = reloadServices();
  engine.set(stateWith({}));
  return { ok: true, message: `Engine bawaan aktif.${note}` };
}

/** Gives a note when editor and console still work with the engine from before. */
function reloadServices(): string {
  try {
    reloadEngineServices();
  } catch (error) {
    return ` Layanan editor gagal dimuat ulang (${reasonOf(error)}); buka ulang aplikasi agar layanan memakai engine yang aktif.`;
  }
  void noteWorkingEngine();
  return "";
}

async function alone(work: () => Promise<EngineResult>): Promise<EngineResult> {
  if (operation) {
    return refuse("Operasi engine lain sedang berjalan. Tunggu, lalu coba lagi.");
  }
  try {
    operation = work();
    return await operation;
  } finally {
    operation = null;
  }
}

function stateWith(known: Partial<Pick<EngineState, "meta" | "unused">>): EngineState {
  return { source: activeEngine(), version: engineVersion(), meta: null, unused: null, ...known };
}

function nameOf({ packageName, version }: Pick<EngineMeta, "packageName" | "version">): string {
  return `${packageName} ${version}`;
}
