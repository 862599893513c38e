/**
 * What the user asks about his code: each question goes to the language server, and its answer opens the
 * panel below the text. An answer that comes for a text that has changed since never moves the caret and
 * never changes a file.
 */

import type { AksiKode, SuntinganRuangKerja } from "../../engine/lsp/protokol.ts";
import { announce } from "../../platform/announcer.ts";
import { reasonOf } from "../../platform/failure.ts";
import { createStore } from "../../platform/store.ts";
import {
  HISTORY_MAX_ENTRIES,
  HISTORY_MAX_TEXT,
  HISTORY_MIN_INTERVAL_MS,
  type HistoryVersion,
} from "../../workspace/model/local-history.ts";
import {
  applyTextChanges,
  getState,
  getText,
  listHistory,
  lspDefinition,
  lspFolding,
  lspHighlights,
  lspHover,
  lspPrepareRename,
  lspQuickFixes,
  lspReferences,
  lspRename,
  lspSymbols,
  snapshotHistory,
} from "../../workspace/store.ts";
import type { EditorCore } from "../editor-core.ts";
import { wordAt } from "../text/word-at.ts";
import { hoverText } from "./hover-text.ts";
import { definitionsFrom, type RelLocation, referencesFrom, withLines } from "./locations.ts";
import { highlightsFrom, stepOccurrenceIndex } from "./occurrences.ts";
import { foldingFrom, outlineFrom } from "./outline.ts";
import { type LanguagePanelState, panelNews } from "./panel-state.ts";
import { fieldOf, lineSpanOf, textOf } from "./protocol-values.ts";
import { planWorkspaceEdit } from "./text-edits.ts";

export interface LanguageToolsState {
  readonly panel: LanguagePanelState | null;
  /** The answer to a question takes its time. */
  readonly busy: boolean;
  readonly newName: string;
  /** Narrows the references or symbols that are shown. */
  readonly filter: string;
}

/** Text and caret at the moment of a question. */
interface Question {
  readonly text: string;
  /** From 1. */
  readonly line: number;
  readonly col: number;
  readonly name: string;
}

/** A place to go to; lines and columns count from 1. */
interface Target {
  /** This editor's own file unless told otherwise. */
  readonly path?: string;
  readonly line: number;
  readonly column?: number;
  readonly endColumn?: number | null;
}

/** Most answers are there sooner, and buttons that flash would only disturb. */
const BUSY_AFTER_MS = 150;
const VALID_NAME = /^[A-Za-z_$][A-Za-z0-9_$]*$/;
const RENAME = "Ganti nama simbol";
export const RENAME_IS_STALE =
  "Berkas berubah sejak pemeriksaan ganti nama. Ketuk Ganti nama lagi agar simbol yang diganti sesuai posisi terbaru.";
export const FIXES_ARE_STALE =
  "Berkas berubah sejak daftar ini dibuat; perbaikan bisa jatuh ke tempat salah. Ketuk Perbaikan lagi untuk daftar terbaru.";

export class LanguageTools {
  readonly state = createStore<LanguageToolsState>({
    panel: null,
    busy: false,
    newName: "",
    filter: "",
  });
  readonly #editor: EditorCore;
  #isAsking = false;

  constructor(editor: EditorCore) {
    this.#editor = editor;
  }

  publish(fields: Partial<LanguageToolsState>): void {
    this.state.set({ ...this.state.get(), ...fields });
    if (fields.panel) announce(panelNews(fields.panel));
  }

  close(): void {
    this.publish({ panel: null });
  }

