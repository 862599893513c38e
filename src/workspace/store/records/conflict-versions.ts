/**
 * The user's versions of files in conflict, however long: the page may end before he has chosen. Each lies in a
 * file of its own beside the project until the user has written the project's file once more. Its first line
 * says, as JSON, what it belongs to.
 */
import { FileHandle } from "../../../platform/files.ts";
import { DiskLayout } from "../../disk/disk-layout.ts";
import { rememberByPath } from "../path-memory.ts";
import { getState } from "../state.ts";

/** As an earlier load of the page has left it. */
export interface StoredVersion {
  /** Of the file that holds it. */
  readonly name: string;
  readonly workspaceName: unknown;
  readonly path: string;
  readonly text: string;
}

type KeptVersion = Pick<StoredVersion, "name" | "text">;

const FOLDER = "conflicts";

const versions = new Map<string, KeptVersion>();
/** The last name that was given. It begins above those of earlier loads, which may not have been read. */
let names = Date.now();
/** Changes run one after the other. */
let lastChange: Promise<unknown> = Promise.resolve();
rememberByPath({
  forget(isGone) {
    for (const path of [...versions.keys()]) if (isGone(path)) dropVersion(path);
  },
  move(newPath) {
    for (const [path, { text }] of [...versions]) {
      if (newPath(path) === path) continue;
      keepVersion(newPath(path), text);
      dropVersion(path);
    }
  },
});

/** In the background. Of versions that follow each other quickly the last one is written. */
export function keepVersion(path: string, text: string): void {
  const version = { name: versions.get(path)?.name ?? String(++names), text };
  versions.set(path, version);
  const heading = JSON.stringify({ workspaceName: getState().workspaceName, path });
  change(async () => {
    if (versions.get(path) !== version) return;
    const { base } = new DiskLayout();
    const file = new FileHandle(base, FOLDER, version.name);
    await file.save(`${heading}\n${text}`, { inside: base.path });
  });
}

/** Does nothing for a file without one. */
export function dropVersion(path: string): void {
  const version = versions.get(path);
  if (!version) return;
  versions.delete(path);
  change(() => remove([version.name]));
}

export async function loadVersions(): Promise<StoredVersion[]> {
  await lastChange;
  try {
    const folder = new DiskLayout().folder(FOLDER);
    const [own] = await folder.fetchTree({ closed: [], depth: 1 });
    const found = (own?.children ?? []).map(({ name }) => name);
    const texts = found.length > 0 ? await folder.fetchTexts(found) : [];
    // One that cannot be read now stays for the next start.
    return texts.flatMap((read, i) => ("text" in read ? parse(found[i] ?? "", read.text) : []));
  } catch {
    return [];
  }
}

/** Gives those of the workspace, and goes on keeping them. Others are of no use any more. */
export function takeVersions(
  found: readonly StoredVersion[],
  workspaceName: string,
): StoredVersion[] {
  for (const { name } of found) names = Math.max(names, Number(name) || 0);
  const own = found.filter((version) => version.workspaceName === workspaceName);
  for (const { path, name, text } of own) versions.set(path, { name, text });
  const others = found.filter((version) => !own.includes(version)).map(({ name }) => name);
  if (others.length > 0) change(() => remove(others));
  return own;
}

function parse(name: string, content: string): StoredVersion {
  const end = content.indexOf("\n");
  const text = content.slice(end + 1);
  try {
    const { workspaceName, path } = JSON.parse(content.slice(0, end));
    return { name, workspaceName, path: String(path), text };
  } catch {
    return { name, workspaceName: null, path: "", text };
  }
}

async function remove(names: readonly string[]): Promise<void> {
  await new DiskLayout().folder(FOLDER).deleteAll(names);
}

/** A failure costs a version of a page that ends, never the work itself. */
function change(work: () => Promise<void>): void {
  lastChange = lastChange.then(work).catch(() => {});
}
