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
      <div style={styles.content}>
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
      </div>
    </SafeArea>
  );
}

const createStyles = styleFactory((colors) => {
  // Where the window is low, a long text scrolls and leaves the buttons in view.
  const text = {
    minHeight: 0,
    maxWidth: 360,
    overflowY: "auto",
    padding: "0 24px",
    textAlign: "center",
    lineHeight: 1.5,
    overflowWrap: "anywhere",
  } as const;
  return {
    view: { justifyContent: "center", backgroundColor: colors.canvas },
    content: {
      display: "flex",
      flexDirection: "column",
      alignItems: "center",
      gap: 12,
      boxSizing: "border-box",
      maxHeight: "100%",
      padding: "12px 0",
    },
    title: {
      flex: "none",
      marginTop: 6,
      fontSize: 18,
      fontWeight: 900,
      textAlign: "center",
      color: colors.text,
    },
    text: { ...text, color: colors.muted },
    error: { ...text, color: colors.coral },
    buttons: {
      display: "flex",
      flex: "none",
      flexDirection: "column",
      gap: 10,
      width: 280,
      marginTop: 8,
    },
  };
});
