// @test stateless
import { expect, test } from "vitest";
import {
  type CompletionItem,
  completionEdit,
  completionPrefix,
  rankCompletions,
  shouldRequestCompletion,
} from "../../../src/editor/completion/completion.ts";

test.each([
  ["abc", true],
  ["x.", true],
  ["x.#", true],
  ["#", false],
  ["x = ", false],
  ["foo(", false],
  ["pakai { a,", true],
  ["ekspor {", true],
  ["pakai { ", false],
  ["pakai { a },", false],
  ["terpakai {", false],
  ["f({ a: pakai\n {", false],
  ['pakai a dari "', true],
  ["ekspor { a } dari  './lib/", true],
  ['pakai a dari "x"; y = "./', false],
  ['pakai a jari "', false],
  ['pakai a dari"', false],
  ['x = "./lib/', false],
])("asks for completions after %j: %s", (text, expected) => {
  // Offset 99 lies behind the end of each text and has to count as the end. The leading line keeps
  // the cases away from the start of the document.
  expect(shouldRequestCompletion(`satu\n${text}`, 99)).toBe(expected);
});

// The prefix runs back from the caret over identifier characters and stops at 128. A letter stored
// as a surrogate pair belongs to it as a whole, while an emoji ends it.
test.each([
  ["x = pri", "pri"],
  ["a.\u00e9t\u00e9_1$", "\u00e9t\u00e9_1$"],
  ["\u{1d4b3}y", "\u{1d4b3}y"],
  ["\u{1f600}y", "y"],
  ["a".repeat(300), "a".repeat(128)],
  ["", ""],
])("the prefix at the end of %s", (text, prefix) => {
  expect(completionPrefix(text, text.length)).toBe(prefix);
});

const labels = (items: readonly CompletionItem[]) => items.map(({ label }) => label);
const named = (...names: string[]): CompletionItem[] => names.map((label) => ({ label }));

// For "ar" the order is whole label, start of label, start of a later word, then anywhere inside;
// case and accents don't count. Equal labels of the same kind are merged, but another kind keeps
// its own entry. Empty items, blank labels, labels of 201 characters and insert texts above 4000
// are dropped.
test.each([
  ["ar", named("bar", "for_array", "array", "Ar", "xyz"), ["Ar", "array", "for_array", "bar"]],
  ["e", named("\u00e9crire", "be"), ["\u00e9crire", "be"]],
  ["\u00c9", named("ekor"), ["ekor"]],
  ["", [{ label: "b", sortText: "1" }, ...named("ccc", "a")], ["b", "a", "ccc"]],
  ["x", [{ label: "b", filterText: "x" }], ["b"]],
  ["", [{ label: "a" }, { label: "a" }, { label: "a", kind: 2 }], ["a", "a"]],
  ["", [null, undefined, ...named(" ", "a".repeat(201))], []],
  ["", [{ label: "a", insertText: "x".repeat(4001) }], []],
  ["", [{ label: "a", insertText: "x".repeat(4000) }], ["a"]],
])("ranks for %j", (query, items, expected) => {
  const ranked = rankCompletions(items, query);
  expect(labels(ranked.items)).toEqual(expected);
  // The total counts what is left after filtering and merging, not the items passed in.
  expect(ranked.total).toBe(expected.length);
});

test("the list is cut, the count is not", () => {
  const items = named(...Array.from({ length: 30 }, (_, i) => `a${i}`));
  expect(rankCompletions(items, "a")).toMatchObject({ total: 30, items: { length: 24 } });
  expect(rankCompletions(items, "a", 0)).toEqual({ total: 30, items: [] });
});

const rangeOn = (line: number, start: number, end: number): CompletionItem => ({
  label: "private",
  insertText: "unused",
  insertTextFormat: 2,
  textEdit: {
    newText: "private $1",
    range: { start: { line, character: start }, end: { line, character: end } },
  },
});

test.each([
  ["no range", { label: "private" }, { from: 6, to: 9, text: "private", snippet: false }],
  ["its range", rangeOn(1, 0, 7), { from: 2, to: 9, text: "private $1", snippet: true }],
  ["past the caret", rangeOn(1, 4, 8), { from: 6, to: 9, text: "private $1", snippet: true }],
  ["another line", rangeOn(0, 0, 1), { from: 6, to: 9, text: "private $1", snippet: true }],
])("replaces: %s", (_, item, expected) => {
  // The second line starts at offset 2 and the caret stands at 9, behind "pri". Characters 0 to 7
  // therefore become 2 to 9. A range on another line gives way to the prefix, 6 to 9, but its new
  // text is still used.
  expect(completionEdit(item, "a\nx = pri()", 9, 2, 8)).toEqual(expected);
});

// Letters behind the caret are replaced only if they continue the typed part towards the label:
// "har" and "ga" begin "harga_kopi", so "ga" goes. With nothing typed before the caret, the
// following word stays even when it equals the label.
test.each([
  ["tota|l + 1", "total", "total + 1"],
  ["har|ga;", "harga_kopi", "harga_kopi;"],
  ["kap|nama;", "kapital", "kapitalnama;"],
  ["|nama;", "nama", "namanama;"],
  ["a|fungsi f0()", "asinkron fungsi", "asinkron fungsifungsi f0()"],
])("in %s the word %s gives %s", (marked, label, expected) => {
  const caret = marked.indexOf("|");
  const text = marked.replace("|", "");
  const edit = completionEdit({ label }, text, caret, 1, caret + 1);
  expect(text.slice(0, edit.from) + edit.text + text.slice(edit.to)).toBe(expected);
});
