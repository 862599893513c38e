import { expect, test } from "vitest";
import {
  anchorOf,
  type DocBlock,
  type DocPage,
  headingsOf,
} from "../../../../src/screens/docs/document.ts";
import { fold } from "../../../../src/screens/docs/search/fold.ts";
import { parseQuery } from "../../../../src/screens/docs/search/query.ts";
import { type Hit, searchIndex } from "../../../../src/screens/docs/search/search-docs.ts";
import { buildIndex } from "../../../../src/screens/docs/search/search-index.ts";

const p = (x: string): DocBlock => ({ k: "p", s: [{ t: "x", x }] });
const h = (x: string, dicari?: string): DocBlock => ({ k: "h", l: 2, s: [{ t: "x", x }], dicari });
const kode = (x: string): DocBlock => ({ k: "kode", x, b: "" });

function page(id: string, judul: string, blok: DocBlock[]): DocPage {
  return { id, judul, ringkas: "Ringkasannya.", kategori: "Umum", blok };
}

function search(docs: DocPage[], query: string, limit = 30) {
  const steps = buildIndex(docs);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return searchIndex(step.value, parseQuery(query), limit);
}

/** "id:block score" for each hit. */
function hits(docs: DocPage[], query: string): string[] {
  return search(docs, query).hits.map(
    ({ docId, blockIndex, score }) => `${docId}:${blockIndex} ${+score.toFixed(3)}`,
  );
}

/** The snippet with what is emphasised in brackets. */
function marked({ snippet, matches }: Hit): string {
  return matches.reduceRight(
    (text, { start, end }) =>
      `${text.slice(0, start)}[${text.slice(start, end)}]${text.slice(end)}`,
    snippet,
  );
}

test("a title counts more than a text, a whole word more than its beginning", () => {
  const loops = page("a", "Larik lain", [p("Isi larik."), kode("larikku; larik2; larik_3;")]);
  expect(hits([loops], "larik")).toEqual(["a:-1 56", "a:0 22.625", "a:1 20.05"]);
  const titled = page("a", "Larik", [p("lain")]);
  const code = page("b", "Lain", [kode("larikku; larik2; larikan;")]);
  expect(hits([titled], "larik")).toEqual(["a:-1 96"]);
  expect(hits([code], "larik")).toEqual(["b:0 13.702"]);
  expect(search([titled, code], "larik").total).toBe(2);
});

test.each([
  ["all terms first, then those that lack one", "kopi teh", ["a:1", "a:0"]],
  ["what only joins the others is not looked for", "cara di teh 2", ["a:1"]],
  ["short terms match whole words only", "kop", []],
  ["inside a word when no word begins so", "arung", ["a:3"]],
  ["words of one root", "mengulang", ["a:4"]],
  ["as it is spoken", "ngulangin", ["a:4"]],
  ["words of other languages", "loop", ["a:4"]],
  ["accents and case", "CAFÉ", ["a:5"]],
  ["a slip of the thumb", "warnug", ["a:3"]],
  ["a symbol as it stands", "=>", ["a:6"]],
  ["nothing to look for", " \u0301 ", []],
])("%s: %s", (_, query, expected) => {
  const doc = page("a", "Judul", [
    p("Kopi susu"),
    p("Kopi dan teh"),
    h("Bagian"),
    p("Di warung"),
    p("Perulangan"),
    p("Cafe"),
    kode("(x) => x"),
  ]);
  const found = search([doc], query).hits.map(({ docId, blockIndex }) => `${docId}:${blockIndex}`);
  expect(found).toEqual(expected);
});

test("each section answers once before any other one does, equal ones in the order of the documents", () => {
  const docs = ["b", "a"].map((id) => page(id, "Judul", [p("kopi"), p("kopi")]));
  expect(hits(docs, "kopi")).toEqual(["b:0 20", "a:0 20", "b:1 20", "a:1 20"]);
  expect(search(docs, "kopi", 3)).toMatchObject({ hits: { length: 3 }, total: 4 });
});

test("one word alone means itself before its relatives", () => {
  const doc = page("a", "Judul", [h("Menunggu"), p("Lain menunggu"), h("Lain"), p("Kata tunggu")]);
  expect(search([doc], "tunggu").hits[0].blockIndex).toBe(3);
});

test("a heading answers for the words that people use for it", () => {
  const heading = h("Kata sandi", "lupa password");
  const doc = page("a", "Judul", [h("Lupa titik koma"), p("Password"), heading, p("Lain")]);
  expect(search([doc], "lupa password").hits[0]).toMatchObject({
    blockIndex: 2,
    snippet: "Kata sandi",
  });
});

test("words side by side in the order of the query", () => {
  const doc = page("a", "Judul", [p("data form disimpan"), p("form berisi data")]);
  expect(hits([doc], "data form")).toEqual(["a:0 94", "a:1 40"]);
});

test.each([
  ["Halo  dunia\n  baru", "dunia", "Halo [dunia] baru"],
  ["Ré\u0301sumé kopi-susu", "kopi susu", "Ré\u0301sumé [kopi]-[susu]"],
  ["a=>b", "a =>", "[a=>]b"],
  [`${"kata ".repeat(60)}kopi ${"kata ".repeat(60)}`, "kopi", /^…(kata ){7}\[kopi\]( kata){22}…$/],
  ["kata ".repeat(60), "judul kata", /^(\[kata\] ?){30}…$/],
])("snippet of %j for %s", (text, query, expected) => {
  const [hit] = search([page("a", "Judul", [p(text)])], query).hits.filter(
    ({ blockIndex }) => blockIndex === 0,
  );
  if (expected instanceof RegExp) expect(marked(hit)).toMatch(expected);
  else expect(marked(hit)).toBe(expected);
});

test("anchors", () => {
  expect(anchorOf("Nilai & nama: `Café`!")).toBe("nilai-nama-cafe");
  const headings = headingsOf({ blok: [h("=>"), h("Sama"), p(""), h("Sama")] });
  expect(headings.map(({ anchor, blockIndex }) => [anchor, blockIndex])).toEqual([
    ["bagian", 0],
    ["sama", 1],
    ["sama-2", 3],
  ]);
  expect(fold("É")).toBe("e");
});
