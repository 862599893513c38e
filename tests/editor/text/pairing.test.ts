// @test stateless
import { expect, test } from "vitest";
import { behindClosers } from "../../../src/editor/text/pairing.ts";
import { parseMarked } from "../marked-text.ts";

test.each([
  // Behind the signs that came with those he has typed.
  ['konsol.catat("Halo|")', ""],
  ['konsol.catat("Jum\'at (pagi)|");', ""],
  ['tetap nama = "Budi|"', ""],
  ['kembalikan "Halo|"', ""],
  ['ubah a = { nama: "Budi|"}', "}"],
  ['jika (a) {konsol.catat("Halo|")}', "}"],
  ['jika (a sama_dengan "ya|")', ""],
  ['  "Budi|"', ""],
  ['ubah rak = ["a", "b"|]', ""],
  ["konsol.catat(sapa(nama|))", ""],
  ["}|)", ""],
  ["jika (a > 3|) {", ""],
  // Whoever has forgotten the quote has typed the rest himself.
  ['konsol.catat("Halo);|")', '")'],
  ['tetap nama = "Budi;|"', '"'],
  // He means to go on in the brackets.
  ["konsol.catat(nama,|)", ")"],
  ["jika (a dan|) {", ") {"],
  ["total = (a + b|)", ")"],
  ["<p>Buka (pagi|)", ")"],
  ['<p>Kata Ibu "ayo|"', '"'],
  ['<p>Ibu berkata: "ayo|"', '"'],
  ["jika (a sama_dengan|) {", ") {"],
  ['konsol.catat("Halo :)|")', ""],
  ["ubah rak = [5000, // kopi|]", "]"],
])("Enter breaks the line at the right place: %s", (marked, below) => {
  const { text, selection } = parseMarked(marked);
  expect(text.slice(behindClosers(text, selection.start, "Kawung"))).toBe(below);
});
