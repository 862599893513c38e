/** What somebody reads who calls `npm start` otherwise than it was meant. */
import { spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, expect, it } from "vitest";

const AKAR = fileURLToPath(new URL("../..", import.meta.url));
const sementara = mkdtempSync(join(tmpdir(), "kawung-mulai-"));
afterAll(() => rmSync(sementara, { recursive: true, force: true }));

function mulai(akar: string, ...argumen: string[]) {
  const naskah = join(akar, "scripts", "mulai.mjs");
  const { status, stdout, stderr } = spawnSync(process.execPath, [naskah, ...argumen], {
    encoding: "utf8",
    timeout: 60_000,
  });
  return { status, stdout, stderr };
}

it("names its options, and refuses a word that is none", () => {
  const bantuan = mulai(AKAR, "--help");
  expect(bantuan).toMatchObject({ status: 0, stderr: "" });
  expect(bantuan.stdout).toContain("--port");
  expect(bantuan.stdout).toContain("--data");
  expect(mulai(AKAR, "--prot", "3")).toMatchObject({
    status: 1,
    stdout: "",
    stderr: expect.stringMatching(/^Pilihan tidak dikenal: --prot 3\n/),
  });
});

it("says of a folder in which nothing can be built what is wrong with its name", () => {
  const akar = join(sementara, "toko #1");
  mkdirSync(akar);
  cpSync(join(AKAR, "scripts"), join(akar, "scripts"), { recursive: true });
  cpSync(join(AKAR, "package-lock.json"), join(akar, "package-lock.json"));
  expect(mulai(akar)).toMatchObject({ status: 1, stderr: expect.stringContaining('memuat "#"') });
});
