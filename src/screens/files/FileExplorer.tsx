/** The project's files in the drawer: search, new files and folders, and the list itself. */
import {
  memo,
  useCallback,
  useDeferredValue,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { FilterField } from "../../ui/controls/FilterField.tsx";
import { formatCount } from "../../ui/numbers.ts";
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
  MAX_RENDERED_FILES,
} from "./explorer-rows.ts";

interface FileExplorerProps {
  /** Name of the workspace. */
  rootName: string;
  /** What the editor opens. */
  files: readonly string[];
  dirs: readonly string[];
  skippedFiles?: readonly SkippedEntry[];
  activePath: string | null;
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
const ROWS_ABOVE = 8;
const ROWS_BELOW = 20;

export const FileExplorer = memo(function FileExplorer({
  rootName,
  files,
  dirs,
  skippedFiles,
  activePath,
  query,
  onQueryChange,
  onSelect,
  onLongPress,
  onNewFile,
  onNewFolder,
}: FileExplorerProps) {
  const { styles } = useIdeStyles(createStyles);
  const [folded, setFolded] = useState<CollapsedDirs>({ rootName, activePath, dirs: new Set() });
  const followed = followWorkspace(folded, rootName, activePath);
  if (followed !== folded) setFolded(followed);
  const onToggle = useCallback((dir: string) => setFolded((state) => toggleDir(state, dir)), []);
  const collapsedDirs = followed.dirs;
  const list = useMemo(
    () => buildExplorerRows({ files, dirs, skippedFiles, query, activePath, collapsedDirs }),
    [files, dirs, skippedFiles, query, activePath, collapsedDirs],
  );
  const isSearching = query.trim() !== "";
  const drawn = useDrawnRows(list.rows, activePath);
  const scroller = useScrollToActiveRow(drawn, isSearching ? null : activePath, rootName);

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
      case "truncated":
        return <NoteRow key={row.key} text={truncatedText(list)} />;
      case "skipped-header":
        return <SkippedHeader key={row.key} count={list.matchedSkipped} />;
      case "skipped":
        return <SkippedRow key={row.key} item={row.item} onOptions={onLongPress} />;
      case "empty":
        return <NoteRow key={row.key} text="Tidak ada berkas yang cocok." />;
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
      {isSearching ? (
        <p role="status" style={styles.count}>
          {countText(list)}
        </p>
      ) : null}
      <div style={styles.buttons}>
        <Button inBar icon="note-add" onPress={onNewFile} style={styles.button}>
          Berkas baru
        </Button>
        <Button inBar icon="create-new-folder" onPress={onNewFolder} style={styles.button}>
          Folder baru
        </Button>
      </div>
      <div ref={scroller} style={styles.list}>
        <div style={{ height: drawn.above * ROW_HEIGHT }} />
        {drawn.rows.map(renderRow)}
      </div>
    </div>
  );
});

interface DrawnRows {
  rows: readonly ExplorerRow[];
  /** So many rows before them have only their place yet. */
  above: number;
}

/** First the rows around the active file, which the list opens with, and a moment later all others. */
function useDrawnRows(rows: readonly ExplorerRow[], activePath: string | null): DrawnRows {
  const areAllDrawn = useDeferredValue(true, false);
  if (areAllDrawn) return { rows, above: 0 };
  const above = Math.max(0, explorerActiveRowIndex(rows, activePath) - ROWS_ABOVE);
  return { rows: rows.slice(above, above + ROWS_ABOVE + ROWS_BELOW), above };
}

/** The list moves by itself only when another file or another workspace has become active. */
function useScrollToActiveRow(
  { rows, above }: DrawnRows,
  activePath: string | null,
  rootName: string,
) {
  const scroller = useRef<HTMLDivElement>(null);
  const shown = useRef("");
  useLayoutEffect(() => {
    const wanted = `${rootName}\n${activePath}`;
    const list = scroller.current;
    if (!list || activePath === null || shown.current === wanted) return;
    const index = explorerActiveRowIndex(rows, activePath);
    if (index < 0) return;
    shown.current = wanted;
    list.scrollTop =
      (above + index) * ROW_HEIGHT - (list.clientHeight - ROW_HEIGHT) * ABOVE_ACTIVE_ROW;
  }, [rows, above, activePath, rootName]);
  return scroller;
}

function countText({ matched, matchedSkipped }: ExplorerRows): string {
  const skipped = matchedSkipped > 0 ? ` · ${formatCount(matchedSkipped)} tidak dibuka editor` : "";
  return `${formatCount(matched)} berkas cocok${skipped}`;
}

function truncatedText({ matched, groupCount }: ExplorerRows): string {
  return `Menampilkan sebagian dari ${formatCount(matched)} berkas/${formatCount(groupCount)} folder (maks ${MAX_RENDERED_FILES} berkas). Gunakan pencarian untuk mempersempit.`;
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
