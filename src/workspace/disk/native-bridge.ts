/**
 * The IDE's way to the native module: terminal sessions, git, and databases. Texts become the bytes
 * and base64 that the module speaks, and its errors become short texts for the user.
 */
import { base64ToBytes, bytesToBase64 } from "../../platform/base64.ts";
import { MAX_TERMINAL_COLUMNS, MAX_TERMINAL_ROWS } from "../../platform/device-protocol.ts";
import { findNativeModule, type GitResult, type SystemTerminal } from "../../platform/native.ts";

export interface TerminalSize {
  rows: number;
  cols: number;
}

export interface TerminalListeners {
  onOutput?: (bytes: Uint8Array) => void;
  onExit?: (exitCode: number) => void;
}

const INPUT_CHUNK_BYTES = 16384;
const MAX_CWD_LENGTH = 4096;
const MAX_REASON_LENGTH = 200;
const NO_TERMINAL = "Terminal sistem tidak tersedia di build ini";
const NO_DATABASE =
  "Pustaka SQLite belum terpasang di perangkat ini: pasang Node.js 22.16 atau lebih baru, lalu jalankan Kawung IDE lagi.";
const ENDED = "Sesi terminal sudah berakhir.";
const ERROR_TEXTS = new Map(
  Object.entries({
    ERR_TERMINAL_NATIVE:
      "Terminal belum terpasang di perangkat ini: pasang kompiler C++, make, dan Python, lalu jalankan Kawung IDE lagi.",
    ERR_TERMINAL_CONTEXT: "Terminal tidak dapat dimulai saat ini. Coba lagi.",
    ERR_TERMINAL_STORAGE:
      "Penyimpanan untuk terminal tidak dapat disiapkan. Periksa ruang kosong perangkat, lalu coba lagi.",
    ERR_TERMINAL_LIMIT:
      "Terlalu banyak sesi terminal yang berjalan. Akhiri salah satu sesi, lalu coba lagi.",
    ERR_TERMINAL_CWD:
      "Folder awal terminal tidak dapat dibuka. Buka folder proyek, lalu coba lagi.",
    ERR_TERMINAL_START: "Terminal gagal dimulai. Coba lagi.",
    ERR_TERMINAL_SESSION: ENDED,
    ERR_TERMINAL_CLOSED: ENDED,
    ERR_TERMINAL_WRITE: "Sesi terminal tidak menerima input.",
    ERR_TERMINAL_INPUT: "Input terminal tidak valid.",
  }),
);
/** Words that only the module's own developers understand. */
const INTERNALS =
  /Call to function|SystemTerminal\.|Pustaka terminal native|forkpty|UnsatisfiedLink|node-pty|node:internal/i;

let found: SystemTerminal | null | undefined;

function nativeModule(): SystemTerminal | null {
  if (found !== undefined) return found;
  try {
    found = findNativeModule("SystemTerminal");
  } catch {
    found = null;
  }
  return found;
}

function requireNative(): SystemTerminal {
  const module = nativeModule();
  if (module === null) throw new Error(NO_TERMINAL);
  return module;
}

export function isTerminalAvailable(): boolean {
  return nativeModule() !== null;
}

/** Resolves with the session's id. */
export async function startTerminal(size: TerminalSize, folder: string | null): Promise<string> {
  const { rows, cols } = clampTerminalSize(size.rows, size.cols);
  return requireNative().start(rows, cols, normalizeTerminalCwd(folder) ?? "");
}

/**
 * Resolves with the number of bytes written. Writes reach the session in the order of the calls, and none waits for the
 * answer to the one before: that stands behind all that the program prints, and Ctrl-C may be the next key.
 */
export async function writeTerminal(session: string, text: string): Promise<number> {
  const module = requireNative();
  const bytes = new TextEncoder().encode(text);
  const writes: Promise<number>[] = [];
  for (let start = 0; start < bytes.length; start += INPUT_CHUNK_BYTES) {
    const chunk = bytes.subarray(start, start + INPUT_CHUNK_BYTES);
    writes.push(module.write(session, bytesToBase64(chunk)));
  }
  const accepted = (await Promise.all(writes)).reduce((sum, count) => sum + count, 0);
  if (accepted === bytes.length) return accepted;
  throw new Error(`Terminal hanya menerima ${accepted} dari ${bytes.length} byte input`);
}

export async function resizeTerminal(session: string, size: TerminalSize): Promise<void> {
  const { rows, cols } = clampTerminalSize(size.rows, size.cols);
  await requireNative().resize(session, rows, cols);
}

export async function stopTerminal(session: string): Promise<void> {
  await requireNative().stop(session);
}

/**
 * What a session has printed, which the last load of the page has started, and how it ended; null while
 * it runs. Its subscription follows at once.
 */
