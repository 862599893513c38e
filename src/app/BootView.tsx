/** What the user sees until the workspace is ready, or why it is not. */
import { useEffect, useState } from "react";
import { useAnnouncement } from "../platform/announcer.ts";
import { Button } from "../ui/controls/Button.tsx";
import { Spinner } from "../ui/controls/Spinner.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";
import { Message } from "./Message.tsx";
import { WHAT_HELPS } from "./silent-reload.ts";

/** Even a large project on an old phone is there sooner. */
const LONG_MS = 8000;
const STILL_WAITING = `Ini lebih lama dari biasanya: program perangkat belum selesai menjawab. ${WHAT_HELPS}`;

interface BootViewProps {
  error: string | null;
  onRetry: () => void;
  onReset: () => void;
}

export function BootView({ error, onRetry, onReset }: BootViewProps) {
  if (error === null) return <Waiting />;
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

function Waiting() {
  const { colors, styles } = useIdeStyles(createStyles);
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), LONG_MS);
    return () => clearTimeout(timer);
  }, []);
  useAnnouncement(isLong ? STILL_WAITING : null);
  return (
    <SafeArea style={styles.view}>
      {/* A quick start shows nothing of this. */}
      <div className="appear-late" style={styles.waiting}>
        <Spinner color={colors.accent} />
        <p role="status" style={styles.text}>
          Menyiapkan workspace…
        </p>
        {isLong ? <p style={styles.text}>{STILL_WAITING}</p> : null}
      </div>
    </SafeArea>
  );
}

const createStyles = styleFactory((colors) => ({
  view: { alignItems: "center", justifyContent: "center", backgroundColor: colors.canvas },
  waiting: { display: "flex", flexDirection: "column", alignItems: "center", gap: 14 },
  text: {
    maxWidth: 360,
    padding: "0 24px",
    textAlign: "center",
    lineHeight: 1.5,
    color: colors.muted,
  },
}));
