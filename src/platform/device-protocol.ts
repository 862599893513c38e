/**
 * What pages and the device host agree on. Both sides are built against this module: the names that
 * they call each other by, and what a page can ask and what the host answers, by the name of the
 * request.
 */
import type { Base } from "./file-base.ts";

/** Below this path stands a request's name. */
export const DEVICE_PATH = "/device/";
/** At the port of frames, the name of a page that the app has left there stands below this path. */
export const FRAME_PAGE_PATH = "/.halaman/";
export const CHANNEL_PATH = `${DEVICE_PATH}channel`;
/** Says which load of the app a request comes from. */
export const PAGE_HEADER = "X-Kawung-Page";
/** Carries the key that the host left in the page's own storage, under the name below. */
export const KEY_HEADER = "X-Kawung-Key";
export const KEY_STORAGE = "kawung-ide.key";
/** A socket takes no headers from a page: the key follows this in the name of its protocol. */
export const CHANNEL_PROTOCOL = "kawung.";

/** Why the host closes a page's channel: another page takes its place, or the host ends. */
export const CLOSED_BY_OTHER_PAGE = 4001;
export const CLOSED_BY_HOST = 1001;
/** UTF-16 units of one message from the page. The host closes a channel on which more arrives. */
export const MAX_CHANNEL_MESSAGE = 2 * 1024 * 1024;

/** At once. */
export const MAX_TERMINAL_SESSIONS = 4;
/** A terminal has no more rows and columns than these. */
export const MAX_TERMINAL_ROWS = 500;
export const MAX_TERMINAL_COLUMNS = 1000;

/** The code of a refusal because another page is served, and its sentence for the user. */
export const OTHER_PAGE = "OTHER_PAGE";
export const OTHER_PAGE_TEXT = "Kawung IDE dibuka di halaman lain. Halaman ini berhenti menyimpan.";

/** So begin the names of files that hold new content until it is whole, beside what they replace. */
export const TEMPORARY_PREFIX = ".kwg-tmp-";

/**
 * The app's background, such as "#0B111A", as a record. The host gives it to every load of the page in
 * a cookie, which the page's first script can read; index.html knows its name.
 */
export const BACKGROUND_RECORD = "kawung-ide.background";
export const BACKGROUND_COOKIE = "kawung-background";

/**
 * "false" while the workspace is one that the user doesn't trust, as a record: there the command `kwg`
 * of the terminal runs none of its code.
 */
export const TRUST_RECORD = "kawung-ide.workspace-trusted";
/** What the user has written and no file has. On a full phone it gets the room that the host has kept for it. */
export const TEXTS_RECORD = "kawung-ide.conflicts.v1";

/** What the host says about the device when it lets a page work. */
export interface DeviceInformation {
  /** Absolute path of the app's private folder. */
  documents: string;
  /** The only origin that frames may open. Previewed pages live there. */
  frames: string;
  git: boolean;
  database: boolean;
  /** First number of the version of Node.js that runs the host. */
  node: string;
  /** As Node.js names it, such as "arm64". */
  processor: string;
  /** Running terminal sessions that the last page has left. */
  sessions: string[];
}

/** What is known of a terminal session, also of one that ended not long ago. */
export interface SessionHistory {
  /** Base64 of its newest output. */
  output: string;
  /** Null while it runs; else as in the event of its end. */
  exitCode: number | null;
}

export interface FileStatus {
  /** Bytes. */
  size: number;
  /** Milliseconds since 1970, with the fraction that the file system keeps. */
  mtime: number;
}

export interface EntryStatus extends FileStatus {
  kind: "file" | "dir" | "other";
}

/**
 * "symlink" is a link to a folder; a link to a file inside the app's folder counts as the file.
 * "outside" is a link that leads out of that folder, "broken" one that leads to nothing, and "unnamed" a name
 * that is no text.
 */
export type TreeChildKind = "file" | "dir" | "symlink" | "outside" | "broken" | "unnamed";

/** Size and time are 0 for all but files. */
export interface TreeChild extends FileStatus {
  name: string;
  kind: TreeChildKind;
  /**
   * Of a link: the file whose size and time these are, or the folder, relative to the listed folder. "" when it is
   * not below that.
   */
  linked?: string;
}

export interface TreeFolder {
  /** Relative to the listed folder, which has the path "". */
  path: string;
  children: TreeChild[];
  /** Why the folder could not be listed. */
  error?: string;
}

export interface TreeOptions {
  /** Folders with these names are listed in their parent but not entered. */
  closed: readonly string[];
  /** Folders of this many segments and more are not entered. */
  depth: number;
}

/** One file of a batch that was read: its text, "binary" without one, or the reason of a failure. */
export type ReadText = { text: string } | { binary: true } | { error: string };

/** What a program has printed, and its exit code. */
export interface ProgramResult {
  kode: number;
  keluar: string;
  galat: string;
  /** The output was longer than what is kept of it. */
  terpotong: boolean;
}

/** An absolute path below the app's private folder. */
interface Place {
  path: string;
}

/** Files below a folder: each name is a path relative to it. */
interface PlacesBelow extends Place {
  names: readonly string[];
}

/** What a refused change has found in the file's place; null: no file. */
export type FoundFile = (FileStatus & { text: string | null }) | null;

