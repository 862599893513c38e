/**
 * File requests. They are synchronous from end to end: the page waits for each answer, and nothing
 * else of the host runs between the steps of one request.
 */
import {
  constants,
  copyFileSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  type Stats,
  statfsSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { basename, dirname, join } from "node:path";
import type {
  DeviceMethods,
  EntryStatus,
  FileStatus,
  ReadText,
} from "../src/platform/device-protocol.ts";
import { type Base, isForNewFile, NO_FILE } from "../src/platform/file-base.ts";
import { packFiles } from "../src/platform/packed-files.ts";
import { decodeUtf8Strict } from "../src/platform/utf8.ts";
import { flush, takePlace, writeAtomic } from "./atomic-write.ts";
import { deleteTemporaries, deleteTree } from "./delete-tree.ts";
import { listTree } from "./file-tree.ts";
import { type Methods, numberOf, textOf, textsOf, toParameters } from "./parameters.ts";
import { placeOfText } from "./place-of-text.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { moveWithLinks } from "./project-links.ts";
import { readMany } from "./read-many.ts";
import { replaceTexts } from "./replace-texts.ts";
import { RequestError, systemCode, toRequestError } from "./request-error.ts";
import { temporaryBeside } from "./temporary-name.ts";

type FileMethods = Pick<DeviceMethods, Extract<keyof DeviceMethods, `file.${string}`>>;

export function fileMethods(folder: PrivateFolder): Methods<FileMethods> {
  deleteTemporaries(folder.path);
  return {
    "file.status": (p) => fileStatus(folder, textOf(p, "path")),
    "file.lstatKind": (p) => lstatKind(folder, textOf(p, "path")),
    "file.tree": (p) =>
      listTree(folder, textOf(p, "path"), {
        closed: textsOf(p, "closed"),
        depth: numberOf(p, "depth"),
      }),
    "file.bytes": (p) => readBytes(folder.file(textOf(p, "path")), numberOf(p, "limit")),
    "file.contents": (p) => readContents(folder, textOf(p, "path"), textsOf(p, "names")),
    "file.texts": (p) =>
      textsOf(p, "names").map((name) => readText(folder, `${textOf(p, "path")}/${name}`)),
    "file.holding": (p) =>
      readMany(
        folder,
        textOf(p, "path"),
        textsOf(p, "names"),
        p.holding === undefined ? undefined : textOf(p, "holding"),
      ),
    "file.write": (p) => {
      const inside = p.inside === undefined ? undefined : textOf(p, "inside");
      const base = textsOf(p, "base");
      const place = placeOfText(folder, textOf(p, "path"), { inside, base });
      const change = { page: textOf(p, "page"), number: numberOf(p, "number") };
      return writeAtomic(place, textOf(p, "text"), numberOf(p, "bytes"), base, change);
    },
    "file.replaceTexts": (p) =>
      replaceTexts(
        folder,
        textOf(p, "path"),
        textsOf(p, "names"),
        textsOf(p, "before"),
        textsOf(p, "after"),
        { page: textOf(p, "page"), number: numberOf(p, "number") },
      ),
    "file.fillFolder": (p) =>
      fillFolder(
        folder,
        textOf(p, "path"),
        textsOf(p, "folders"),
        textsOf(p, "names"),
        textsOf(p, "texts"),
      ),
    "file.makeFolder": (p) => makeFolder(folder, textOf(p, "path")),
    "file.move": (p) => {
      const from = folder.entry(textOf(p, "from"));
      const to = folder.entry(textOf(p, "to"));
      const moveIt = () => move(from, to, baseOf(p));
      if (p.project === undefined) moveIt();
      else moveWithLinks(folder.content(textOf(p, "project")), from, to, moveIt);
    },
    "file.copy": (p) =>
      copy(folder.file(textOf(p, "from")), folder.entry(textOf(p, "to")), baseOf(p)),
    "file.delete": (p) => deleteTree(folder.entry(textOf(p, "path")), folder.path),
    "file.deleteAll": (p) => {
      const path = textOf(p, "path");
      for (const name of textsOf(p, "names")) {
        deleteTree(folder.entry(`${path}/${name}`), folder.path);
      }
    },
    "file.clearFolder": (p) => {
      const path = folder.content(textOf(p, "path"));
      // As bytes: not every name on disk is a text.
      for (const name of readdirSync(path, { encoding: "buffer" })) {
        deleteTree(Buffer.concat([Buffer.from(`${path}/`), name]), folder.path);
      }
    },
    "file.space": () => {
      const { bavail, bsize } = statfsSync(folder.path);
      return bavail * bsize;
    },
  };
}

function fileStatus(folder: PrivateFolder, path: string): EntryStatus | null {
  let status: Stats;
  try {
    status = statSync(folder.content(path));
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
  const kind = status.isDirectory() ? "dir" : status.isFile() ? "file" : "other";
  return { kind, size: status.size, mtime: status.mtimeMs };
}

function lstatKind(
  folder: PrivateFolder,
  path: string,
): ReturnType<DeviceMethods["file.lstatKind"]> {
  let status: Stats | undefined;
  try {
    status = lstatSync(path === folder.path ? path : folder.entry(path));
  } catch (error) {
    if (isMissing(error)) return "missing";
    throw error;
  }
  if (status.isSymbolicLink()) return "symlink";
  if (status.isDirectory()) return "dir";
  return status.isFile() ? "file" : "other";
}

/** Nothing there, or a file where the path needs a folder. */
function isMissing(error: unknown): boolean {
  const code = systemCode(error);
  return code === "ENOENT" || code === "ENOTDIR";
}

function readBytes(path: string, limit: number): Buffer {
  if (statSync(path).size > limit) {
    throw new RequestError("TOO_LARGE", `${basename(path)}: terlalu besar untuk dibaca sekaligus.`);
  }
  return readFileSync(path);
}

function readContents(folder: PrivateFolder, path: string, names: readonly string[]): Uint8Array {
  return packFiles(names.map((name) => readFileSync(folder.file(`${path}/${name}`))));
}

function readText(folder: PrivateFolder, path: string): ReadText {
  try {
    const text = decodeUtf8Strict(readFileSync(folder.file(path)));
    return text === null ? { binary: true } : { text };
  } catch (error) {
    return { error: toRequestError(error).message };
  }
}

/** Without one nothing may be in the way. */
function baseOf(parameters: { readonly base?: unknown }): Base {
  return parameters.base === undefined ? [NO_FILE] : textsOf(parameters, "base");
}

function makeFolder(folder: PrivateFolder, path: string): void {
  if (path !== folder.path) mkdirSync(folder.entry(path), { recursive: true });
}

/**
 * Writes new files below a folder that nobody uses yet: the body begins with a JSON list of their
 * names and sizes in one line, and their contents follow. Flushes nothing: whoever fills a folder
 * with thousands of files has it flushed once, at the end.
 */
export function writeContents(folder: PrivateFolder, path: string, body: Buffer): void {
  const end = body.indexOf("\n");
  const headings: unknown = JSON.parse(body.subarray(0, Math.max(0, end)).toString("utf8"));
  if (!Array.isArray(headings)) throw new RequestError("BAD_REQUEST", "Permintaan tidak sah.");
  const placeOf = placesBelow(folder);
  let start = end + 1;
  for (const heading of headings.map(toParameters)) {
    const file = `${path}/${textOf(heading, "name")}`;
    const content = body.subarray(start, start + numberOf(heading, "size"));
    writeFileSync(join(placeOf(dirname(file)), basename(file)), content, { flag: "wx" });
    start += content.length;
  }
  if (start !== body.length) throw new RequestError("SIZE", "Isi berkas tidak sampai utuh.");
}

/**
 * Writes new files below a folder that nobody uses yet. All are written before the first one is
 * flushed, so that the disk can take them together. Returns each file's size.
 */
function fillFolder(
  folder: PrivateFolder,
  path: string,
  folders: string[],
  names: string[],
  texts: string[],
): number[] {
  const placeOf = placesBelow(folder);
  for (const name of ["", ...folders]) placeOf(name === "" ? path : `${path}/${name}`);
  const files = names.map((name, index) => {
    const file = `${path}/${name}`;
    const place = join(placeOf(dirname(file)), basename(file));
    writeFileSync(place, texts[index] ?? "", { flag: "wx" });
    return place;
  });
  return files.map((file) => {
    flush(file);
    return statSync(file).size;
  });
}

/** Makes each folder when it is first asked for, and finds its real place once. */
function placesBelow(folder: PrivateFolder): (path: string) => string {
  const places = new Map<string, string>();
  return (path) => {
    const known = places.get(path);
    if (known !== undefined) return known;
    makeFolder(folder, path);
    const place = folder.content(path);
    places.set(path, place);
    return place;
  };
}

function move(from: string, to: string, base: Base): void {
  checkTarget(from, to, base);
  takePlace(from, to, base);
}

/** Only a file may take another one's place, and never under a second name of its own: it would be gone. */
function checkTarget(from: string, to: string, base: Base): void {
  const isFolder = lstatSync(from).isDirectory();
  if (!lstatSync(to, { throwIfNoEntry: false })) return;
  const source = statSync(from, { throwIfNoEntry: false, bigint: true });
  const target = statSync(to, { throwIfNoEntry: false, bigint: true });
  if (source && source.dev === target?.dev && source.ino === target.ino) {
    throw new RequestError(
      "SAME",
      `${basename(from)} dan ${basename(to)} adalah berkas yang sama.`,
    );
  }
  if (isForNewFile(base) || isFolder || target?.isDirectory()) {
    throw new RequestError("EEXIST", `${basename(to)}: sudah ada.`);
  }
}

/** The copy appears under its name only when it is whole. */
function copy(from: string, to: string, base: Base): FileStatus {
  checkTarget(from, to, base);
  const temporary = temporaryBeside(to);
  mkdirSync(dirname(to), { recursive: true });
  try {
    copyFileSync(from, temporary, constants.COPYFILE_EXCL);
    flush(temporary);
    takePlace(temporary, to, base);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
  const { size, mtimeMs } = statSync(to);
  return { size, mtime: mtimeMs };
}
