import { describe, expect, test } from "vitest";
import { formBadan, formQuery, parseFormMessage } from "../../../src/screens/preview/forms.ts";

describe("forms", () => {
  const FORM = {
    __kwgPreview: 1,
    kind: "form-submit",
    metode: "POST",
    action: "",
    enctype: "text/plain",
    entries: [["a", "b"]],
    berkas: true,
  };
  const parse = (changes: object) => parseFormMessage(JSON.stringify({ ...FORM, ...changes }));

  test("a message of the page is read field by field", () => {
    const { __kwgPreview, kind, ...submission } = FORM;
    expect(parse({ tambahan: 1 })).toEqual(submission);
    expect(parse({ berkas: "true", enctype: "x".repeat(101) })).toMatchObject({
      berkas: false,
      enctype: "application/x-www-form-urlencoded",
    });
  });

  test.each<[string, object]>([
    ["another mark", { __kwgPreview: "1" }],
    ["another kind", { kind: "page-error" }],
    ["another method", { metode: "PUT" }],
    ["a long address", { action: "x".repeat(2001) }],
    ["an entry of three", { entries: [["a", "b", "c"]] }],
    ["an entry that is no text", { entries: [["a", 1]] }],
    ["a long name", { entries: [["x".repeat(201), ""]] }],
    ["too many entries", { entries: Array(201).fill(["", ""]) }],
    ["too much in all", { entries: Array(11).fill(["", "x".repeat(18_182)]) }],
  ])("refused: %s", (_, changes) => {
    expect(parse(changes)).toBeNull();
  });

  test("entries become a query or a body", () => {
    const entries = [
      ["q", "a b"],
      ["q", "c&é"],
    ] as const;
    const text = "q=a+b&q=c%26%C3%A9";
    const { search, query, queryDaftar } = formQuery(entries);
    expect([search, query.q, queryDaftar.q]).toEqual([`?${text}`, "a b", ["a b", "c&é"]]);
    expect(formQuery([]).search).toBe("");
    expect(formBadan(entries)).toMatchObject({
      tipe: "application/x-www-form-urlencoded",
      teks: text,
      form: { nilai: { q: "a b" }, daftar: { q: ["a b", "c&é"] } },
    });
  });
});
