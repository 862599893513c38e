/*
 * Shows a spinner and a text while something loads, and a second text when that takes long. One
 * timer sets isLate, which both draws the second text and passes it to the announcer.
 */
import { useEffect, useState } from "react";
import { useAnnouncement } from "../platform/announcer.ts";
import { Spinner } from "../ui/controls/Spinner.tsx";
import { SafeArea } from "../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";

interface WaitingProps {
  text: string;
  /** What is said as well when it takes longer than it should. */
  late: string;
  lateMs: number;
}

/** Fills a screen that is on its way. A quick one shows nothing of this. */
export function Waiting({ text, late, lateMs }: WaitingProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const [isLate, setLate] = useState(false);
  // Unmounting clears the timer, so a quick load never gets to the late text. A changed lateMs
  // starts the wait again, but isLate never goes back.
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), lateMs);
    return () => clearTimeout(timer);
  }, [lateMs]);
  // The late paragraph has no role of its own; this call is what speaks it.
  useAnnouncement(isLate ? late : null);
  return (
    <SafeArea style={styles.view}>
      <div className="appear-late" style={styles.waiting}>
        <Spinner color={colors.accent} />
        <p role="status" style={styles.text}>
          {text}
        </p>
        {isLate ? <p style={styles.text}>{late}</p> : null}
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
