/** The project's files in the drawer: search, new files and folders, and the list itself. */
import { memo, type UIEvent, useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useFoundAnnouncement } from "../../platform/announcer.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { formatCount } from "../../platform/numbers.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { FilterField } from "../../ui/controls/FilterField.tsx";
import { useDrawnRange } from "../../ui/layout/use-drawn-range.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { SkippedEntry } from "../../workspace/disk/disk-scan.ts";
import { type CollapsedDirs, followWorkspace, toggleDir } from "./collapsed-dirs.ts";
import {
  DirRow,
  FileRow,
  NoteRow,
  ROW_HEIGHT,
  RootRow,
  SkippedHeader,
  SkippedRow,
} from "./ExplorerRows.tsx";
import {
  buildExplorerRows,
  type ExplorerRow,
  type ExplorerRows,
  explorerActiveRowIndex,
} from "./explorer-rows.ts";

interface FileExplorerProps {
  /** Name of the workspace. */
  rootName: string;
  /** What the editor opens. */
  files: readonly string[];
  dirs: readonly string[];
  skippedFiles?: readonly SkippedEntry[];
  activePath: string | null;
  /** A file or folder that is to have the focus. */
  entered: string | null;
  /** Its row has it, or there is none. */
  onEntered: () => void;
  query: string;
  onQueryChange: (text: string) => void;
  onSelect: (path: string) => void;
  /** Asks for the options of a file or folder. */
  onLongPress: (path: string, isDir: boolean) => void;
  onNewFile: () => void;
  onNewFolder: () => void;
}

/** So much of the list's height stands above the active file when the list opens. */
const ABOVE_ACTIVE_ROW = 0.3;
/** Rows in view around the active one, in the highest window of a phone. */
const ROWS_ABOVE = 5;
const ROWS_BELOW = 12;
/** So many more at a time don't keep anybody waiting. */
const ROWS_AT_ONCE = 15;
/** More than so many above and below what is seen would only take memory. */
const MOST_ROWS_AROUND = 100;
/** So many are ready before a finger gets there. */
const ROWS_AHEAD = 50;

