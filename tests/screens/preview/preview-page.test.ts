import { beforeAll, describe, expect, test } from "vitest";
import { loadEngine } from "../../../src/host/engine-facade.ts";
import { formBadan, formQuery, parseFormMessage } from "../../../src/screens/preview/forms.ts";
import {
  blockedNavigationLabel,
  findRouteProjectRoot,
  PREVIEW_ORIGIN,
  parsePreviewNavigation,
  resolveRouteTarget,
} from "../../../src/screens/preview/navigation.ts";
import {
  appendPageError,
  EMPTY_PAGE_ERRORS,
  parsePageErrorMessage,
} from "../../../src/screens/preview/page-errors.ts";
import { requestOfForm } from "../../../src/screens/preview/page-request.ts";
import { responsBodyHtml, responsNote } from "../../../src/screens/preview/response.ts";
import { findRoute } from "../../../src/screens/preview/routes.ts";
import { truncatePreviewSource } from "../../../src/screens/preview/source-view.ts";

describe("navigation", () => {
  test.each([
    ["about:blank", "anchor"],
    [`${PREVIEW_ORIGIN}/#bagian`, "anchor"],
    [`${PREVIEW_ORIGIN}/#`, "/"],
    [`${PREVIEW_ORIGIN}/?q=1#bagian`, "/?q=1"],
    [`${PREVIEW_ORIGIN}:443/a/../kirim#x`, "/kirim"],
    [`${PREVIEW_ORIGIN}:444/`, "blocked"],
    [`${PREVIEW_ORIGIN}.luar.id/`, "blocked"],
    [PREVIEW_ORIGIN.replace("https", "http"), "blocked"],
    ["/kirim", "blocked"],
  ])("%s: %s", (address, expected) => {
    const navigation = parsePreviewNavigation(address);
    expect(navigation.kind === "route" ? navigation.url : navigation.kind).toBe(expected);
  });

  test("every name of a query is an ordinary one", () => {
    const address = `${PREVIEW_ORIGIN}/a?q=a+b&q=%C3%A9&__proto__=x&constructor&r=`;
    const navigation = parsePreviewNavigation(address);
    if (navigation.kind !== "route") throw new Error("No route.");
    const { jalur, query, queryDaftar } = navigation;
    expect(jalur).toBe("/a");
    expect(Object.entries(query)).toEqual([
      ["q", "a b"],
      ["__proto__", "x"],
      ["constructor", ""],
      ["r", ""],
    ]);
    expect([queryDaftar.q, queryDaftar.toString]).toEqual([["a b", "é"], undefined]);
  });

  test.each([
    ["https://ayu:kunci@luar.id:8443/?rahasia#x", "luar.id:8443"],
    ["http://luar.id/a/b?c", "luar.id/a/b"],
    ["mailto:a@b.id?subject=x", "mailto://a@b.id"],
    [" bukan\n url\x7f ", "bukan url"],
    ["x".repeat(200), `${"x".repeat(79)}…`],
  ])("label of %j", (address, label) => {
    expect(blockedNavigationLabel(address)).toBe(label);
  });

  test.each([
    ["proj/halaman/a.indo", ["proj/rute.kwg", "rute.kwg"], "proj/"],
    ["proj/halaman/a.indo", ["rute.kwg", "lain/rute.kwg", "proj/xrute.kwg"], ""],
    ["a.indo", ["rute.kwg"], ""],
    ["proj/a.indo", ["proj/halaman/rute.kwg"], null],
  ])("the route file of %s among %j", (path, files, root) => {
    expect(findRouteProjectRoot(files, path)).toBe(root);
  });

  test.each([
    ["halaman/../index.INDO", "proj/index.INDO"],
    ["./a//b.indo", "proj/a/b.indo"],
    ["../x.indo", null],
    ["a/../../proj/x.indo", null],
    ["/x.indo", null],
    ["x.html", null],
    ["a\\..\\x.indo", null],
    ["", null],
  ])("route target %j", (target, path) => {
    expect(resolveRouteTarget("proj/", target)).toBe(path);
  });
});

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
  "2 kuki dipasang halaman (sid) tetapi tidak disimpan: Pratinjau terisolasi tanpa kuki jar, jadi permintaan berikutnya tidak membawanya.";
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

test("page errors: repeated ones count, and few are kept", () => {
  const list = (errors: string) => [...errors].reduce(appendPageError, EMPTY_PAGE_ERRORS);
  expect(list("aab").items).toEqual([
    { message: "a", count: 2 },
    { message: "b", count: 1 },
  ]);
  expect(list("aba").items).toHaveLength(3);
  const full = list("abcdefge");
  expect([full.items.length, full.suppressed, full.items.at(-1)]).toEqual([
    5,
    2,
    { message: "e", count: 2 },
  ]);
});

