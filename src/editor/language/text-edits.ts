/** Turns the language server's edits into whole texts, which the workspace writes all or not at all. */
import type { SuntinganRuangKerja, SuntinganTeks } from "../../engine/lsp/protokol.ts";
import type { TextChange } from "../../workspace/store.ts";
import { relPathFromUri } from "./locations.ts";

export interface PlannedChange extends TextChange {
  readonly editCount: number;
}

export type EditPlan =
  | { readonly changes: readonly PlannedChange[]; readonly skippedOutside: number }
  | { readonly error: string };

/** An edit by offsets. */
interface PlacedEdit {
  readonly start: number;
  readonly end: number;
  readonly newText: string;
}

const MAX_SUMMARY_LINES = 6;

/** Null when the edits don't fit the text or each other. */
export function applyTextEdits(text: string, edits: readonly SuntinganTeks[]): string | null {
  // The server's first line begins behind the byte-order mark.
  const lineStarts = [text.startsWith("\ufeff") ? 1 : 0];
  for (let at = text.indexOf("\n"); at >= 0; at = text.indexOf("\n", at + 1)) {
    lineStarts.push(at + 1);
  }
  const offsetOf = ({ line, character }: SuntinganTeks["range"]["start"]): number | null => {
    const start = lineStarts[line];
    if (start === undefined || character < 0) return null;
    const nextStart = lineStarts[line + 1] ?? text.length + 1;
    return Math.min(start + character, nextStart - 1);
  };
  const placed: PlacedEdit[] = [];
  for (const { range, newText } of edits) {
    const start = offsetOf(range.start);
    const end = offsetOf(range.end);
    if (start === null || end === null || end < start) return null;
    placed.push({ start, end, newText });
  }
  // The sort is stable: what is inserted at one place stands there in the order of the list.
  placed.sort((a, b) => a.start - b.start || a.end - b.end);
  const pieces: string[] = [];
  let copied = 0;
  for (const { start, end, newText } of placed) {
    if (start < copied) return null;
    pieces.push(text.slice(copied, start), newText);
    copied = end;
  }
  return pieces.join("") + text.slice(copied);
}

/** `read` gives a file's text as the server has it, or null for a file that the editor doesn't know. */
export function planWorkspaceEdit(
  edit: SuntinganRuangKerja | null,
  read: (path: string) => string | null,
): EditPlan {
  const changes: PlannedChange[] = [];
  let skippedOutside = 0;
  for (const [uri, edits] of Object.entries(edit?.changes ?? {})) {
    if (!edits?.length) continue;
    const path = relPathFromUri(uri);
    if (path === null) {
      skippedOutside += edits.length;
      continue;
    }
    const before = read(path);
    if (before === null) return { error: `Berkas ${path} tidak ada di workspace editor.` };
    const after = applyTextEdits(before, edits);
    if (after === null) {
      return {
        error: `Edit bahasa untuk ${path} tidak valid terhadap isi terkini. Tidak ada yang diubah.`,
      };
    }
    if (after !== before) changes.push({ path, before, after, editCount: edits.length });
  }
  const { compare } = new Intl.Collator();
  return { changes: changes.sort((a, b) => compare(a.path, b.path)), skippedOutside };
}

/** The first lines that differ, compared place by place. */
export function diffSummary({ before, after }: TextChange): string[] {
  const oldLines = before.split("\n");
  const newLines = after.split("\n");
  const summary: string[] = [];
  for (let i = 0; i < Math.max(oldLines.length, newLines.length); i++) {
    if (oldLines[i] === newLines[i]) continue;
    if (i < oldLines.length) summary.push(`- ${i + 1}: ${oldLines[i].trim()}`);
    if (i < newLines.length) summary.push(`+ ${i + 1}: ${newLines[i].trim()}`);
    if (summary.length >= MAX_SUMMARY_LINES) break;
  }
  return summary.slice(0, MAX_SUMMARY_LINES);
}
