import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { PrivateFolder } from "../../device/private-folder.ts";
import { readMany } from "../../device/read-many.ts";
import { unpackFiles } from "../../src/platform/packed-files.ts";

test("many files come in one piece, and nothing from outside the folder", () => {
  const data = mkdtempSync(join(tmpdir(), "kawung-"));
  onTestFinished(() => rmSync(data, { recursive: true }));
  const folder = new PrivateFolder(join(data, "documents"));
  const project = join(folder.path, "proyek");
  mkdirSync(join(project, "dalam"), { recursive: true });
  writeFileSync(join(data, "rahasia"), "kopi");
  const files: Record<string, string> = { kosong: "", "dalam/a": "KOPI é\n[1]", b: "teh\n2\n" };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(project, name), text);
  symlinkSync("dalam/a", join(project, "tautan"));
  symlinkSync(data, join(project, "folder-luar"));
  symlinkSync(join(data, "rahasia"), join(project, "luar"));
  execFileSync("mkfifo", [join(project, "pipa")]);

  const names = [...Object.keys(files), "tautan", "luar", "folder-luar/rahasia", "../../rahasia"];
  names.push("..", "dalam", "pipa", "hilang");
  const read = (holding?: string) =>
    unpackFiles(readMany(folder, project, names, holding)).map(
      (bytes) => bytes && new TextDecoder().decode(bytes),
    );
  const nothing = Array.from({ length: 7 }, () => null);
  expect(read()).toEqual(["", "KOPI é\n[1]", "teh\n2\n", "KOPI é\n[1]", ...nothing]);
  expect(read("opi")).toEqual([null, "KOPI é\n[1]", null, "KOPI é\n[1]", ...nothing]);
  expect(read("[1]")[1]).toBe("KOPI é\n[1]");
});
