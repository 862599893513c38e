/** Shows the dialog at the head of the queue. Mounted once, for the whole life of the app. */
import { useInsets } from "../../platform/insets.ts";
import { Modal } from "../../platform/modal.tsx";
import { useWindowSize } from "../../platform/window.ts";
import { Button } from "../controls/Button.tsx";
import { isCompactHeight } from "../layout/metrics.ts";
import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { ModalCard } from "./ModalCard.tsx";
import {
  type AppDialog,
  appDialogButtonKind,
  dismissAppDialog,
  pressAppDialogButton,
  useAppDialog,
} from "./queue.ts";

/** Padding, gaps, a title line and three lines of message. */
const ABOVE_CHOICES = 140;

export function AppDialogHost() {
  const dialog = useAppDialog();
  return (
    <Modal visible={dialog !== null} fade onBack={dismissAppDialog}>
      {dialog ? <DialogCard key={dialog.id} dialog={dialog} /> : null}
    </Modal>
  );
}

function DialogCard({ dialog: { title, message, buttons } }: { dialog: AppDialog }) {
  const { styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const window = useWindowSize();
  const inRow = buttons.length <= 2;
  const clearance = {
    top: insets.top + 16,
    right: Math.max(20, insets.right + 8),
    bottom: insets.bottom + 16,
    left: Math.max(20, insets.left + 8),
  };
  const choicesHeight = window.height - clearance.top - clearance.bottom - ABOVE_CHOICES;
  const isLow = isCompactHeight(window.height);
  const choices = isLow ? styles.pairs : styles.column;
  return (
    <ModalCard title={title} clearance={clearance}>
      {message ? <div style={styles.message}>{message}</div> : null}
      <div style={inRow ? styles.row : { ...choices, maxHeight: choicesHeight }}>
        {buttons.map((button, index) => {
          const kind = appDialogButtonKind(button, buttons.length);
          const apart = !isLow && kind === "cancel" && index === buttons.length - 1;
          return (
            <Button
              once
              keepFocus
              key={button.text}
              kind={kind}
              onPress={() => pressAppDialogButton(button)}
              style={inRow ? { flex: 1 } : { marginTop: apart ? 4 : 0 }}
            >
              {button.text}
            </Button>
          );
        })}
      </div>
    </ModalCard>
  );
}

const createStyles = styleFactory((colors) => ({
  // The message gives way first; the choices never take its last lines.
  message: {
    flex: "0 1000 auto",
    minHeight: 0,
    overflowY: "auto",
    fontSize: 13,
    lineHeight: "19px",
    color: colors.muted,
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
  },
  row: { display: "flex", flex: "none", gap: 10 },
  column: {
    display: "flex",
    flexDirection: "column",
    flex: "0 1 auto",
    gap: 8,
    minHeight: 0,
    overflowY: "auto",
  },
  // On a phone held sideways all of them are in view.
  pairs: {
    display: "grid",
    gridTemplateColumns: "1fr 1fr",
    flex: "0 1 auto",
    gap: 8,
    minHeight: 0,
    overflowY: "auto",
  },
}));
