/** Panel bodies whose rows lead to a place in the code. */
import { useMemo } from "react";
import { useStore } from "../../platform/store.ts";
import { TextField } from "../../ui/controls/TextField.tsx";
import type { EditorCore } from "../editor-core.ts";
import type { LanguageTools } from "./language-tools.ts";
import { filterReferences, groupReferences, MAX_DEFINITIONS, MAX_REFERENCES } from "./locations.ts";
import { currentOccurrenceIndex, highlightKindLabel, MAX_OCCURRENCES } from "./occurrences.ts";
import {
  currentSymbolIndex,
  filterSymbols,
  MAX_DEPTH,
  MAX_SYMBOLS,
  symbolKindLabel,
} from "./outline.ts";
import { CodeLine, Muted, PanelHeading, PanelNote, PanelRow } from "./PanelParts.tsx";
import type { LocationsPanel, OccurrencesPanel, SymbolsPanel } from "./panel-state.ts";

interface BodyProps<Panel> {
  editor: EditorCore;
  tools: LanguageTools;
  panel: Panel;
  /** The text has changed since, so the places may have moved. */
  isStale: boolean;
}

const MAX_ROWS = 200;
const MAX_FOLD_ROWS = 100;
const MAX_INDENT = 6;

export function DefinitionsBody({ editor, tools, panel, isStale }: BodyProps<LocationsPanel>) {
  return (
    <>
      <StaleNote isStale={isStale} button="Definisi" />
      {panel.truncated ? (
        <PanelNote>
          Daftar definisi dipotong (maks {MAX_DEFINITIONS}); sebagian definisi tidak ditampilkan.
        </PanelNote>
      ) : null}
      {panel.outside > 0 ? (
        <PanelNote>{panel.outside} definisi di luar workspace tidak ditampilkan.</PanelNote>
      ) : null}
      {panel.items.slice(0, MAX_ROWS).map((item) => (
        <PanelRow
          key={`${item.path}:${item.line}:${item.column}:${item.endColumn}`}
          label={`Ke definisi ${item.path} baris ${item.line} kolom ${item.column}`}
          disabled={isStale}
          onPress={() => tools.goTo(item)}
        >
          <CodeLine line={item.line} text={item.lineText} />
          {item.path === editor.file.path ? null : <Muted> {item.path}</Muted>}
        </PanelRow>
      ))}
    </>
  );
}

export function ReferencesBody({ tools, panel, isStale }: BodyProps<LocationsPanel>) {
  const filter = useStore(tools.state, (state) => state.filter);
  const matching = filterReferences(panel.items, filter);
  const shown = matching.slice(0, MAX_ROWS);
  return (
    <>
      <TextField
        mono
        inBar
        label="Saring rujukan per jalur berkas"
        placeholder="Saring jalur berkas…"
        value={filter}
        onChange={(text) => tools.publish({ filter: text })}
      />
      <StaleNote isStale={isStale} button="Rujukan" />
      {panel.truncated ? (
        <PanelNote>
          Daftar rujukan dipotong (maks {MAX_REFERENCES}); sebagian rujukan tidak ditampilkan.
        </PanelNote>
      ) : null}
      {panel.outside > 0 ? (
        <PanelNote>{panel.outside} rujukan di luar workspace tidak ditampilkan.</PanelNote>
      ) : null}
      {matching.length > shown.length ? (
        <PanelNote>
          {matching.length} rujukan cocok · {shown.length} teratas ditampilkan; persempit saringan.
        </PanelNote>
      ) : null}
      {matching.length === 0 ? (
        <PanelNote>Tidak ada rujukan cocok dengan saringan.</PanelNote>
      ) : null}
      {groupReferences(shown).map(({ path, items }) => {
        const total = matching.filter((item) => item.path === path).length;
        return (
          <div key={path}>
            <PanelHeading>
              {path} ({items.length === total ? total : `${items.length}/${total}`})
            </PanelHeading>
            {items.map((item) => (
              <PanelRow
                key={`${item.line}:${item.column}:${item.endColumn}`}
                label={`Ke rujukan ${path} baris ${item.line} kolom ${item.column}`}
                disabled={isStale}
                onPress={() => tools.goTo(item)}
              >
                <CodeLine line={item.line} text={item.lineText} />
              </PanelRow>
            ))}
          </div>
        );
      })}
    </>
  );
}

