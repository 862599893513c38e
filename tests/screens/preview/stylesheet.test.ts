/*
 * Checks that a stylesheet and the sheets it imports become one text that needs no further loading
 * of them. The reader passed in decides which paths exist, and null from it means the file cannot
 * be had. The last cases guard the running time on input made of unfinished pieces.
 */
import { expect, test } from "vitest";
import { flattenStylesheet } from "../../../src/screens/preview/stylesheet.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";
import { read } from "./page-files.ts";

test("sheets that import each other come in once, pictures from their own folders", () => {
  const css = flattenStylesheet(read("p/a.css") ?? "", "p/a.css", read);
  const picture = `url("data:image/svg+xml;charset=utf-8,%3Csvg%20a%3D'1'%2F%3E#x")`;
  // Imported rules stand before those of the sheet that imports them, so A{} comes last and still
  // wins in the cascade.
  expect(css).toBe(`C{background:${picture}}B{}A{}`);
});

test.each([
  [
    '@import "x.css" layer supports(display: grid) screen;',
    "@layer {\n@supports (display: grid) {\n@media screen {\nX\n}\n}\n}",
  ],
  [
    '@import url("x.css") layer dasar supports((a) and (b));',
    "@layer dasar {\n@supports ((a) and (b)) {\nX\n}\n}",
  ],
  ["@import url(x.css) layer(dasar) print;", "@layer dasar {\n@media print {\nX\n}\n}"],
  ["@import 'x.css' layer print;", "@layer {\n@media print {\nX\n}\n}"],
  ["@import 'x.css' supports(display: grid;", "@media supports(display: grid {\nX\n}"],
  ["@IMPORT 'x.css';@import 'x.css';a{}", "Xa{}"],
  ["@import url(https://x.id/css?family=A:wght@400;700);a{}", "a{}"],
  ["/* @import 'x.css'; */a{}", "/* @import 'x.css'; */a{}"],
  ["@import 'x.css'", "@import 'x.css'"],
  [
    "a{b:url(x.svg) url('c.png') url(data:image/svg+xml,d.svg)}",
    "a{b:url(data:,) url('c.png') url(data:image/svg+xml,d.svg)}",
  ],
])("stylesheet %j", (css, expected) => {
  // X marks where the imported text lands. Its conditions wrap it with the layer outermost, then
  // supports, then media; a second import of x.css adds nothing, and x.svg, for which the reader
  // gives null, turns into an empty data address.
  expect(flattenStylesheet(css, "s.css", (path) => (path === "x.css" ? "X" : null))).toBe(expected);
});

test.each([
  "@import ",
  '@import "a',
  "@import url(",
  "url(",
  "url( ",
  "/*",
  "a;@import x",
  "url(a.svg)",
])("many %j in a stylesheet are read in linear time", (piece) => {
  harapkanLinear(6000, (length) => {
    flattenStylesheet(piece.repeat(length / piece.length), "a.css", () => "");
  });
});
