/**
 * What pages ask of the device host and what it answers, by the name of the request. Both sides are
 * built against these types.
 */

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
 * "outside" is a link that leads out of that folder, "unnamed" a name that is no text.
 */
export type TreeChildKind = "file" | "dir" | "symlink" | "outside" | "unnamed";

/** Size and time are 0 for all but files. */
export interface TreeChild extends FileStatus {
  name: string;
  kind: TreeChildKind;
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

/** Requests that a page can wait for: the host answers each at once. */
export interface DeviceMethods {
  "device.ping"(): void;
  /** Follows links; null when nothing is there. */
  "file.status"(): EntryStatus | null;
  "file.lstatKind"(): "symlink" | "dir" | "file" | "other" | "missing";
  "file.tree"(): TreeFolder[];
  "file.bytes"(): Uint8Array;
  "file.texts"(): ReadText[];
  "file.write"(): FileStatus;
  /** Sizes of the files that were written. */
  "file.fillFolder"(): number[];
  "file.makeFolder"(): void;
  "file.move"(): void;
  "file.copy"(): FileStatus;
  "file.delete"(): void;
  "file.clearFolder"(): void;
  /** Free bytes. */
  "file.space"(): number;
  "kv.get"(): string | null;
  "kv.set"(): void;
  "kv.remove"(): void;
}

/** Requests over the channel, for work that takes time. */
export interface ChannelMethods {
  /** The session's name. */
  "terminal.start"(): string;
  /** Number of bytes taken. */
  "terminal.write"(): number;
  "terminal.resize"(): void;
  "terminal.stop"(): void;
  git(): ProgramResult;
  kwgDb(): ProgramResult;
  /** JSON. */
  query(): string;
  /** The watch's number; null when the device cannot watch. */
  "watch.start"(): number | null;
  "watch.stop"(): void;
}

export type DeviceResults = {
  [Name in keyof DeviceMethods]: ReturnType<DeviceMethods[Name]>;
};
export type ChannelResults = {
  [Name in keyof ChannelMethods]: ReturnType<ChannelMethods[Name]>;
};

/** What the host tells of its own accord. */
export interface DeviceEvents {
  /** `data` is base64. */
  onOutput: { sessionId: string; data: string };
  /** 129 to 192: ended by the signal `exitCode` − 128; negative: unknown. */
  onExit: { sessionId: string; exitCode: number };
  onFolderChange: { watch: number };
  /** A frame tried to open this address of the port that frames may open. */
  onFrameNavigation: { address: string };
}
