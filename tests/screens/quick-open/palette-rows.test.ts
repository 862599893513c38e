/*
 * Checks what the palette shows for a typed text, from the query through listRows to the header
 * and the texts of each row. The same source goes to each step, since active and recent files
 * change both the order of rows and their details.
 */
import { describe, expect, test } from "vitest";
import {
  emptyText,
  headerText,
  listRows,
  type PaletteSource,
  rowTexts,
} from "../../../src/screens/quick-open/palette-rows.ts";

describe("the palette", () => {
  const source: PaletteSource = {
    files: ["rute.kwg", "halaman/a.indo", "halaman/b.indo"],
    recentPaths: ["halaman/a.indo", "rute.kwg"],
    activePath: "halaman/a.indo",
    commands: [{ id: "kwg-init", title: "kwg init", keywords: [] }],
  };
  // Joins header and rows into one list, so a missing or extra row fails the comparison too.
  const show = (text: string, from = source) => {
    const list = listRows(text, from);
    const rows = list.rows.map((row) => rowTexts(row, from));
    return [headerText(list, from), ...rows.map(({ title, detail }) => `${title} (${detail})`)];
  };

  // For the empty query the active file yields the first place to rute.kwg, although it was opened
  // more recently.
  test.each<[string, string[]]>([
    [
      "",
      [
        "Berkas terakhir dibuka di atas · > perintah · : baris",
        "rute.kwg (terakhir dibuka)",
        "a.indo (halaman · berkas aktif)",
        "b.indo (halaman)",
      ],
    ],
    ["b.indo:12", ["Berkas · 1 hasil · > perintah · : baris", "b.indo (halaman · ke baris 12)"]],
    [">", ["Perintah · 1 hasil", "kwg init (kwg-init)"]],
    [":42:7", ["Lompat baris di halaman/a.indo", "Ke baris 42, kolom 7 (halaman/a.indo)"]],
    [":", ["Lompat baris di halaman/a.indo"]],
  ])("for %j", (text, expected) => expect(show(text)).toEqual(expected));

  test("says how many more there are, and what is missing for a line", () => {
    const files = Array.from({ length: 120 }, (_, i) => `${i}`);
    // The header reports the full 120 results next to the 50 that are drawn.
    const [header, ...rows] = show("", { ...source, files, recentPaths: [] });
    expect(header).toBe("Berkas · 120 hasil · 50 teratas · > perintah · : baris");
    expect(rows).toHaveLength(50);
    // The line mode needs an active file; without one the header says so and no row is offered.
    expect(show(":42", { ...source, activePath: null })).toEqual([
      "Tidak ada berkas aktif untuk lompat baris",
    ]);
    expect(emptyText({ mode: "line", query: "" }, null)).toMatch("Buka berkas dulu");
  });
});
