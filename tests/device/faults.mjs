// Loaded into the device host before it starts. While the file named by FAULTS exists, it tells what
// goes wrong: {"kill": n} kills the process before its n-th change of the disk from now on, and
// {"call": name, "code": code} lets that call fail, with "path" only for paths that hold this text, and
// {"call": name, "append": file} has another program add a "+" to the file right before that call.
import fs, { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { join } from "node:path";

const file = process.env.FAULTS ?? "";
const { appendFileSync, rmSync, writeFileSync } = fs;
const CHANGES = [
  "openSync",
  "writeFileSync",
  "fsyncSync",
  "chmodSync",
  "renameSync",
  "mkdirSync",
  "rmSync",
];
let plan = null;
let planned = "";

function step(name, args) {
  const text = existsSync(file) ? readFileSync(file, "utf8") : "";
  if (text !== planned) plan = text === "" ? null : JSON.parse(text);
  planned = text;
  if (plan === null) return;
  if (plan.call === name && plan.append) {
    const { append } = plan;
    plan = null;
    appendFileSync(append, "+");
    return;
  }
  if (plan.call === name && String(args[0]).includes(plan.path ?? "")) {
    // A full disk takes a part of the file.
    if (name === "writeFileSync") writeFileSync(args[0], String(args[1]).slice(0, 3));
    throw Object.assign(new Error(`${plan.code}: injected`), { code: plan.code });
  }
  if (plan.kill === undefined || --plan.kill > 0) return;
  // Killed in the middle of deleting a folder.
  if (name === "rmSync" && existsSync(args[0]) && statSync(args[0]).isDirectory()) {
    for (const child of readdirSync(args[0]).slice(0, 1)) {
      rmSync(join(args[0], child), { recursive: true });
    }
  }
  process.kill(process.pid, "SIGKILL");
  // The signal arrives before the next change.
  for (;;);
}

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
syncBuiltinESMExports();
