/** One document: its sections as a row of chips, then its blocks. */
import { useLayoutEffect, useMemo, useRef } from "react";
import { goToText, isFocusLost } from "../../platform/focus-place.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { useBeginAtHeading } from "../../ui/layout/use-begin-at-heading.ts";
import { useDrawnRange } from "../../ui/layout/use-drawn-range.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { Block } from "./Block.tsx";
import { ChipRow } from "./ChipRow.tsx";
import { COLUMN_WIDTH } from "./column.ts";
import { goBack, type Place, reportScroll } from "./docs-view.ts";
import { type DocPage, headingsOf } from "./document.ts";

interface ReaderProps {
  doc: DocPage;
  /** Each visit is a reader of its own. */
  place: Place;
  /** Back leads to another document, not to the list. */
  hasHistory: boolean;
}

/** What stays free above a block that is scrolled to, in CSS pixels. */
const MARGIN_ABOVE = 8;
/** They fill the highest window of a phone. */
const BLOCKS_IN_SIGHT = 10;

export function Reader({ doc, place, hasHistory }: ReaderProps) {
  const { styles } = useIdeStyles(createStyles);
  const scroller = useRef<HTMLDivElement>(null);
  const blocks = useRef<HTMLDivElement>(null);
  const headings = useMemo(() => headingsOf(doc), [doc]);
  const sections = headings.filter(({ level }) => level === 2);

  const { scrollY, target } = place;
  const heading = headings.find(({ anchor }) => anchor === target.anchor);
  const firstBlock = target.blockIndex ?? heading?.blockIndex;
  const isReadFromTop = scrollY === null && firstBlock === undefined;
  const { end, drawAll } = useDrawnRange(
    doc.blok.length,
    { start: 0, end: isReadFromTop ? BLOCKS_IN_SIGHT : doc.blok.length },
    BLOCKS_IN_SIGHT,
  );

  const scrollTo = (blockIndex: number, behavior: ScrollBehavior) => {
    if (blockIndex >= end) drawAll();
    const block = blocks.current?.children[blockIndex];
    if (!scroller.current || !(block instanceof HTMLElement)) return null;
    scroller.current.scrollBy({
      top: topOf(block) - topOf(scroller.current) - MARGIN_ABOVE,
      behavior,
    });
    return block;
  };

  /** Gives the block at which it begins, unless that is the top. */
  const begin = () => {
    if (scrollY === null) {
      return firstBlock === undefined ? null : scrollTo(firstBlock, "instant");
    }
    scroller.current?.scrollTo({ top: scrollY });
    return firstInView(scroller.current, blocks.current);
  };

  // Before anything is drawn, so that the document opens where it is to be read; and not again when
  // the tab comes back to the front.
  const hasBegun = useRef(false);
  useLayoutEffect(() => {
    if (hasBegun.current) return;
    hasBegun.current = true;
    const first = begin();
    queueMicrotask(() => {
      if (first && isFocusLost()) goToText(first);
    });
  });
  // Comes after that, and finds the focus taken where the document has opened further down.
  useBeginAtHeading(scroller);

  let codeBlocks = 0;
  return (
    <>
      <header style={styles.bar}>
        <Button
          icon="arrow-back"
          label={hasHistory ? "Kembali ke halaman sebelumnya" : "Kembali ke daftar"}
          onPress={goBack}
        />
        <span style={styles.barTitle}>{doc.judul}</span>
      </header>
      <div
        ref={scroller}
        style={styles.scroller}
        onScroll={({ currentTarget }) => reportScroll(place.key, currentTarget.scrollTop)}
      >
        <article style={styles.page}>
          <h1 style={styles.title}>{doc.judul}</h1>
          <p style={styles.summary}>{doc.ringkas}</p>
          {sections.length > 1 ? (
            <div style={styles.sections}>
              <ChipRow
                label="Isi halaman"
                texts={sections.map(({ text }) => text)}
                onPress={(index) => {
                  const heading = scrollTo(sections[index].blockIndex, "smooth");
                  if (heading) goToText(heading);
                }}
              />
            </div>
          ) : null}
          <div ref={blocks} style={styles.blocks}>
            {doc.blok.slice(0, end).map((block, index) => {
              if (block.k === "kode") codeBlocks++;
              // biome-ignore lint/suspicious/noArrayIndexKey: a document never changes
              return <Block key={index} block={block} docId={doc.id} codeNumber={codeBlocks} />;
            })}
          </div>
        </article>
      </div>
    </>
  );
}

/** Null at the top of the document. */
function firstInView(scroller: HTMLElement | null, blocks: HTMLElement | null): HTMLElement | null {
  if (!scroller || !blocks || topOf(blocks) >= topOf(scroller)) return null;
  const first = [...blocks.children].find((block) => topOf(block) >= topOf(scroller));
  return first instanceof HTMLElement ? first : null;
}

function topOf(element: Element): number {
  return element.getBoundingClientRect().top;
}

const createStyles = styleFactory((colors) => ({
  bar: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    gap: 4,
    minHeight: 52,
    padding: "0 12px 0 8px",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  barTitle: {
    flex: 1,
    minWidth: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    fontSize: 16,
    fontWeight: 700,
    color: colors.text,
  },
  scroller: { position: "relative", flex: 1, minHeight: 0, overflowY: "auto" },
  page: {
    boxSizing: "border-box",
    maxWidth: COLUMN_WIDTH,
    margin: "0 auto",
    padding: "24px 0 64px",
  },
  title: {
    padding: "0 16px",
    fontSize: 28,
    lineHeight: 1.2,
    fontWeight: 900,
    letterSpacing: "-0.01em",
    color: colors.text,
  },
  summary: { padding: "8px 16px 0", fontSize: 16, lineHeight: 1.5, color: colors.muted },
  sections: { paddingTop: 12 },
  blocks: { display: "flex", flexDirection: "column", gap: 12, padding: "16px 16px 0" },
}));
