// @test stateless
// A phone shows a few suggestions at a time, so what is wanted must be among the first three.

import { expect, test } from "vitest";
import { completionPrefix, rankCompletions } from "../../../src/editor/completion/completion.ts";
import { lengkapi } from "../../../src/engine/lsp/completion.ts";
import { denganKursor } from "../lsp/kursor.ts";
import { USULAN } from "./usulan.ts";

const SEMUA = Object.values(USULAN).flat();

test("nineteen of twenty times the wanted word is among the first three", () => {
  const jauh = SEMUA.flatMap(([teks, dicari]) => {
    const { dokumen, posisi } = denganKursor(teks);
    const { items } = lengkapi(dokumen, posisi, { snippet: true });
    const kata = completionPrefix(dokumen.teks, teks.indexOf("¦"));
    const pertama = rankCompletions(items, kata, 3).items.map(({ label }) => label);
    return pertama.includes(dicari) ? [] : [{ teks, dicari, pertama }];
  });
  expect(jauh.length, JSON.stringify(jauh, null, 1)).toBeLessThanOrEqual(SEMUA.length / 20);
});
