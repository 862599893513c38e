/**
 * The environment of the programs that the host starts: the user's own, without what `npm start`
 * and the host itself have added to it.
 */
import { existsSync } from "node:fs";
import { delimiter, isAbsolute, join } from "node:path";

export type Environment = Record<string, string>;

/** What npm sets for each script, beside its own "npm_…". */
const SET_BY_NPM = new Set(["COLOR", "INIT_CWD", "NODE"]);
/** The editor that npm names where its user has chosen none. The phone's git knows better which one is there. */
const NO_EDITOR = "vi";

/** `programs` is a folder that comes first in PATH. */
export function childEnvironment(inherited: NodeJS.ProcessEnv, programs: string): Environment {
  const environment: Environment = {};
  for (const [name, value] of Object.entries(inherited)) {
    if (value === undefined || /^(npm_|KAWUNG_)/i.test(name)) continue;
    if (SET_BY_NPM.has(name) || name === "NODE_CHANNEL_FD") continue;
    if (name === "EDITOR" && value === NO_EDITOR) continue;
    environment[name] = value;
  }
  // A relative folder, or an empty one, would let each project bring its own "git".
  const path = (inherited.PATH ?? "")
    .split(delimiter)
    .filter((folder) => isAbsolute(folder) && !isOfNpm(folder));
  environment.PATH = [programs, ...path].join(delimiter);
  return environment;
}

/** The path at which a shell would find it. */
export function findProgram(name: string, { PATH = "" }: Environment): string | undefined {
  return PATH.split(delimiter)
    .map((folder) => join(folder, name))
    .find((path) => existsSync(path));
}

function isOfNpm(folder: string): boolean {
  return folder.endsWith("/node_modules/.bin") || folder.endsWith("/node-gyp-bin");
}