test("a page's error message is checked and cut", () => {
  const parse = (message: unknown, length = 0) =>
    parsePageErrorMessage(
      `${JSON.stringify({ __kwgPreview: 1, kind: "page-error", message })}${" ".repeat(length)}`,
    );
  expect(parse(" a\n")).toBe("a");
  expect(parse("x".repeat(600))).toHaveLength(500);
  expect([parse("  "), parse(1), parse("a", 700), parsePageErrorMessage({})]).toEqual([
    null,
    null,
    null,
    null,
  ]);
});

test("the source view cuts behind 60,000 characters", () => {
  expect(truncatePreviewSource("x".repeat(60_000)).truncated).toBe(false);
  const { text, truncated, total } = truncatePreviewSource("x".repeat(60_001));
  expect([text.length, truncated, total]).toEqual([60_000, true, 60_001]);
});

describe("routes", () => {
  beforeAll(loadEngine);

  const files = ["proj/rute.kwg", "proj/a.indo"];
  const routes = `rute.halaman("/a", "a.indo");
rute.halaman("/hilang", "hilang.indo");
rute.kirim("/kirim", "a.indo");`;
  const link = {
    metode: "GET",
    url: "/",
    query: {},
    queryDaftar: {},
    subjek: "Tautan rute",
  } as const;
  const form = { ...link, metode: "POST", subjek: "Formulir POST" } as const;

  test.each([
    [
      "/zzz",
      link,
      /^Proyek "proj" belum punya alamat \/zzz\. Tambahkan .* di proj\/rute\.kwg: rute\.halaman\("\/zzz", "halaman\/zzz\.indo"\);$/,
    ],
    ["/kirim", link, /^Rute \/kirim hanya terdaftar untuk POST; tautan GET tidak membuka/],
    ["/a", form, /^Rute \/a hanya terdaftar untuk .*; formulir POST perlu rute\.kirim/],
    [
      "/hilang",
      link,
      "Rute /hilang menunjuk hilang.indo yang tidak ditemukan di workspace, jadi tidak dibuka.",
    ],
    [
      "/a",
      link,
      "Tautan rute /a tidak dibuka: workspace hasil impor belum dipercaya, jadi halaman .indo tidak dirender.",
    ],
  ] as const)("%s for %o", (jalur, request, refusal) => {
    const project = { files, trusted: false, getText: () => routes };
    const found = findRoute({ ...request, jalur }, "proj/a.indo", project);
    expect(found).toEqual({ refusal: expect.stringMatching(refusal) });
  });

  test("a route file that is none, or missing", () => {
    const open = (from: string, text: string) =>
      findRoute({ ...link, jalur: "/a" }, from, { files, trusted: true, getText: () => text });
    expect(open("proj/a.indo", "{")).toEqual({
      refusal: expect.stringMatching(
        /^Tautan rute \/a tidak dibuka: proj\/rute\.kwg tidak sah — ./,
      ),
    });
    expect(open("a.indo", "")).toEqual({
      refusal:
        "Tautan rute /a tidak dibuka: tidak ada rute.kwg di folder berkas ini atau leluhurnya.",
    });
  });
});

describe("what a form asks for", () => {
  const form = {
    metode: "GET",
    action: `${PREVIEW_ORIGIN}/cari?lama=1`,
    enctype: "application/x-www-form-urlencoded",
    entries: [["q", "a b"]],
    berkas: false,
  } as const;
  const ask = (changes: object, url: string | null = null) =>
    requestOfForm({ ...form, entries: [...form.entries], ...changes }, url);

  test("its fields are the query of a GET request and the body of a POST request", () => {
    expect(ask({ enctype: "multipart/form-data" })).toMatchObject({
      url: "/cari?q=a+b",
      query: { q: "a b" },
    });
    expect(ask({ metode: "POST" })).toMatchObject({
      url: "/cari?lama=1",
      query: { lama: "1" },
      badan: { teks: "q=a+b" },
    });
    expect(ask({ metode: "POST", action: "" }, "/kirim?x=1")).toMatchObject({ url: "/kirim?x=1" });
  });

  test.each([
    [
      { metode: "POST", enctype: "multipart/form-data" },
      /^Formulir multipart\/form-data tidak dikirim/,
    ],
    [{ action: "" }, /^Formulir tanpa action/],
    [{ action: "https://luar.id/a?b" }, /^Formulir ke luar\.id\/a tidak dikirim/],
    [{ metode: "POST", entries: [["q", "é".repeat(50_000)]] }, /^Isian formulir terlalu panjang/],
  ])("%o is refused", (changes, refusal) => {
    expect(ask(changes)).toEqual({ refusal: expect.stringMatching(refusal) });
  });
});