  info(): Promise<void> {
    return this.#run(async () => {
      const { text, line, col, name } = this.#ask();
      const answer = await lspHover(this.#path, line - 1, col - 1);
      if (this.#editor.text !== text) {
        this.#say(
          "Info",
          "Berkas berubah selagi info diminta. Ketuk Info lagi untuk posisi terbaru.",
        );
        return;
      }
      const info = hoverText(answer?.contents);
      this.#say(
        name ? `Info: ${name}` : "Info",
        info || "Server bahasa tidak punya info untuk posisi ini.",
      );
    });
  }

  definition(): Promise<void> {
    return this.#run(async () => {
      const { text, line, col, name } = this.#ask();
      const found = definitionsFrom(await lspDefinition(this.#path, line - 1, col - 1));
      const { items, outside } = found;
      if (this.#editor.text !== text) {
        this.#say(
          "Definisi",
          "Berkas berubah selagi definisi dicari; lompatan dibatalkan agar tidak jatuh ke baris yang bergeser. Ketuk Definisi lagi.",
        );
      } else if (items.length === 0) {
        this.#say(
          "Definisi",
          outside > 0
            ? `Definisi hanya ditemukan di luar workspace (${outside}), tidak ditampilkan.`
            : "Definisi tidak ditemukan di workspace ini.",
        );
      } else if (items.length > 1) {
        this.publish({ panel: { kind: "definisi", name, text, ...withLines(found, getText) } });
      } else if (isAt(items[0], this.#path, line, col)) {
        const subject = name && ` ${name}`;
        this.#say(
          "Definisi",
          `Kursor sudah berada di definisi${subject} (baris ${items[0].line}).`,
        );
      } else if (this.#editor.input) {
        // Nobody is led away from another file that he has opened meanwhile.
        this.goTo(items[0]);
      }
    });
  }

  references(): Promise<void> {
    return this.#run(async () => {
      const { text, line, col, name } = this.#ask();
      const found = referencesFrom(await lspReferences(this.#path, line - 1, col - 1));
      if (found.items.length > 0) {
        const panel = { kind: "rujukan", name, text, ...withLines(found, getText) } as const;
        this.publish({ filter: "", panel });
        return;
      }
      this.#say(
        "Rujukan",
        found.outside > 0
          ? `Rujukan hanya ditemukan di luar workspace (${found.outside}), tidak ditampilkan.`
          : "Tidak ada rujukan ditemukan di workspace ini.",
      );
    });
  }

  occurrences(): Promise<void> {
    return this.#run(async () => {
      const { text, line, col, name } = this.#ask();
      const found = highlightsFrom(await lspHighlights(this.#path, line - 1, col - 1));
      if (found.items.length > 0) {
        this.publish({ panel: { kind: "sorotan", name, text, ...found } });
        return;
      }
      this.#say(
        "Sorotan kemunculan",
        "Server bahasa tidak menemukan kemunculan simbol di posisi kursor ini.",
      );
    });
  }

  /** To the occurrence after or before the caret; the panel stays. */
  stepOccurrence(direction: 1 | -1): void {
    const { panel } = this.state.get();
    this.#editor.finishTyping();
    const { text, caret } = this.#editor;
    if (panel?.kind !== "sorotan" || panel.text !== text) return;
    const target = panel.items[stepOccurrenceIndex(panel.items, caret.line, caret.col, direction)];
    if (!target) return;
    this.#showPlace(target.line, target.column, target.endColumn);
  }

  symbols(): Promise<void> {
    return this.#run(async () => {
      const { text } = this.#ask();
      const answers = await Promise.all([lspSymbols(this.#path), lspFolding(this.#path)]);
      const outline = outlineFrom(answers[0]);
      const folding = foldingFrom(answers[1]);
      if (outline.symbols.length > 0 || folding.folds.length > 0) {
        this.publish({ filter: "", panel: { kind: "simbol", text, outline, folding } });
        return;
      }
      this.#say(
        "Simbol berkas",
        "Server bahasa tidak menemukan simbol atau rentang lipatan di berkas ini.",
      );
    });
  }

  fixes(): Promise<void> {
    return this.#run(async () => {
      const { text, line } = this.#ask();
      const actions = await lspQuickFixes(this.#path, line - 1);
      if (actions.length > 0) {
        this.publish({ panel: { kind: "perbaikan", actions, text } });
      } else this.#say("Perbaikan cepat", "Tidak ada perbaikan cepat untuk baris ini.");
    });
  }

  previewFix({ title, edit }: AksiKode): void {
    const { panel } = this.state.get();
    if (panel?.kind !== "perbaikan") return;
    this.#editor.flushCommit();
    if (this.#editor.text !== panel.text) this.#say(title, FIXES_ARE_STALE);
    else this.#showPlan(title, edit);
  }

  rename(): Promise<void> {
    return this.#run(async () => {
      const { text, line, col } = this.#ask();
      const answer = await lspPrepareRename(this.#path, line - 1, col - 1);
      const span = lineSpanOf(fieldOf(answer, "range"));
      const placeholder = textOf(fieldOf(answer, "placeholder"));
      if (this.#editor.text !== text) {
        this.#say(
          RENAME,
          "Berkas berubah selagi pemeriksaan ganti nama. Ketuk Ganti nama lagi untuk posisi terbaru.",
        );
      } else if (!span || !placeholder) {
        this.#say(RENAME, "Tidak ada simbol yang dapat diganti namanya di posisi kursor ini.");
      } else {
        // Marked until its new name is typed.
        this.#editor.finishTyping();
        this.#editor.goToRange(span.line, span.column, span.endColumn);
        const panel = { kind: "rename-input", line, column: col, text } as const;
        this.publish({ newName: placeholder, panel });
      }
    });
  }

  previewRename(): Promise<void> {
    return this.#run(async () => {
      const { panel, newName } = this.state.get();
      if (panel?.kind !== "rename-input") return;
      const { text } = this.#ask();
      const name = newName.trim();
      if (panel.text !== text) {
        this.#say(RENAME, RENAME_IS_STALE);
      } else if (!VALID_NAME.test(name)) {
        this.#say(
          RENAME,
          "Nama baru harus pengenal valid (huruf Latin, angka, garis bawah, atau $, tidak diawali angka). Kata kunci dan bentrokan diperiksa server bahasa.",
        );
      } else {
        const version = getState().textVersion;
        const edit = await lspRename(this.#path, panel.line - 1, panel.column - 1, name);
        this.#editor.flushCommit();
        // Offsets of an edit fit only the texts that it was made for, here in any file.
        if (getState().textVersion !== version) this.#say(RENAME, RENAME_IS_STALE);
        else this.#showPlan(`Ganti nama menjadi ${name}`, edit);
      }
    });
  }

  history(): Promise<void> {
    return this.#run(async () => {
      this.#editor.flushCommit();
      const entries = await listHistory(getState().workspaceName, this.#path);
      if (entries.length > 0) this.publish({ panel: { kind: "riwayat", entries } });
      else {
        this.#say(
          "Riwayat lokal",
          `Belum ada salinan riwayat untuk berkas ini. Salinan dibuat otomatis sebelum perubahan disimpan (maks ${HISTORY_MAX_ENTRIES}, berjeda ${HISTORY_MIN_INTERVAL_MS / 1000} detik).`,
        );
      }
    });
  }

  previewRestore({ text: after }: HistoryVersion, title: string): void {
    this.#editor.flushCommit();
    const path = this.#path;
    const before = getText(path);
    if (before === after) {
      this.#say("Riwayat lokal", "Salinan riwayat ini sama dengan isi kini.");
      return;
    }
    this.publish({
      panel: {
        kind: "diff",
        title,
        changes: [{ path, before, after, editCount: 1 }],
        skippedOutside: 0,
        restores: { keepsCurrent: before.length <= HISTORY_MAX_TEXT },
      },
    });
  }

  /** The workspace refuses all of it when one of the files has another text by now. */
  apply(): Promise<void> {
    return this.#run(async () => {
      const { panel } = this.state.get();
      if (panel?.kind !== "diff") return;
      this.#editor.finishTyping();
      if (panel.restores) {
        void snapshotHistory(getState().workspaceName, this.#path, getText(this.#path), true);
      }
      const result = await applyTextChanges(panel.changes);
      const text = result.ok
        ? `Diterapkan ke ${panel.changes.length} berkas. Urungkan tersedia per berkas.`
        : result.message;
      this.publish({ panel: { kind: "pesan", title: panel.title, text, isNews: result.ok } });
    });
  }

  /** Closes the panel and goes on in the text there, or in another file. */
  goTo({ path = this.#path, line, column = 1, endColumn = null }: Target): void {
    this.close();
    if (path !== this.#path) {
      this.#editor.file.onNavigate?.(path, line, column, endColumn);
      return;
    }
    this.#editor.finishTyping();
    this.#showPlace(line, column, endColumn);
  }

  #showPlace(line: number, column: number, endColumn: number | null): void {
    this.#editor.goToStart(line, column, endColumn);
    this.#editor.focus();
    announce(`Baris ${line}`);
  }

  get #path(): string {
    return this.#editor.file.path;
  }

  /** One question at a time. Whatever goes wrong is told in the panel. */
  async #run(action: () => Promise<void>): Promise<void> {
    if (this.#isAsking) return;
    this.#isAsking = true;
    const timer = setTimeout(() => this.publish({ busy: true }), BUSY_AFTER_MS);
    try {
      await action();
    } catch (error) {
      this.#say("Fitur bahasa", reasonOf(error));
    } finally {
      this.#isAsking = false;
      clearTimeout(timer);
      this.publish({ busy: false });
    }
  }

  #ask(): Question {
    this.#editor.flushCommit();
    const { text, caret } = this.#editor;
    return { text, line: caret.line, col: caret.col, name: wordAt(text, caret.offset) };
  }

  #say(title: string, text: string): void {
    this.publish({ panel: { kind: "pesan", title, text } });
  }

  #showPlan(title: string, edit: SuntinganRuangKerja | null): void {
    const files = new Set(getState().files);
    const plan = planWorkspaceEdit(edit, (path) => (files.has(path) ? getText(path) : null));
    if ("error" in plan) this.#say(title, plan.error);
    else if (plan.changes.length === 0) {
      this.#say(title, "Tidak ada perubahan yang dihasilkan server bahasa.");
    } else this.publish({ panel: { kind: "diff", title, ...plan } });
  }
}

function isAt(item: RelLocation, path: string, line: number, col: number): boolean {
  if (item.path !== path || item.line !== line) return false;
  return item.column <= col && col < item.endColumn;
}
