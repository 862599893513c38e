// @test stateless
import { describe, expect, test } from "vitest";
import { applyPlan, invertReplacePlan, planReplaceAll } from "../../src/search/replace-plan.ts";

describe("planReplaceAll", () => {
  // The last line ends in CR LF and the others in LF, so the previews also show that no line end
  // is left in them.
  const text = "satu\ndua a\ntiga a a\nempat\nlima a\r\n";

  test("shows neighbouring changes together", () => {
    const { perFile, totalCount } = planReplaceAll(
      [{ path: "x", text }],
      { query: "a a\nempat" },
      "b",
    );
    expect(totalCount).toBe(1);
    expect(perFile[0]?.diffPreview).toEqual([
      { line: 3, before: "tiga a a\nempat", after: "tiga b" },
    ]);
    const lines = planReplaceAll([{ path: "x", text }], { query: " a" }, " bb").perFile[0];
    expect(lines?.diffPreview).toEqual([
      { line: 2, before: "dua a", after: "dua bb" },
      { line: 3, before: "tiga a a", after: "tiga bb bb" },
      { line: 5, before: "lima a", after: "lima bb" },
    ]);
  });

  test("cuts long previews and long lines", () => {
    // 25 lines of 300 characters, each with a single "a", give 25 changed lines. The preview stops
    // at 20 entries while the total still counts all 25.
    const long = Array.from({ length: 25 }, () => "a".padEnd(300, ".")).join("\n");
    const [file] = planReplaceAll([{ path: "x", text: long }], { query: "a" }, "b").perFile;
    expect(file).toMatchObject({ diffTruncated: true, totalDiffLines: 25 });
    expect(file?.diffPreview).toHaveLength(20);
    expect(file?.diffPreview[0]?.after).toBe(`${"b".padEnd(240, ".")}…`);
  });

  test("shows of a long line the part that changes", () => {
    // The match is the 301st character, past the 240 that a cut line keeps, so the preview starts
    // 24 characters before it instead of at the line start.
    const line = `${"x".repeat(300)}a${"y".repeat(9)}`;
    const [file] = planReplaceAll([{ path: "x", text: line }], { query: "a" }, "bb").perFile;
    const [lead, end] = ["x".repeat(24), "y".repeat(9)];
    expect(file?.diffPreview).toEqual([
      { line: 1, before: `…${lead}a${end}`, after: `…${lead}bb${end}` },
    ]);
  });

  test("a plan fits only the texts that it was made for, and can be taken back", () => {
    const plan = planReplaceAll([{ path: "x", text }], { query: "a" }, "b");
    const after = plan.perFile[0]?.after ?? "";
    expect(applyPlan(plan, [{ path: "x", text }])).toMatchObject({
      ok: true,
      changes: [{ after }],
    });
    // The inverted plan expects the replaced text as its input, so it is applied to after and not
    // to the original.
    const back = applyPlan(invertReplacePlan(plan), [{ path: "x", text: after }]);
    expect(back).toMatchObject({ ok: true, changes: [{ before: after, after: text }] });
    // Gives null for a plan that was accepted, which makes toMatch fail.
    const refusal = (current: { path: string; text: string }[]) => {
      const result = applyPlan(plan, current);
      return result.ok ? null : result.error;
    };
    // One added space at the end is enough to make the plan stale.
    expect(refusal([{ path: "x", text: `${text} ` }])).toMatch("sudah berubah sejak pratinjau");
    expect(refusal([])).toMatch("tidak ditemukan lagi");
    expect(
      refusal([
        { path: "x", text },
        { path: "x", text },
      ]),
    ).toMatch("duplikat");
  });
});