export const FileExplorer = memo(function FileExplorer({
  rootName,
  files,
  dirs,
  skippedFiles,
  activePath,
  entered,
  onEntered,
  query,
  onQueryChange,
  onSelect,
  onLongPress,
  onNewFile,
  onNewFolder,
}: FileExplorerProps) {
  const { styles } = useIdeStyles(createStyles);
  const [folded, setFolded] = useState<CollapsedDirs>({ rootName, activePath, dirs: new Set() });
  const followed = followWorkspace(folded, rootName, activePath, entered);
  if (followed !== folded) setFolded(followed);
  const onToggle = useCallback((dir: string) => setFolded((state) => toggleDir(state, dir)), []);
  const collapsedDirs = followed.dirs;
  const list = useMemo(
    () => buildExplorerRows({ files, dirs, skippedFiles, query, collapsedDirs }),
    [files, dirs, skippedFiles, query, collapsedDirs],
  );
  const isSearching = query.trim() !== "";
  const found = isSearching ? countText(list) : null;
  useFoundAnnouncement(found);
  const firstRow = isSearching ? 0 : explorerActiveRowIndex(list.rows, activePath);
  const [scrolledTo, setScrolledTo] = useState<number | null>(null);
  const count = list.rows.length;
  const enteredRow = entered === null ? -1 : list.rows.findIndex((row) => pathOf(row) === entered);
  if (enteredRow >= 0 && scrolledTo !== enteredRow) setScrolledTo(enteredRow);
  const seen = Math.min(scrolledTo ?? firstRow, count - 1);
  const { start, end } = useDrawnRange(
    count,
    { start: seen - ROWS_ABOVE, end: Math.max(seen, ROWS_ABOVE) + ROWS_BELOW },
    ROWS_AT_ONCE,
    MOST_ROWS_AROUND,
  );
  const follow = ({ currentTarget }: UIEvent) => {
    const row = Math.floor(currentTarget.scrollTop / ROW_HEIGHT);
    const isNearStart = start > 0 && row - ROWS_AHEAD < start;
    const isNearEnd = end < count && row + ROWS_BELOW + ROWS_AHEAD > end;
    if (isNearStart || isNearEnd) setScrolledTo(row);
  };
  const scroller = useScrollToRow(firstRow, `${rootName}\n${isSearching ? query : activePath}`);

  useLayoutEffect(() => {
    if (entered === null) return;
    const row = scroller.current?.children[1 + enteredRow - start];
    if (enteredRow >= 0) row?.querySelector("button")?.focus({ focusVisible: hasOwnKeys() });
    onEntered();
  });

  const renderRow = (row: ExplorerRow) => {
    switch (row.kind) {
      case "root":
        return <RootRow key={row.key} name={rootName} />;
      case "dir":
        return (
          <DirRow
            key={row.key}
            dir={row.dir}
            fileCount={row.fileCount}
            collapsed={row.collapsed}
            onToggle={onToggle}
            onOptions={onLongPress}
          />
        );
      case "file":
        return (
          <FileRow
            key={row.key}
            file={row.file}
            active={row.file === activePath}
            onSelect={onSelect}
            onOptions={onLongPress}
          />
        );
      case "skipped-header":
        return <SkippedHeader key={row.key} count={list.matchedSkipped} />;
      case "skipped":
        return <SkippedRow key={row.key} item={row.item} onOptions={onLongPress} />;
      case "empty":
        return (
          <NoteRow
            key={row.key}
            text={isSearching ? "Tidak ada berkas yang cocok." : "Workspace ini masih kosong."}
          />
        );
    }
  };

  return (
    <div style={styles.explorer}>
      <FilterField
        value={query}
        onChange={onQueryChange}
        placeholder="Cari berkas"
        label="Cari berkas"
        clearLabel="Hapus pencarian berkas"
      />
      {found === null ? null : <p style={styles.count}>{found}</p>}
      <div style={styles.buttons}>
        <Button inBar icon="note-add" onPress={onNewFile} style={styles.button}>
          Berkas baru
        </Button>
        <Button inBar icon="create-new-folder" onPress={onNewFolder} style={styles.button}>
          Folder baru
        </Button>
      </div>
      <div ref={scroller} onScroll={follow} style={styles.list}>
        <div style={{ height: start * ROW_HEIGHT }} />
        {list.rows.slice(start, end).map(renderRow)}
        <div style={{ height: (count - end) * ROW_HEIGHT }} />
      </div>
    </div>
  );
});

/**
 * The list moves by itself only when another file or another workspace has become active, or something else is
 * looked for: what is found begins at the top. It does so in the frame that shows it, for which the page is laid
 * out anyway, and not within the tap.
 */
function useScrollToRow(index: number, wanted: string) {
  const scroller = useRef<HTMLDivElement>(null);
  const shown = useRef("");
  useLayoutEffect(() => {
    if (index < 0 || shown.current === wanted) return;
    const frame = requestAnimationFrame(() => {
      const list = scroller.current;
      if (!list) return;
      shown.current = wanted;
      const rowsAbove = Math.floor((list.clientHeight / ROW_HEIGHT - 1) * ABOVE_ACTIVE_ROW);
      list.scrollTop = (index - rowsAbove) * ROW_HEIGHT;
    });
    return () => cancelAnimationFrame(frame);
  }, [index, wanted]);
  return scroller;
}

function pathOf(row: ExplorerRow): string | null {
  switch (row.kind) {
    case "dir":
      return row.dir;
    case "file":
      return row.file;
    case "skipped":
      return row.item.path;
    default:
      return null;
  }
}

function countText({ matched, matchedSkipped }: ExplorerRows): string {
  const skipped = matchedSkipped > 0 ? ` · ${formatCount(matchedSkipped)} tidak dibuka editor` : "";
  return `${formatCount(matched)} berkas cocok${skipped}`;
}

const createStyles = styleFactory((colors) => ({
  explorer: {
    display: "flex",
    flexDirection: "column",
    flex: 1,
    gap: 10,
    minHeight: 0,
    paddingTop: 12,
  },
  count: { flex: "none", fontSize: 12, color: colors.muted },
  buttons: { display: "flex", flex: "none", gap: 8 },
  button: { flex: 1, padding: "6px 4px" },
  list: {
    position: "relative",
    flex: 1,
    minHeight: 0,
    overflowY: "auto",
    overscrollBehavior: "contain",
    scrollbarWidth: "none",
  },
}));
