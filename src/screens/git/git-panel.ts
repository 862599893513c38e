/**
 * What the git panel knows of the workspace's repository, and what it does to it: one job at a time. The status is read
 * beside the jobs, which it cannot disturb. While the panel is in sight it is read again whenever a file was saved.
 */
import { announce } from "../../platform/announcer.ts";
import { reasonOf } from "../../platform/failure.ts";
import { createStore } from "../../platform/store.ts";
import {
  currentEditorEpoch,
  editsSaved,
  getState,
  refreshFromDisk,
  refusedPaths,
  subscribeWorkspace,
  workspaceDiskPath,
} from "../../workspace/store.ts";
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
import { GitError, namesOf } from "./git-error.ts";
import { type GitEntry, type GitStatus, groupGitEntries } from "./git-status.ts";
import { gitAdd, gitAddAll, refuseStagedMarks } from "./staging.ts";
import { gitUnfinished, type Unfinished } from "./unfinished.ts";

export interface GitPanelState {
  /** The workspace is the top folder of a repository; null until git has said so. */
  readonly isRepository: boolean | null;
  readonly status: GitStatus | null;
  readonly unfinished: Unfinished | null;
  readonly identity: GitIdentity | null;
  /** The one that is shown. */
  readonly diff: OpenDiff | null;
  /** A job has begun, if only with a question to the user. */
  readonly isBusy: boolean;
  /** What the job does; null while it only asks. */
  readonly job: string | null;
  readonly isLoading: boolean;
  readonly error: string | null;
  readonly notice: string | null;
}

/** A file can stand in two groups, with a diff in each. */
interface OpenDiff {
  readonly entry: GitEntry;
  readonly isStaged: boolean;
  readonly content: GitDiff;
}

/** Who types saves once a second. */
const LOOK_DELAY_MS = 400;
const INITIAL: GitPanelState = {
  isRepository: null,
  status: null,
  unfinished: null,
  identity: null,
  diff: null,
  isBusy: false,
  job: null,
  isLoading: false,
  error: null,
  notice: null,
};
/** What is known where git finds no repository, or none that it can read. */
const NOTHING = { isRepository: null, status: null, unfinished: null, identity: null, diff: null };

export class GitPanel {
  readonly store = createStore(INITIAL);
  /** Counts the readings of the status. Only the latest may tell what it found. */
  private readings = 0;
  private isShown = false;

  /** Returns the way to close it. A clone goes on, and then asks before it changes anything. */
  open(): () => void {
    this.isShown = true;
    const current = () => {
      const { workspaceName, trusted } = getState();
      return [currentEditorEpoch(), workspaceName, trusted].join();
    };
    let project = current();
    const unsubscribe = subscribeWorkspace(() => {
      if (project === current()) return;
      project = current();
      // "Repositori dibuat" was said of another project, "belum dipercaya" before its user trusted this one.
      this.update({ notice: null });
      void this.load();
    });
    return () => {
      this.isShown = false;
      unsubscribe();
    };
  }

  /** Reads all that the panel shows. Never rejects. */
  async load(): Promise<void> {
    const folder = workspaceDiskPath();
    if (folder === null) {
      this.update({ error: "Folder workspace nyata tidak ditemukan di build ini." });
      return;
    }
    const reading = ++this.readings;
    this.update({ isLoading: true });
    const found = await this.readRepository(folder).catch((error) => ({
      // What git says of the repository holds in place of what it has said before.
      ...(error instanceof GitError ? { ...NOTHING, notice: null } : null),
      error: reasonOf(error),
    }));
    if (reading === this.readings) this.update({ ...found, isLoading: false });
  }

