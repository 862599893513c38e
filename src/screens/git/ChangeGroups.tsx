/** The changed files in three groups, with the diff of one of them. */
import { Fragment, useEffect, useRef } from "react";
import { formatCount } from "../../platform/numbers.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { GitDiff } from "./git-diff.ts";
import { type GitPanel, type GitPanelState, isDiffOf } from "./git-panel.ts";
import {
  conflictLabel,
  type GitEntry,
  type GitGroups,
  gitCodeLabel,
  groupGitEntries,
  MAX_GIT_ENTRIES_SHOWN,
} from "./git-status.ts";
import { Note } from "./Note.tsx";

interface ChangeGroupsProps {
  panel: GitPanel;
  entries: readonly GitEntry[];
  diff: GitPanelState["diff"];
  canAct: boolean;
  onOpenFile: (path: string) => void;
}

const GROUPS: readonly { name: keyof GitGroups; title: string }[] = [
  { name: "staged", title: "Ter-stage" },
  { name: "unstaged", title: "Berubah" },
  { name: "untracked", title: "Belum terlacak" },
];

export function ChangeGroups({ panel, entries, diff, canAct, onOpenFile }: ChangeGroupsProps) {
  const { styles } = useIdeStyles(createStyles);
  const groups = groupGitEntries(entries);
  let room = MAX_GIT_ENTRIES_SHOWN;
  return GROUPS.map(({ name, title }) => {
    const all = groups[name];
    if (all.length === 0) return null;
    const shown = all.slice(0, room);
    room -= shown.length;
    const isStaged = name === "staged";
    return (
      <section key={name} aria-label={title}>
        <div style={styles.head}>
          <h3 style={styles.title}>{title}</h3>
          <span style={styles.count}>{formatCount(all.length)}</span>
          {isStaged ? null : (
            <Button
              kind="quiet"
              inBar
              label="Stage semua perubahan"
              disabled={!canAct}
              onPress={() => void panel.stageAll()}
            >
              Stage semua
            </Button>
          )}
        </div>
        {shown.map((entry) => {
          const isOpen = isDiffOf(diff, entry, isStaged);
          const letter = letterOf(entry, isStaged);
          return (
            <Fragment key={entry.path}>
              <div style={styles.row}>
                <FileChange
                  entry={entry}
                  letter={letter}
                  label={entry.conflict ? conflictLabel(entry) : gitCodeLabel(letter)}
                  isOpen={isOpen}
                  onPress={() => void panel.toggleDiff(entry, isStaged)}
                />
                {letter === "D" ? null : (
                  <Button
                    icon="edit"
                    label={`Buka ${entry.path} di editor`}
                    onPress={() => onOpenFile(entry.path)}
                  />
                )}
                {isStaged ? null : (
                  <Button
                    icon="add"
                    label={`Stage ${entry.path}`}
                    disabled={!canAct}
                    onPress={() => void panel.stage(entry.path)}
                  />
                )}
              </div>
              {diff && isOpen ? <DiffBox diff={diff.content} /> : null}
            </Fragment>
          );
        })}
        {shown.length < all.length ? (
          <Note>
            {`Menampilkan ${formatCount(shown.length)} dari ${formatCount(all.length)} berkas di kelompok ini. Stage semua tetap mencakup semuanya.`}
          </Note>
        ) : null}
      </section>
    );
  });
}

/** A file that one side has deleted is still there, with what the other side has written. */
function letterOf({ index, worktree, conflict }: GitEntry, isStaged: boolean): string {
  if (conflict) return index === "D" && worktree === "D" ? "D" : "U";
  return isStaged ? index : worktree;
}

interface FileChangeProps {
  entry: GitEntry;
  letter: string;
  label: string;
  isOpen: boolean;
  onPress: () => void;
}

function FileChange({ entry, letter, label, isOpen, onPress }: FileChangeProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { path, origPath, conflict } = entry;
  const plain = letter === "?" ? colors.accent : colors.amber;
  return (
    <Pressable
      aria-label={`Diff ${path}, ${label}`}
      aria-expanded={isOpen}
      onPress={onPress}
      once
      style={styles.file}
    >
      <span
        style={{
          ...styles.letter,
          fontFamily: monoFamily(),
          color: letter === "D" || conflict ? colors.coral : plain,
        }}
      >
        {letter}
      </span>
      <span style={styles.texts}>
        <span className="path-line" style={styles.path}>
          <bdi>{origPath ? `${origPath} → ${path}` : path}</bdi>
        </span>
        <span style={styles.label}>{label}</span>
      </span>
    </Pressable>
  );
}

function DiffBox({ diff: { lines, truncated, empty } }: { diff: GitDiff }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const box = useRef<HTMLDivElement>(null);
  // Below the last row in sight it would open unseen. A layout effect would run again, and scroll the
  // panel, when the tab returns to the front.
  useEffect(() => void box.current?.scrollIntoView({ block: "nearest" }), []);
  const looks = {
    add: { color: colors.accent, backgroundColor: colors.accentSoft },
    del: { color: colors.coral, backgroundColor: colors.coralSoft },
    hunk: { color: colors.blue },
    meta: { color: colors.muted },
    context: { color: colors.text },
  };
  return (
    <div ref={box} style={styles.diff}>
      {empty ? (
        <Note>Tidak ada diff teks (berkas biner atau hanya mode yang berubah).</Note>
      ) : (
        <div className="selectable" style={{ ...styles.lines, fontFamily: monoFamily() }}>
          {lines.map(({ kind, text }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a diff is never changed, only replaced
            <div key={index} style={looks[kind]}>
              {text || " "}
            </div>
          ))}
        </div>
      )}
      {truncated ? (
        <Note>Diff dipotong di batas tampilan. Lihat sisanya di Terminal sistem.</Note>
      ) : null}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  head: { display: "flex", alignItems: "center", gap: 8, minHeight: 44 },
  title: { fontSize: 13, fontWeight: 800, color: colors.text },
  count: { flex: 1, fontSize: 13, color: colors.muted },
  row: { display: "flex", alignItems: "center", borderTop: `1px solid ${colors.line}` },
  file: {
    display: "flex",
    alignItems: "center",
    flex: 1,
    gap: 10,
    minWidth: 0,
    minHeight: 48,
  },
  letter: { flex: "none", width: 14, textAlign: "center", fontWeight: 700 },
  texts: { display: "flex", flexDirection: "column", minWidth: 0 },
  path: { fontSize: 14, color: colors.text },
  label: { fontSize: 12, color: colors.muted },
  diff: {
    boxSizing: "border-box",
    maxHeight: 260,
    marginBottom: 8,
    // The file's row stays in sight.
    scrollMarginTop: 40,
    padding: "6px 8px",
    overflow: "auto",
    overscrollBehavior: "contain",
    borderRadius: RADIUS.control,
    backgroundColor: colors.sunken,
  },
  lines: {
    width: "max-content",
    minWidth: "100%",
    fontSize: 12,
    lineHeight: "17px",
    whiteSpace: "pre",
  },
}));
