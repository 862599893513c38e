/** The small parts that the search panel and its preview share. */
import type { SkippedFile } from "../../search/search-filter.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { fileCountLabel, MAX_LISTED_FILES } from "./search-panel-model.ts";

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
