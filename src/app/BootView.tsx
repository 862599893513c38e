/** What the user sees until the workspace is ready, or why it is not. */
import { Button } from "../ui/controls/Button.tsx";
import { Message } from "./Message.tsx";
import { WHAT_HELPS } from "./silent-reload.ts";
import { Waiting } from "./Waiting.tsx";

/** Even a large project on an old phone is there sooner. */
const LONG_MS = 8000;
const STILL_WAITING = `Ini lebih lama dari biasanya: program perangkat belum selesai menjawab. ${WHAT_HELPS}`;

interface BootViewProps {
  error: string | null;
  onRetry: () => void;
  onReset: () => void;
}

export function BootView({ error, onRetry, onReset }: BootViewProps) {
  if (error === null) {
    return <Waiting text="Menyiapkan workspace…" late={STILL_WAITING} lateMs={LONG_MS} />;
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
