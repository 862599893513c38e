// What goes wrong with a device host's disk. A plan says it: {"kill": n} ends the host before its n-th
// change of the disk from now on, {"code": code} lets each change fail, and {"append": file} has another
// program add a "+" to the file right before the next one. "call" names the only function of Node.js that
// counts as a change, and "path" a text that its path must hold. {"call": "fsync"} is a slow disk: what
// arrives as an upload is flushed when the plan is gone. What "while" names takes the room: without that file
// nothing goes wrong.
import fs, { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";

const { appendFileSync, rmSync, writeFileSync } = fs;
const { O_WRONLY, O_RDWR } = fs.constants;
const CHANGES = [
  "openSync",
  "writeFileSync",
  "fsyncSync",
  "chmodSync",
  "fchmodSync",
  "copyFileSync",
  "renameSync",
  "mkdirSync",
  "rmSync",
];

/** `planOf` gives the plan of the moment, or null, and `end` ends the host: it must not return. */
export function injectFaults(planOf, end) {
  const step = (name, args) => {
    const plan = planOf();
    if (plan === null || (plan.call ?? name) !== name) return;
    if (plan.while && !existsSync(plan.while)) return;
    if (name === "openSync" && isForReading(args[1])) return;
    // What has become whole is about the file whose place it takes.
    const isNewText = name === "renameSync" && String(args[0]).includes("/.kwg-tmp-");
    if (!String(args[isNewText ? 1 : 0]).includes(plan.path ?? "")) return;
    if (plan.append) {
      appendFileSync(plan.append, "+");
      plan.call = "";
      return;
    }
    if (plan.code) {
      // A full disk takes a part of the file.
      if (name === "writeFileSync") writeFileSync(args[0], String(args[1]).slice(0, 3));
      throw Object.assign(new Error(`${plan.code}: injected`), { code: plan.code });
    }
    if (--plan.kill > 0) return;
    // Killed in the middle of deleting a folder.
    if (plan.kill === 0 && name === "rmSync" && isFolder(args[0])) {
      for (const child of readdirSync(args[0]).slice(0, 1)) {
        rmSync(join(args[0], child), { recursive: true });
      }
    }
    end();
  };
  for (const name of CHANGES) {
    const original = fs[name];
    fs[name] = (...args) => {
      step(name, args);
      return original(...args);
    };
  }
  // Streams open their files with this.
  const { open } = fs;
  fs.open = (...args) => {
    try {
      step("openSync", args);
    } catch (error) {
      args.at(-1)(error);
      return;
    }
    open(...args);
  };
  const { fsync } = fs;
  fs.fsync = (file, done) => {
    if (planOf()?.call === "fsync") setTimeout(() => fs.fsync(file, done), 10);
    else fsync(file, done);
  };
  syncBuiltinESMExports();
}

/** A full disk can be read. */
function isForReading(flags) {
  return typeof flags === "number" ? (flags & (O_WRONLY | O_RDWR)) === 0 : !/[wa+]/.test(flags);
}

function isFolder(path) {
  return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
}

// Loaded into a host before it starts, this reads the plan from the file that FAULTS names, while it exists.
const { FAULTS: file } = process.env;
if (file) {
  let plan = null;
  let planned = "";
  const planOf = () => {
    const text = existsSync(file) ? readFileSync(file, "utf8") : "";
    if (text !== planned) plan = text === "" ? null : JSON.parse(text);
    planned = text;
    return plan;
  };
  injectFaults(planOf, () => {
    process.kill(process.pid, "SIGKILL");
    // The signal arrives before the next change.
    for (;;);
  });
}
