/** What the user sees until the workspace is ready, or why it is not. */
import { Spinner } from "../ui/controls/Spinner.tsx";
import { DialogButton } from "../ui/dialog/DialogButton.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";

interface BootViewProps {
  error: string | null;
  onRetry: () => void;
}

export function BootView({ error, onRetry }: BootViewProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  if (error === null) {
    return (
      <SafeArea style={styles.view}>
        {/* A quick start shows nothing of this. */}
        <div className="appear-late" style={styles.waiting}>
          <Spinner color={colors.accent} />
          <p role="status" style={styles.text}>
            Menyiapkan workspace…
          </p>
        </div>
      </SafeArea>
    );
  }
  return (
    <SafeArea style={styles.view}>
      <h1 style={styles.title}>Gagal memulai Kawung IDE</h1>
      <p role="alert" style={styles.error}>
        {error}
      </p>
      <DialogButton
        text="Coba lagi"
        label="Coba lagi memulai workspace"
        kind="primary"
        onPress={onRetry}
        style={styles.button}
      />
    </SafeArea>
  );
}

const createStyles = styleFactory((colors) => ({
  view: {
    alignItems: "center",
    justifyContent: "center",
    gap: 14,
    backgroundColor: colors.canvas,
  },
  waiting: { display: "flex", flexDirection: "column", alignItems: "center", gap: 14 },
  text: { color: colors.muted },
  title: { fontSize: 18, fontWeight: 900, textAlign: "center", color: colors.text },
  error: {
    maxWidth: 440,
    padding: "0 24px",
    textAlign: "center",
    lineHeight: 1.5,
    overflowWrap: "anywhere",
    color: colors.coral,
  },
  button: { flex: "none", minWidth: 200, marginTop: 6 },
}));
