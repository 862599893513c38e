/**
 * Git for the pages. Its messages are in English, whatever the device's language, because the app
 * recognises errors by their text, and it never asks a question that nobody could answer.
 *
 * In an untrusted folder git must not run anything that the folder brings along, so it only looks:
 * whatever changes a repository can start programs in too many ways. Hooks, the file system monitor
 * and filters come from the folder's own configuration and are overridden. So are the user's own
 * filters: such a program can itself read from the folder's configuration what it should start. Nested
 * repositories, whose configuration git reads anew, are not looked into, and missing objects are not
 * fetched, since the configuration names the program that would fetch them.
 */
import type { ProgramResult } from "../src/platform/device-protocol.ts";
import type { Environment } from "./environment.ts";
import type { ProgramOptions, Programs } from "./programs.ts";
import { RequestError } from "./request-error.ts";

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
/** In messages and differences, letters of other scripts and emoji stand as themselves. */
const READABLE: [string, string][] = [["core.quotePath", "false"]];
const HARMLESS: [string, string][] = [
  ["core.hooksPath", "/dev/null"],
  ["core.fsmonitor", "false"],
  ["diff.autoRefreshIndex", "false"],
];
const FILTER = /^(filter\.[\s\S]+)\.(?:clean|smudge|process|required)$/i;

export async function runGit(
  programs: Programs,
  args: string[],
  { folder, environment }: ProgramOptions,
  trusted: boolean,
): Promise<ProgramResult> {
  const own = gitEnvironment(environment);
  if (trusted) {
    return programs.run("git", args, {
      folder,
      environment: { ...own, ...configuration() },
    });
  }

  const guardedArgs = onlyLooking(args);
  // A clone is a new repository with a configuration of its own, and may need the user's filters.
  if (args[0] === "clone") {
    return programs.run("git", args, {
      folder,
      environment: { ...own, ...configuration(HARMLESS) },
    });
  }
  const find = ["config", "--name-only", "-z", "--get-regexp", "^filter\\."];
  const listing = await programs.run("git", find, { folder, environment: own });
  // 1: there are none. More than that is a configuration that git cannot read.
  if (listing.kode > 1) return listing;
  if (listing.terpotong || listing.keluar.includes("\ufffd")) {
    throw new RequestError("UNTRUSTED", "Filter git di folder ini tidak dapat dimatikan.");
  }
  const overrides = [...HARMLESS, ...withoutFilters(listing.keluar)];
  const guarded: Environment = {
    ...own,
    ...configuration(overrides),
    GIT_OPTIONAL_LOCKS: "0",
    GIT_ALLOW_PROTOCOL: "",
  };
  return programs.run("git", guardedArgs, { folder, environment: guarded });
}

function gitEnvironment(environment: Environment): Environment {
  const own: Environment = {
    // A server that sends not even a sign of life for a minute is given up.
    GIT_HTTP_LOW_SPEED_LIMIT: "1",
    GIT_HTTP_LOW_SPEED_TIME: "60",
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

/** The listing holds names, each ended by a NUL. */
function withoutFilters(listing: string): [string, string][] {
  const names = listing.split("\0").flatMap((name) => FILTER.exec(name)?.[1] ?? []);
  const filters = new Set(names);
  return [...filters].flatMap((name): [string, string][] => [
    [`${name}.clean`, ""],
    [`${name}.smudge`, ""],
    [`${name}.process`, ""],
    [`${name}.required`, "false"],
  ]);
}

function onlyLooking(args: string[]): string[] {
  const [command = "", ...rest] = args;
  switch (command) {
    case "status":
      return [command, "--ignore-submodules=all", ...rest];
    case "diff":
      return [command, "--ignore-submodules=all", "--no-ext-diff", "--no-textconv", ...rest];
    case "clone":
    case "rev-parse":
      return args;
    case "config":
      if (rest[0] === "--get") return args;
  }
  throw new RequestError(
    "UNTRUSTED",
    `Workspace belum dipercaya, jadi «git ${command}» tidak dijalankan.`,
  );
}

function configuration(special: [string, string][] = []): Environment {
  const settings = [...READABLE, ...special];
  const environment: Environment = { GIT_CONFIG_COUNT: String(settings.length) };
  settings.forEach(([key, value], index) => {
    environment[`GIT_CONFIG_KEY_${index}`] = key;
    environment[`GIT_CONFIG_VALUE_${index}`] = value;
  });
  return environment;
}
