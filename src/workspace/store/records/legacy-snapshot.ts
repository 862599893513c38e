/**
 * Earlier versions kept the whole workspace as one text in key-value storage. It is read once, to
 * become the folder on the device, and then moved to a backup, so that it is neither lost nor taken
 * twice. Nothing here throws: every failure is a result with its reason.
 */
import { reasonOf } from "../../../platform/failure.ts";
import { keyValue } from "../../../platform/key-value.ts";
import { formatBytes } from "../../../platform/numbers.ts";
import { validateWorkspaceData, type WorkspaceImage } from "../../disk/workspace-limits.ts";
import { UNNAMED_WORKSPACE } from "../../model/app-constants.ts";

export type ParsedSnapshot =
  { ok: true; data: WorkspaceImage; name: string } | { ok: false; reason: string };

/** `raw` is the stored text. */
export type LegacySnapshot =
  | { kind: "none" }
  | { kind: "ok"; raw: string; data: WorkspaceImage; name: string }
  | { kind: "corrupt"; raw: string; reason: string }
  /** Storage could not be read: there may be a snapshot. */
  | { kind: "error"; reason: string };

const STORAGE_KEY = "kawung-ide.workspace.v1";
/** In UTF-16 units. */
const MAX_SNAPSHOT_BYTES = 4_194_304;

export async function loadLegacySnapshot(): Promise<LegacySnapshot> {
  let raw: string | null;
  try {
    raw = await keyValue.get(STORAGE_KEY);
  } catch (error) {
    return { kind: "error", reason: `Penyimpanan aplikasi tidak dapat dibaca: ${reasonOf(error)}` };
  }
  if (!raw) return { kind: "none" };
  const parsed = parseSnapshot(raw);
  return parsed.ok
    ? { kind: "ok", raw, data: parsed.data, name: parsed.name }
    : { kind: "corrupt", raw, reason: parsed.reason };
}

export function parseSnapshot(text: string): ParsedSnapshot {
  const refuse = (reason: string): ParsedSnapshot => ({ ok: false, reason });
  if (text.length > MAX_SNAPSHOT_BYTES) {
    return refuse(`snapshot melewati batas lama ${formatBytes(MAX_SNAPSHOT_BYTES)}`);
  }
  let stored: unknown;
  try {
    stored = JSON.parse(text);
  } catch {
    return refuse("JSON snapshot tidak dapat dibaca");
  }
  if (!isRecord(stored) || stored.versi !== 1) return refuse("versi snapshot tidak dikenal");
  const { berkas, folder, namaWorkspace } = stored;
  if (!isRecord(berkas)) return refuse("daftar berkas snapshot tidak valid");
  if (!isTextList(folder)) return refuse("daftar folder snapshot tidak valid");
  // The check below refuses a file whose content is no text.
  const data = { files: berkas as Record<string, string>, dirs: folder };
  const fault = validateWorkspaceData(data);
  if (fault !== null) return refuse(fault);
  const isNamed = typeof namaWorkspace === "string" && namaWorkspace.trim() !== "";
  return { ok: true, data, name: isNamed ? namaWorkspace : UNNAMED_WORKSPACE };
}

/** The snapshot goes only after its copy was read back unchanged. */
export async function backupAndClearLegacy(
  raw: string,
  isCorrupt: boolean,
): Promise<{ ok: true } | { ok: false; reason: string }> {
  if (raw === "") return { ok: true };
  const backupKey = `${STORAGE_KEY}.${isCorrupt ? "corrupt" : "backup"}`;
  try {
    await keyValue.set(backupKey, raw);
    if ((await keyValue.get(backupKey)) !== raw) {
      return { ok: false, reason: "verifikasi backup snapshot gagal" };
    }
    await keyValue.remove(STORAGE_KEY);
    return { ok: true };
  } catch (error) {
    return { ok: false, reason: reasonOf(error) };
  }
}

/** For a reset. The backups stay. */
export async function clearSnapshot(): Promise<void> {
  await keyValue.remove(STORAGE_KEY).catch(() => {});
}

function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((item) => typeof item === "string");
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
