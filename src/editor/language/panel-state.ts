/** What the panel below the text can show. `text` is the text that a result was asked for. */
import type { AksiKode } from "../../engine/lsp/protokol.ts";
import type { HistoryVersion } from "../../workspace/model/local-history.ts";
import type { ReferenceList, ShownLocation } from "./locations.ts";
import type { OccurrenceList } from "./occurrences.ts";
import type { FoldList, Outline } from "./outline.ts";
import type { PlannedChange } from "./text-edits.ts";

export interface MessagePanel {
  readonly kind: "pesan";
  readonly title: string;
  readonly text: string;
  /** Only tells that something was done: it goes with the next key, and makes room for what it covers. */
  readonly isNews?: boolean;
}

export interface LocationsPanel extends ReferenceList<ShownLocation> {
  readonly kind: "definisi" | "rujukan";
  /** The word at the caret; may be empty. */
  readonly name: string;
  readonly text: string;
}

export interface OccurrencesPanel extends OccurrenceList {
  readonly kind: "sorotan";
  readonly name: string;
  readonly text: string;
}

export interface SymbolsPanel {
  readonly kind: "simbol";
  readonly outline: Outline;
  readonly folding: FoldList;
  readonly text: string;
}

export interface FixesPanel {
  readonly kind: "perbaikan";
  readonly actions: readonly AksiKode[];
  readonly text: string;
}

export interface RenamePanel {
  readonly kind: "rename-input";
  /** Of the caret, from 1. */
  readonly line: number;
  readonly column: number;
  readonly text: string;
}

export interface HistoryPanel {
  readonly kind: "riwayat";
  /** Newest first. */
  readonly entries: readonly HistoryVersion[];
}

export interface DiffPanel {
  readonly kind: "diff";
  readonly title: string;
  readonly changes: readonly PlannedChange[];
  readonly skippedOutside: number;
  /** For an earlier text that comes back: whether the present one can be kept in its place. */
  readonly restores?: { readonly keepsCurrent: boolean };
}

export type LanguagePanelState =
  | MessagePanel
  | LocationsPanel
  | OccurrencesPanel
  | SymbolsPanel
  | FixesPanel
  | RenamePanel
  | HistoryPanel
  | DiffPanel;

export function panelTitle(panel: LanguagePanelState): string {
  switch (panel.kind) {
    case "rujukan":
      return `Rujukan${countOf(panel)}`;
    case "definisi":
      return `Definisi${countOf(panel)}`;
    case "sorotan":
      return `Kemunculan${countOf(panel)}`;
    case "simbol":
      return `Simbol berkas (${panel.outline.symbols.length})`;
    case "riwayat":
      return `Riwayat lokal (${panel.entries.length})`;
    case "perbaikan":
      return "Perbaikan cepat";
    case "rename-input":
      return "Ganti nama simbol";
    default:
      return panel.title;
  }
}

/** What is said of an answer when it comes. */
export function panelNews(panel: LanguagePanelState): string {
  switch (panel.kind) {
    case "pesan":
      return `${panel.title}\n${panel.text}`;
    case "perbaikan":
      return `${panelTitle(panel)} (${panel.actions.length})`;
    default:
      return panelTitle(panel);
  }
}

function countOf({ name, items, truncated }: LocationsPanel | OccurrencesPanel): string {
  return `${name && ` ${name}`} (${items.length}${truncated ? "+" : ""})`;
}
