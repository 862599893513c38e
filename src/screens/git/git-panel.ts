/**
 * What the git panel knows of the workspace's repository, and what it does to it. One job at a time;
 * reading the status is none, so it can neither hold a job up nor let a second one in. While the panel is in
 * sight it looks again whenever a file was saved.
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

export class GitPanel {
  readonly store = createStore(INITIAL);
  /** Only the latest load of the status may tell what it found. */
  private loads = 0;
  /** Settles when all of them are done. Git writes its index while it reads the status, too. */
  private loading: Promise<void> = Promise.resolve();
  /** A job changes the repository. */
  private isWriting = false;
  private isShown = false;

  /** Returns the way to close it. A clone goes on, and then asks before it changes anything. */
  open(): () => void {
    this.isShown = true;
    const stopListening = this.forgetOldNotices();
    return () => {
      this.isShown = false;
      stopListening();
    };
  }

  load(): Promise<void> {
    const before = this.loading;
    this.loading = this.readStatus(++this.loads).then(() => before);
    return this.loading;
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
      timer = setTimeout(() => this.lookAgain(), LOOK_DELAY_MS);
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
    const { diff } = this.state;
    return this.work(`Stage ${path}…`, async (folder) => {
      refuseWaitingTexts(path);
      if (diff?.entry.path === path && !diff.isStaged) await refuseOtherDiff(folder, diff);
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

  /** "Repositori dibuat" is about the project that was open then; "belum dipercaya" holds until its user trusts it. */
  private forgetOldNotices(): () => void {
    const current = () => `${currentEditorEpoch()} ${getState().trusted}`;
    let told = current();
    return subscribeWorkspace(() => {
      if (told === current()) return;
      told = current();
      this.update({ notice: null });
    });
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
    this.isWriting = true;
    let isDone = false;
    try {
      await this.loading;
      await editsSaved();
      this.update({ notice: await change(folder), diff: null });
      isDone = true;
    } catch (error) {
      this.update({ error: reasonOf(error) });
    } finally {
      this.isWriting = false;
      this.end();
    }
    if (isDone) void this.load();
    // A part of it may be done.
    else this.lookAgain();
    return isDone;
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
      if (!isRepository) {
        tell({ status: null, unfinished: null, identity: null, diff: null });
        return;
      }
      const [identity] = await Promise.all([gitIdentity(folder), this.readChanges(folder, load)]);
      tell({ identity });
    } catch (error) {
      // What git says of the repository holds in place of what it has said before.
      const isNews = error instanceof GitError;
      const nothing = {
        isRepository: null,
        status: null,
        unfinished: null,
        diff: null,
        notice: null,
      };
      tell({ ...(isNews ? nothing : null), error: reasonOf(error) });
    } finally {
      tell({ isLoading: false });
    }
  }

  /** Nobody has asked for it, so it says nothing, and what the panel says stays. */
  private lookAgain(): void {
    const look = async () => {
      const folder = workspaceDiskPath();
      // The job looks when it is done; meanwhile git would be in its own way.
      if (folder === null || !this.state.isRepository || this.isWriting) return;
      await this.readChanges(folder, this.loads);
    };
    this.loading = this.loading.then(look).catch(() => {});
  }

  /** The status, and what the open diff shows by now. */
  private async readChanges(folder: string, load: number): Promise<void> {
    const { diff } = this.state;
    const [status, unfinished] = await Promise.all([gitStatus(folder), gitUnfinished(folder)]);
    const current = diff && (await readAgain(folder, diff, status));
    if (load !== this.loads) return;
    // The user may have opened another one meanwhile.
    const found = { status, unfinished };
    this.update(this.state.diff === diff ? { ...found, diff: current } : found);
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

/** What is staged is what its user has read. */
async function refuseOtherDiff(folder: string, { entry, content }: OpenDiff): Promise<void> {
  const textOf = ({ lines }: GitDiff) => lines.map(({ text }) => text).join("\n");
  // Among the lines are the checksums of both versions, so it also tells of changes that are not shown.
  if (textOf(await gitDiff(folder, entry, false)) === textOf(content)) return;
  throw new GitError(`${entry.path} baru saja berubah. Baca lagi perubahannya, lalu stage.`);
}
