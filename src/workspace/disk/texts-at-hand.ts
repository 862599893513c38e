/**
 * Texts of many files that were fetched or written with one request each time, for those who go on to
 * read and write them file by file.
 */
import type { FileChange, FileStatus, FolderHandle } from "../../platform/files.ts";

interface WrittenText {
  text: string;
  status: FileStatus;
}

/** Of old and new texts in one request, in UTF-16 units. */
const GROUP_LENGTH = 4 * 1024 * 1024;

export class TextsAtHand {
  private readonly read = new Map<string, string>();
  private readonly replaced = new Map<string, WrittenText>();

  fetch(root: FolderHandle, paths: readonly string[]): void {
    const texts = root.readTexts(paths);
    paths.forEach((path, i) => {
      const answer = texts[i];
      if (answer && "text" in answer) this.read.set(path, answer.text);
    });
  }

  replace(root: FolderHandle, changes: readonly FileChange[]): void {
    for (const group of inGroups(changes)) {
      const statuses = root.replaceTexts(group);
      group.forEach(({ path, after }, i) => {
        const status = statuses[i];
        if (status) this.replaced.set(path, { text: after, status });
      });
    }
  }

  text(path: string): string | undefined {
    return this.replaced.get(path)?.text ?? this.read.get(path);
  }

  written(path: string): WrittenText | undefined {
    return this.replaced.get(path);
  }

  /** The file has been written by itself. */
  forget(path: string): void {
    this.read.delete(path);
    this.replaced.delete(path);
  }

  clear(): void {
    this.read.clear();
    this.replaced.clear();
  }
}

function inGroups(changes: readonly FileChange[]): FileChange[][] {
  const groups: FileChange[][] = [];
  let length = Number.POSITIVE_INFINITY;
  for (const change of changes) {
    const own = change.before.length + change.after.length;
    if (length + own > GROUP_LENGTH) {
      groups.push([]);
      length = 0;
    }
    groups.at(-1)?.push(change);
    length += own;
  }
  return groups;
}