  /** Keeps true what is shown, for as long as the panel is in sight. Returns the way to end that. */
  follow(): () => void {
    let { save, files } = getState();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const unsubscribe = subscribeWorkspace(() => {
      const now = getState();
      // Git sees nothing new before it is in the files.
      if (now.save.status === "saving") return;
      if (now.save === save && now.files === files) return;
      ({ save, files } = now);
      clearTimeout(timer);
      timer = setTimeout(() => void this.lookAgain(), LOOK_DELAY_MS);
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }

  init(): Promise<boolean> {
    return this.work("Membuat repositori…", async (folder) => {
      // The terminal may have been faster.
      if (await gitIsRepoRoot(folder)) return null;
      await gitInit(folder);
      await refreshFromDisk();
      return "Repositori dibuat (branch main).";
    });
  }

  commit(message: string): Promise<boolean> {
    return this.work("Commit…", async (folder) => {
      refuseWaitingTexts();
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
      refuseWaitingTexts(path);
      await gitAdd(folder, [path]);
      announce(`${path} ter-stage.`);
      return null;
    });
  }

  stageAll(): Promise<boolean> {
    return this.work("Stage semua…", async (folder) => {
      refuseWaitingTexts();
      await gitAddAll(folder);
      announce("Semua perubahan ter-stage.");
      return null;
    });
  }

  /** Shows what changed in a file, or hides it again. */
  async toggleDiff(entry: GitEntry, isStaged: boolean): Promise<void> {
    if (isDiffOf(this.state.diff, entry, isStaged)) {
      this.update({ diff: null });
      return;
    }
    const folder = workspaceDiskPath();
    if (folder === null || !this.begin()) return;
    this.update({ job: `Memuat diff ${entry.path}…`, error: null });
    try {
      await editsSaved();
      const content = await gitDiff(folder, entry, isStaged);
      this.update({ diff: { entry, isStaged, content } });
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
      await refreshFromDisk();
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
    // What is being read at the moment will be old then.
    this.readings++;
    this.update({ job, error: null, notice: null, isLoading: false });
    let isDone = false;
    try {
      await editsSaved();
      this.update({ notice: await change(folder), diff: null });
      isDone = true;
    } catch (error) {
      this.update({ error: reasonOf(error) });
    } finally {
      this.end();
    }
    if (isDone) void this.load();
    // A part of it may be done, and the reason stays.
    else void this.lookAgain();
    return isDone;
  }

  private async readRepository(folder: string): Promise<Partial<GitPanelState>> {
    await editsSaved();
    if (!(await gitIsRepoRoot(folder))) return { ...NOTHING, isRepository: false, error: null };
    const [identity, changes] = await Promise.all([gitIdentity(folder), this.readChanges(folder)]);
    return { ...changes, identity, isRepository: true, error: null };
  }

  /** Nobody has asked for it, so it fails in silence, and what the panel says stays. */
  private async lookAgain(): Promise<void> {
    if (this.state.isLoading) return this.load();
    const folder = workspaceDiskPath();
    if (folder === null || !this.state.isRepository) return;
    const reading = ++this.readings;
    const found = await this.readChanges(folder).catch(() => null);
    if (reading === this.readings) this.update({ ...found });
  }

  /** The status, and what the open diff shows by now. */
  private async readChanges(folder: string): Promise<Partial<GitPanelState>> {
    const { diff } = this.state;
    const [status, unfinished] = await Promise.all([gitStatus(folder), gitUnfinished(folder)]);
    const current = diff && (await readAgain(folder, diff, status));
    // The user may have opened another one meanwhile.
    return this.state.diff === diff
      ? { status, unfinished, diff: current }
      : { status, unfinished };
  }
}

export function isDiffOf(diff: OpenDiff | null, { path }: GitEntry, isStaged: boolean): boolean {
  return diff?.entry.path === path && diff.isStaged === isStaged;
}

/** Null when there is nothing any more that it could show. */
async function readAgain(
  folder: string,
  { entry: { path }, isStaged }: OpenDiff,
  { entries }: GitStatus,
): Promise<OpenDiff | null> {
  const { staged, unstaged, untracked } = groupGitEntries(entries);
  const group = isStaged ? staged : [...unstaged, ...untracked];
  const entry = group.find((other) => other.path === path);
  return entry ? { entry, isStaged, content: await gitDiff(folder, entry, isStaged) } : null;
}

/**
 * Git takes what the disk has. Of a file that gets no text at the moment, or of this one, that is not what its user
 * sees.
 */
function refuseWaitingTexts(only?: string): void {
  const meant = (paths: Iterable<string>) =>
    [...paths].filter((path) => only === undefined || path === only);
  const undecided = meant(getState().externalConflicts.keys());
  const refused = meant(refusedPaths());
  const reasons = [
    undecided.length > 0 && `Pilih dulu versi yang dipakai dari ${namesOf(undecided)}.`,
    refused.length > 0 && `Tulisan Anda di ${namesOf(refused)} belum tersimpan di disk.`,
  ].filter(Boolean);
  if (reasons.length > 0) throw new GitError(`Belum dilakukan. ${reasons.join(" ")}`);
}
