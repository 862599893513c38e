/*
 * Draws a list of typed text items as a page of a given width, scaled to the panel. Each item's
 * type picks its style, and only the first MAX_PREVIEW_ITEMS become elements. Below the page come
 * a note when items were left out and the caller's own note. Without items no page is drawn, but
 * the caller's note still appears.
 */
import { useAnnouncement } from "../../platform/announcer.ts";
import { formatCount } from "../../platform/numbers.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { MAX_PREVIEW_ITEMS, type PreviewItem } from "./text-preview.ts";
import type { PageSize } from "./WebPage.tsx";

interface TextPageProps {
  /**
   * The list is read by position, and the index serves as key, so a caller has to pass a new list
   * and not change this one.
   */
  items: readonly PreviewItem[];
  note?: string;
  /**
   * Width and height are those before scaling. For 400 by 800 at a scale of 0.5 the page is laid
   * out 400 wide and its frame takes 200 by 400. The frame is needed because a transform doesn't
   * change the room that an element takes in the layout.
   */
  size: PageSize;
}

/** A file that is no web page, drawn as one would see its texts. */
export function TextPage({ items, note, size: { width, height, scale } }: TextPageProps) {
  const { styles } = useIdeStyles(createStyles);
  useAnnouncement("Pratinjau tampil.");
  return (
    <div style={styles.scroller}>
      {items.length === 0 ? null : (
        <div style={{ ...styles.frame, width: width * scale, height: height * scale }}>
          <div style={{ ...styles.page, width, minHeight: height, transform: `scale(${scale})` }}>
            {items.slice(0, MAX_PREVIEW_ITEMS).map(({ type, text }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list is never changed, only replaced
              <p key={index} style={styles[type]}>
                {type === "li" ? `•  ${text}` : text}
              </p>
            ))}
          </div>
        </div>
      )}
      {items.length > MAX_PREVIEW_ITEMS ? (
        <p style={styles.note}>
          {`Tampilan teks dibatasi ${MAX_PREVIEW_ITEMS} elemen pertama dari ${formatCount(items.length)}; sisanya tidak dirender agar panel tetap ringan.`}
        </p>
      ) : null}
      {note ? <p style={styles.note}>{note}</p> : null}
    </div>
  );
}

/**
 * Shared by paragraphs and list items. Without pre-wrap the two spaces after a list item's bullet
 * would collapse into one.
 */
const TEXT = {
  fontSize: 16,
  lineHeight: "24px",
  color: "#2A3442",
  whiteSpace: "pre-wrap",
} as const;
/**
 * Spread first into each heading, so that what follows can replace it: h3 ends with a weight of
 * 700 and not 800.
 */
const HEADING = { fontWeight: 800, color: "#10151D" };

/** A page has the same colours in both themes. */
const createStyles = styleFactory((colors) => ({
  scroller: {
    display: "flex",
    flexDirection: "column",
    gap: 8,
    height: "100%",
    overflowY: "auto",
  },
  frame: {
    alignSelf: "center",
    flex: "none",
    overflow: "hidden",
    borderRadius: RADIUS.mark,
    backgroundColor: "#F5F7FB",
  },
  page: {
    display: "flex",
    flexDirection: "column",
    alignItems: "flex-start",
    gap: 14,
    boxSizing: "border-box",
    padding: 28,
    transformOrigin: "0 0",
    overflowWrap: "anywhere",
  },
  h1: { ...HEADING, fontSize: 34 },
  h2: { ...HEADING, fontSize: 26 },
  h3: { ...HEADING, fontSize: 20, fontWeight: 700 },
  p: TEXT,
  li: TEXT,
  link: { fontSize: 16, color: "#1F5FD6", textDecoration: "underline" },
  button: {
    padding: "10px 18px",
    borderRadius: RADIUS.control,
    backgroundColor: "#1F5FD6",
    color: "#fff",
    fontSize: 15,
    fontWeight: 700,
  },
  note: { flex: "none", fontSize: 12, lineHeight: 1.45, color: colors.muted },
}));