/** What holds for a new text of a file. */
export interface WriteTerms {
  /**
   * The project's folder, which must be there: missing folders are made below it only, and a link in it
   * stays while its target is there, too.
   */
  inside?: string;
  /** What may be in its place, see `file-base.ts`. Else it fails with the code "CHANGED", and tells what it has found. */
  base: Base;
}

/** Work that the page may call off. */
interface Job {
  /** No other work of this page has the same number. */
  job: number;
}

/** Of the changes that one page makes, the host takes none that a later one has overtaken. */
export interface PageChange {
  page: string;
  number: number;
}

interface RecordChange extends PageChange {
  key: string;
}

/** Requests that a page can wait for: the host answers each at once. */
export interface DeviceMethods {
  /** Null while another page is served, unless by force. */
  "lease.take"(request: { force: boolean }): DeviceInformation | null;
  "device.ping"(): void;
  /** The next request for this name, at the port of frames, gets the page. */
  "frame.show"(request: { name: string; page: string }): void;
  /** Follows links; null when nothing is there. */
  "file.status"(request: Place): EntryStatus | null;
  "file.lstatKind"(request: Place): "symlink" | "dir" | "file" | "other" | "missing";
  "file.tree"(request: Place & TreeOptions): TreeFolder[];
  /** Refuses a file of more bytes than the limit. */
  "file.bytes"(request: Place & { limit: number }): Uint8Array;
  /** See `packFiles`. */
  "file.contents"(request: PlacesBelow): Uint8Array;
  "file.texts"(request: PlacesBelow): ReadText[];
  /** Many texts at once, see `packFiles`; null for those that are not wanted or cannot be read. */
  "file.holding"(request: PlacesBelow & { holding?: string }): Uint8Array;
  /** `bytes` is the size that the text has in the file. */
  "file.write"(
    request: Place & WriteTerms & PageChange & { text: string; bytes: number },
  ): FileStatus;
  /** Fails with the code "CHANGED" when a file holds another text than its old one. */
  "file.replaceTexts"(
    request: PlacesBelow & PageChange & { before: readonly string[]; after: readonly string[] },
  ): FileStatus[];
  /** Sizes of the files that were written. */
  "file.fillFolder"(
    request: PlacesBelow & { folders: readonly string[]; texts: readonly string[] },
  ): number[];
  "file.makeFolder"(request: Place): void;
  /**
   * Whatever is at the new place is in the way, unless it is a file that fits `base`. Links in the folder `project`
   * go on leading where they led.
   */
  "file.move"(request: { from: string; to: string; base?: Base; project?: string }): void;
  "file.copy"(request: { from: string; to: string; base?: Base }): FileStatus;
  "file.delete"(request: Place): void;
  "file.deleteAll"(request: PlacesBelow): void;
  "file.clearFolder"(request: Place): void;
  /** Free bytes. */
  "file.space"(): number;
  "kv.get"(request: { key: string }): string | null;
  "kv.set"(request: RecordChange & { value: string }): void;
  /** Puts the value at the end of a record that is there. */
  "kv.append"(request: RecordChange & { value: string }): void;
  /** The record goes on under another name. */
  "kv.setAside"(request: RecordChange & { as: string }): void;
  "kv.remove"(request: RecordChange): void;
}

/** Requests over the channel, for work that takes time. */
export interface ChannelMethods {
  /** The session's name. */
  "terminal.start"(request: { rows: number; cols: number; folder: string }): string;
  /** `data` is base64. Gives the number of bytes taken. */
  "terminal.write"(request: { session: string; data: string }): number;
  "terminal.resize"(request: { session: string; rows: number; cols: number }): void;
  "terminal.stop"(request: { session: string }): void;
  /** For a page that was loaded anew: the events that follow go on where this ends. */
  "terminal.history"(request: { session: string }): SessionHistory;
  git(request: { folder: string; args: readonly string[]; trusted: boolean }): ProgramResult;
  /** Ends the programs that work in the folder; who has asked for them gets their answer. */
  "git.stop"(request: { folder: string }): void;
  kwgDb(request: Job & { folder: string; args: readonly string[] }): ProgramResult;
  /** Payload and answer are JSON. */
  query(
    request: Job & { folder: string; connection: string; action: string; payload: string },
  ): string;
  /** What it has not finished by then is undone; who has asked for it gets an answer all the same. */
  "job.stop"(request: Job): void;
  /** Answers when everything below the folder is on disk. */
  flushFolder(request: Place): void;
  /** The watch's number; null when the device cannot watch. */
  "watch.start"(request: { folders: readonly string[] }): number | null;
  "watch.stop"(request: { watch: number }): void;
}

/** What the host tells of its own accord. */
export interface DeviceEvents {
  /** The host that served this page has ended, and with it all that the page had begun. Another one goes on. */
  onNewHost: object;
  /** Another page is about to take this one's place, when this one has heard of it. */
  onTakeover: object;
  /** `data` is base64. */
  onOutput: { sessionId: string; data: string };
  /** 129 to 192: ended by the signal `exitCode` − 128; negative: unknown. */
  onExit: { sessionId: string; exitCode: number };
  onFolderChange: { watch: number };
  /** A frame tried to open this address of the port that frames may open. */
  onFrameNavigation: { address: string };
}
