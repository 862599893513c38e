/** The interactive console: its output, the keys beside the soft keyboard, and the command line. */

import { type KeyboardEvent, useCallback, useState } from "react";
import { jadiSatuBaris } from "../../host/shell/baris.ts";
import { useStore } from "../../platform/store.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { PLAIN_INPUT } from "../../ui/controls/plain-input.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import * as workspace from "../../workspace/store.ts";
import { ConsoleKeys } from "./ConsoleKeys.tsx";
import { ConsoleOutput } from "./ConsoleOutput.tsx";
import { ConsoleInput } from "./console-input.ts";
import { InputElementField } from "./line-field.ts";
import { useRunning } from "./use-running.ts";

/** Fills its place. Each pane has a line of its own; all show the same output. */
export function ConsolePane() {
  const { styles } = useIdeStyles(createStyles);
  const [field] = useState(() => new InputElementField());
  const [input] = useState(
    () => new ConsoleInput(field, { ...workspace, isRunning: () => workspace.getState().running }),
  );
  return (
    <div className="console" style={styles.pane}>
      <ConsoleOutput />
      <div style={styles.controls}>
        <div className="console-keys" style={styles.keys}>
          <ConsoleKeys input={input} />
        </div>
        <StopButton input={input} />
        <CommandLine input={input} field={field} />
      </div>
      <ModifierHint input={input} />
    </div>
  );
}

/** Beside the keys, which scroll. Where these have no room it stands before the line. */
function StopButton({ input }: { input: ConsoleInput }) {
  const { styles } = useIdeStyles(createStyles);
  const running = workspace.useWorkspace((state) => state.running);
  if (!running) return null;
  return (
    <Button
      kind="destructiveChoice"
      icon="stop"
      label="Hentikan (Ctrl+C)"
      keepFocus
      onPress={() => {
        input.release();
        workspace.stopRun();
      }}
      style={styles.stop}
    />
  );
}

function CommandLine({ input, field }: { input: ConsoleInput; field: InputElementField }) {
  const { styles } = useIdeStyles(createStyles);
  const prompt = workspace.useWorkspace((state) => state.prompt);
  const running = useRunning();
  const attach = useCallback(
    (element: HTMLInputElement) =>
      field.attach(
        element,
        () => input.hasMoved(),
        () => input.hasChanged(),
        (text) => input.insert(jadiSatuBaris(text)),
      ),
    [field, input],
  );
  const font = { fontFamily: `${monoFamily()}, monospace` };
  return (
    <form
      className="console-line"
      style={styles.row}
      onSubmit={(event) => {
        event.preventDefault();
        input.submit();
      }}
    >
      <span style={{ ...styles.prompt, ...font }}>{prompt} $</span>
      <input
        ref={attach}
        aria-label="Masukan konsol"
        placeholder={
          running ? "berjalan… Ctrl+C untuk hentikan" : "ketik perintah, mis. kwg bantuan"
        }
        {...PLAIN_INPUT}
        enterKeyHint="send"
        onKeyDown={(event) => {
          if (!event.nativeEvent.isComposing && handleKey(input, event)) event.preventDefault();
        }}
        style={{ ...styles.field, ...font }}
      />
      <Button
        kind="primary"
        icon="keyboard-return"
        label="Jalankan perintah"
        disabled={running}
        keepFocus
        onPress={() => input.submit()}
      />
    </form>
  );
}

/** What a real keyboard sends; false leaves the key to the browser. */
function handleKey(input: ConsoleInput, event: KeyboardEvent<HTMLInputElement>): boolean {
  const { key, ctrlKey, altKey, shiftKey, metaKey, currentTarget } = event;
  if (ctrlKey || altKey) {
    const { selectionStart, selectionEnd } = currentTarget;
    const isCopying = key.toLowerCase() === "c" && selectionStart !== selectionEnd;
    return !metaKey && !isCopying && input.pressKey(key, { ctrl: ctrlKey, alt: altKey });
  }
  // There is nothing to complete, and the way on must not end here.
  if (key === "Tab" && currentTarget.value === "") return false;
  if (key === "Tab" && !shiftKey) input.complete();
  else if (key === "ArrowUp") input.browse(-1);
  else if (key === "ArrowDown") input.browse(1);
  // In an empty line it closes the panel.
  else if (key === "Escape" && currentTarget.value !== "") input.dropLine();
  else return false;
  return true;
}

function ModifierHint({ input }: { input: ConsoleInput }) {
  const { styles } = useIdeStyles(createStyles);
  const { ctrl, alt } = useStore(input.modifiers);
  return (
    <p role="status" style={styles.hint}>
      {ctrl || alt
        ? `${ctrl ? "Ctrl" : "Alt"} aktif: tekan huruf pada keyboard atau tombol panah.`
        : null}
    </p>
  );
}

const createStyles = styleFactory((colors) => ({
  // Scrolls where it is too low for the output and the line.
  pane: { display: "flex", flexDirection: "column", flex: 1, minHeight: 0, overflowY: "auto" },
  controls: {
    position: "sticky",
    zIndex: 1,
    bottom: 0,
    display: "flex",
    flexWrap: "wrap",
    flex: "none",
    alignItems: "end",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  // Not nothing, or it would find room beside the line.
  keys: { flex: "1 0 1px", minWidth: 0 },
  stop: { margin: "0 8px" },
  row: {
    display: "flex",
    flex: "1 0 100%",
    alignItems: "center",
    boxSizing: "border-box",
    minWidth: 0,
    gap: 8,
    padding: "8px 8px 0 12px",
    borderTop: `1px solid ${colors.line}`,
  },
  prompt: {
    flex: "none",
    maxWidth: 110,
    overflow: "hidden",
    color: colors.accent,
    fontSize: 14,
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 36,
    padding: 0,
    border: 0,
    background: "none",
    color: colors.text,
    fontSize: 14,
  },
  // Has its place also while it is empty: the keys above must not move under the finger.
  hint: {
    flex: "none",
    height: 16,
    padding: "0 12px",
    overflow: "hidden",
    backgroundColor: colors.bar,
    color: colors.amber,
    fontSize: 11,
    lineHeight: "15px",
    whiteSpace: "nowrap",
    textOverflow: "ellipsis",
  },
}));
