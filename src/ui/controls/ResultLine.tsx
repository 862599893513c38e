import { useEffect, useRef } from "react";
import { useAnnouncement } from "../../platform/announcer.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../theme/theme.ts";

/** How something went that cannot be seen otherwise. It comes into view, wherever its screen stands. */
export function ResultLine({ ok, message }: { ok: boolean; message: string }) {
  const { styles } = useIdeStyles(createStyles);
  const line = useRef<HTMLParagraphElement>(null);
  useAnnouncement(message);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another message is news, too
  useEffect(() => {
    line.current?.scrollIntoView({ block: "nearest", behavior: "smooth" });
  }, [message]);
  return (
    <p ref={line} className="selectable" style={ok ? styles.success : styles.failure}>
      {`${ok ? "✔" : "✖"} ${message}`}
    </p>
  );
}

const createStyles = styleFactory((colors) => {
  const line = {
    scrollMargin: 16,
    padding: 10,
    borderRadius: RADIUS.control,
    fontSize: 12,
    lineHeight: "18px",
    overflowWrap: "anywhere",
  } as const;
  return {
    success: { ...line, color: colors.accent, backgroundColor: colors.accentSoft },
    failure: { ...line, color: colors.coral, backgroundColor: colors.coralSoft },
  };
});
