/** What "git status --porcelain=v2 --branch -z" says. Its paths are never quoted. */
import { classifyPath } from "../../workspace/model/path-class.ts";

export interface GitStatus {
  /** Null when HEAD is detached. */
  branch: string | null;
  /** The branch has no commit yet. */
  unborn: boolean;
  upstream: string | null;
  /** Commits that the upstream lacks. */
  ahead: number;
  behind: number;
  /** In git's order. */
  entries: GitEntry[];
  /** Folders that are repositories of their own. */
  repositories: string[];
  /** Git's output was cut, so files may be missing. */
  truncated: boolean;
}

export interface GitEntry {
  path: string;
  /** Git's letter for the staged side; "." unchanged, "?" untracked. */
  index: string;
  /** The same for the working tree. */
  worktree: string;
  untracked: boolean;
  /** The file is unmerged. */
  conflict: boolean;
  /** The path before a rename or copy. */
  origPath?: string;
}

export interface GitGroups {
  staged: GitEntry[];
  unstaged: GitEntry[];
  untracked: GitEntry[];
}

/** Rows that the pane shows over all groups together. */
export const MAX_GIT_ENTRIES_SHOWN = 300;

/** By a record's first character: the number of fields before the path. */
const FIELDS_BEFORE_PATH = new Map([
  ["1", 8],
  ["2", 9],
  ["u", 10],
]);
const RENAMED = "2";

const CODE_LABELS = new Map([
  ["M", "diubah"],
  ["A", "baru"],
  ["D", "terhapus"],
  ["R", "ganti nama"],
  ["C", "salin"],
  ["T", "tipe berubah"],
  ["U", "konflik"],
  ["?", "belum terlacak"],
]);

export function parseGitStatus(text: string, truncated = false): GitStatus {
  const status: GitStatus = {
    branch: null,
    unborn: false,
    upstream: null,
    ahead: 0,
    behind: 0,
    entries: [],
    repositories: [],
    truncated,
  };
  const records = text.split("\0");
  for (let i = 0; i < records.length; i++) {
    const record = records[i] ?? "";
    if (record.startsWith("# ")) {
      readHeader(status, record);
    } else if (record.startsWith("? ")) {
      const path = record.slice(2);
      // All other folders are listed by their files.
      const isCut = truncated && i === records.length - 1;
      if (path.endsWith("/") && !isCut) status.repositories.push(path.slice(0, -1));
      else status.entries.push(untrackedEntry(path));
    } else {
      const entry = readTracked(record);
      if (!entry) continue;
      if (record.startsWith(RENAMED)) {
        const origPath = records[++i];
        if (origPath) entry.origPath = origPath;
      }
      if (entry.path !== "") status.entries.push(entry);
    }
  }
  return status;
}

/**
 * A file that was changed again after staging stands in two groups. One with a conflict is not staged, whatever
 * git's letter for its index says.
 */
export function groupGitEntries(entries: readonly GitEntry[]): GitGroups {
  return {
    staged: entries.filter((entry) => !entry.untracked && !entry.conflict && entry.index !== "."),
    unstaged: entries.filter((entry) => !entry.untracked && entry.worktree !== "."),
    untracked: entries.filter((entry) => entry.untracked),
  };
}

export function gitCodeLabel(letter: string): string {
  return CODE_LABELS.get(letter) ?? letter;
}

/** A conflict that may have no marks: one of the versions lies there whole then, and nobody has chosen it. */
export function isUndecided({ path, index, worktree, conflict }: GitEntry): boolean {
  const hasMarks = /^(UU|AA)$/.test(index + worktree) && classifyPath(path) === "text";
  return conflict && !hasMarks;
}

export function conflictLabel(entry: GitEntry): string {
  switch (entry.index + entry.worktree) {
    case "DD":
      return "dihapus di kedua sisi. Ketuk +";
    case "UD":
    case "DU":
      return "dihapus di satu sisi, diubah di sisi lain. Ketuk + untuk menyimpannya, atau hapus dulu berkasnya lalu ketuk +";
    default:
      if (!isUndecided(entry)) return "konflik · selesaikan di editor";
      return classifyPath(entry.path) === "binary"
        ? "konflik · ketuk + untuk menyimpan versi yang ada sekarang"
        : "konflik · selesaikan di editor bila ada tandanya, lalu ketuk +";
  }
}

function readHeader(status: GitStatus, record: string): void {
  const [, name, value = ""] = /^# branch\.(\w+) (.*)$/s.exec(record) ?? [];
  switch (name) {
    case "head": {
      const branch = value.trim();
      const isDetached = branch.startsWith("(detached") || branch.startsWith("(no branch");
      status.branch = isDetached ? null : branch;
      break;
    }
    case "oid":
      status.unborn = value.trim() === "(initial)";
      break;
    case "upstream":
      status.upstream = value.trim() || null;
      break;
    case "ab": {
      const counts = /\+(\d+) -(\d+)/.exec(value);
      if (!counts) break;
      status.ahead = Number(counts[1]);
      status.behind = Number(counts[2]);
    }
  }
}

function untrackedEntry(path: string): GitEntry {
  return { path, index: "?", worktree: "?", untracked: true, conflict: false };
}

/** Null for a record of another kind and for one that ends before its path. */
function readTracked(record: string): GitEntry | null {
  const kind = record.slice(0, record.indexOf(" "));
  const fields = FIELDS_BEFORE_PATH.get(kind);
  if (fields === undefined) return null;
  let pathStart = 0;
  for (let field = 0; field < fields; field++) {
    pathStart = record.indexOf(" ", pathStart) + 1;
    if (pathStart === 0) return null;
  }
  const state = record.slice(2, record.indexOf(" ", 2));
  return {
    path: record.slice(pathStart),
    index: state[0] ?? ".",
    worktree: state[1] ?? ".",
    untracked: false,
    conflict: kind === "u" || state.includes("U") || state === "AA" || state === "DD",
  };
}
