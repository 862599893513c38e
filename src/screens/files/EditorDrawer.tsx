/** A panel that covers the left part of the screen; a tap beside it closes it. */
import { type ReactNode, useId } from "react";
import { useInsets } from "../../platform/insets.ts";
import { Modal } from "../../platform/modal.tsx";
import { Button } from "../../ui/controls/Button.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";

interface EditorDrawerProps {
  visible: boolean;
  title: string;
  subtitle?: string;
  onClose: () => void;
  children: ReactNode;
}

/**
 * `visible` concerns the modal alone; everything else goes on to the panel. `onClose` serves both,
 * for going back and for the close button.
 */
export function EditorDrawer({ visible, onClose, ...rest }: EditorDrawerProps) {
  return (
    <Modal visible={visible} onBack={onClose}>
      <DrawerPanel onClose={onClose} {...rest} />
    </Modal>
  );
}

function DrawerPanel({ title, subtitle, onClose, children }: Omit<EditorDrawerProps, "visible">) {
  const { styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const titleId = useId();
  // The panel touches the top, left and bottom edges of the window, so its padding grows with the
  // insets there. With a left inset of 0 it is 14, with 30 it is 38; at the bottom an inset of 0
  // gives 12 and one of 34 gives 34. The right edge lies within the window and needs no inset.
  const clearance = {
    paddingTop: insets.top + 8,
    paddingRight: 14,
    paddingBottom: Math.max(insets.bottom, 12),
    paddingLeft: Math.max(14, insets.left + 8),
  };
  return (
    <div style={styles.backdrop}>
      <div
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        style={{ ...styles.panel, ...clearance }}
      >
        <header style={styles.header}>
          <div style={styles.titles}>
            <h2 id={titleId} style={styles.title}>
              {title}
            </h2>
            {subtitle ? <p style={styles.subtitle}>{subtitle}</p> : null}
          </div>
          <Button icon="close" label="Tutup" onPress={onClose} />
        </header>
        {children}
      </div>
    </div>
  );
}

/**
 * `pointerEvents` is inherited, so the panel has to set "auto" again or its own buttons would not
 * react. The width gives way on narrow screens: in a layer of 400 px, 86% leaves 344, and from
 * about 419 px on the panel has its full 360. Its padding is part of that width through
 * "border-box".
 */
const createStyles = styleFactory((colors) => ({
  backdrop: {
    position: "absolute",
    inset: 0,
    display: "flex",
    backgroundColor: colors.backdrop,
    // A tap beside the panel reaches the layer below, which closes it.
    pointerEvents: "none",
  },
  panel: {
    display: "flex",
    flexDirection: "column",
    boxSizing: "border-box",
    width: 360,
    maxWidth: "86%",
    borderRight: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    pointerEvents: "auto",
  },
  header: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    gap: 8,
    minHeight: 52,
    borderBottom: `1px solid ${colors.line}`,
  },
  titles: { flex: 1, minWidth: 0, padding: "6px 0" },
  title: { fontSize: 17, lineHeight: "23px", fontWeight: 900, color: colors.text },
  subtitle: { fontSize: 12, lineHeight: "16px", color: colors.muted, overflowWrap: "anywhere" },
}));
