/** The sheet from which projects go in and out. Its host runs the transfers and keeps what they say. */
import { useId } from "react";
import { canPickFolder } from "../../platform/device-picker.ts";
import { useInsets } from "../../platform/insets.ts";
import { Modal } from "../../platform/modal.tsx";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon, type IconName } from "../../ui/controls/Icon.tsx";
import { ResultLine } from "../../ui/controls/ResultLine.tsx";
import { Spinner } from "../../ui/controls/Spinner.tsx";
import { RADIUS, styleFactory, useIdeStyles, useIdeTheme } from "../../ui/theme/theme.ts";

/**
 * All that the sheet shows and reports. It keeps no state of its own, so closing and opening it
 * loses nothing that the host still holds.
 */
interface SheetContent {
  workspaceName: string;
  fileCount: number;
  /** A transfer is running. */
  busy: boolean;
  /** What the last transfer has to say. */
  message: string | null;
  /**
   * Only "galat" makes the message a failure; without a kind it is shown as a success.
   */
  messageKind?: "sukses" | "galat";
  /**
   * Shown only while busy, so a text left from an earlier transfer doesn't appear.
   */
  progress: string | null;
  /** The running transfer can still be cancelled. */
  canCancel: boolean;
  onImport: () => void;
  onExport: () => void;
  onExportZip: () => void;
  /**
   * Only asks for the transfer to be cancelled; the sheet stays open until onClose is called.
   */
  onCancel: () => void;
  /**
   * Called by the close button and by the modal's way back, also while a transfer runs.
   */
  onClose: () => void;
}

export function WorkspaceFolderSheet({ visible, ...rest }: SheetContent & { visible: boolean }) {
  return (
    <Modal visible={visible} onBack={rest.onClose}>
      <Sheet {...rest} />
    </Modal>
  );
}

function Sheet({ onClose, ...content }: SheetContent) {
  const { styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const titleId = useId();
  // Keeps the content clear of the screen's insets without falling below the usual padding. A
  // right inset of 0 gives 18, one of 24 gives 32; a bottom inset of 8 gives 12, one of 34 gives
  // 34.
  const clearance = {
    paddingRight: Math.max(18, insets.right + 8),
    paddingBottom: Math.max(12, insets.bottom),
    paddingLeft: Math.max(18, insets.left + 8),
  };
  return (
    <div style={styles.backdrop}>
      <div
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        className="sheet"
        style={{ ...styles.sheet, ...clearance }}
      >
        <span aria-hidden="true" style={styles.handle} />
        <header style={styles.header}>
          <h2 id={titleId} style={styles.title}>
            Folder &amp; penyimpanan
          </h2>
          <Button icon="close" label="Tutup" onPress={onClose} />
        </header>
        <div style={styles.body}>
          <SheetBody {...content} />
        </div>
      </div>
    </div>
  );
}

/**
 * The part that scrolls. Both the folder export and the closing hint depend on canPickFolder:
 * where no folder can be picked, the button is left out and the hint points to the ZIP. Import and
 * ZIP export are offered either way.
 */
function SheetBody(content: Omit<SheetContent, "onClose">) {
  const { workspaceName, fileCount, busy, message, messageKind, progress, canCancel } = content;
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <>
      <h3 style={styles.label}>WORKSPACE AKTIF</h3>
      <div style={styles.workspace}>
        <Icon name="folder" size={24} color={colors.accent} />
        <div style={styles.texts}>
          <p style={styles.name}>{workspaceName}</p>
          <p style={styles.hint}>{fileCount} berkas total · salinan lokal aplikasi</p>
        </div>
      </div>
      <h3 style={styles.label}>FOLDER PERANGKAT</h3>
      <TransferButton
        icon="folder-open"
        text="Impor folder perangkat"
        busy={busy}
        spins
        onPress={content.onImport}
      />
      {canPickFolder() ? (
        <TransferButton
          icon="save-alt"
          text="Ekspor workspace ke folder"
          busy={busy}
          onPress={content.onExport}
        />
      ) : null}
      <TransferButton
        icon="archive"
        text="Ekspor workspace sebagai ZIP"
        busy={busy}
        onPress={content.onExportZip}
      />
      {busy && progress ? (
        <p role="status" style={styles.progress}>
          {progress}
        </p>
      ) : null}
      {canCancel ? (
        <Button
          kind="destructiveChoice"
          label="Batalkan impor atau ekspor"
          onPress={content.onCancel}
        >
          Batalkan
        </Button>
      ) : null}
      {message ? <ResultLine ok={messageKind !== "galat"} message={message} /> : null}
      <p style={styles.hint}>
        {canPickFolder()
          ? "Impor menyalin seluruh folder; ekspor menimpa nama yang sama. Android 11+."
          : "Browser ini tidak dapat menulis ke folder perangkat: ekspor sebagai ZIP akan diunduh."}
      </p>
    </>
  );
}

