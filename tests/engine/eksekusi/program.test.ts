import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { jalankanProgram } from "../../../src/engine/eksekusi/program.ts";
import { jalankanKasus, KASUS_PROGRAM } from "../../bantuan/kasus-program.ts";

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "kawung-program-"));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

test.each(KASUS_PROGRAM)("$nama", async (kasus) => {
  for (const [rel, teks] of Object.entries(kasus.berkas)) {
    mkdirSync(dirname(join(root, rel)), { recursive: true });
    writeFileSync(join(root, rel), teks);
  }
  expect(await jalankanKasus(jalankanProgram, root, kasus)).toEqual(kasus.harapan);
});
