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
  watchers: FSWatcher[];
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
    const entry: Watch = { watchers: [], pending: null };
    this.counter += 1;
    const name = this.counter;
    const listen = (path: string) => {
      const place = this.folder.content(path);
      const watcher = watch(place, (_event, file) => {
        if (file?.startsWith(TEMPORARY_PREFIX) || entry.pending !== null) return;
        // Comes and goes with each page that looks into a database.
        if (file && diSampingBasisData(file)) return;
        if (file && isAsWritten(join(place, file))) return;
        entry.pending = setTimeout(() => {
          entry.pending = null;
          this.onChange(name);
        }, GATHER_MS);
      });
      watcher.on("error", () => watcher.close());
      entry.watchers.push(watcher);
    };
    try {
      listen(root);
    } catch {
      return null;
    }
    for (const path of others) {
      try {
        listen(path);
      } catch {
        // Gone, or beyond the system's limit; the page also looks again when it comes back.
      }
    }
    this.watches.set(name, entry);
    return name;
  }

  stop(name: number): void {
    const entry = this.watches.get(name);
    if (!entry) return;
    this.watches.delete(name);
    if (entry.pending !== null) clearTimeout(entry.pending);
    for (const watcher of entry.watchers) watcher.close();
  }

  stopAll(): void {
    for (const name of [...this.watches.keys()]) this.stop(name);
  }
}
