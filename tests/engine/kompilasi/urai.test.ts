// @test stateless
import { expect, test } from "vitest";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { tokenisasiPulih } from "../../../src/engine/kompilasi/urai.ts";

// What follows a token can decide what it is, so behind a mended place some are read anew.
test.each([
  ["x++ \u00a0;", "x++  ;"],
  ["x++\n\n/* a */ \u00a0;\ny--", "x++\n\n/* a */  ;\ny--"],
  ["a ÷÷ b;\nc;", "a // b;\nc;"],
  ["a *× b;", "a ** b;"],
  ["tetap a = `${b × 2}`;", "tetap a = `${b * 2}`;"],
  ["jika （a） /b/.test(c);", "jika (a) /b/.test(c);"],
  [
    "a = html\u00a0{ <b>{{ b § }}</b> };\nf(g(a) / 2 § / 3);",
    "a = html { <b>{{ b   }}</b> };\nf(g(a) / 2   / 3);",
  ],
  ["x++\n'y;", "x++"],
  ["a;\n`\n` + (b\n‘c;", "a;\n`\n` + (b"],
])("reads %j as if the mended text had been there from the start", (teks, dibaca) => {
  const { sumber, token } = tokenisasiPulih(teks);
  expect(sumber).toBe(dibaca);
  expect(token).toEqual(tokenisasi(dibaca));
});
