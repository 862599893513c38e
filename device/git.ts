/**
 * Git for the pages. Its messages are in English, whatever the device's language, because the app
 * recognises errors by their text, and it never asks a question that nobody could answer.
 *
 * In an untrusted folder git must not run anything that the folder brings along. Hooks, the file
 * system monitor and filters come from the folder's own configuration, so they are overridden.
 * Nested repositories, whose configuration git reads anew, are not looked into, and missing objects
 * are not fetched, since the configuration names the program that would fetch them.
 */
import type { ProgramResult } from "../src/platform/device-protocol.ts";
import type { Environment } from "./environment.ts";
import type { ProgramOptions, Programs } from "./programs.ts";

/** Names of variables that point git at another repository than the folder's own. */
const FOREIGN_REPOSITORY = [
  "GIT_ALTERNATE_OBJECT_DIRECTORIES",
  "GIT_COMMON_DIR",
  "GIT_CONFIG",
  "GIT_CONFIG_COUNT",
  "GIT_CONFIG_PARAMETERS",
  "GIT_DIR",
  "GIT_INDEX_FILE",
  "GIT_NAMESPACE",
  "GIT_OBJECT_DIRECTORY",
  "GIT_PREFIX",
  "GIT_SHALLOW_FILE",
  "GIT_WORK_TREE",
];
const HARMLESS: [string, string][] = [
  ["core.hooksPath", "/dev/null"],
  ["core.fsmonitor", "false"],
];
const FILTER = /^(?:local|worktree)\0(filter\..+)\.(?:clean|smudge|process|required)$/i;

export async function runGit(
  programs: Programs,
  args: string[],
  { folder, environment }: ProgramOptions,
  trusted: boolean,
): Promise<ProgramResult> {
  const own = gitEnvironment(environment);
  if (trusted) return programs.run("git", args, { folder, environment: own });

  const listing = ["config", "--show-scope", "--name-only", "-z", "--get-regexp", "^filter\\."];
  const { keluar } = await programs.run("git", listing, { folder, environment: own });
  const overrides = [...HARMLESS, ...withoutFilters(keluar)];
  const guarded = { ...own, ...configuration(overrides) };
  if (args[0] !== "clone") guarded.GIT_ALLOW_PROTOCOL = "";
  return programs.run("git", onlyLooking(args), { folder, environment: guarded });
}

function gitEnvironment(environment: Environment): Environment {
  const own: Environment = {
    ...environment,
    LC_ALL: "C",
    GIT_TERMINAL_PROMPT: "0",
    GIT_ASKPASS: "",
    SSH_ASKPASS: "",
    GIT_LITERAL_PATHSPECS: "1",
  };
  for (const name of Object.keys(own)) {
    if (FOREIGN_REPOSITORY.includes(name) || /^GIT_CONFIG_(KEY|VALUE)_/.test(name)) {
      delete own[name];
    }
  }
  return own;
}

/** The listing holds pairs of scope and name, each ended by a NUL. */
function withoutFilters(listing: string): [string, string][] {
  const parts = listing.split("\0");
  const filters = new Set<string>();
  for (let i = 0; i + 1 < parts.length; i += 2) {
    const name = FILTER.exec(`${parts[i]}\0${parts[i + 1]}`)?.[1];
    if (name !== undefined) filters.add(name);
  }
  return [...filters].flatMap((name): [string, string][] => [
    [`${name}.clean`, ""],
    [`${name}.smudge`, ""],
    [`${name}.process`, ""],
    [`${name}.required`, "false"],
  ]);
}

function onlyLooking(args: string[]): string[] {
  const [command, ...rest] = args;
  if (command === "status") return [command, "--ignore-submodules=all", ...rest];
  if (command !== "diff") return args;
  return [command, "--ignore-submodules=all", "--no-ext-diff", "--no-textconv", ...rest];
}

function configuration(settings: [string, string][]): Environment {
  const environment: Environment = { GIT_CONFIG_COUNT: String(settings.length) };
  settings.forEach(([key, value], index) => {
    environment[`GIT_CONFIG_KEY_${index}`] = key;
    environment[`GIT_CONFIG_VALUE_${index}`] = value;
  });
  return environment;
}
