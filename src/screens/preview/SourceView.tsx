/*
 * Shows a page's HTML as selectable text in a scroller of its own, shortened when it is too long,
 * with a note on how much is shown.
 */
import { formatCount } from "../../platform/numbers.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { truncatePreviewSource } from "./source-view.ts";

/** The HTML of a page as text. */
export function SourceView({ html }: { html: string }) {
  const { styles } = useIdeStyles(createStyles);
  // The shortening affects this view alone. The note sets the length of what is shown against
  // total, so both have to come from the same call.
  const { text, truncated, total } = truncatePreviewSource(html);
  return (
    <div style={styles.scroller}>
      <pre className="selectable" style={{ ...styles.source, fontFamily: monoFamily() }}>
        {text}
      </pre>
      {truncated ? (
        <p style={styles.note}>
          {`Tampilan HTML dipotong di ${formatCount(text.length)} dari ${formatCount(total)} karakter agar panel tetap ringan; berkasnya sendiri utuh.`}
        </p>
      ) : null}
    </div>
  );
}

/**
 * Keeps the line breaks of the HTML but wraps long lines. Breaking anywhere matters for unbroken
 * stretches such as data URIs, which would otherwise run out of the panel.
 */
const createStyles = styleFactory((colors) => ({
  scroller: {
    boxSizing: "border-box",
    height: "100%",
    padding: 8,
    overflowY: "auto",
    borderRadius: RADIUS.mark,
    backgroundColor: colors.sunken,
  },
  source: {
    margin: 0,
    fontSize: 12,
    lineHeight: "17px",
    color: colors.text,
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
  },
  note: { marginTop: 8, fontSize: 12, lineHeight: 1.45, color: colors.muted },
}));
