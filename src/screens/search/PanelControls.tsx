/** The small parts that the search panel and its preview share. */
import type { ReactNode } from "react";
import type { SkippedFile } from "../../search/search-filter.ts";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, TOUCH, useIdeStyles } from "../../ui/theme/theme.ts";
import { fileCountLabel, MAX_LISTED_FILES } from "./search-panel-model.ts";

interface ToggleProps {
  glyph: string;
  /** What a screen reader says. */
  label: string;
  on: boolean;
  onPress: () => void;
}

interface TextButtonProps {
  label: string;
  disabled?: boolean;
  primary?: boolean;
  onPress: () => void;
  children: ReactNode;
}

/** Stands beside a field; the keyboard stays as it is. */
export function Toggle({ glyph, label, on, onPress }: ToggleProps) {
  const { styles } = useIdeStyles(createStyles);
  const font = { fontFamily: `${monoFamily()}, monospace` };
  return (
    <Pressable
      aria-label={label}
      aria-pressed={on}
      onPress={onPress}
      keepFocus
      pressedOpacity={0.65}
      style={on ? { ...styles.toggle, ...styles.on, ...font } : { ...styles.toggle, ...font }}
    >
      {glyph}
    </Pressable>
  );
}

export function TextButton({
  label,
  disabled = false,
  primary = false,
  onPress,
  children,
}: TextButtonProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      once
      keepFocus
      pressedOpacity={0.65}
      style={{
        ...styles.button,
        ...(primary && styles.primary),
        opacity: disabled ? 0.4 : 1,
      }}
    >
      {children}
    </Pressable>
  );
}

/** Stands over what belongs to one file. */
export function FileHeading({ path, count }: { path: string; count: number }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div style={styles.file}>
      <h3 style={{ ...styles.path, fontFamily: `${monoFamily()}, monospace` }}>{path}</h3>
      <span style={styles.count}>{fileCountLabel(count)}</span>
    </div>
  );
}

export function SkippedList({ skipped }: { skipped: readonly SkippedFile[] }) {
  const { styles } = useIdeStyles(createStyles);
  const rest = skipped.length - MAX_LISTED_FILES;
  if (skipped.length === 0) return null;
  return (
    <section style={styles.skipped}>
      <h3 style={styles.skippedTitle}>Dilewati ({skipped.length})</h3>
      {skipped.slice(0, MAX_LISTED_FILES).map(({ path, message }) => (
        <p key={path} style={styles.skippedFile}>
          {path} — {message}
        </p>
      ))}
      {rest > 0 ? <p style={styles.skippedFile}>…dan {rest} berkas dilewati lainnya.</p> : null}
    </section>
  );
}

const createStyles = styleFactory((colors) => ({
  toggle: {
    flex: "none",
    boxSizing: "border-box",
    width: TOUCH - 6,
    minHeight: TOUCH,
    borderRadius: 9,
    color: colors.muted,
    fontSize: 14,
    fontWeight: 700,
    textAlign: "center",
  },
  on: { backgroundColor: colors.accentSoft, color: colors.accent },
  button: {
    flex: "none",
    boxSizing: "border-box",
    minHeight: TOUCH,
    padding: "0 14px",
    borderRadius: 9,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panelRaised,
    color: colors.text,
    fontSize: 13,
    fontWeight: 800,
    textAlign: "center",
  },
  primary: {
    borderColor: colors.accent,
    backgroundColor: colors.accent,
    color: colors.onAccent,
  },
  file: { display: "flex", alignItems: "baseline", gap: 8, padding: "12px 0 4px" },
  path: {
    flex: 1,
    minWidth: 0,
    fontSize: 12,
    fontWeight: 700,
    color: colors.blue,
    overflowWrap: "anywhere",
  },
  count: { flex: "none", fontSize: 12, color: colors.muted },
  skipped: { display: "flex", flexDirection: "column", gap: 4, padding: "12px 0" },
  skippedTitle: { fontSize: 12, fontWeight: 800, color: colors.amber },
  skippedFile: {
    fontSize: 12,
    lineHeight: "17px",
    color: colors.muted,
    overflowWrap: "anywhere",
  },
}));
