/** Reads the project's texts for a search or a replacement, never all of them at once. */
import type { FileRecord } from "../../search/search-filter.ts";
import type { PanelFile } from "./search-panel-model.ts";

export interface PanelText {
  path: string;
  content: string;
}

export interface TextSource {
  files: readonly PanelFile[];
  /** The current texts of those files that can be read. Those without `holding` may be left out. */
  getFiles: (
    paths: readonly string[],
    holding?: string,
  ) => readonly PanelText[] | Promise<readonly PanelText[]>;
}

interface ReadOptions {
  signal?: AbortSignal;
  /** ASCII text that every wanted file holds, letter case aside. */
  holding?: string;
  /** Hears of the files that have been asked for, also of those that are left out. */
  onStep?: (files: number) => void;
}

/**
 * Each step costs a moment, whatever it holds, so that each takes twice as many files as the one before:
 * few for the first results, soon as many as fit into a phone's memory.
 */
const FIRST_STEP_FILES = 50;
const STEP_BYTES = 4 * 1024 * 1024;
/** Steps that are on their way while one is worked on. */
const READ_AHEAD = 3;

export async function* readInSteps(
  source: TextSource,
  paths: readonly string[],
  { signal, holding, onStep }: ReadOptions = {},
): AsyncGenerator<FileRecord[]> {
  const steps = divide(paths, source.files);
  const requests: Promise<readonly PanelText[]>[] = [];
  for (const [i, step] of steps.entries()) {
    for (const next of steps.slice(i + requests.length, i + READ_AHEAD)) {
      const request = Promise.resolve(next).then((asked) => source.getFiles(asked, holding));
      // Nobody waits for it any more when the search ends before.
      request.catch(() => {});
      requests.push(request);
    }
    const texts = (await requests.shift()) ?? [];
    if (signal?.aborted) return;
    onStep?.(step.length);
    yield texts.map(({ path, content }) => ({ path, text: content }));
  }
}

function divide(paths: readonly string[], files: readonly PanelFile[]): string[][] {
  const sizes = new Map(files.map(({ path, size }) => [path, size ?? 0]));
  const steps: string[][] = [];
  let bytes = 0;
  for (const path of paths) {
    const size = sizes.get(path) ?? 0;
    const last = steps.at(-1);
    const most = FIRST_STEP_FILES * 2 ** (steps.length - 1);
    if (last && last.length < most && bytes + size <= STEP_BYTES) {
      last.push(path);
      bytes += size;
    } else {
      steps.push([path]);
      bytes = size;
    }
  }
  return steps;
}
