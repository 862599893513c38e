/**
 * The git commands of the IDE. Each takes the folder to work in, an absolute path on the device, and
 * fails with a `GitError` for the user. Failures of the runner itself reach the caller unchanged.
 */
import type { GitResult } from "../../platform/native.ts";
import { formatCount } from "../../platform/numbers.ts";
import { jalankanGitNative } from "../../workspace/disk/native-bridge.ts";
import { checkCloneUrl, EXAMPLE_CLONE_URL } from "./clone-url.ts";
import { type GitDiff, parseDiffLines } from "./git-diff.ts";
import { DAMAGED, describeGitError, GitError } from "./git-error.ts";
import { type GitEntry, type GitStatus, parseGitStatus } from "./git-status.ts";

/** Runs git without a shell; `args` lacks the leading "git". */
export type GitRunner = (folder: string, args: string[]) => Promise<GitResult>;

/** The author of the next commit; texts are empty when not set. */
export interface GitIdentity {
  name: string;
  email: string;
}

const MAX_PATH_CHARS = 1024;
const MAX_MESSAGE_CHARS = 2000;
const MAX_IDENTITY_CHARS = 200;
const CONTROL_CHARACTER = /[\x00-\x1f\x7f]/;

export const argvGitStatus = () => [
  "status",
  "--porcelain=v2",
  "--branch",
  "-z",
  "--untracked-files=all",
];
export const argvGitRepoCheck = () => ["rev-parse", "--show-prefix"];
export const argvGitInit = () => ["init", "-b", "main"];
export const argvGitDiff = (path: string, staged: boolean) => [
  "diff",
  ...(staged ? ["--cached"] : []),
  "--no-ext-diff",
  "--no-textconv",
  "--",
  path,
];
export const argvGitDiffUntracked = (path: string) => [
  "diff",
  "--no-index",
  "--no-ext-diff",
  "--no-textconv",
  "--",
  "/dev/null",
  path,
];
export const argvGitCommit = (message: string) => ["commit", "-m", message];
export const argvGitClone = (url: string, target: string) => ["clone", "--", url, target];
export const argvGitConfigGet = (key: string) => ["config", "--get", key];
export const argvGitConfigSet = (key: string, value: string) => ["config", key, value];

/** The folder is the top level of a work tree, not a folder inside one. Fails when it is one that git will not use. */
export async function gitIsRepoRoot(
  folder: string,
  run: GitRunner = jalankanGitNative,
): Promise<boolean> {
  const result = await run(folder, argvGitRepoCheck());
  if (result.kode === 0) return result.keluar.trim() === "";
  if (!result.galat.includes("not a git repository")) check(result);
  return false;
}

export async function gitStatus(
  folder: string,
  run: GitRunner = jalankanGitNative,
): Promise<GitStatus> {
  const { keluar, terpotong } = await runChecked(folder, argvGitStatus(), run);
  const status = parseGitStatus(keluar, terpotong);
  // The branch leads nowhere, and git takes all files for new ones.
  if (status.branch === "(unknown)") throw new GitError(DAMAGED);
  return status;
}

export async function gitDiff(
  folder: string,
  { path, untracked }: Pick<GitEntry, "path" | "untracked">,
  staged: boolean,
  run: GitRunner = jalankanGitNative,
): Promise<GitDiff> {
  if (!isSafeRepoPath(path)) throw new GitError(`Jalur berkas tidak aman: ${path}`);
  const result = await run(
    folder,
    untracked ? argvGitDiffUntracked(path) : argvGitDiff(path, staged),
  );
  const { kode, keluar, galat, terpotong } = result;
  const empty = keluar.trim() === "";
  // Compared with nothing, a file differs, and git says so with code 1. It also ends with 1 when it
  // cannot read the file; then it has only complaints.
  const foundDifference = untracked && kode === 1 && !(empty && galat.trim() !== "");
  if (!foundDifference) check(result);
  const { lines, truncated } = parseDiffLines(keluar);
  return { lines, truncated: truncated || terpotong, empty };
}

