/*
 * Checks the preview that is read from a file's text without running it. The file name and
 * language choose the way: markup of a component, html blocks of a page with its literal bindings
 * filled in, or Markdown lines. Each way ends in a list of typed items and perhaps a note. The
 * helpers for markup, blocks and bindings are also tested alone, and the whole for linear time.
 */
import { expect, test } from "vitest";
import {
  buildPreviewModel,
  extractHtmlBlocks,
  itemsFromMarkup,
  literalBindings,
} from "../../../src/screens/preview/text-preview.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

/** Items as "type text", then the note's beginning. */
function model(name: string, language: string, text: string): string[] {
  const { items, note } = buildPreviewModel({ name, language }, text);
  return [
    ...items.map((item) => `${item.type} ${item.text}`),
    ...(note ? [note.slice(0, 25)] : []),
  ];
}

// In the a.indo row judul is bound twice and the later value, Halo, is shown, while
// {{judul.panjang}} is no plain name and stays as written. In Markdown a mark without a blank
// behind it, as in #tanpa, makes a paragraph.
test.each([
  ["rute.kwg", "Kawung", "<h1>a</h1>", ["rute.kwg tidak punya tampi"]],
  [
    "Kartu.kwg",
    "Kawung",
    "<h2>Judul</h2> <p>{{ x }}</p>",
    ["h2 Judul", "p {{ x }}", "Komponen: parameter dan <"],
  ],
  ["Kartu.kwg", "Kawung", "kosong", ["Komponen tidak memiliki m"]],
  [
    "a.indo",
    "Kawung",
    `tetap judul = "lama"; ubah judul='Halo'; html { <h1>{{ judul }}</h1><p>{{judul.panjang}}</p> }`,
    ["h1 Halo", "p {{judul.panjang}}"],
  ],
  ["a.indo", "Kawung", "<h1>di luar</h1>", ["Tidak ada blok html { } d"]],
  ["a.json", "JSON", "{}", ["Berkas JSON tidak memilik"]],
  [
    "a.md",
    "Markdown",
    "# Judul \r\n\n#### Empat\n- sebuah `kode`\n#tanpa\nkata `kutip` \n",
    ["h1 Judul", "p #### Empat", "li sebuah kode", "p #tanpa", "p kata kutip"],
  ],
  ["a.md", "Markdown", "", []],
])("%s in %s: %j", (name, language, text, expected) => {
  // Expected notes may run past 25 characters, so they are cut as model cuts them. Items are not
  // cut there, so an expected item line has to fit into 25.
  expect(model(name, language, text)).toEqual(expected.map((line) => line.slice(0, 25)));
});

// Entities are decoded once, so &amp;lt; ends as &lt; and not as <. Tags must match by their whole
// name: pre is no p and abbr no a. An element without its closing tag, or with blank text, gives
// no item.
test.each([
  ["<P class='a'>tebal<b>kata</b> \n lagi</P >", "p tebal kata lagi"],
  ["<li><a href=x>tautan</a></li>", "li tautan"],
  ["<a>a &lt;b&gt; &amp;lt;</a>", "link a <b> &lt;"],
  ["<pre>x</pre><abbr>x</abbr><button> </button>", ""],
  ["<p>tak tertutup <h1>a</h1><p>b", "h1 a"],
])("markup %j", (markup, expected) => {
  const items = itemsFromMarkup(markup, new Map());
  expect(items.map(({ type, text }) => `${type} ${text}`).join()).toBe(expected);
});

test("blocks and bindings", () => {
  // Inner braces are counted, xhtml is not taken for html, and a block that never closes runs to
  // the end of the text.
  expect(extractHtmlBlocks("html{a{b}c} xhtml {d} (html\n{e")).toEqual(["a{b}c", "e"]);
  // Values stay as written, so 1.50 keeps its zero. c is left out because no semicolon follows its
  // value, and constructor must act like any other name although plain objects inherit it.
  const bindings = literalBindings(
    `tetap a = 1.50; ubah b = -2 ; tetap c = "x" tetap constructor = 'k'; tetapd = 3;`,
  );
  expect([...bindings]).toEqual([
    ["a", "1.50"],
    ["b", "-2"],
    ["constructor", "k"],
  ]);
});

test.each([
  "<p>",
  "<p",
  "<p></",
  "html{",
  "{{ ",
  "tetap a = 1",
  "tetap a = 'x",
  "<h1>a</p>",
  "- `",
  "<",
])("many %j are read in linear time", (piece) => {
  harapkanLinear(6000, (length) => {
    const text = piece.repeat(length / piece.length);
    for (const name of ["a.indo", "a.kwg"]) buildPreviewModel({ name, language: "Kawung" }, text);
    // Page text outside html { } gives no items, so the piece is also tried inside a block and an
    // open paragraph.
    buildPreviewModel({ name: "a.indo", language: "Kawung" }, `html{<p>${text}</p>`);
  });
});
