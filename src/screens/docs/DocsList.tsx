/** All documents by category, or what was found in them. */
import { Fragment, memo, useDeferredValue, useLayoutEffect, useMemo, useRef } from "react";
import { formatCount } from "../../platform/numbers.ts";
import { useWindowSize } from "../../platform/window.ts";
import { FilterField } from "../../ui/controls/FilterField.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { isCompactHeight } from "../../ui/layout/metrics.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { ChipRow } from "./ChipRow.tsx";
import { besideColumn } from "./column.ts";
import { chooseCategory, openDocument, searchFor, useDocsView } from "./docs-view.ts";
import { DOCS_ENGINE_VERSION, docCategories, docs } from "./documents.ts";
import { type Hit, type SearchResult, searchDocs } from "./search/search-docs.ts";

/**
 * Counted without the blanks around the query, and also named in the hint below the field.
 */
const MIN_QUERY_LENGTH = 2;
/** Above the soft keyboard. */
const HITS_IN_SIGHT = 6;

/**
 * The trimmed length of the query picks one of three views: at 0 the documents of the chosen
 * category, at 1 only a hint, from 2 on the results. Query and category are read from the docs
 * view and changed through `searchFor` and `chooseCategory`; no copy of them is held here.
 */
export function DocsList() {
  const { styles } = useIdeStyles(createStyles);
  const { query, category } = useDocsView();
  const keyboard = useKeyboardHeight();
  // A low window loses the subtitle in any case, but the title only while the keyboard is open. A
  // phone on its side without a keyboard keeps its title.
  const isLow = isCompactHeight(useWindowSize().height - keyboard);
  const length = query.trim().length;
  // Null means that no search was made, which differs from a result without hits. The memo also
  // keeps `hits` the same array when something else causes a render, such as the keyboard; Results
  // compares that array by identity and could otherwise cut its list short again.
  const result = useMemo(
    () => (length < MIN_QUERY_LENGTH ? null : searchDocs(query)),
    [query, length],
  );
  // A result object counts as true even with no hits, so “nothing found” is told too. Null is left
  // for a query that is empty or only blanks.
  const message = result
    ? resultMessage(result, query)
    : length > 0
      ? `Ketik minimal ${MIN_QUERY_LENGTH} karakter untuk mencari.`
      : null;
  return (
    <>
      <header style={styles.header}>
        {/* Whoever types on a small phone wants to see what is found. */}
        <h1 hidden={isLow && keyboard > 0} style={styles.title}>
          Dokumentasi
        </h1>
        {isLow ? null : (
          <p style={styles.subtitle}>
            {`Offline · bahasa untuk engine ${DOCS_ENGINE_VERSION} + Bantuan IDE · ${docs.length}\u00a0halaman`}
          </p>
        )}
        <FilterField
          value={query}
          onChange={searchFor}
          placeholder="Cari di dokumentasi"
          label="Cari di dokumentasi"
          clearLabel="Hapus pencarian"
        />
      </header>
      {/* Always there: a screen reader tells what changes in it, not that it appears. */}
      <p role="status" style={message === null ? undefined : styles.message}>
        {message}
      </p>
      {length === 0 ? <Documents category={category} /> : null}
      {result ? <Results query={query} hits={result.hits} /> : null}
    </>
  );
}

/**
 * Zero has to be asked first, because with no hits the second test would hold as well. When the
 * search hands out fewer hits than it counted, say 50 of 120, the text gives both numbers and asks
 * for a narrower query.
 */
function resultMessage({ hits, total }: SearchResult, query: string): string {
  if (total === 0) return `Tidak ada hasil untuk “${query}”.`;
  if (total === hits.length) return `${formatCount(total)} hasil`;
  return `${formatCount(total)} hasil · ${hits.length} teratas, persempit kata untuk sisanya`;
}

/**
 * The key on the rows makes a new element for each category, so its list begins at the top instead
 * of at the last scroll position. The chips stand outside of it and keep theirs.
 */
function Documents({ category }: { category: string }) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <>
      <div style={styles.categories}>
        <ChipRow
          label="Kategori"
          texts={docCategories}
          selected={category}
          onPress={(index) => chooseCategory(docCategories[index])}
        />
      </div>
      <div key={category} style={styles.rows}>
        {docs
          .filter((doc) => doc.kategori === category)
          .map(({ id, judul, ringkas }) => (
            <Pressable
              key={id}
              onPress={() => openDocument({ id })}
              pressedBackground={colors.panelRaised}
              style={styles.row}
            >
              <span style={styles.rowText}>
                <span style={styles.rowTitle}>{judul}</span>
                <span style={styles.summary}>{ringkas}</span>
              </span>
              <Icon name="chevron-right" size={22} color={colors.muted} />
            </Pressable>
          ))}
      </div>
    </>
  );
}

/**
 * When new hits arrive, the deferred value is still the former array, so the first render draws at
 * most 6 rows. React then renders again with both equal and draws the rest: 40 hits appear as 6,
 * then 40. When this component first mounts both are equal at once, and all rows are drawn
 * together.
 */
