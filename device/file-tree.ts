/** Lists a whole tree in one go, without reading any file and without entering a linked folder. */
import { type Dirent, lstatSync, readdirSync, type Stats, statSync } from "node:fs";
import type { TreeChild, TreeFolder, TreeOptions } from "../src/platform/device-protocol.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { systemCode, toRequestError } from "./request-error.ts";

export function listTree(
  folder: PrivateFolder,
  path: string,
  { closed, depth }: TreeOptions,
): TreeFolder[] {
  const root = folder.content(path);
  const folders: TreeFolder[] = [];
  const open = [{ path: "", level: 0 }];
  for (let next = open.pop(); next !== undefined; next = open.pop()) {
    const { path: relative, level } = next;
    const place = relative === "" ? root : `${root}/${relative}`;
    let children: TreeChild[];
    try {
      const found = readdirSync(place, { withFileTypes: true });
      children = found.flatMap((entry) => describe(folder, root, place, entry) ?? []);
    } catch (error) {
      // A folder that went away during the walk has nothing to tell. Of some the names can be read, and no more.
      if (relative === "" || systemCode(error) !== "ENOENT") {
        folders.push({ path: relative, children: [], error: toRequestError(error).message });
      }
      continue;
    }
    folders.push({ path: relative, children });
    if (level + 1 >= depth) continue;
    for (const { name, kind } of children) {
      if (kind !== "dir" || closed.includes(name)) continue;
      open.push({ path: relative === "" ? name : `${relative}/${name}`, level: level + 1 });
    }
  }
  return folders;
}

/** Null for what is neither file nor folder: sockets, pipes, and links to them. */
function describe(
  folder: PrivateFolder,
  root: string,
  parent: string,
  entry: Dirent,
): TreeChild | null {
  const { name } = entry;
  const place = `${parent}/${name}`;
  const plain = (kind: TreeChild["kind"]): TreeChild => ({ name, kind, size: 0, mtime: 0 });
  const file = (status: Stats): TreeChild => ({
    name,
    kind: "file",
    size: status.size,
    mtime: status.mtimeMs,
  });

  // Bytes that are no text are replaced in the name, under which nothing stands then.
  const isDoubtful = name.includes("\ufffd");
  if (entry.isDirectory() && !isDoubtful) return plain("dir");
  const status = lstatSync(place, { throwIfNoEntry: false });
  if (!status) return isDoubtful ? plain("unnamed") : null;
  if (status.isDirectory()) return plain("dir");
  if (status.isFile()) return file(status);
  if (!status.isSymbolicLink()) return null;
  let target: Stats;
  try {
    target = statSync(place);
  } catch (error) {
    return plain(systemCode(error) === "EACCES" ? "outside" : "broken");
  }
  const found = target.isDirectory() ? plain("symlink") : target.isFile() ? file(target) : null;
  if (found === null) return null;
  try {
    const real = folder.content(place);
    const linked = real.startsWith(`${root}/`) ? real.slice(root.length + 1) : "";
    return { ...found, linked };
  } catch {
    return plain("outside");
  }
}