/** Returns the first line that git printed, or an empty text. */
export async function gitCommit(
  folder: string,
  message: string,
  run: GitRunner = jalankanGitNative,
): Promise<string> {
  const text = message.trim();
  if (text === "") throw new GitError("Pesan commit kosong.");
  if (text.length > MAX_MESSAGE_CHARS) {
    throw new GitError(
      `Pesan commit terlalu panjang (batas ${formatCount(MAX_MESSAGE_CHARS)} karakter).`,
    );
  }
  const { keluar } = await runChecked(folder, argvGitCommit(text), run);
  return keluar.trim().split(/\r?\n/, 1)[0] ?? "";
}

/**
 * Some programs copy a project without its empty folders, and git knows no repository without them. This makes them
 * anew and leaves all else as it is.
 */
export async function gitInit(folder: string, run: GitRunner = jalankanGitNative): Promise<void> {
  await runChecked(folder, argvGitInit(), run);
  // Git also greets a damaged repository as its own, and leaves it as it is.
  if (!(await gitIsRepoRoot(folder, run))) throw new GitError(DAMAGED);
}

export async function gitIdentity(
  folder: string,
  run: GitRunner = jalankanGitNative,
): Promise<GitIdentity> {
  const read = async (key: string) => {
    const { kode, keluar } = await run(folder, argvGitConfigGet(key));
    return kode === 0 ? keluar.trim() : "";
  };
  const [name, email] = await Promise.all([read("user.name"), read("user.email")]);
  return { name, email };
}

/** Writes into the repository's own configuration. */
export async function gitSetIdentity(
  folder: string,
  name: string,
  email: string,
  run: GitRunner = jalankanGitNative,
): Promise<void> {
  const trimmedName = name.trim();
  const trimmedEmail = email.trim();
  if (!isValidName(trimmedName)) throw new GitError("Nama commit tidak valid.");
  if (!isValidEmail(trimmedEmail)) throw new GitError("Email commit tidak valid.");
  await runChecked(folder, argvGitConfigSet("user.name", trimmedName), run);
  await runChecked(folder, argvGitConfigSet("user.email", trimmedEmail), run);
}

export async function gitClone(
  folder: string,
  url: string,
  target: string,
  run: GitRunner = jalankanGitNative,
): Promise<void> {
  const checked = checkCloneUrl(url);
  if (!checked.ok) throw new GitError(checked.message);
  const result = await run(folder, argvGitClone(checked.url, target));
  if (result.kode === 0) return;
  // The user has never seen the folder that a clone is made in.
  const galat = result.galat.replace(/^Cloning into .*\n?/m, "").replaceAll(target, checked.name);
  const message = describeGitError(galat, result.keluar);
  // What it has for the terminal is copied as it stands.
  const address = checked.url.replaceAll("'", "%27");
  throw new GitError(message.replace(EXAMPLE_CLONE_URL, () => address));
}

/** The path stays inside the repository and means one file. */
export function isSafeRepoPath(path: string): boolean {
  if (path.length > MAX_PATH_CHARS || path.includes("\\") || CONTROL_CHARACTER.test(path)) {
    return false;
  }
  return path.split("/").every((segment) => segment !== "" && segment !== "." && segment !== "..");
}

/** `success` is the code, beside 0, that the command ends with when all went well. */
export async function runChecked(
  folder: string,
  args: string[],
  run: GitRunner,
  success = 0,
): Promise<GitResult> {
  const result = await run(folder, args);
  if (result.kode !== success) check(result);
  return result;
}

export function check({ kode, galat, keluar }: GitResult): void {
  if (kode !== 0) throw new GitError(describeGitError(galat, keluar));
}

function isValidName(name: string): boolean {
  if (name === "" || name.startsWith("-") || name.length > MAX_IDENTITY_CHARS) return false;
  return !CONTROL_CHARACTER.test(name);
}

function isValidEmail(email: string): boolean {
  return email.length <= MAX_IDENTITY_CHARS && /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email);
}
