/** What can be done with the code at the caret, in one row that is pushed sideways. */
import { memo, type Ref, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useMouseAlone } from "../../platform/input-devices.ts";
import { useStore } from "../../platform/store.ts";
import { SideScroll } from "../../ui/controls/SideScroll.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { isKawungPath } from "../../workspace/model/language-packs.ts";
import { type Diagnostic, severityOf } from "../../workspace/model/problems.ts";
import {
  cancelSnippet,
  nextSnippetStop,
  previousSnippetStop,
} from "../completion/completion-actions.ts";
import { type SnippetSession, snippetProgress } from "../completion/snippet-session.ts";
import type { EditorCore } from "../editor-core.ts";
import type { LanguageTools } from "../language/language-tools.ts";
import type { Caret, CaretRecord } from "../text/caret.ts";
import { expandSelection, selectLines, selectWord } from "../text/selection-commands.ts";
import { EditorKey } from "./EditorKey.tsx";
import { openFind } from "./find-actions.ts";
import { Keys } from "./KeyRow.tsx";
import { lineKeysFor } from "./row-keys.ts";
import { changeSelection } from "./selection-actions.ts";
import { useLatest } from "./use-latest.ts";

export interface ToolStripProps {
  editor: EditorCore;
  tools: LanguageTools;
  /** Absent until the text has been checked. */
  diagnostics?: readonly Diagnostic[];
}

/** Keeps its room: the keys beside it must not move when the first check is done. */
const UNKNOWN = { visibility: "hidden" } as const;

/** A caret that has not moved for so long is not being typed with … */
const CARET_REST_MS = 300;
/** … and one that was put elsewhere rests at once: the keys shall stand still before a thumb arrives. */
const TAP_REST_MS = 50;

export function ToolStrip({ editor, tools, diagnostics }: ToolStripProps) {
  const snippet = useStore(editor.state, (state) => state.snippet);
  const isLarge = useStore(editor.state, (state) => state.isLarge);
  const busy = useStore(tools.state, (state) => state.busy);
  const latest = useLatest(editor);
  const latestTools = useLatest(tools);
  const caret = useRestingCaret(editor);
  const isAtDesk = useMouseAlone();
  const { path, language, readOnly } = editor.file;
  const latestDiagnostics = useLatest(diagnostics);
  const fixes = useRef<HTMLButtonElement>(null);
  const rested = useRef<CaretRecord>(null);
  // Whoever goes to a line with a problem, or comes from their list, wants the cure. While he types, stays there or
  // selects nothing moves: his finger may be on its way to a key of this row.
  useEffect(() => {
    const before = rested.current;
    rested.current = caret;
    const { focused, selection } = editor.state.get();
    const isElsewhere = before?.text === caret.text && before.line !== caret.line;
    if (focused && (!isElsewhere || selection.start !== selection.end)) return;
    const isOnProblem = latestDiagnostics()?.some((problem) => isOnLine(problem, caret.line));
    if (isOnProblem) fixes.current?.scrollIntoView({ block: "nearest", inline: "center" });
  }, [editor, caret, latestDiagnostics]);
  return (
    <SideScroll role="toolbar" aria-label="Alat editor">
      <Position language={language} caret={caret} diagnostics={diagnostics} />
      {isKawungPath(path) && !isLarge ? (
        <LanguageKeys latest={latestTools} busy={busy} readOnly={readOnly} fixesRef={fixes} />
      ) : null}
      {snippet ? <SnippetKeys editor={editor} snippet={snippet} /> : null}
      <TextKeys latest={latest} />
      <EditorKey
        isTool
        label="Riwayat lokal berkas ini"
        disabled={busy}
        onPress={() => tools.history()}
      >
        Riwayat
      </EditorKey>
      {isAtDesk ? (
        <Keys keysOf={lineKeysFor} latest={latest} language={language} readOnly={readOnly} />
      ) : null}
    </SideScroll>
  );
}

const TextKeys = memo(function TextKeys({ latest }: { latest: () => EditorCore }) {
  return (
    <>
      <EditorKey
        isTool
        label="Pilih baris utuh"
        hint="Memilih baris kursor seluruhnya; ketuk lagi menambah baris berikutnya"
        onPress={() => changeSelection(latest(), selectLines)}
      >
        Pilih baris
      </EditorKey>
      <EditorKey
        isTool
        label="Perluas seleksi ke kurung"
        hint="Memilih isi kurung terdekat; ketuk lagi termasuk kurungnya lalu kurung luarnya"
        onPress={() => changeSelection(latest(), expandSelection)}
      >
        Pilih kurung
      </EditorKey>
      <EditorKey
        isTool
        label="Pilih kata di kursor"
        hint="Memilih kata tempat kursor berada"
        onPress={() => changeSelection(latest(), selectWord)}
      >
        Pilih kata
      </EditorKey>
      <EditorKey
        isTool
        label="Cari di berkas ini"
        hint="Membuka bar pencarian teks di berkas aktif"
        onPress={() => openFind(latest())}
      >
        Cari
      </EditorKey>
    </>
  );
});

