/**
 * Tells a page that somebody else changed something in folders that it names. Several changes make one
 * event: it is only a hint to look again.
 */
import { type FSWatcher, watch } from "node:fs";
import { join } from "node:path";
import { diSampingBasisData } from "../src/engine/basisdata/berkas-samping.ts";
import { TEMPORARY_PREFIX } from "../src/platform/device-protocol.ts";
import { isAsWritten } from "./own-writes.ts";
import type { PrivateFolder } from "./private-folder.ts";

interface Watch {
  /** By the folders' paths, as the page names them; null for one that is gone or cannot be watched. */
  watchers: Map<string, FSWatcher | null>;
  pending: ReturnType<typeof setTimeout> | null;
}

/** Changes within this time are told together. */
const GATHER_MS = 50;

export class FolderWatches {
  private readonly watches = new Map<number, Watch>();
  private readonly folder: PrivateFolder;
  private readonly onChange: (watch: number) => void;
  private counter = 0;

  constructor(folder: PrivateFolder, onChange: (watch: number) => void) {
    this.folder = folder;
    this.onChange = onChange;
  }

  /** The first folder must be there and watchable; null when it is not. Others may fail. */
  start([root, ...others]: string[]): number | null {
    if (root === undefined) return null;
    const entry: Watch = { watchers: new Map(), pending: null };
    this.counter += 1;
    const name = this.counter;
    const tell = () => {
      entry.pending ??= setTimeout(() => {
        entry.pending = null;
        this.onChange(name);
      }, GATHER_MS);
    };
    this.listen(entry, root, tell);
    if (!entry.watchers.get(root)) return null;
    // The page also looks again when it comes back.
    for (const path of others) this.listen(entry, path, tell);
    this.watches.set(name, entry);
    return name;
  }

  private listen(entry: Watch, path: string, tell: () => void): void {
    entry.watchers.get(path)?.close();
    entry.watchers.set(path, null);
    try {
      const place = this.folder.content(path);
      const watcher = watch(place, (_event, file) => {
        if (file?.startsWith(TEMPORARY_PREFIX)) return;
        // Comes and goes with each page that looks into a database.
        if (file && diSampingBasisData(file)) return;
        if (file && isAsWritten(join(place, file))) return;
        // Git deletes folders and makes them anew at once, which their watchers don't see.
        const child = `${path}/${file}`;
        if (entry.watchers.has(child)) {
          for (const other of entry.watchers.keys()) {
            if (other === child || other.startsWith(`${child}/`)) this.listen(entry, other, tell);
          }
        }
        tell();
      });
      watcher.on("error", () => watcher.close());
      entry.watchers.set(path, watcher);
    } catch {
      // Gone, or beyond the system's limit.
    }
  }

  stop(name: number): void {
    const entry = this.watches.get(name);
    if (!entry) return;
    this.watches.delete(name);
    if (entry.pending !== null) clearTimeout(entry.pending);
    for (const watcher of entry.watchers.values()) watcher?.close();
    entry.watchers.clear();
  }

  stopAll(): void {
    for (const name of [...this.watches.keys()]) this.stop(name);
  }
}
