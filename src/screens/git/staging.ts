/**
 * Brings changes into the index, out of which the next commit is made. Two things stay out: a file whose conflict is not
 * solved, for it would be published as neither of its versions; and a repository inside this one, of which a commit
 * keeps an empty link in place of its files.
 *
 * The status names all conflicts, but it can be cut off before the last of thousands of new files: so such repositories
 * are asked for by themselves.
 */
import { jalankanGitNative } from "../../workspace/disk/native-bridge.ts";
import { type GitRunner, gitStatus, isSafeRepoPath, runChecked } from "./git-commands.ts";
import { GitError, namesOf } from "./git-error.ts";
import { isUndecided } from "./git-status.ts";
import { gitUnfinished } from "./unfinished.ts";

/** The first line with a mark, by path. */
type Marks = ReadonlyMap<string, number>;

/** Git also calls a line of seven "=" a mark, with which others underline a title. Only a conflict leaves these. */
const SURE_MARK = "^(<{7}|>{7})( |$)";
/** Git's code when it has looked for complaints and found some. */
const FOUND = 2;
const NOT_FOUND = 1;
/** Of all that git lists, only a repository inside this one ends so: other folders are listed by their files. */
const REPOSITORIES = "*/";
/** Else git complains of them as well, and names the whole line each time. */
const SPACES_ARE_FINE = ["-c", "core.whitespace=-trailing-space,-space-before-tab"];

/** Also a file that ".gitignore" names by now, such as a built page that was committed before. */
export const argvGitAdd = (paths: readonly string[]) => ["add", "--force", "--", ...paths];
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
  const marks = await findMarks(folder, run);
  refuseMarks(new Map([...marks].filter(([path]) => safe.includes(path))));
  await runChecked(folder, argvGitAdd(safe), run);
}

/** Fails when a conflict is not solved; all other changes are staged then. */
export async function gitAddAll(folder: string, run: GitRunner = jalankanGitNative): Promise<void> {
  const [repositories, marks, { entries }] = await Promise.all([
    listFiles(
      folder,
      ["--no-literal-pathspecs", "ls-files", "-z", "--others", "--exclude-standard", REPOSITORIES],
      run,
    ),
    findMarks(folder, run),
    gitStatus(folder, run),
  ]);
  const nested = repositories.map((path) => path.slice(0, -1));
  const undecided = entries.filter(isUndecided).map(({ path }) => path);
  await runChecked(folder, argvGitAddAll([...nested, ...marks.keys(), ...undecided]), run);
  refuseMarks(marks);
  if (undecided.length === 0) return;
  throw new GitError(
    `Konflik ini belum diputuskan: ${namesOf(undecided)}. Ketuk + di barisnya untuk menyimpan yang ada sekarang, atau hapus dulu berkasnya lalu ketuk +.`,
  );
}

/**
 * Fails when a merge or its like is about to be committed with marks: whoever has typed "git add ." in the terminal has
 * staged them without a word. At any other time a file with marks is one about conflicts.
 */
export async function refuseStagedMarks(
  folder: string,
  run: GitRunner = jalankanGitNative,
): Promise<void> {
  if ((await gitUnfinished(folder, run)) === null) return;
  const marked = ["diff", "--cached", "--name-only", "-z", `-G${SURE_MARK}`];
  const paths = await listFiles(folder, marked, run);
  refuseMarks(await firstMarks(folder, ["diff", "--cached"], paths, run));
}

/** In the files whose conflict git does not know to be solved. */
async function findMarks(folder: string, run: GitRunner): Promise<Marks> {
  const unsolved = ["diff", "--name-only", "-z", "--diff-filter=U"];
  const paths = await listFiles(folder, unsolved, run);
  return firstMarks(folder, ["diff"], paths, run);
}

/** In what the given diff shows of these files. */
async function firstMarks(
  folder: string,
  diff: readonly string[],
  paths: readonly string[],
  run: GitRunner,
): Promise<Marks> {
  const lines = new Map<string, number>();
  if (paths.length === 0) return lines;
  const look = [...SPACES_ARE_FINE, ...diff, "--check", "--", ...paths];
  const { keluar } = await runChecked(folder, look, run, FOUND);
  for (const [, path = "", line] of keluar.matchAll(/^(.*):(\d+): leftover conflict marker$/gm)) {
    if (!lines.has(path)) lines.set(path, Number(line));
  }
  return lines;
}

async function listFiles(folder: string, args: string[], run: GitRunner): Promise<string[]> {
  const { keluar } = await runChecked(folder, args, run, NOT_FOUND);
  return keluar.split("\0").slice(0, -1);
}

function refuseMarks(marks: Marks): void {
  if (marks.size === 0) return;
  const places = Array.from(marks, ([path, line]) => `${path} baris ${line}`);
  throw new GitError(
    `Masih ada tanda konflik Git: ${namesOf(places)}. Pilih satu versi, hapus tandanya, lalu stage lagi.`,
  );
}
