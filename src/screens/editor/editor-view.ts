/**
 * What the Editor tab shows over and beside the file: which panel, drawer or question is open. Files,
 * texts and tabs belong to the workspace.
 *
 * The way of a jump: whoever knows a place in a file (palette, search result, problem, definition) calls `jumpTo`.
 * It opens the file and leaves a wish to show the place, which the code editor carries out once.
 */
import {
  createRevealTarget,
  type RevealPlace,
  type RevealTarget,
} from "../../editor/reveal-target.ts";
import { announce } from "../../platform/announcer.ts";
import { appState } from "../../platform/app-state.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { isInFront } from "../../platform/navigation.ts";
import { createStore, useStore } from "../../platform/store.ts";
import type { WorkbenchPanel } from "../../workspace/model/command-palette.ts";
import { currentEditorEpoch, openFile, textPath } from "../../workspace/store.ts";

/** The question for a name. `initial` is what the field starts with. */
export type NameRequest =
  | { kind: "file" | "folder"; initial: string }
  /** Moves as well: the name is a whole path. */
  | { kind: "rename"; target: string };

export interface EditorView {
  readonly panel: WorkbenchPanel | null;
  /** Rises each time that a panel is asked for, also for the one that is open. */
  readonly panels: number;
  /** The panel waits for the focus. */
  readonly entersPanel: boolean;
  readonly drawer: boolean;
  /** What waits in the list of files for the focus. */
  readonly entersRow: string | null;
  readonly menu: boolean;
  readonly search: boolean;
  /** Rises each time that "Cari & Ganti" is asked for: its field has the focus anew. */
  readonly searches: number;
  /** What was asked for last: where only one of them has room beside the code, it is this. */
  readonly newest: "panel" | "search";
  /** The sheet for projects on their way in and out. */
  readonly folders: boolean;
  /** What the palette begins with; another number lets it begin anew. */
  readonly palette: { readonly query: string; readonly number: number } | null;
  readonly request: (NameRequest & { readonly epoch: number }) | null;
  /** Why the last name was refused. */
  readonly refusal: string | null;
  /** The outcome of what was done last, for a moment. */
  readonly notice: string | null;
  /** The place that the editor is to show. */
  readonly reveal: RevealTarget | null;
}

const NOTICE_MS = 3500;

const view = createStore<EditorView>({
  panel: null,
  panels: 0,
  entersPanel: false,
  drawer: false,
  entersRow: null,
  menu: false,
  search: false,
  searches: 0,
  newest: "panel",
  folders: false,
  palette: null,
  request: null,
  refusal: null,
  notice: null,
  reveal: null,
});
let palettes = 0;
let noticeTimer: ReturnType<typeof setTimeout> | undefined;

export const getEditorView = view.get;

/** Renders again only when the picked part changes. */
export function useEditorView<Part>(select: (view: EditorView) => Part): Part {
  return useStore(view, select);
}

export function show(fields: Partial<EditorView>): void {
  const { newest, panels } = view.get();
  const asked = fields.panel ? "panel" : fields.search ? "search" : newest;
  const count = fields.panel ? panels + 1 : panels;
  view.set({ ...view.get(), newest: asked, panels: count, ...fields });
}

export function openPalette(query: string): void {
  show({ palette: { query, number: ++palettes } });
}

export function openSearch(): void {
  show({ search: true, searches: view.get().searches + 1 });
}

export function togglePanel(panel: WorkbenchPanel): void {
  show({ panel: view.get().panel === panel ? null : panel });
}

/** For a menu, which is gone by then: whoever works by keyboard goes on in the panel. */
export function enterPanel(panel: WorkbenchPanel): void {
  show({ panel, entersPanel: hasOwnKeys() });
}

export function askName(request: NameRequest): void {
  show({ request: { ...request, epoch: currentEditorEpoch() }, refusal: null });
}

export function showNotice(notice: string): void {
  if (view.get().notice === notice) return;
  show({ notice });
  announce(notice);
  hideNoticeSoon();
}

/** Behind another screen, or another app, it waits until the user comes back. */
export function hideNoticeSoon(): void {
  clearTimeout(noticeTimer);
  if (view.get().notice === null || !isInFront("/") || appState() === "background") return;
  noticeTimer = setTimeout(() => show({ notice: null }), NOTICE_MS);
}

/** Whoever has a keyboard goes on in the text of the file that he has chosen. */
export function chooseFile(path: string): void {
  const file = textPath(path);
  if (file !== path) showNotice(`${path} adalah tautan ke ${file}.`);
  if (hasOwnKeys()) void jumpTo(path, {});
  else void openFile(path);
}

/** Opens the file and lets the editor show the place. Nothing happens when the file cannot be opened. */
export async function jumpTo(asked: string, place: RevealPlace): Promise<void> {
  const path = textPath(asked);
  const reveal = createRevealTarget(path, place);
  // The file comes up with it.
  show({ reveal });
  const isShown = await openFile(path);
  // While the text was on its way another file was active, which ends the wish.
  if (isShown !== (view.get().reveal === reveal)) show({ reveal: isShown ? reveal : null });
  if (isShown && reveal.focus && reveal.line !== null) announce(`Baris ${reveal.line}`);
}

/** A wish ends with its file: coming back to that file later does not repeat it. */
export function forgetReveal(activePath: string | null): void {
  const { reveal } = view.get();
  if (reveal && reveal.path !== activePath) show({ reveal: null });
}
