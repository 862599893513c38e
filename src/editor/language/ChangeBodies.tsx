/** Panel bodies that lead to a change of the code, and the change itself before it is made. */
import { useLayoutEffect, useRef } from "react";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { formatBytes } from "../../platform/numbers.ts";
import { useStore } from "../../platform/store.ts";
import { isKeyboardShown, isTextField } from "../../platform/window.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { countLines } from "../../workspace/model/large-file.ts";
import { HISTORY_MAX_TEXT } from "../../workspace/model/local-history.ts";
import { getText, useWorkspace } from "../../workspace/store.ts";
import type { EditorCore } from "../editor-core.ts";
import { FIXES_ARE_STALE, type LanguageTools, RENAME_IS_STALE } from "./language-tools.ts";
import { Muted, PanelHeading, PanelNote, PanelRow } from "./PanelParts.tsx";
import type { DiffPanel, FixesPanel, HistoryPanel } from "./panel-state.ts";
import { diffSummary } from "./text-edits.ts";

interface ToolsProps {
  tools: LanguageTools;
}

export function FixesBody({
  tools,
  panel,
  isStale,
}: ToolsProps & { panel: FixesPanel; isStale: boolean }) {
  return (
    <>
      {isStale ? <PanelNote>⚠ {FIXES_ARE_STALE}</PanelNote> : null}
      {panel.actions.map((action, i) => (
        <PanelRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a fix is told by its place
          key={i}
          opens
          label={`Pratinjau perbaikan: ${action.title}`}
          disabled={isStale}
          onPress={() => tools.previewFix(action)}
        >
          {action.title}
        </PanelRow>
      ))}
    </>
  );
}

export function RenameBody({
  editor,
  tools,
  isStale,
}: ToolsProps & { editor: EditorCore; isStale: boolean }) {
  const { styles } = useIdeStyles(createStyles);
  const { newName, busy } = useStore(tools.state);
  // The name is typed, and its field goes: in the code the keyboard stays open. The old name was marked to
  // show what is meant, and the next key must not replace it.
  useLayoutEffect(() => {
    const marked = editor.selection;
    return () => {
      const { start, end } = editor.selection;
      if (start === marked.start && end === marked.end) editor.goTo({ start: end, end });
      if (isTextField(document.activeElement)) editor.focus();
    };
  }, [editor]);
  const field = useRef<HTMLInputElement>(null);
  // What is typed next is the new name.
  useLayoutEffect(() => field.current?.select(), []);
  return (
    <>
      {isStale ? <PanelNote>⚠ {RENAME_IS_STALE}</PanelNote> : null}
      <div style={styles.rename}>
        <TextField
          ref={field}
          autoFocus
          mono
          inBar
          label="Nama simbol baru"
          value={newName}
          onChange={(text) => tools.publish({ newName: text })}
          onSubmit={() => {
            if (!isStale) void tools.previewRename();
          }}
        />
        <Button
          kind="primary"
          inBar
          keepFocus
          label="Pratinjau ganti nama"
          disabled={busy || isStale}
          onPress={() => tools.previewRename()}
        >
          Pratinjau
        </Button>
      </div>
    </>
  );
}

export function HistoryBody({
  editor,
  tools,
  panel,
}: ToolsProps & { editor: EditorCore; panel: HistoryPanel }) {
  useWorkspace((state) => state.textVersion);
  const current = getText(editor.file.path);
  const date = new Intl.DateTimeFormat("id-ID", { dateStyle: "medium", timeStyle: "short" });
  return panel.entries.map((entry, i) => {
    const time = date.format(entry.at);
    const isCurrent = entry.text === current;
    const size = Math.max(1, Math.round(entry.text.length / 1024));
    return (
      <PanelRow
        // biome-ignore lint/suspicious/noArrayIndexKey: two versions may be of the same moment
        key={i}
        opens
        label={`Pratinjau pulihkan salinan riwayat ${time}${isCurrent ? ", sama dengan isi kini" : ""}`}
        onPress={() => tools.previewRestore(entry, `Pulihkan salinan riwayat ${time}`)}
      >
        {time}{" "}
        <Muted>
          · {countLines(entry.text)} baris · ±{size} KB{isCurrent ? " · isi kini" : ""}
        </Muted>
      </PanelRow>
    );
  });
}

export function DiffBody({
  editor,
  tools,
  panel,
}: ToolsProps & { editor: EditorCore; panel: DiffPanel }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { changes, skippedOutside, restores } = panel;
  const apply = useRef<HTMLButtonElement>(null);
  // Where there are keys, the next Enter answers what is shown here and doesn't write into the code. What is
  // typed after that does.
  useLayoutEffect(() => {
    const button = apply.current;
    if (!hasOwnKeys() && !isKeyboardShown()) return;
    button?.focus({ preventScroll: true });
    return () => {
      if (document.activeElement === button) editor.focus();
    };
  }, [editor]);
  return (
    <>
      {skippedOutside > 0 ? (
        <PanelNote>{skippedOutside} edit di luar workspace dilewati.</PanelNote>
      ) : null}
      {restores && !restores.keepsCurrent ? (
        <PanelNote>
          ⚠ Isi kini melebihi {formatBytes(HISTORY_MAX_TEXT)} sehingga tidak bisa disnapshot ke
          Riwayat lokal sebelum dipulihkan; menerapkan salinan ini mengganti isi kini tanpa salinan
          cadangan (urungkan tetap tersedia selama sesi ini).
        </PanelNote>
      ) : null}
      {changes.map((change) => (
        <div key={change.path}>
          <PanelHeading>
            {change.path} · {change.editCount} edit
          </PanelHeading>
          {diffSummary(change).map((line) => (
            <div
              key={line}
              style={{
                ...styles.line,
                fontFamily: `${monoFamily()}, monospace`,
                color: line.startsWith("+") ? colors.diffAdd : colors.diffDel,
              }}
            >
              {line}
            </div>
          ))}
        </div>
      ))}
      <Button
        ref={apply}
        kind="primary"
        inBar
        keepFocus
        label="Terapkan perubahan"
        onPress={() => void tools.apply()}
        style={styles.apply}
      >
        Terapkan ke {changes.length} berkas
      </Button>
    </>
  );
}

const createStyles = styleFactory(() => ({
  rename: { display: "flex", gap: 6 },
  // In view however long the change is, over the margin below it, too.
  apply: { position: "sticky", bottom: -6, width: "100%", marginTop: 6 },
  line: {
    margin: "0 8px",
    fontSize: 12,
    lineHeight: 1.5,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
}));