export function OccurrencesBody({ editor, tools, panel, isStale }: BodyProps<OccurrencesPanel>) {
  const { items } = panel;
  const lines = useMemo(() => panel.text.split("\n"), [panel.text]);
  const current = useStore(editor.state, ({ caret }) =>
    currentOccurrenceIndex(items, caret.line, caret.col),
  );
  const shown = items.slice(0, MAX_ROWS);
  return (
    <>
      <div style={{ display: "flex", alignItems: "center" }}>
        <PanelRow
          label="Kemunculan sebelumnya"
          disabled={isStale}
          onPress={() => tools.stepOccurrence(-1)}
        >
          ‹ Sebelumnya
        </PanelRow>
        <PanelRow
          label="Kemunculan berikutnya"
          disabled={isStale}
          onPress={() => tools.stepOccurrence(1)}
        >
          Berikutnya ›
        </PanelRow>
        <PanelNote>
          {current < 0 ? `${items.length} kemunculan` : `${current + 1}/${items.length}`}
        </PanelNote>
      </div>
      <StaleNote isStale={isStale} button="Sorotan" />
      {panel.truncated ? (
        <PanelNote>
          Daftar kemunculan dipotong (maks {MAX_OCCURRENCES}); sebagian kemunculan tidak
          ditampilkan.
        </PanelNote>
      ) : null}
      {items.length > shown.length ? (
        <PanelNote>
          {shown.length} kemunculan teratas ditampilkan dari {items.length}; tombol
          Sebelumnya/Berikutnya tetap menelusuri semuanya.
        </PanelNote>
      ) : null}
      {shown.map((item, i) => {
        const kind = highlightKindLabel(item.kind);
        const isCurrent = i === current;
        return (
          <PanelRow
            key={`${item.line}:${item.column}:${item.endColumn}:${item.kind}`}
            label={`Ke kemunculan baris ${item.line} kolom ${item.column}, ${kind}${isCurrent ? ", posisi kursor kini" : ""}`}
            disabled={isStale}
            current={isCurrent}
            onPress={() => tools.goTo(item)}
          >
            {isCurrent ? "● " : ""}
            <CodeLine line={item.line} text={lines[item.line - 1]?.trim() ?? ""} />{" "}
            <Muted>{kind}</Muted>
          </PanelRow>
        );
      })}
    </>
  );
}

export function SymbolsBody({ editor, tools, panel, isStale }: BodyProps<SymbolsPanel>) {
  const filter = useStore(tools.state, (state) => state.filter);
  const { symbols, truncated } = panel.outline;
  const { folds, truncated: foldsTruncated } = panel.folding;
  const current = useStore(
    editor.state,
    ({ caret }) => symbols[currentSymbolIndex(symbols, caret.line)] ?? null,
  );
  const matching = filterSymbols(symbols, filter);
  const shown = matching.slice(0, MAX_ROWS);
  const shownFolds = filter.trim() === "" ? folds.slice(0, MAX_FOLD_ROWS) : [];
  return (
    <>
      <TextField
        mono
        inBar
        label="Saring simbol berkas"
        placeholder="Saring simbol…"
        value={filter}
        onChange={(text) => tools.publish({ filter: text })}
      />
      <StaleNote isStale={isStale} button="Simbol" />
      {truncated ? (
        <PanelNote>
          Daftar simbol dipotong server bahasa/UI (maks {MAX_SYMBOLS} atau kedalaman {MAX_DEPTH});
          sebagian simbol tidak ditampilkan.
        </PanelNote>
      ) : null}
      {matching.length > shown.length ? (
        <PanelNote>
          {matching.length} simbol cocok · {shown.length} teratas ditampilkan; persempit saringan.
        </PanelNote>
      ) : null}
      {matching.length === 0 ? (
        <PanelNote>Tidak ada simbol cocok dengan saringan.</PanelNote>
      ) : null}
      {shown.map((symbol) => {
        const isCurrent = symbol === current;
        return (
          <PanelRow
            key={symbols.indexOf(symbol)}
            label={`Ke simbol ${symbol.name} baris ${symbol.line}${isCurrent ? ", posisi kursor kini" : ""}`}
            disabled={isStale}
            current={isCurrent}
            indent={Math.min(symbol.depth, MAX_INDENT)}
            onPress={() => tools.goTo(symbol)}
          >
            {isCurrent ? "● " : ""}
            {symbol.name}
            {symbol.detail && ` ${symbol.detail}`}{" "}
            <Muted>
              {symbolKindLabel(symbol.kind)} · baris {symbol.line}
              {isCurrent ? " · posisi kini" : ""}
            </Muted>
          </PanelRow>
        );
      })}
      {shownFolds.length > 0 ? (
        <PanelHeading>
          Rentang lipatan ({folds.length}
          {foldsTruncated ? "+, dipotong" : ""}) — ketuk untuk ke awal blok
        </PanelHeading>
      ) : null}
      {shownFolds.length > 0 && folds.length > shownFolds.length ? (
        <PanelNote>
          {shownFolds.length} rentang teratas ditampilkan dari {folds.length}.
        </PanelNote>
      ) : null}
      {shownFolds.map(({ startLine, endLine }) => (
        <PanelRow
          key={`${startLine}-${endLine}`}
          label={`Ke rentang lipatan baris ${startLine} sampai ${endLine}`}
          disabled={isStale}
          onPress={() => tools.goTo({ line: startLine })}
        >
          ▸ baris {startLine}–{endLine}{" "}
          <Muted>{endLine - startLine} baris tersembunyi bila dilipat</Muted>
        </PanelRow>
      ))}
    </>
  );
}

function StaleNote({ isStale, button }: { isStale: boolean; button: string }) {
  if (!isStale) return null;
  return (
    <PanelNote>
      ⚠ Berkas berubah sejak daftar ini dibuat; baris bisa bergeser. Ketuk {button} lagi untuk
      daftar terbaru.
    </PanelNote>
  );
}
