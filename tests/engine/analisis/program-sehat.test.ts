// @test stateless
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { periksaSumber } from "../../../src/engine/kompilasi/periksa.ts";

// Programs and pages as people write them. All of them run and do what they are meant to do, so nothing may be
// said of them. Each begins below a line with its name.
const PROGRAM = readFileSync(new URL("program-sehat.txt", import.meta.url), "utf8")
  .split(/^### /m)
  .slice(1)
  .map((satu) => satu.split(/\n([\s\S]*)/, 2));

test.each(PROGRAM)("%s", (_, sumber) => {
  const { galat, peringatan } = periksaSumber(sumber);
  expect({ galat, peringatan }).toEqual({ galat: null, peringatan: [] });
});
