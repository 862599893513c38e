/*
 * Checks the browser lookup against empty files marked executable in a temporary directory. The
 * environment is handed over as an argument, so the tests leave the variables of the process
 * alone. The directory is shared and is removed after the last test.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { cariPeramban, cariPerambanTanpaJendela } from "../../scripts/peramban.mjs";

const rumah = mkdtempSync(join(tmpdir(), "kawung-peramban-"));
afterAll(() => rmSync(rumah, { recursive: true, force: true }));

test.each<[NodeJS.Platform, string, string]>([
  ["darwin", "HOME", "Applications/Chromium.app/Contents/MacOS/Chromium"],
  ["linux", "PATH", "microsoft-edge"],
])("di %s peramban di bawah %s ditemukan: %s", (sistem, variabel, jalur) => {
  // Platform and variable name the root, so the rows cannot find each other's files.
  const akar = join(rumah, sistem, variabel);
  const program = join(akar, jalur);
  mkdirSync(dirname(program), { recursive: true });
  writeFileSync(program, "", { mode: 0o755 });
  expect(cariPeramban(sistem, { [variabel]: akar })).toBe(program);
  // An override that points to a missing file gives null, although the program under the root
  // still exists: there is no falling back.
  expect(
    cariPeramban(sistem, { [variabel]: akar, KAWUNG_CHROMIUM: join(akar, "lain") }),
  ).toBeNull();
});

test("yang tanpa jendela dipilih bila ada", () => {
  const akar = join(rumah, "ringan");
  mkdirSync(akar, { recursive: true });
  const [utuh, ringan] = ["chromium", "chromium-headless-shell"].map((nama) => join(akar, nama));
  writeFileSync(utuh, "", { mode: 0o755 });
  // This must run before the second file is written, since it shows that the full browser is taken
  // when it stands alone.
  expect(cariPerambanTanpaJendela({ PATH: akar })).toBe(utuh);
  writeFileSync(ringan, "", { mode: 0o755 });
  expect(cariPerambanTanpaJendela({ PATH: akar })).toBe(ringan);
  // The override wins even over a windowless browser that is present.
  expect(cariPerambanTanpaJendela({ PATH: akar, KAWUNG_CHROMIUM: utuh })).toBe(utuh);
});