/** Nobody reads the numbers while they run, and every key would have to wait for them. */
function useRestingCaret(editor: EditorCore): CaretRecord {
  const [caret, setCaret] = useState(editor.caret);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let shown = editor.caret;
    const show = () => {
      shown = editor.caret;
      setCaret(shown);
    };
    const unsubscribe = editor.state.subscribe(() => {
      clearTimeout(timer);
      timer = setTimeout(show, editor.text === shown.text ? TAP_REST_MS : CARET_REST_MS);
    });
    // A file that is opened at a place has its caret there before anybody listens.
    show();
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [editor]);
  return caret;
}

/** `line` counts from 1. */
function isOnLine({ range: { start, end } }: Diagnostic, line: number): boolean {
  return start.line < line && line <= end.line + 1;
}

interface PositionProps extends Pick<ToolStripProps, "diagnostics"> {
  language: string;
  caret: Caret;
}

function Position({ language, caret: { line, col }, diagnostics }: PositionProps) {
  const { styles } = useIdeStyles(createStyles);
  const problems = diagnostics?.filter((diagnostic) => severityOf(diagnostic) <= 2).length ?? 0;
  const problemText = problems > 0 ? `${problems} masalah` : "tanpa masalah";
  return (
    <div
      role="img"
      aria-label={`${language}, baris ${line}, kolom ${col}${diagnostics ? `, ${problemText}` : ""}`}
      style={styles.position}
    >
      <div>
        {language} · B{line},K{col}
      </div>
      <div style={diagnostics ? (problems > 0 ? styles.problems : undefined) : UNKNOWN}>
        {problemText}
      </div>
    </div>
  );
}

interface LanguageKeysProps {
  latest: () => LanguageTools;
  busy: boolean;
  readOnly: boolean;
  fixesRef: Ref<HTMLButtonElement>;
}

const LanguageKeys = memo(function LanguageKeys({
  latest,
  busy,
  readOnly,
  fixesRef,
}: LanguageKeysProps) {
  const keys = [
    { caption: "Info", press: () => latest().info() },
    { caption: "Definisi", press: () => latest().definition() },
    { caption: "Rujukan", press: () => latest().references() },
    { caption: "Sorotan", label: "Sorotan kemunculan", press: () => latest().occurrences() },
    { caption: "Simbol", press: () => latest().symbols() },
    { caption: "Perbaikan", press: () => latest().fixes(), edits: true, ref: fixesRef },
    { caption: "Ganti nama", press: () => latest().rename(), edits: true },
  ];
  return keys.map(({ caption, label = caption, press, edits = false, ref }) => (
    <EditorKey
      key={caption}
      ref={ref}
      isTool
      label={`Fitur bahasa: ${label}`}
      disabled={busy || (edits && readOnly)}
      onPress={press}
    >
      {busy ? "…" : caption}
    </EditorKey>
  ));
});

function SnippetKeys({ editor, snippet }: { editor: EditorCore; snippet: SnippetSession }) {
  const { index, stops } = snippet;
  const { current, next, total, isLast } = snippetProgress(index, stops.length);
  const keys = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    keys.current?.scrollIntoView({ block: "nearest", inline: "center" });
  }, []);
  return (
    <span ref={keys} style={{ display: "flex", flex: "none" }}>
      {index > 0 ? (
        <EditorKey
          isTool
          label={`Penanda isian snippet sebelumnya, ${index} dari ${total}`}
          hint="Memilih penanda isian snippet sebelumnya"
          onPress={() => previousSnippetStop(editor)}
        >
          ‹
        </EditorKey>
      ) : null}
      <EditorKey
        isTool
        selected
        label={
          isLast
            ? "Selesaikan snippet, ke posisi akhir"
            : `Penanda isian snippet berikutnya, ${next} dari ${total}`
        }
        hint="Memilih penanda isian snippet selanjutnya"
        onPress={() => nextSnippetStop(editor)}
      >
        {isLast ? "Selesai ▸" : `Berikutnya ${current}/${total} ▸`}
      </EditorKey>
      <EditorKey
        isTool
        label="Batalkan sesi snippet"
        hint="Mengakhiri navigasi penanda isian tanpa mengubah teks"
        onPress={() => cancelSnippet(editor)}
      >
        ✕
      </EditorKey>
    </span>
  );
}

const createStyles = styleFactory((colors) => ({
  position: {
    flex: "none",
    padding: "0 8px 0 4px",
    color: colors.muted,
    fontSize: 11,
    whiteSpace: "nowrap",
    fontVariantNumeric: "tabular-nums",
  },
  problems: { color: colors.amber },
}));
