/**
 * What the git panel knows of the workspace's repository, and what it does to it. One job at a time;
 * reading the status is none, so it can neither hold a job up nor let a second one in.
 */
import { reasonOf } from "../../platform/failure.ts";
import { createStore } from "../../platform/store.ts";
import { editsSaved, refreshFromDisk, workspaceDiskPath } from "../../workspace/store.ts";
import { cloneWorkspace } from "./clone-workspace.ts";
import {
  type GitIdentity,
  gitCommit,
  gitDiff,
  gitIdentity,
  gitInit,
  gitIsRepoRoot,
  gitSetIdentity,
  gitStatus,
} from "./git-commands.ts";
import type { GitDiff } from "./git-diff.ts";
import type { GitEntry, GitStatus } from "./git-status.ts";
import { gitAdd, gitAddAll, refuseStagedMarks } from "./staging.ts";

export interface GitPanelState {
  /** The workspace is the top folder of a repository; null until git has said so. */
  readonly isRepository: boolean | null;
  readonly status: GitStatus | null;
  readonly identity: GitIdentity | null;
  /** The one diff that is shown, with its row. */
  readonly diff: { readonly row: string; readonly content: GitDiff } | null;
  /** A job has begun, if only with a question to the user. */
  readonly isBusy: boolean;
  /** What the job does; null while it only asks. */
  readonly job: string | null;
  readonly isLoading: boolean;
  readonly error: string | null;
  readonly notice: string | null;
}

const INITIAL: GitPanelState = {
  isRepository: null,
  status: null,
  identity: null,
  diff: null,
  isBusy: false,
  job: null,
  isLoading: false,
  error: null,
  notice: null,
};

export class GitPanel {
  readonly store = createStore(INITIAL);
  /** Only the latest load of the status may tell what it found. */
  private loads = 0;
  /** Settles with the latest load. Git writes its index while it reads the status, too. */
  private loading: Promise<void> = Promise.resolve();
  private isShown = false;

  /** Returns the way to close it. A clone goes on, and then asks before it changes anything. */
  open(): () => void {
    this.isShown = true;
    return () => {
      this.isShown = false;
    };
  }

  load(): Promise<void> {
    this.loading = this.readStatus(++this.loads);
    return this.loading;
  }

  init(): Promise<boolean> {
    return this.work("Membuat repositori…", async (folder) => {
      await gitInit(folder);
      refreshFromDisk();
      return "Repositori dibuat (branch main).";
    });
  }

  commit(message: string): Promise<boolean> {
    return this.work("Commit…", async (folder) => {
      await refuseStagedMarks(folder);
      return (await gitCommit(folder, message)) || "Commit dibuat.";
    });
  }

  saveIdentity(name: string, email: string): Promise<boolean> {
    return this.work("Menyimpan identitas…", async (folder) => {
      await gitSetIdentity(folder, name, email);
      return "Identitas commit disimpan.";
    });
  }

  stage(path: string): Promise<boolean> {
    return this.work(`Stage ${path}…`, async (folder) => {
      await gitAdd(folder, [path]);
      return null;
    });
  }

  stageAll(): Promise<boolean> {
    return this.work("Stage semua…", async (folder) => {
      await gitAddAll(folder);
      return null;
    });
  }

  /** Shows what changed in a file, or hides it again. */
  async toggleDiff(entry: GitEntry, isStaged: boolean): Promise<void> {
    const row = rowKey(entry, isStaged);
    if (this.state.diff?.row === row) {
      this.update({ diff: null });
      return;
    }
    const folder = workspaceDiskPath();
    if (folder === null || !this.begin()) return;
    this.update({ job: `Memuat diff ${entry.path}…`, error: null });
    try {
      await editsSaved();
      this.update({ diff: { row, content: await gitDiff(folder, entry, isStaged) } });
    } catch (error) {
      this.update({ error: reasonOf(error) });
    } finally {
      this.end();
    }
  }

  /** True when the clone has taken the workspace's place. */
  async clone(url: string): Promise<boolean> {
    if (!this.begin()) return false;
    try {
      const outcome = await cloneWorkspace(url, {
        isWatched: () => this.isShown,
        onStart: (job) => this.update({ job, error: null, notice: null }),
      });
      if (!outcome.ok) {
        if (outcome.message !== null) this.update({ error: outcome.message });
        return false;
      }
      this.update({ notice: outcome.message, diff: null });
      refreshFromDisk();
      void this.load();
      return true;
    } finally {
      this.end();
    }
  }

  private get state(): GitPanelState {
    return this.store.get();
  }

  private update(changes: Partial<GitPanelState>): void {
    this.store.set({ ...this.state, ...changes });
  }

  private begin(): boolean {
    if (this.state.isBusy) return false;
    this.update({ isBusy: true });
    return true;
  }

  private end(): void {
    this.update({ isBusy: false, job: null });
  }

  /** `change` gives what to tell the user, if anything. */
  private async work(
    job: string,
    change: (folder: string) => Promise<string | null>,
  ): Promise<boolean> {
    const folder = workspaceDiskPath();
    if (folder === null || !this.begin()) return false;
    this.update({ job, error: null, notice: null });
    try {
      await this.loading;
      await editsSaved();
      this.update({ notice: await change(folder), diff: null });
      void this.load();
      return true;
    } catch (error) {
      this.update({ error: reasonOf(error) });
      return false;
    } finally {
      this.end();
    }
  }

  /** Never rejects. */
  private async readStatus(load: number): Promise<void> {
    const folder = workspaceDiskPath();
    if (folder === null) {
      const error = "Folder workspace nyata tidak ditemukan di build ini.";
      this.update({ error, isLoading: false });
      return;
    }
    const tell = (changes: Partial<GitPanelState>) => {
      if (load === this.loads) this.update(changes);
    };
    this.update({ isLoading: true });
    try {
      await editsSaved();
      const isRepository = await gitIsRepoRoot(folder);
      tell({ isRepository, error: null });
      const [status, identity] = isRepository
        ? await Promise.all([gitStatus(folder), gitIdentity(folder)])
        : [null, null];
      tell({ status, identity });
    } catch (error) {
      tell({ error: reasonOf(error) });
    } finally {
      tell({ isLoading: false });
    }
  }
}

/** A file can stand in two groups, with a diff in each. */
export function rowKey({ path }: GitEntry, isStaged: boolean): string {
  return `${isStaged ? "s" : "w"}:${path}`;
}
