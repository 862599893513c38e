/** What one page can have done over its channel: terminal sessions, git, databases, folder watches. */

import { join } from "node:path";
import type { spawn } from "node-pty";
import { AntreanKueri } from "../src/engine/basisdata/antrean.ts";
import { penggerakSqlite } from "../src/engine/basisdata/sqlite.ts";
import { type Environment, findProgram } from "./environment.ts";
import { FolderWatches } from "./folder-watch.ts";
import { runGit } from "./git.ts";
import type { Page, PageWork } from "./page.ts";
import { numberOf, textOf, textsOf } from "./parameters.ts";
import type { PrivateFolder } from "./private-folder.ts";
import { Programs } from "./programs.ts";
import { RequestError } from "./request-error.ts";
import type { Sessions } from "./sessions.ts";
import { temporaryIn } from "./temporary-name.ts";
import { findTerminalLibrary } from "./terminal-library.ts";

/** What this device offers beyond files; the page leaves out the rest. */
export interface Features {
  terminal: typeof spawn | null;
  git: boolean;
  database: boolean;
}

export interface WorkPlace {
  folder: PrivateFolder;
  environment: Environment;
  /** Null where the device has no terminal. All pages share them, one after the other. */
  sessions: Sessions | null;
  /** Folder of the host's own programs. */
  programs: string;
}

/** Starts no program: the user waits for the host meanwhile. */
export function findFeatures(environment: Environment): Features {
  return {
    terminal: findTerminalLibrary(),
    git: findProgram("git", environment) !== undefined,
    database: hasDatabase(),
  };
}

function hasDatabase(): boolean {
  try {
    penggerakSqlite();
    return true;
  } catch {
    return false;
  }
}

export function createPageWork(
  { folder, environment, sessions, programs: own }: WorkPlace,
  page: Page,
): PageWork {
  const programs = new Programs();
  const queries = new AntreanKueri(join(own, "query-process.js"), { env: environment });
  /** By whatever the page calls them. */
  const jobs = new Map<unknown, AbortController>();
  const withStop = async <Result>(
    { job }: { job?: unknown },
    run: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> => {
    const stop = new AbortController();
    jobs.set(job, stop);
    try {
      return await run(stop.signal);
    } finally {
      jobs.delete(job);
    }
  };
  const watches = new FolderWatches(folder, (watch) => page.hint("onFolderChange", { watch }));
  sessions?.tell({
    onOutput: (sessionId, bytes) =>
      page.tell("onOutput", { sessionId, data: bytes.toString("base64") }, true),
    onExit: (sessionId, exitCode) => page.tell("onExit", { sessionId, exitCode }),
  });
  const terminal = (): Sessions => {
    if (sessions) return sessions;
    throw new RequestError("ERR_TERMINAL_NATIVE", "Pustaka terminal native belum terpasang.");
  };

  return {
    methods: {
      "terminal.start": (p) =>
        terminal().start(numberOf(p, "rows"), numberOf(p, "cols"), textOf(p, "folder")),
      "terminal.write": (p) => terminal().write(textOf(p, "session"), textOf(p, "data")),
      "terminal.resize": (p) =>
        terminal().resize(textOf(p, "session"), numberOf(p, "rows"), numberOf(p, "cols")),
      "terminal.stop": (p) => terminal().stop(textOf(p, "session")),
      "terminal.history": (p) => terminal().history(textOf(p, "session")),
      git: (p) =>
        runGit(
          programs,
          textsOf(p, "args"),
          { folder: folder.content(textOf(p, "folder")), environment },
          p.trusted === true,
          temporaryIn(folder.path),
        ),
      "git.stop": (p) => programs.endIn(folder.content(textOf(p, "folder"))),
      kwgDb: (p) =>
        withStop(p, (signal) =>
          programs.run(process.execPath, [join(own, "kwg.js"), ...textsOf(p, "args")], {
            folder: folder.content(textOf(p, "folder")),
            environment,
            signal,
          }),
        ),
      query: (p) =>
        withStop(p, (signal) =>
          queries.jalankan(
            {
              folder: folder.content(textOf(p, "folder")),
              connection: textOf(p, "connection"),
              action: textOf(p, "action"),
              payload: textOf(p, "payload"),
            },
            signal,
          ),
        ),
      "job.stop": ({ job }) => jobs.get(job)?.abort(),
      flushFolder: (p) => flushFolder(programs, folder.content(textOf(p, "path")), environment),
      "watch.start": (p) => watches.start(textsOf(p, "folders")),
      "watch.stop": (p) => watches.stop(numberOf(p, "watch")),
    },
    sessions,
    end: async () => {
      watches.stopAll();
      queries.akhiri();
      await programs.endAll();
    },
  };
}

/**
 * One flush of the whole file system: one for each of thousands of small files would take minutes on
 * a phone. Some systems' `sync` knows no options and flushes everything.
 */
async function flushFolder(
  programs: Programs,
  folder: string,
  environment: Environment,
): Promise<void> {
  for (const args of [["-f", folder], []]) {
    const { kode } = await programs.run("sync", args, { folder, environment });
    if (kode === 0) return;
  }
  throw new RequestError("FLUSH", "Berkas belum dapat dipastikan tersimpan di perangkat.");
}
