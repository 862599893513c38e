/**
 * What git has begun and not ended. It waits for the user then, with commits that are still missing, and may
 * show a clean work tree meanwhile. Only the status for people tells of it.
 */
import { jalankanGitNative } from "../../workspace/disk/native-bridge.ts";
import { type GitRunner, runChecked } from "./git-commands.ts";

/** The git command that began it; it also continues and aborts it. */
export type Unfinished = "rebase" | "merge" | "cherry-pick" | "revert";

const SIGNS: readonly (readonly [Unfinished, RegExp])[] = [
  ["rebase", /^(?:interactive )?rebase in progress/m],
  ["merge", /^(?:You have unmerged paths|All conflicts fixed but you are still merging)/m],
  ["cherry-pick", /^(?:You are currently cherry-picking|Cherry-pick currently in progress)/m],
  ["revert", /^(?:You are currently reverting|Revert currently in progress)/m],
];

export const argvGitLongStatus = () => ["status", "--long", "--untracked-files=no"];

export async function gitUnfinished(
  folder: string,
  run: GitRunner = jalankanGitNative,
): Promise<Unfinished | null> {
  const { keluar } = await runChecked(folder, argvGitLongStatus(), run);
  return SIGNS.find(([, sign]) => sign.test(keluar))?.[0] ?? null;
}
