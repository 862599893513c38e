import { expect, test } from "vitest";
import { responsBodyHtml, responsNote } from "../../../src/screens/preview/response.ts";

const HTML = "text/html; charset=utf-8";
test.each([
  [undefined, 42, "42"],
  [undefined, undefined, ""],
  [undefined, "<p>a</p>", "<p>a</p>"],
  [undefined, { nama: "<script>&lt;" }, '{"nama":"&lt;script>&amp;lt;"}'],
  [undefined, () => 1, ""],
  [{ kuki: ["a=b"] }, "<p>", "<p>"],
  [{ status: 200, jenis: HTML, badan: "<b>", kuki: [] }, "x", "<b>"],
  [{ status: 204, kuki: [] }, "x", ""],
])("a program's answer as HTML, case %#", (respons, value, html) => {
  expect(responsBodyHtml(respons, value)).toBe(html);
});

test("data in an answer is shown as text", () => {
  const respons = { status: 200, jenis: "application/json", badan: '{"a":"</pre><b>&"}', kuki: [] };
  expect(responsBodyHtml(respons, null)).toContain(
    "<pre>{&quot;a&quot;:&quot;&lt;/pre&gt;&lt;b&gt;&amp;&quot;}</pre>",
  );
});

const COOKIES =
  "2 kuki dipasang halaman (sid) tetapi tidak disimpan: Pratinjau terisolasi tanpa kuki jar, jadi permintaan berikutnya tidak membawanya; coba dengan kwg run.";
test.each([
  [{ status: 302, lokasi: "/masuk", kuki: [] }, "Respons 302 mengalihkan ke /masuk."],
  [{ lokasi: "/", kuki: [] }, "Respons 303 mengalihkan ke /."],
  [{ status: 404, jenis: HTML, kuki: [] }, "Respons 404 · text/html."],
  [{ status: 500, kuki: ["sid=a=b; Path=/", "=x"] }, `Respons 500. ${COOKIES}`],
  [{ status: 200, kuki: ["sid=1", "=x"] }, COOKIES],
  [{ status: 200, jenis: HTML, kuki: [] }, null],
  [undefined, null],
])("the note on an answer, case %#", (respons, note) => {
  expect(responsNote(respons)).toBe(note);
});
