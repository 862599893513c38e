import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { listTree } from "../../device/file-tree.ts";
import { PrivateFolder } from "../../device/private-folder.ts";

function emptyProject(): { folder: PrivateFolder; project: string } {
  const data = mkdtempSync(join(tmpdir(), "kawung-"));
  // What lies too deep for any path is nothing that Node.js could delete.
  onTestFinished(() => void execFileSync("rm", ["-rf", data]));
  const folder = new PrivateFolder(data);
  const project = join(folder.path, "proyek");
  mkdirSync(project);
  return { folder, project };
}

test("a folder whose name is no text is listed as such, never as an empty one", () => {
  const { folder, project } = emptyProject();
  mkdirSync(join(project, "\ufffd"));
  const unnamed = Buffer.concat([Buffer.from(`${project}/kaf`), Buffer.of(0xe9)]);
  mkdirSync(unnamed);
  writeFileSync(Buffer.concat([unnamed, Buffer.from("/menu.indo")]), "");
  const [own] = listTree(folder, project, { closed: [], depth: 9 });
  expect(own?.children.map(({ name, kind }) => [name, kind]).sort()).toEqual([
    ["kaf\ufffd", "unnamed"],
    ["\ufffd", "dir"],
  ]);
});

test("a file that no path is long enough to name hides only its own folder", () => {
  const { folder, project } = emptyProject();
  writeFileSync(join(project, "a.txt"), "");
  const name = "d".repeat(250);
  const deeper = `mkdir ${name} && cd ${name}`;
  const steps = [...Array(15).fill(deeper), `mkdir ${"e".repeat(200)}`, "cd e*", `> ${name}`];
  execFileSync("sh", ["-c", steps.join(" && ")], { cwd: project });
  const folders = listTree(folder, project, { closed: [], depth: 99 });
  expect(folders[0]?.children.map((child) => child.name).sort()).toEqual(["a.txt", name]);
  expect(folders.filter(({ error }) => error !== undefined)).toEqual([
    { path: folders.at(-1)?.path, children: [], error: `${name}: namanya terlalu panjang.` },
  ]);
});
