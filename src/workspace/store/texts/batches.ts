/** Changes of several files at once: all of them happen, or none. */
import { formatSource } from "../../../host/engine-facade.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { tryTo } from "../../disk/disk-layout.ts";
import { isFormattablePath, normalizeFormatResult } from "../../model/format-result.ts";
import { refreshFromDisk } from "../project/disk-refresh.ts";
import { reasonNotText } from "../project/openable.ts";
import { absPath, currentProject, fileExists } from "../project/project.ts";
import { getState, type OperationResult, refuse } from "../state.ts";
import { recordStep } from "./histories.ts";
import { failureOf } from "./save-status.ts";
import { flushPendingEditorEdits, writeText } from "./saving.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { getText, isUnwritten } from "./texts.ts";

/** One file of an all-or-nothing change: `before` is the text that it must still have. */
export interface TextChange {
  readonly path: string;
  readonly before: string;
  readonly after: string;
}

export type FormatOutcome = { ok: true; changed: boolean } | { ok: false; message: string };

/** Of an engine's error message, in UTF-16 units. */
const MAX_REASON = 500;

/** All or nothing; each changed file gets one undo step. */
export function applyTextChanges(changes: readonly TextChange[]): OperationResult {
  flushPendingEditorEdits({ endsWord: true });
  const project = currentProject();
  if (project === null) return refuse("Workspace belum siap.");
  const { disk, memory } = project;
  if (getState().running) {
    return refuse("Perintah sedang berjalan. Hentikan dulu sebelum mengganti teks.");
  }
  refreshFromDisk();
  const missing = changes.filter(({ path }) => memory.loadedText(absPath(path)) === null);
  return disk.inOneGo(
    missing.map(({ path }) => path),
    () => {
      const fault = faultOf(changes);
      if (fault !== null) return refuse(fault);
      const real = changes.filter(isReal);
      tryTo(() => disk.replaceTexts(real));
      // Only where that failed does this write anything, and find out what is wrong.
      return writeAll(real);
    },
  );
}

let formatting: Promise<FormatOutcome> | null = null;

/** Long files take a moment; whoever asks again meanwhile gets the same outcome. */
export function formatActive(): Promise<FormatOutcome> {
  formatting ??= format().finally(() => {
    formatting = null;
  });
  return formatting;
}

async function format(): Promise<FormatOutcome> {
  flushPendingEditorEdits({ endsWord: true });
  const { activePath: path } = getState();
  if (path === null) return refuse("Tidak ada berkas aktif.");
  const fault = faultOfFormatting(path);
  if (fault !== null) return refuse(fault);
  const before = getText(path);
  let result: unknown;
  try {
    result = await formatSource(before);
  } catch (error) {
    const reason = reasonOf(error);
    return refuse(reason.length > MAX_REASON ? `${reason.slice(0, MAX_REASON)}…` : reason);
  }
  const checked = normalizeFormatResult(result, before);
  if (!checked.ok) return checked;
  if (!checked.changed) return { ok: true, changed: false };
  flushPendingEditorEdits({ endsWord: true });
  const late = faultOfFormatting(path);
  if (late !== null) return refuse(late);
  if (getText(path) !== before) {
    return refuse(`${path} berubah selagi dirapikan. Ketuk Format lagi.`);
  }
  const written = applyTextChanges([{ path, before, after: checked.text }]);
  return written.ok ? { ok: true, changed: true } : written;
}

/** Why a file may not be formatted now, or null. */
function faultOfFormatting(path: string): string | null {
  if (!isFormattablePath(path)) {
    return "Pemformat Kawung hanya merapikan berkas .indo dan rute.kwg (komponen .kwg dan blok html/klien memang belum diformat).";
  }
  if (!fileExists(path)) {
    return `${path} tidak ditemukan di workspace; tidak ada yang diformat.`;
  }
  const { running, externalConflicts } = getState();
  if (running) {
    return "Perintah sedang berjalan. Hentikan dulu sebelum memformat, agar berkas tidak berubah di tengah jalan.";
  }
  return externalConflicts.has(path)
    ? `${path} sedang konflik dengan versi disk. Selesaikan konfliknya dulu; format tidak menimpa salah satu versi.`
    : null;
}

/** The first reason why nothing may be written, or null. */
function faultOf(changes: readonly TextChange[]): string | null {
  const seen = new Set<string>();
  for (const { path, before } of changes) {
    if (seen.has(path)) return `Perubahan ganda untuk ${path}.`;
    seen.add(path);
    if (!fileExists(path)) {
      return `${path} sudah tidak ada. Cari ulang, tidak ada berkas yang diubah.`;
    }
    if (getText(path) !== before) {
      return `${path} berubah sejak pencarian. Cari ulang, tidak ada berkas yang diubah.`;
    }
    const reason = isUnwritten(path) ? null : reasonNotText(path);
    if (reason !== null) return `${path} bukan teks (${reason}). Tidak ada berkas yang diubah.`;
  }
  return null;
}

function isReal({ before, after }: TextChange): boolean {
  return before !== after;
}

function writeAll(changes: readonly TextChange[]): OperationResult {
  for (const [i, { path, after }] of changes.entries()) {
    if (writeText(path, after)) continue;
    const written = changes.slice(0, i);
    const kept = written.reverse().filter((change) => !writeText(change.path, change.before));
    recordSteps(kept);
    return refuse(failureMessage(path, written.length > 0, kept));
  }
  recordSteps(changes);
  return { ok: true };
}

function failureMessage(path: string, isPartial: boolean, kept: readonly TextChange[]): string {
  if (kept.length > 0) {
    const names = kept.map((change) => change.path).join(", ");
    return `Gagal menulis ${path}; teks baru tetap ada di ${names}. Urungkan di berkas itu bila perlu.`;
  }
  const reason = isPartial ? null : failureOf(path);
  return reason ?? `Gagal menulis ${path}; perubahan lain dikembalikan.`;
}

function recordSteps(changes: readonly TextChange[]): void {
  for (const { path, before } of changes) recordStep(path, before);
  publishHistoryAvailability();
}
