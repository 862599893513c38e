/**
 * Brings changes into the index, out of which the next commit is made. Two things stay out: a file in which a
 * conflict has left its marks, for it would be published as neither of its versions; and a repository inside this
 * one, of which a commit keeps an empty link in place of its files.
 */
import { formatCount } from "../../platform/numbers.ts";
import { jalankanGitNative } from "../../workspace/disk/native-bridge.ts";
import { check, type GitRunner, gitStatus, isSafeRepoPath, runChecked } from "./git-commands.ts";
import { GitError } from "./git-error.ts";
import type { GitStatus } from "./git-status.ts";

/** The first line with a mark, by path. */
type Marks = ReadonlyMap<string, number>;

const MARK = /^(.*):(\d+): leftover conflict marker$/gm;
/** Git then looks only into files in which such a line has come or gone. */
const SURE_MARKS = "-G^(<{7}|>{7})( |$)";
/** Git's exit code when it has found something. */
const FOUND = 2;
/** In a message. */
const MAX_PLACES = 3;

export const argvGitAdd = (paths: readonly string[]) => ["add", "--", ...paths];
export const argvGitAddAll = (without: readonly string[]) => [
  "--no-literal-pathspecs",
  "add",
  "-A",
  "--",
  ".",
  ...without.map((path) => `:(exclude,literal)${path}`),
];

/** Paths that are not safe are left out. */
export async function gitAdd(
  folder: string,
  paths: readonly string[],
  run: GitRunner = jalankanGitNative,
): Promise<void> {
  const safe = paths.filter(isSafeRepoPath);
  if (safe.length === 0) throw new GitError("Tidak ada berkas yang bisa di-stage.");
  const marks = await findMarks(folder, await gitStatus(folder, run), run);
  refuseMarks(new Map([...marks].filter(([path]) => safe.includes(path))));
  await runChecked(folder, argvGitAdd(safe), run);
}

/** Fails when marks were found; all other changes are staged then. */
export async function gitAddAll(folder: string, run: GitRunner = jalankanGitNative): Promise<void> {
  const status = await gitStatus(folder, run);
  const marks = await findMarks(folder, status, run);
  await runChecked(folder, argvGitAddAll([...status.repositories, ...marks.keys()]), run);
  refuseMarks(marks);
}

/** Fails when marks were staged all the same: git in the terminal does so without a word. */
export async function refuseStagedMarks(
  folder: string,
  run: GitRunner = jalankanGitNative,
): Promise<void> {
  refuseMarks(await lookForMarks(folder, ["--cached", SURE_MARKS], run));
}

/**
 * Git also takes a line of seven "=" for a mark, with which others underline a title. That counts only in a file
 * whose conflict is not solved yet.
 */
async function findMarks(folder: string, { entries }: GitStatus, run: GitRunner): Promise<Marks> {
  const [all, sure] = await Promise.all([
    lookForMarks(folder, [], run),
    lookForMarks(folder, [SURE_MARKS], run),
  ]);
  const unsolved = new Set(entries.filter(({ conflict }) => conflict).map(({ path }) => path));
  return new Map([...all].filter(([path]) => unsolved.has(path) || sure.has(path)));
}

async function lookForMarks(folder: string, options: string[], run: GitRunner): Promise<Marks> {
  const result = await run(folder, ["diff", "--check", ...options]);
  if (result.kode !== FOUND) check(result);
  const marks = new Map<string, number>();
  for (const [, path = "", line] of result.keluar.matchAll(MARK)) {
    if (!marks.has(path)) marks.set(path, Number(line));
  }
  return marks;
}

function refuseMarks(marks: Marks): void {
  if (marks.size === 0) return;
  const places = Array.from(marks, ([path, line]) => `${path} baris ${line}`);
  const others = places.splice(MAX_PLACES).length;
  if (others > 0) places.push(`dan ${formatCount(others)} berkas lain`);
  throw new GitError(
    `Masih ada tanda konflik Git: ${places.join(", ")}. Pilih satu versi, hapus tandanya, lalu stage lagi.`,
  );
}
