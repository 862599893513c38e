/** What the user sees until the workspace is ready, or why it is not. */

import { Button } from "../ui/controls/Button.tsx";
import { Spinner } from "../ui/controls/Spinner.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";
import { Message } from "./Message.tsx";

interface BootViewProps {
  error: string | null;
  onRetry: () => void;
  onReset: () => void;
}

export function BootView({ error, onRetry, onReset }: BootViewProps) {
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
    <Message title="Gagal memulai Kawung IDE" text={error} error>
      <Button once keepFocus label="Coba lagi memulai workspace" kind="primary" onPress={onRetry}>
        Coba lagi
      </Button>
      <Button
        once
        keepFocus
        label="Reset workspace ke proyek contoh"
        kind="cancel"
        onPress={onReset}
      >
        Reset workspace
      </Button>
    </Message>
  );
}

const createStyles = styleFactory((colors) => ({
  view: { alignItems: "center", justifyContent: "center", backgroundColor: colors.canvas },
  waiting: { display: "flex", flexDirection: "column", alignItems: "center", gap: 14 },
  text: { color: colors.muted },
}));
