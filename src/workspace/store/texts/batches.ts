/** Changes of several files at once: all of them happen, or none. */
import { formatSource } from "../../../host/engine-facade.ts";
import { answersAgain, isSilence } from "../../../platform/device-channel.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { formatCount } from "../../../platform/numbers.ts";
import { isFormattablePath, normalizeFormatResult } from "../../model/format-result.ts";
import { bringsTooLongLine, MAX_LINE_CHARS } from "../../model/large-file.ts";
import { reasonNotText } from "../project/openable.ts";
import { currentProject, fileExists, type Project } from "../project/project.ts";
import { saidWhileSlow } from "../slow-work.ts";
import { getState, type OperationResult, refuse } from "../state.ts";
import { refreshFromDisk } from "./disk-refresh.ts";
import { handOverEdits, WORKSPACE_CHANGED } from "./editor-flushers.ts";
import { endEditGroup, recordSteps } from "./histories.ts";
import { readTexts } from "./project-texts.ts";
import { failureOf as failureOfSaving } from "./save-status.ts";
import { editsSaved } from "./saving.ts";
import { failureMessage, replaceTexts } from "./sending.ts";
import { publishHistoryAvailability } from "./text-changes.ts";
import { getText, setContent } from "./texts.ts";

/** One file of an all-or-nothing change: `before` is the text that it must still have. */
export interface TextChange {
  readonly path: string;
  readonly before: string;
  readonly after: string;
}

/** A change that stays, and why. */
export interface KeptChange extends TextChange {
  readonly error: unknown;
}

interface Refused {
  readonly path: string;
  readonly error: unknown;
}

export type FormatOutcome = { ok: true; changed: boolean } | { ok: false; message: string };

/** Of an engine's error message, in UTF-16 units. */
const MAX_REASON = 500;
/** Of old and new texts in one request, in UTF-16 units. */
const GROUP_LENGTH = 4 * 1024 * 1024;

/** All or nothing; each changed file gets one undo step. */
export function applyTextChanges(changes: readonly TextChange[]): Promise<OperationResult> {
  return saidWhileSlow("Menulis perubahan", apply(changes));
}

