import { expect, test } from "vitest";
import { periksaSumberToleran } from "../../../src/engine/eksekusi/jalankan.ts";

// The text behind a fault of the tokenizer is not read, and that it is missing is no fault of the user's.
test.each([
  'kelas A {\n  a() { ini.#b; }\n  c = "',
  'coba {\n  a();\n} tangkap {\n  "',
  "coba {\n  a();\n}\n@",
  "tetap a =\n  @ + 1;",
  "lempar\n  @;",
])("reports only the fault itself: %j", (teks) => {
  const { galat } = periksaSumberToleran(teks);
  expect(galat.map((satu) => satu.baris)).toEqual([teks.split("\n").length]);
});
