import { styleFactory, useIdeStyles } from "../theme/theme.ts";

/** How something went that cannot be seen otherwise. */
export function ResultLine({ ok, message }: { ok: boolean; message: string }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <p role="status" className="selectable" style={ok ? styles.success : styles.failure}>
      {`${ok ? "✔" : "✖"} ${message}`}
    </p>
  );
}

const createStyles = styleFactory((colors) => {
  const line = {
    padding: 10,
    borderRadius: 8,
    fontSize: 12,
    lineHeight: "18px",
    overflowWrap: "anywhere",
  } as const;
  return {
    success: { ...line, color: colors.accent, backgroundColor: colors.accentSoft },
    failure: { ...line, color: colors.coral, backgroundColor: colors.coralSoft },
  };
});
