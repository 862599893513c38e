/** Asks for one line of text. The caller checks what is submitted and closes the prompt. */

import { useEffect, useId, useRef, useState } from "react";
import { useInsets } from "../../platform/insets.ts";
import { Modal } from "../../platform/modal.tsx";
import { Button } from "../controls/Button.tsx";
import { TextField } from "../controls/TextField.tsx";
import { useKeyboardHeight } from "../layout/keyboard.ts";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { ModalCard } from "./ModalCard.tsx";

interface FormProps {
  title: string;
  hint?: string;
  /** What the field holds when the prompt opens. */
  initial: string;
  confirmLabel: string;
  /** Why the last submitted text was refused. */
  error?: string | null;
  /** What the last submitted text still waits for. It goes on when the prompt is closed. */
  progress?: string | null;
  onSubmit: (text: string) => void;
  onClose: () => void;
}

type Defaulted = "initial" | "confirmLabel";

export type NamePromptProps = { visible: boolean } & Omit<FormProps, Defaulted> &
  Partial<Pick<FormProps, Defaulted>>;

export function NamePrompt({
  visible,
  initial = "",
  confirmLabel = "Simpan",
  ...rest
}: NamePromptProps) {
  return (
    <Modal visible={visible} fade onBack={rest.onClose}>
      <NamePromptForm
        key={`${visible}:${initial}`}
        initial={initial}
        confirmLabel={confirmLabel}
        {...rest}
      />
    </Modal>
  );
}

function NamePromptForm({
  title,
  hint,
  initial,
  confirmLabel,
  error,
  progress,
  onSubmit,
  onClose,
}: FormProps) {
  const { styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const keyboard = useKeyboardHeight(insets.bottom);
  const [text, setText] = useState(initial);
  const hintId = useId();
  const field = useRef<HTMLInputElement>(null);
  const refusal = useRef<HTMLDivElement>(null);
  // The new name is typed over the old one, and the file stays in its folder and keeps its ending.
  useEffect(() => field.current?.setSelectionRange(...nameIn(initial)), [initial]);
  // On a low window the card scrolls; what is typed, and why it was refused, must stay in view.
  // biome-ignore lint/correctness/useExhaustiveDependencies: both change what fits into the card
  useEffect(() => {
    field.current?.scrollIntoView({ block: "nearest" });
    refusal.current?.scrollIntoView({ block: "nearest" });
  }, [keyboard, error]);
  const clearance = {
    top: insets.top + 12,
    right: Math.max(16, insets.right + 8),
    bottom: 12 + keyboard,
    left: Math.max(16, insets.left + 8),
  };
  return (
    <ModalCard title={title} clearance={clearance} scrolls>
      {hint ? (
        <div id={hintId} className="spare-hint" style={styles.hint}>
          {hint}
        </div>
      ) : null}
      <TextField
        ref={field}
        autoFocus
        mono
        label={title}
        aria-describedby={hint ? hintId : undefined}
        aria-invalid={error ? true : undefined}
        value={text}
        onChange={setText}
        onSubmit={() => onSubmit(text)}
      />
      {error ? (
        <div ref={refusal} role="alert" style={styles.error}>
          {error}
        </div>
      ) : null}
      {progress ? <div style={styles.hint}>{progress}</div> : null}
      <div style={styles.buttons}>
        <Button once keepFocus kind="cancel" onPress={onClose} style={{ flex: 1 }}>
          {progress ? "Tutup" : "Batal"}
        </Button>
        <Button once keepFocus kind="primary" onPress={() => onSubmit(text)} style={{ flex: 1 }}>
          {confirmLabel}
        </Button>
      </div>
    </ModalCard>
  );
}

/** From where to where a path's last name stands, without its ending. */
function nameIn(path: string): [start: number, end: number] {
  const start = path.lastIndexOf("/") + 1;
  const dot = path.lastIndexOf(".");
  return [start, dot > start ? dot : path.length];
}

const createStyles = styleFactory((colors) => ({
  hint: { flex: "none", fontSize: 12, lineHeight: "17px", color: colors.muted },
  error: { flex: "none", fontSize: 12, color: colors.coral, overflowWrap: "anywhere" },
  buttons: { display: "flex", flex: "none", gap: 10 },
}));
