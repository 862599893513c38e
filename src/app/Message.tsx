import type { ReactNode } from "react";
import { IdeMark } from "../ui/controls/IdeMark.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";

interface MessageProps {
  title: string;
  text: string;
  /** Something went wrong; said at once by screen readers. */
  error?: boolean;
  /** The buttons that lead on. */
  children: ReactNode;
}

/** Fills the window when the app itself cannot be shown. */
export function Message({ title, text, error = false, children }: MessageProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <SafeArea edges={["top", "right", "bottom", "left"]} style={styles.view}>
      <IdeMark />
      <h1 style={styles.title}>{title}</h1>
      <p
        className="selectable"
        role={error ? "alert" : "status"}
        style={error ? styles.error : styles.text}
      >
        {text}
      </p>
      <div style={styles.buttons}>{children}</div>
    </SafeArea>
  );
}

const createStyles = styleFactory((colors) => {
  const text = {
    maxWidth: 360,
    padding: "0 24px",
    textAlign: "center",
    lineHeight: 1.5,
    overflowWrap: "anywhere",
  } as const;
  return {
    view: {
      alignItems: "center",
      justifyContent: "center",
      gap: 12,
      backgroundColor: colors.canvas,
    },
    title: { marginTop: 6, fontSize: 18, fontWeight: 900, textAlign: "center", color: colors.text },
    text: { ...text, color: colors.muted },
    error: { ...text, color: colors.coral },
    buttons: { display: "flex", flexDirection: "column", gap: 10, width: 280, marginTop: 8 },
  };
});