interface TransferButtonProps {
  icon: IconName;
  text: string;
  /**
   * The same value goes to all three buttons, so none of them can start a second transfer while
   * one runs.
   */
  busy: boolean;
  /** Shows that something is running in the icon's place. */
  spins?: boolean;
  onPress: () => void;
}

/**
 * While busy, a button that spins gives up its icon for the spinner, and the others keep theirs,
 * disabled. Only the import button spins, so it shows the activity of an export, too.
 */
function TransferButton({ icon, text, busy, spins = false, onPress }: TransferButtonProps) {
  const { colors } = useIdeTheme();
  return (
    <Button
      icon={busy && spins ? undefined : icon}
      disabled={busy}
      onPress={onPress}
      once
      style={{ justifyContent: "start", gap: 12 }}
    >
      {busy && spins ? <Spinner size={20} color={colors.accent} /> : null}
      {text}
    </Button>
  );
}

/**
 * The backdrop lets touches through, so the sheet has to switch them on again for itself. The
 * sheet grows to at most 94% of the height; its handle and header keep their size, and the body,
 * which may shrink because of its minHeight of 0, scrolls instead. Progress text keeps its line
 * breaks, and long names break anywhere rather than widen the sheet.
 */
const createStyles = styleFactory((colors) => ({
  backdrop: {
    position: "absolute",
    inset: 0,
    display: "flex",
    alignItems: "flex-end",
    justifyContent: "center",
    backgroundColor: colors.backdrop,
    // A tap above the sheet reaches the layer below, which closes it.
    pointerEvents: "none",
  },
  sheet: {
    display: "flex",
    flexDirection: "column",
    boxSizing: "border-box",
    width: "100%",
    maxWidth: 560,
    maxHeight: "94%",
    borderRadius: `${RADIUS.card}px ${RADIUS.card}px 0 0`,
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
    pointerEvents: "auto",
  },
  handle: {
    flex: "none",
    alignSelf: "center",
    width: 36,
    height: 4,
    marginTop: 8,
    borderRadius: 2,
    backgroundColor: colors.line,
  },
  header: { display: "flex", alignItems: "center", flex: "none", minHeight: 52 },
  title: { flex: 1, fontSize: 17, fontWeight: 900, color: colors.text },
  body: {
    display: "flex",
    flexDirection: "column",
    gap: 10,
    minHeight: 0,
    overflowY: "auto",
    paddingBottom: 4,
  },
  label: { flex: "none", marginTop: 6, fontSize: 11, fontWeight: 800, color: colors.muted },
  workspace: { display: "flex", alignItems: "center", flex: "none", gap: 12, minHeight: 48 },
  texts: { minWidth: 0 },
  name: { fontSize: 14, fontWeight: 800, overflowWrap: "anywhere", color: colors.text },
  hint: { flex: "none", fontSize: 12, lineHeight: "17px", color: colors.muted },
  progress: {
    flex: "none",
    fontSize: 13,
    lineHeight: "18px",
    overflowWrap: "anywhere",
    whiteSpace: "pre-line",
    color: colors.muted,
  },
}));
