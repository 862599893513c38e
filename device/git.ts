/**
 * Git for the pages. Its messages are in English, whatever the device's language, because the app
 * recognises errors by their text, and it never asks a question that nobody could answer.
 *
 * In an untrusted folder git must not run anything that the folder brings along, so it only looks, in the way
 * that `untrusted-repository.ts` tells: whatever changes a repository can start programs in too many ways.
 * Nested repositories, whose configuration git reads anew, are not looked into.
 */
import type { ProgramResult } from "../src/platform/device-protocol.ts";
import type { Environment } from "./environment.ts";
import type { ProgramOptions, Programs } from "./programs.ts";
import { RequestError } from "./request-error.ts";
import { lookAtRepository } from "./untrusted-repository.ts";

/**
 * In messages and differences, letters of other scripts and emoji stand as themselves, and no colours are among them:
 * some users want those always. Whoever looks at a difference changes nothing.
 */
const ALWAYS: [string, string][] = [
  ["core.quotePath", "false"],
  ["color.ui", "false"],
  ["color.diff", "false"],
  ["color.status", "false"],
  ["diff.autoRefreshIndex", "false"],
];
/** What the user lets git start in each new repository may in turn start what the clone brings along. */
const WITHOUT_HOOKS: [string, string][] = [
  ["core.hooksPath", "/dev/null"],
  ["core.fsmonitor", "false"],
];

/** `scratch` is a free place outside of all projects. */
export async function runGit(
  programs: Programs,
  args: string[],
  { folder, environment }: ProgramOptions,
  trusted: boolean,
  scratch: string,
): Promise<ProgramResult> {
  const own = gitEnvironment(environment);
  const run = (special: [string, string][] = []) =>
    programs.run("git", args, {
      folder,
      environment: { ...own, ...configuration(special) },
    });
  // A clone is a new repository with a configuration of its own, and may need the user's filters.
  if (args[0] === "clone") return run(WITHOUT_HOOKS);
  if (trusted) return run();
  return lookAtRepository(programs, onlyLooking(args), { folder, environment: own }, scratch);
}

function gitEnvironment(environment: Environment): Environment {
  // They lead to another repository than the folder's.
  const { GIT_DIR, GIT_WORK_TREE, GIT_INDEX_FILE, ...others } = environment;
  return {
    // A server that sends not even a sign of life for a minute is given up.
    GIT_HTTP_LOW_SPEED_LIMIT: "1",
    GIT_HTTP_LOW_SPEED_TIME: "60",
    ...others,
    LC_ALL: "C",
    GIT_TERMINAL_PROMPT: "0",
    GIT_ASKPASS: "",
    SSH_ASKPASS: "",
    GIT_LITERAL_PATHSPECS: "1",
    // A look at the repository must not keep the terminal's git from changing it.
    GIT_OPTIONAL_LOCKS: "0",
  };
}

function onlyLooking(args: string[]): string[] {
  const [command = "", ...rest] = args;
  switch (command) {
    case "status":
      return [command, "--ignore-submodules=all", ...rest];
    case "diff":
      return [command, "--ignore-submodules=all", "--no-ext-diff", "--no-textconv", ...rest];
    case "rev-parse":
      return args;
    case "config":
      if (rest[0] === "--get") return args;
  }
  throw new RequestError(
    "UNTRUSTED",
    "Workspace belum dipercaya, jadi git hanya menampilkan status dan diff.",
  );
}

function configuration(special: [string, string][]): Environment {
  const settings = [...ALWAYS, ...special];
  const environment: Environment = { GIT_CONFIG_COUNT: String(settings.length) };
  settings.forEach(([key, value], index) => {
    environment[`GIT_CONFIG_KEY_${index}`] = key;
    environment[`GIT_CONFIG_VALUE_${index}`] = value;
  });
  return environment;
}