export async function recallTerminal(
  session: string,
): Promise<{ output: Uint8Array; exitCode: number | null }> {
  const { output, exitCode } = await requireNative().history(session);
  return { output: base64ToBytes(output), exitCode };
}

/** Resolves with the next connection to the device. */
export function terminalReachable(): Promise<void> {
  return requireNative().nextConnection();
}

/** What a session has told before its first subscription arrives right after it. */
export function subscribeTerminal(
  session: string,
  { onOutput, onExit }: TerminalListeners,
): { remove: () => void } {
  const module = requireNative();
  const subscriptions: { remove: () => void }[] = [];
  if (onOutput) {
    subscriptions.push(
      module.addListener("onOutput", ({ sessionId, data }) => {
        if (sessionId === session) onOutput(base64ToBytes(data));
      }),
    );
  }
  if (onExit) {
    subscriptions.push(
      module.addListener("onExit", ({ sessionId, exitCode }) => {
        if (sessionId === session) onExit(exitCode);
      }),
    );
  }
  module.release(session);
  return {
    remove() {
      for (const subscription of subscriptions) subscription.remove();
    },
  };
}

export async function jalankanGitNative(folder: string, args: string[]): Promise<GitResult> {
  const module = nativeModule();
  if (!module?.jalankanGit) {
    throw new Error(
      'Git belum terpasang di perangkat ini. Pasang dari terminal perangkat dengan "pkg install git" (di Debian "apt install git"), lalu mulai ulang Kawung IDE.',
    );
  }
  return module.jalankanGit(folder, JSON.stringify(args));
}

/** Ends what git still does in the folder; `jalankanGitNative` then gives its result. */
export async function hentikanGitNative(folder: string): Promise<void> {
  await nativeModule()?.hentikanGit?.(folder);
}

/** `args` begins with "db". */
export async function jalankanKwgDbNative(
  folder: string,
  args: string[],
  signal?: AbortSignal,
): Promise<GitResult> {
  const module = nativeModule();
  if (!module?.jalankanKwgDb) {
    throw new Error(`kwg db tidak tersedia. ${NO_DATABASE}`);
  }
  return module.jalankanKwgDb(folder, JSON.stringify(args), signal);
}

/** Payload and answer are JSON texts. */
export async function queryBasisDataNative(
  folder: string,
  connection: string,
  action: string,
  payload: string,
  signal?: AbortSignal,
): Promise<string> {
  const module = nativeModule();
  if (!module?.queryBasisData) {
    throw new Error(`basisData tidak tersedia. ${NO_DATABASE}`);
  }
  return module.queryBasisData(folder, connection, action, payload, signal);
}

export function describeTerminalError(error: unknown): string {
  const message = messageOf(error);
  const known = ERROR_TEXTS.get(codeOf(error));
  if (known !== undefined) return known;
  const marker = "Caused by:";
  const cause = message.lastIndexOf(marker);
  const reason = (cause < 0 ? message : message.slice(cause + marker.length)).trim();
  const isPlain = reason !== "" && reason.length <= MAX_REASON_LENGTH && !INTERNALS.test(reason);
  return isPlain ? reason : "Terjadi galat pada terminal. Coba lagi.";
}

/** The failure says that the session has ended, so there is nothing left to stop. */
export function isSessionOver(error: unknown): boolean {
  return ERROR_TEXTS.get(codeOf(error)) === ENDED;
}

/** The device could not be asked: its sessions may go on. */
export function isOutOfReach(error: unknown): boolean {
  return ["NO_ANSWER", "NO_CHANNEL"].includes(codeOf(error));
}

/** Some failures carry their code only in the message. */
function codeOf(error: unknown): string {
  if (typeof error === "object" && error !== null && "code" in error) {
    if (error.code !== undefined && error.code !== null) return String(error.code);
  }
  return /ERR_TERMINAL_[A-Z]+/.exec(messageOf(error))?.[0] ?? "";
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error ?? "");
}

/** An absolute path without blanks around it and "/" behind it, or null. */
export function normalizeTerminalCwd(value: unknown): string | null {
  if (typeof value !== "string") return null;
  const path = value.trim();
  if (!path.startsWith("/") || path.length > MAX_CWD_LENGTH) return null;
  if (/[\x00-\x1f\x7f]/.test(path)) return null;
  return path.length > 1 ? path.replace(/\/+$/, "") || null : path;
}

export function clampTerminalSize(rows: unknown, cols: unknown): TerminalSize {
  return { rows: clamp(rows, MAX_TERMINAL_ROWS, 24), cols: clamp(cols, MAX_TERMINAL_COLUMNS, 80) };
}

function clamp(value: unknown, most: number, otherwise: number): number {
  if (typeof value !== "number" || !Number.isFinite(value)) return otherwise;
  return Math.min(most, Math.max(1, Math.trunc(value)));
}