async function apply(changes: readonly TextChange[]): Promise<OperationResult> {
  await editsSaved({ endsWord: true });
  await refreshFromDisk();
  const project = currentProject();
  if (project === null) return refuse("Workspace belum siap.");
  const fault = await faultOf(changes).catch(reasonOf);
  if (getState().running) {
    return refuse("Perintah sedang berjalan. Hentikan dulu sebelum mengganti teks.");
  }
  if (currentProject() !== project) return refuse(WORKSPACE_CHANGED);
  if (fault !== null) return refuse(fault);
  return writeAll(
    project,
    changes.filter(({ before, after }) => before !== after),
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

/** What is typed meanwhile is formatted as well: then it begins anew. */
async function format(): Promise<FormatOutcome> {
  for (;;) {
    handOverEdits({ endsWord: true });
    const { activePath: path } = getState();
    if (path === null) return refuse("Tidak ada berkas aktif.");
    const fault = faultOfFormatting(path);
    if (fault !== null) return refuse(fault);
    const before = getText(path);
    const isNews = () => {
      // Keyboards take up a word again on their own, and would put it back into the old text.
      handOverEdits({ endsWord: true });
      return getState().activePath !== path || getText(path) !== before;
    };
    let result: unknown;
    try {
      result = await formatSource(before);
    } catch (error) {
      if (isNews()) continue;
      const reason = reasonOf(error);
      return refuse(reason.length > MAX_REASON ? `${reason.slice(0, MAX_REASON)}…` : reason);
    }
    if (isNews()) continue;
    const checked = normalizeFormatResult(result, before);
    if (!checked.ok) return checked;
    if (!checked.changed) return { ok: true, changed: false };
    // As if it was typed, but for a step of its own.
    endEditGroup(path);
    const isSaved = setContent(path, checked.text);
    endEditGroup(path);
    if (await isSaved) return { ok: true, changed: true };
    return refuse(failureOfSaving(path) ?? `${path} berubah selagi diformat.`);
  }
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
async function faultOf(changes: readonly TextChange[]): Promise<string | null> {
  const read = await readTexts(changes.map(({ path }) => path));
  const texts = new Map(read.map(({ path, content }) => [path, content]));
  const seen = new Set<string>();
  for (const { path, before, after } of changes) {
    if (seen.has(path)) return `Perubahan ganda untuk ${path}.`;
    seen.add(path);
    if (!fileExists(path)) {
      return `${path} sudah tidak ada. Cari ulang, tidak ada berkas yang diubah.`;
    }
    const text = texts.get(path);
    if (text === undefined) {
      const reason = reasonNotText(path) ?? "baru saja berubah";
      return `${path} bukan teks (${reason}). Tidak ada berkas yang diubah.`;
    }
    if (text !== before) {
      return `${path} berubah sejak pencarian. Cari ulang, tidak ada berkas yang diubah.`;
    }
    if (bringsTooLongLine(before, after)) {
      return `Satu baris di ${path} akan terlalu panjang (batas ${formatCount(MAX_LINE_CHARS)} karakter), dan editor tidak dapat membukanya lagi. Tidak ada berkas yang diubah.`;
    }
  }
  return null;
}

async function writeAll(
  project: Project,
  changes: readonly TextChange[],
): Promise<OperationResult> {
  const written: TextChange[] = [];
  let refusal: Refused | null = null;
  for (const group of inGroups(changes)) refusal ??= await writeGroup(project, group, written);
  if (refusal === null) {
    makeUndoable(written);
    return { ok: true };
  }
  const kept = await takeBack(project, written);
  makeUndoable(kept);
  return refuse(failureOf(refusal, written.length > 0, kept));
}

/** Puts what was written into `written`. Only where all together fail, each by itself finds out why. */
async function writeGroup(
  project: Project,
  group: readonly TextChange[],
  written: TextChange[],
): Promise<Refused | null> {
  try {
    await replaceTexts(project, group);
    written.push(...group);
    return null;
  } catch (error) {
    // The files may have their new texts, which the host then confirms.
    if (isSilence(error)) await answersAgain();
  }
  for (const change of group) {
    try {
      await replaceTexts(project, [change]);
      written.push(change);
    } catch (error) {
      return { path: change.path, error };
    }
  }
  return null;
}

/** Gives the changes that stay: somebody has written into their files since, or the disk refuses. */
export async function takeBack(
  project: Project,
  changes: readonly TextChange[],
): Promise<KeptChange[]> {
  const kept: KeptChange[] = [];
  for (const group of inGroups(changes)) {
    const putBack = (some: readonly TextChange[]) =>
      replaceTexts(
        project,
        some.map(({ path, before, after }) => ({ path, before: after, after: before })),
      );
    try {
      await putBack(group);
    } catch {
      for (const change of group) {
        await putBack([change]).catch((error) => kept.push({ ...change, error }));
      }
    }
  }
  return kept;
}

function failureOf(
  { path, error }: Refused,
  isPartial: boolean,
  kept: readonly TextChange[],
): string {
  if (kept.length > 0) {
    const names = kept.map((change) => change.path).join(", ");
    return `Gagal menulis ${path}; teks baru tetap ada di ${names}. Urungkan di berkas itu bila perlu.`;
  }
  return isPartial
    ? `Gagal menulis ${path}; perubahan lain dikembalikan.`
    : (failureOfSaving(path) ?? failureMessage(path, error));
}

function makeUndoable(changes: readonly TextChange[]): void {
  recordSteps(changes);
  publishHistoryAvailability();
}

function inGroups(changes: readonly TextChange[]): TextChange[][] {
  const groups: TextChange[][] = [];
  let length = Number.POSITIVE_INFINITY;
  for (const change of changes) {
    const own = change.before.length + change.after.length;
    if (length + own > GROUP_LENGTH) {
      groups.push([]);
      length = 0;
    }
    groups.at(-1)?.push(change);
    length += own;
  }
  return groups;
}
