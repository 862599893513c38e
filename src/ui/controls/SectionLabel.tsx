import { styleFactory, useIdeStyles } from "../theme/theme.ts";
import { Pressable } from "./Pressable.tsx";

interface SectionLabelProps {
  title: string;
  eyebrow?: string;
  action?: string;
  onAction?: () => void;
}

/** The heading of a section in settings and lists, with an optional action at its end. */
export function SectionLabel({ title, eyebrow, action, onAction }: SectionLabelProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div style={styles.row}>
      <div style={styles.titles}>
        {eyebrow ? <div style={styles.eyebrow}>{eyebrow}</div> : null}
        <h2 style={styles.title}>{title}</h2>
      </div>
      {action ? (
        <Pressable onPress={onAction} hitSlop={16} style={styles.action}>
          {action}
        </Pressable>
      ) : null}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  row: { display: "flex", alignItems: "center", justifyContent: "space-between", gap: 12 },
  titles: { minWidth: 0 },
  eyebrow: { fontSize: 10, fontWeight: 800, textTransform: "uppercase", color: colors.accent },
  title: { fontSize: 16, fontWeight: 800, color: colors.text },
  action: { flex: "none", fontSize: 12, fontWeight: 800, color: colors.blue },
}));