function Results({ query, hits }: { query: string; hits: readonly Hit[] }) {
  const { styles } = useIdeStyles(createStyles);
  // The letter that was typed and the answers in sight come first, the others a moment later.
  const areAllDrawn = useDeferredValue(hits) === hits;
  // The layout effect scrolls this element before the browser paints, so new hits are not seen at
  // the old position. It depends on the query, not on the hits.
  const rows = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question begins at its best answer
  useLayoutEffect(() => void rows.current?.scrollTo({ top: 0 }), [query]);
  // Document and block together must be unique among the hits, as they form the key.
  return (
    <div ref={rows} style={styles.rows}>
      {hits.slice(0, areAllDrawn ? undefined : HITS_IN_SIGHT).map((hit) => (
        <HitRow key={`${hit.docId}:${hit.blockIndex}`} hit={hit} />
      ))}
    </div>
  );
}

/**
 * A negative `blockIndex` stands for the document as a whole, which is then opened without a block
 * and read from its top. Block 0 is a real target, so the test must not be for a falsy value.
 */
function HitRow({ hit }: { hit: Hit }) {
  const { colors, styles } = useIdeStyles(createStyles);
  // The heading is left out of the path where it equals the title, which would otherwise stand
  // there twice.
  const { docId, docTitle, category, heading, blockIndex } = hit;
  return (
    <Pressable
      onPress={() => openDocument(blockIndex < 0 ? { id: docId } : { id: docId, blockIndex })}
      pressedBackground={colors.panelRaised}
      style={{ ...styles.row, ...styles.hit }}
    >
      <span style={styles.place}>
        {`${category} › ${docTitle}${heading === docTitle ? "" : ` › ${heading}`}`}
      </span>
      <HighlightedSnippet hit={hit} />
    </Pressable>
  );
}

/**
 * The memo compares the hit by identity, so rows already drawn keep their snippet when the
 * remaining rows are added.
 */
const HighlightedSnippet = memo(function HighlightedSnippet({ hit }: { hit: Hit }) {
  const { styles } = useIdeStyles(createStyles);
  // The matches must be in ascending order and must not overlap, since each piece of plain text
  // runs from the end of the previous match to the start of this one. With matches 2–4 and 7–9 the
  // pieces are 0–2, 2–4 marked, 4–7, 7–9 marked, and the rest from 9. Without a match the rest is
  // the whole snippet.
  const { snippet, matches } = hit;
  return (
    <span style={styles.snippet}>
      {matches.map(({ start, end }, i) => (
        <Fragment key={start}>
          {snippet.slice(matches[i - 1]?.end ?? 0, start)}
          <mark style={styles.match}>{snippet.slice(start, end)}</mark>
        </Fragment>
      ))}
      {snippet.slice(matches.at(-1)?.end ?? 0)}
    </span>
  );
});

/**
 * Works only together with a `WebkitLineClamp`, which each style that spreads this adds with its
 * own number of lines.
 */
const clamped = {
  display: "-webkit-box",
  overflow: "hidden",
  overflowWrap: "anywhere",
  WebkitBoxOrient: "vertical",
} as const;

/**
 * `rows` takes the height that is left and scrolls by itself; without `minHeight: 0` it would not
 * shrink below its content. `hit` is spread over `row` and turns it into a column.
 */
const createStyles = styleFactory((colors) => ({
  header: {
    display: "flex",
    flexDirection: "column",
    flex: "none",
    gap: 4,
    padding: `12px ${besideColumn(20)} 14px`,
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  title: { fontSize: 20, fontWeight: 900, color: colors.text },
  subtitle: { marginBottom: 8, fontSize: 12, color: colors.muted },
  message: {
    flex: "none",
    padding: `14px ${besideColumn(20)} 6px`,
    fontSize: 13,
    color: colors.muted,
  },
  categories: { flex: "none", padding: `8px ${besideColumn(0)} 0` },
  rows: { flex: 1, minHeight: 0, overflowY: "auto", padding: `4px ${besideColumn(8)} 32px` },
  row: {
    display: "flex",
    alignItems: "center",
    gap: 8,
    boxSizing: "border-box",
    width: "100%",
    minHeight: 64,
    padding: "12px",
    borderRadius: RADIUS.card,
  },
  hit: { flexDirection: "column", alignItems: "stretch", gap: 4 },
  rowText: { display: "flex", flexDirection: "column", flex: 1, minWidth: 0, gap: 2 },
  rowTitle: { fontSize: 16, fontWeight: 700, color: colors.text },
  summary: { ...clamped, WebkitLineClamp: 2, fontSize: 14, lineHeight: 1.45, color: colors.muted },
  place: { fontSize: 12, fontWeight: 700, overflowWrap: "anywhere", color: colors.muted },
  snippet: { ...clamped, WebkitLineClamp: 3, fontSize: 14, lineHeight: 1.5, color: colors.text },
  match: { backgroundColor: "transparent", color: colors.accent, fontWeight: 900 },
}));
