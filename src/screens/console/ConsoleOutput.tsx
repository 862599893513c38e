/** What the console has printed, newest at the end. Keeps up with new lines unless the user reads. */
import { memo, useEffect, useRef, useState } from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import type { IdeColors } from "../../ui/theme/palettes.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { type ConsoleLine, getState, subscribeWorkspace } from "../../workspace/store.ts";
import { inBlocks } from "./table-lines.ts";

/** So near to the end, in CSS pixels, counts as being there. */
const END_DISTANCE = 48;
/** A line of a megabyte would keep the browser busy for seconds. It is copied whole. */
const MAX_SHOWN_CHARACTERS = 20_000;

/** In CSS pixels. */
const LINE_HEIGHT = 19;

/** Where a long line goes on when it has no columns, in characters. */
const HANGING = 2;
/** A column further to the right would leave too little room on a phone. */
const MAX_COLUMN = 26;

const COLORS: Record<ConsoleLine["kind"], Exclude<keyof IdeColors, "terminal">> = {
  cmd: "accent",
  out: "text",
  err: "coral",
  info: "muted",
};

export function ConsoleOutput() {
  const { styles } = useIdeStyles(createStyles);
  const lines = useLinesOfFrame();
  const list = useRef<HTMLDivElement>(null);
  const [isAtEnd, setAtEnd] = useState(true);
  const [hasNews, setHasNews] = useState(false);
  const lastId = lines.at(-1)?.id;
  const [seenId, setSeenId] = useState(lastId);
  if (lastId !== seenId) {
    setSeenId(lastId);
    setHasNews(!isAtEnd && lastId !== undefined);
  }
  return (
    <div style={styles.frame}>
      <div
        ref={list}
        role="log"
        // It is said as it comes, wherever the user is, by src/app/workspace-news.ts.
        aria-live="off"
        aria-label="Keluaran konsol"
        className="selectable"
        style={{ ...styles.list, fontFamily: `${monoFamily()}, monospace` }}
        onScroll={({ currentTarget: { scrollTop } }) => {
          const near = -scrollTop < END_DISTANCE;
          setAtEnd(near);
          if (near) setHasNews(false);
        }}
      >
        <div style={styles.lines}>
          {inBlocks(lines).map((block) => {
            const [line] = block;
            if (!line) return null;
            return block.length > 1 ? (
              <Table key={line.id} lines={block} />
            ) : (
              <Line key={line.id} line={line} />
            );
          })}
        </div>
      </div>
      {hasNews ? <JumpButton onPress={() => list.current?.scrollTo({ top: 0 })} /> : null}
    </div>
  );
}

const Line = memo(function Line({ line: { kind, text } }: { line: ConsoleLine }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const rest = text.length - MAX_SHOWN_CHARACTERS;
  const shown = rest > 0 ? `${text.slice(0, MAX_SHOWN_CHARACTERS)}… (${rest} karakter lagi)` : text;
  const column = lastColumn(text);
  const place = { paddingLeft: `${column}ch`, textIndent: `-${column}ch` };
  return (
    <div style={{ ...styles.line, ...place, color: colors[COLORS[kind]] }}>{shown || " "}</div>
  );
});

/** Its rows are only readable below each other: what is too wide is scrolled into view. */
const Table = memo(function Table({ lines }: { lines: readonly ConsoleLine[] }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <div style={{ ...styles.table, containIntrinsicSize: `auto ${lines.length * LINE_HEIGHT}px` }}>
      {lines.map(({ text }) => text).join("\n")}
    </div>
  );
}, areSameLines);

function areSameLines(
  { lines: a }: { lines: readonly ConsoleLine[] },
  { lines: b }: { lines: readonly ConsoleLine[] },
): boolean {
  return a.length === b.length && a[0]?.id === b[0]?.id;
}

/**
 * A long line goes on below the beginning of its last column, so that tables stay tables on a phone.
 * Names in a row, as `ls` prints them, have no such column.
 */
function lastColumn(text: string): number {
  const column = text.trimEnd().lastIndexOf("  ") + 2;
  return column >= HANGING && column <= MAX_COLUMN ? column : HANGING;
}

function JumpButton({ onPress }: { onPress: () => void }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Button
      kind="primary"
      inBar
      icon="arrow-downward"
      label="Keluaran baru — ke bawah"
      keepFocus
      className="unasked"
      onPress={onPress}
      style={styles.jump}
    >
      Keluaran baru
    </Button>
  );
}

/** Programs print in many small steps; more than one picture a frame nobody sees. */
function useLinesOfFrame(): readonly ConsoleLine[] {
  const [lines, setLines] = useState(() => getState().consoleLines);
  useEffect(() => {
    let frame: number | null = null;
    const show = () => {
      frame = null;
      setLines(getState().consoleLines);
    };
    const unsubscribe = subscribeWorkspace(() => {
      frame ??= requestAnimationFrame(show);
    });
    show();
    return () => {
      unsubscribe();
      if (frame !== null) cancelAnimationFrame(frame);
    };
  }, []);
  return lines;
}

const createStyles = styleFactory((colors) => ({
  // Two lines at least, which say how a program ended. More lines scroll nothing around it.
  frame: {
    position: "relative",
    flex: "1 0 46px",
    overflowAnchor: "none",
    backgroundColor: colors.sunken,
  },
  // Laid out from the end: there it stays, whatever is added and however high it turns out to be.
  list: {
    position: "absolute",
    inset: 0,
    boxSizing: "border-box",
    display: "flex",
    flexDirection: "column-reverse",
    overflowX: "hidden",
    overflowY: "auto",
    overscrollBehavior: "contain",
    fontSize: 13,
    lineHeight: `${LINE_HEIGHT}px`,
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
    tabSize: 4,
  },
  // A few lines stand at the top.
  lines: { flex: "none", boxSizing: "border-box", marginBottom: "auto", padding: "8px 12px" },
  // What is out of sight is not laid out.
  line: {
    contentVisibility: "auto",
    containIntrinsicSize: `auto ${LINE_HEIGHT}px`,
  },
  table: {
    contentVisibility: "auto",
    overflowX: "auto",
    overscrollBehaviorX: "contain",
    scrollbarWidth: "none",
    whiteSpace: "pre",
    color: colors.text,
  },
  jump: { position: "absolute", right: 12, bottom: 12, borderRadius: RADIUS.round },
}));
