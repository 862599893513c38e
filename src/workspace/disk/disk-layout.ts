/**
 * The folder that holds the workspace and all that keeps it whole:
 *
 * - "workspace": the project as the user sees it, the root
 * - "workspace.meta.json": its name and generation
 * - "staging-{id}": a tree that is being built
 * - "previous-{generation}", "commit-{generation}.json": the old root and a marker during a swap
 * - "backups": copies of meta files that could not be read
 */
import { answersAgain, isSilence } from "../../platform/device-channel.ts";
import { DeviceError } from "../../platform/device-error.ts";
import { TEMPORARY_PREFIX } from "../../platform/device-protocol.ts";
import { WHATEVER } from "../../platform/file-base.ts";
import { documentsFolder, FileHandle, FolderHandle } from "../../platform/files.ts";
import { lstatKind } from "./native-files.ts";

export interface WorkspaceMeta {
  versi: 2;
  namaWorkspace: string;
  generation: string;
  /** Milliseconds since 1970. */
  updatedAt: number;
}

const BASE = "kawung-ide";
const ROOT = "workspace";
const META = "workspace.meta.json";
const BACKUPS = "backups";

let idCounter = 0;

/** Below 0 when the first id was made earlier. */
export function compareIds(a: string, b: string): number {
  const [first, second] = [a, b].map((id) =>
    id.split("-").map((part) => Number.parseInt(part, 36)),
  );
  for (let i = 0; i < 3; i++) {
    const difference = (first?.[i] || 0) - (second?.[i] || 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

/** Deletes a file or a folder with all in it; a link itself, never what it points to. */
export function safeDeleteTree(entry: FileHandle | FolderHandle): void {
  try {
    entry.delete();
  } catch (error) {
    const kind = lstatKind(entry.uri);
    // Where there is no link to follow, or nothing that may be reached, the reason says more.
    if (kind === "file" || kind === null) throw error;
    throw new Error(`Gagal menghapus ${entry.name} dengan aman (tanpa mengikuti tautan).`);
  }
}

/** For clean-up that must not hide the outcome of the real work. */
export function tryTo(work: () => void): boolean {
  try {
    work();
    return true;
  } catch {
    return false;
  }
}

/** The same while the page goes on. */
export async function succeeds(work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work();
    return true;
  } catch {
    return false;
  }
}

/**
 * Asks again for a change whose answer was lost: the system may have ended the host, and its keeper has started it
 * again. With the code `done` it then refuses what it had done already.
 */
export async function confirmed(change: () => Promise<void>, done: string): Promise<void> {
  try {
    await change();
  } catch (error) {
    if (!isSilence(error) || !(await answersAgain())) throw error;
    await change().catch((second: unknown) => {
      if (!(second instanceof DeviceError) || second.code !== done) throw second;
    });
  }
}

export class DiskLayout {
  readonly base: FolderHandle;
  readonly root: FolderHandle;
  /** Milliseconds since 1970: no id of this workspace was made later. */
  private latestTime = 0;

  constructor(base: FolderHandle = new FolderHandle(documentsFolder(), BASE)) {
    this.base = base;
    this.root = new FolderHandle(base, ROOT);
  }

  /**
   * Time, counter and a random number. The id of a commit is its generation, and which tree is the
   * latest is read from it, so ids rise also when the device's clock is set back.
   */
  createId(): string {
    idCounter += 1;
    this.latestTime = Math.max(this.latestTime, Date.now());
    const random = Math.floor(Math.random() * 1_000_000);
    return [this.latestTime, idCounter, random].map((part) => part.toString(36)).join("-");
  }

  /** New ids come after these, which were found on disk. */
  continueAfter(ids: readonly string[]): void {
    for (const id of ids) {
      const time = Number.parseInt(id, 36);
      if (Number.isSafeInteger(time)) this.latestTime = Math.max(this.latestTime, time + 1);
    }
  }

  folder(name: string): FolderHandle {
    return new FolderHandle(this.base, name);
  }

  file(name: string): FileHandle {
    return new FileHandle(this.base, name);
  }

  metaFile(): FileHandle {
    return this.file(META);
  }

  ensureBase(): void {
    this.base.create();
  }

  /**
   * Makes the root before something is written into it. While the old root of a broken swap stands
   * aside, an empty new one would hide it for good, so the old one comes back first.
   */
  ensureRoot(): void {
    if (this.root.exists || this.restorePrevious() !== null) return;
    this.root.create();
  }

  /** The same, without holding up the page while there is a root. */
  async prepareRoot(): Promise<void> {
    if (!(await this.root.fetchExists())) this.ensureRoot();
  }

  /** Puts the latest old root in the place of a missing root; null when there is none. */
  restorePrevious(): FolderHandle | null {
    this.ensureBase();
    const latest = this.base
      .list()
      .filter((entry) => entry instanceof FolderHandle && entry.name.startsWith("previous-"))
      .sort((a, b) => compareIds(idOf(a.name), idOf(b.name)))
      .pop();
    if (!(latest instanceof FolderHandle)) return null;
    latest.move(this.root);
    return latest;
  }

  /** What `readMeta` gives, while the page goes on. Null also when there is nothing to read yet. */
  async fetchMeta(): Promise<WorkspaceMeta | null> {
    const [read] = await this.base.fetchTexts([META]);
    return read !== undefined && "text" in read ? parseMeta(read.text) : null;
  }

  /** The root is there, and nothing tells of work that was cut off. */
  async fetchIsWhole(): Promise<boolean> {
    const [own] = await this.base.fetchTree({ closed: [], depth: 1 });
    const children = own?.children ?? [];
    return (
      children.some(({ name, kind }) => name === ROOT && kind === "dir") &&
      !children.some(({ name }) => isLeftover(name) || name.startsWith(TEMPORARY_PREFIX))
    );
  }

  readMeta(): { meta: WorkspaceMeta | null; corrupt: boolean } {
    const file = this.metaFile();
    if (!file.exists) return { meta: null, corrupt: false };
    const meta = parseMeta(new TextDecoder().decode(file.bytes()));
    return { meta, corrupt: meta === null };
  }

  writeMeta(namaWorkspace: string, generation: string = this.createId()): WorkspaceMeta {
    this.ensureBase();
    const meta = newMeta(namaWorkspace, generation);
    this.metaFile().write(JSON.stringify(meta), { base: [WHATEVER] });
    return meta;
  }

  /** The same while the page goes on. */
  async saveMeta(namaWorkspace: string, generation: string): Promise<void> {
    const meta = newMeta(namaWorkspace, generation);
    await this.metaFile().save(JSON.stringify(meta), { base: [WHATEVER] });
  }

  /** Keeps a meta file that could not be read; a failure changes nothing. */
  backupMetaCorrupt(): void {
    tryTo(() => {
      const backups = this.folder(BACKUPS);
      backups.create();
      this.metaFile().copy(
        new FileHandle(backups, `workspace.meta.corrupt-${this.createId()}.json`),
      );
    });
  }

  /** Removes the workspace and all traces of commits. The backups stay. */
  async clearAll(): Promise<void> {
    // Leftovers go first: an old root that stood aside must not come back after a reset.
    const names = (await this.base.fetchExists()) ? await this.base.fetchNames() : [];
    for (const name of names.filter(isLeftover)) {
      await succeeds(() => this.base.deleteAll([name]));
    }
    await this.base.deleteAll([ROOT]);
    // Without its tree it says nothing.
    await succeeds(() => this.base.deleteAll([META]));
  }
}

/** The id in the name of a staging folder, an old root or a marker. */
export function idOf(name: string): string {
  return name.slice(name.indexOf("-") + 1).replace(/\.json$/, "");
}

export function isMarker(name: string): boolean {
  return name.startsWith("commit-") && name.endsWith(".json");
}

export function isLeftover(name: string): boolean {
  return name.startsWith("staging-") || name.startsWith("previous-") || isMarker(name);
}

function newMeta(namaWorkspace: string, generation: string): WorkspaceMeta {
  return { versi: 2, namaWorkspace, generation, updatedAt: Date.now() };
}

function parseMeta(text: string): WorkspaceMeta | null {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return null;
  }
  if (typeof value !== "object" || value === null) return null;
  const { versi, namaWorkspace, generation, updatedAt }: Partial<Record<string, unknown>> =
    Object.assign({}, value);
  if (versi !== 2 || typeof namaWorkspace !== "string") return null;
  return {
    versi,
    namaWorkspace,
    generation: typeof generation === "string" ? generation : "",
    updatedAt: typeof updatedAt === "number" ? updatedAt : 0,
  };
}
