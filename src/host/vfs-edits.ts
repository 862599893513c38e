/**
 * How the IDE's own commands change texts, beside others who write and a user who types. They do their work once more
 * on whatever was faster. What they replace was in its file before, so its user and the local history have it.
 */
import { DeviceError, whileOthersAreFaster } from "../platform/device-error.ts";
import { type Base, NO_FILE, signOfText } from "../platform/file-base.ts";
import type { DiskStatus } from "./vfs-tree.ts";

/** Shows the files to a user who types on: what he has typed is newer than they are. */
export interface Typist {
  /** Settles when the files have it. */
  save(): Promise<void>;
  /** A command is about to put this text into the file. */
  beginEdit(path: string, after: string): void;
  /** True when the user has typed on from the text before. */
  endEdit(path: string): boolean;
  /** The file has had this text, and somebody has replaced it before memory could show it. */
  noteMissed(path: string, text: string): void;
}

/** What the commands need of the file system in memory. */
interface Texts {
  /** Where a user types who has opened the file, which may be a link. */
  mainName(path: string): string;
  exists(path: string): boolean;
  fetchText(path: string): Promise<string>;
  seen(path: string): Base;
  saveTexts(files: ReadonlyMap<string, string>, baseOf: (path: string) => Base): Promise<void>;
  diskStatus(path: string): DiskStatus;
}

export class TextEdits {
  typist: Typist | null = null;
  private readonly texts: Texts;

  constructor(texts: Texts) {
    this.texts = texts;
  }

  editText(
    path: string,
    edit: (text: string | null) => string | null | Promise<string | null>,
  ): Promise<void> {
    return this.onceMore(async () => {
      const before = this.texts.exists(path) ? await this.texts.fetchText(path) : null;
      const after = await edit(before);
      if (after === null || after === before) return;
      const base = [before === null ? NO_FILE : signOfText(before)];
      await this.put(new Map([[path, after]]), () => base);
    });
  }

  putTexts(files: ReadonlyMap<string, string>): Promise<void> {
    return this.onceMore(() => this.put(files, (path) => this.texts.seen(path)));
  }

  onceMore(change: () => void | Promise<void>): Promise<void> {
    return whileOthersAreFaster(async () => {
      await this.typist?.save();
      await change();
    });
  }

  /** Fails also when the user was faster, who has typed on from a text before. */
  private async put(
    files: ReadonlyMap<string, string>,
    baseOf: (path: string) => Base,
  ): Promise<void> {
    const { typist } = this;
    const edited = new Map(Array.from(files, ([path, text]) => [this.texts.mainName(path), text]));
    for (const [path, text] of edited) typist?.beginEdit(path, text);
    let typedOver: string[] = [];
    try {
      await this.texts.saveTexts(files, baseOf);
      await typist?.save();
    } finally {
      typedOver = [...edited.keys()].filter((path) => typist?.endEdit(path));
    }
    for (const path of typedOver) {
      const found = { ...this.texts.diskStatus(path), text: await this.texts.fetchText(path) };
      throw new DeviceError("CHANGED", `${path}: diketik selagi ditulis.`, found);
    }
  }
}
