// @test stateless
import { describe, expect, test } from "vitest";
import { selectionAfterChange } from "../../../src/editor/text/selection-after-change.ts";
import { parseMarked, showMarked } from "../marked-text.ts";

describe("in a text that was changed for the user he goes on where he was", () => {
  test.each([
    // What he has selected stands there still.
    ["a word that is moved in", "jika (a) {\n|b| = 1;", "jika (a) {\n    |b| = 1;"],
    ["a word behind a change", "satu |dua|", "tiga |dua|"],
    ["a word before a change", "|satu| dua", "|satu| tiga"],
    ["a line that is moved up", "a;\n|b;|\nc;", "|b;|\na;\nc;"],
    ["a line that is moved down", "|a;|\nb;\nc;", "b;\n|a;|\nc;"],
    ["a line with its line feed", "a;\n|b;\n|c;", "|b;\n|a;\nc;"],
    // What he had selected is gone.
    ["a new name", "|jumlah| = jumlah + 1;", "hasil| = hasil + 1;"],
    ["a new name for the second one", "jumlah = |jumlah| + 1;", "hasil = hasil| + 1;"],
    ["a longer name", "total = |total|;", "totals = totals|;"],
    ["a selection that is laid out anew", "|a;\nb;|", "  a;\n  b;|"],
    // He had selected nothing.
    ["inside a new name", "x(jum|lah);\njumlah;", "x(hasil|);\nhasil;"],
    ["before a new name", "a(b);\n|jumlah;\njumlah;", "a(b);\n|hasil;\nhasil;"],
    ["at the start of a line", "a\n|b", "a\n  |b"],
    ["at the end of a word that gets room", "a|=b;", "a| = b;"],
    ["behind which a sign was missing", "a()|\nb();", "a();|\nb();"],
    ["in front of a bracket that has waited", 'a("b";|)', 'a("b");|'],
    ["among blanks that become fewer", "a   |   b", "a |b"],
    ["on an empty line of a block", "{\n a ;\n  |\n}\nb ;", "{\n a;\n|\n}\nb;"],
    ["on the last of some empty lines", "{\n a ;\n\n  |\n}\nb ;", "{\n a;\n|\n}\nb;"],
    ["behind a line with blanks at its end", "{\n a;  |\n}\nb ;", "{\n a;|\n}\nb;"],
    ["in a block that gets lines of its own", "jika (a) { b();| }", "jika (a) {\n  b();|\n}"],
    ["above a new line", "a;|\nb;", "a;|\nc;\nb;"],
    ["at the end, behind which a line comes", "a;|", "a;|\nb;"],
    ["below new lines that look alike", "a;\n|a = b;", "a;\na = c;\n|a = b;"],
    ["between lines that both change", "a;\nx = b;|\nc;", "A;\nb1;\nx = b;|\nC;"],
    ["in an empty text that gets lines", "|", "|a;\nb;"],
    ["in a line that is gone", "a;\nb|;\nc;", "a;\nc|;"],
    ["beside an emoji", "😀|", "😁|"],
  ])("%s", (_name, before, after) => {
    const { text, selection } = parseMarked(before);
    const edited = parseMarked(after).text;
    expect(showMarked(edited, selectionAfterChange(text, edited, selection))).toBe(after);
  });
});
