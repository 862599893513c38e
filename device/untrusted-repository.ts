/**
 * Git's look at a repository that its user doesn't trust yet. The configuration of one can start programs and
 * reach the network in more ways than anybody could forbid, and each new git knows others. So git never works with
 * it: it gets a repository of ours, which consists of links to what the other one has stored and of a configuration
 * into which only harmless settings are copied. Hooks, filters, helpers and whatever else names a program count
 * from the moment of trust, the user's own among them: such a program can itself do what the files tell it.
 */
import { randomUUID } from "node:crypto";
import {
  copyFileSync,
  type Dirent,
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import type { ProgramResult } from "../src/platform/device-protocol.ts";
import type { ProgramOptions, Programs } from "./programs.ts";
import { RequestError } from "./request-error.ts";

/** What is stored, and what is under way. */
const STORED =
  /^(?:index|sharedindex\.[0-9a-f]+|info|objects|packed-refs|refs|reftable|shallow|(?:MERGE|CHERRY_PICK|REVERT)_HEAD|rebase-(?:apply|merge)|sequencer)$/;

/** Settings as git lists them: the name, a line feed and the value. */
const HARMLESS =
  /^(?:user\.(?:name|email)|core\.(?:autocrlf|eol|filemode|ignorecase|precomposeunicode|symlinks))\n/;
/** Where a branch's other side is found among what was fetched, and in which form all is stored. */
const OF_REPOSITORY =
  /^(?:branch\.[^\n]+\.(?:remote|merge)\n|remote\.[^\n]+\.fetch\n|extensions\.(?:objectformat|refstorage)\n\w+$)/;
const OF_USER = /^core\.excludesfile\n/;

const OWN_SETTINGS = `[core]
	repositoryFormatVersion = 1
	quotePath = false
[diff]
	autoRefreshIndex = false
`;

/** `scratch` is a free place outside of all projects. */
export async function lookAtRepository(
  programs: Programs,
  args: string[],
  { folder, environment }: ProgramOptions,
  scratch: string,
): Promise<ProgramResult> {
  const own = { ...environment, GIT_DIR: scratch };
  const list = (...source: string[]) =>
    programs.run("git", ["config", ...source, "--list", "-z"], {
      folder: scratch,
      environment: own,
    });
  mkdirSync(scratch);
  try {
    const repository = join(folder, ".git");
    linkStored(repository, scratch);
    const file = join(repository, "config");
    const hasFile = lstatSync(file, { throwIfNoEntry: false })?.isFile();
    const [ofUser, ofRepository] = await Promise.all([
      list(),
      // To git it is a text here, whose settings are nobody's.
      hasFile ? list("--file", file, "--no-includes") : null,
    ]);
    const unread = [ofUser, ofRepository].find((listing) => listing && listing.kode !== 0);
    if (unread) return unread;
    const settings = [
      ...settingsOf(ofUser, OF_USER),
      ...(ofRepository ? settingsOf(ofRepository, OF_REPOSITORY) : []),
    ];
    writeFileSync(join(scratch, "config"), OWN_SETTINGS + settings.map(asText).join(""));
    return await programs.run("git", args, {
      folder,
      environment: {
        ...own,
        GIT_WORK_TREE: folder,
        GIT_CONFIG_GLOBAL: "/dev/null",
        GIT_CONFIG_NOSYSTEM: "1",
        GIT_NO_LAZY_FETCH: "1",
        // A protocol is the name of a program, too. Nobody can have brought one with this name.
        GIT_ALLOW_PROTOCOL: randomUUID(),
      },
    });
  } finally {
    rmSync(scratch, { recursive: true, force: true });
  }
}

/** Without a repository git says so itself. */
function linkStored(repository: string, scratch: string): void {
  const status = lstatSync(repository, { throwIfNoEntry: false });
  if (!status) return;
  // A file or a link there, and this list of folders, lead to what may belong to another project.
  if (!status.isDirectory() || existsSync(join(repository, "objects", "info", "alternates"))) {
    throw new RequestError(
      "UNTRUSTED",
      "Repositori ini memakai isi folder lain. Status dan diff tampil setelah workspace dipercaya.",
    );
  }
  const isPlain = (entry: Dirent) => entry.isFile() || entry.isDirectory();
  for (const entry of readdirSync(repository, { withFileTypes: true }).filter(isPlain)) {
    const [from, to] = [join(repository, entry.name), join(scratch, entry.name)];
    // Git takes a link for something else there.
    if (entry.name === "HEAD") copyFileSync(from, to);
    else if (STORED.test(entry.name)) symlinkSync(from, to);
  }
}

function settingsOf({ keluar }: ProgramResult, others: RegExp): string[] {
  return keluar.split("\0").filter((setting) => HARMLESS.test(setting) || others.test(setting));
}

/** As a configuration file has it. Only the name's middle part may hold any letter, also dots. */
function asText(setting: string): string {
  const [, section = "", part, name = "", value = ""] =
    /^([^.\n]+)(?:\.([^\n]*))?\.([^.\n]+)\n([\s\S]*)$/.exec(setting) ?? [];
  const heading = part === undefined ? section : `${section} ${quoted(part)}`;
  return `[${heading}]\n\t${name} = ${quoted(value)}\n`;
}

function quoted(text: string): string {
  return `"${text.replace(/["\\]/g, "\\$&").replaceAll("\n", "\\n")}"`;
}
