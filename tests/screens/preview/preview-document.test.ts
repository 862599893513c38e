import { expect, test } from "vitest";
import {
  buildPreviewDocument,
  injectClientScript,
} from "../../../src/screens/preview/preview-document.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";
import { read } from "./page-files.ts";

const build = (html: string) => buildPreviewDocument("p/hal.indo", "Kawung", html, 360, read);
/** The body of a page, with its data URIs readable. */
const body = (html: string) => {
  const text = build(`<html><head></head><body>${html}</body></html>`);
  const inner = text.slice(text.indexOf("<body>") + 6, text.lastIndexOf("</body>"));
  return inner.replace(/data:[^"']*/g, (uri) =>
    decodeURIComponent(uri).replace(";charset=utf-8", ""),
  );
};
const SVG = "data:image/svg+xml,<svg a='1'/>";
const SVG_BASE64 = `data:image/svg+xml;base64,${btoa("<svg a='1'/>")}`;

test.each([
  [
    "<link rel=stylesheet href=/gaya.css?v=3 id=x>",
    '<style>@import "data:text/css,AKAR{}";</style>',
  ],
  [
    `<LINK integrity="x" media='print and (width &lt; 9px) & "x"' REL="Preload StyleSheet" HREF="gaya%20baru.css">`,
    '<style media="print and (width &lt; 9px) &amp; &quot;x&quot;">@import "data:text/css,BARU{}";</style>',
  ],
  ['<link rel="stylesheet" href="r&amp;d.css">', '<style>@import "data:text/css,RISET{}";</style>'],
  ['a<link rel="stylesheet">b<link rel="stylesheet" href="https://x.id/a.css">c', "abc"],
  [
    '<link rel="icon" href="x"><link rel="apple-touch-icon" href="x">',
    '<wbr rel="apple-touch-icon" href="x">',
  ],
  [
    '<script src="app.mjs" type=module integrity="x" async></script>',
    '<script type="module" async src="data:text/javascript,m()"></script>',
  ],
  ['<script src="https://x.id/a.js">x</script>a<script src="gaya.css"></script>', "a"],
  ["<script>'<script src=\"a.js\">'</script>", "<script>'<script src=\"a.js\">'</script>"],
  ["<!-- <base> <script src='a.js'> --><base href='x'>a", "<!-- <base> <script src='a.js'> -->a"],
  ['<p title="<base>">a</p>', '<p title="<base>">a</p>'],
  [
    "<img src=\"ikon.svg#b\"><img data-src='ikon.svg#a b'>",
    `<img src="${SVG}#b"><img data-src='${SVG}'>`,
  ],
  [
    '<img src="foto.png"><video poster="tak-ada.svg">',
    '<img src="foto.png"><video poster="data:,">',
  ],
  [
    '<img srcset="ikon.svg#i 1x,b.png?a&b 2x">',
    `<img srcset="${SVG_BASE64}#i 1x, b.png?a&amp;b 2x">`,
  ],
  ['<img srcset="ikon.svg 1x,\n b.png 2x">', `<img srcset="${SVG_BASE64} 1x, b.png 2x"\n>`],
  ['<img srcset="b.png?a&b  2x">', '<img srcset="b.png?a&b  2x">'],
])("element %j", (written, expected) => {
  expect(body(written)).toBe(expected);
});

test("the document's own head replaces the page's", () => {
  const text = build(`<!-- a --><!doctype html><html lang="id"><head><title><head></title>
    <meta http-equiv=content-security-policy content="script-src 'none'"><base href="/x">
    <META NAME="Viewport" content="width=1"><meta name="author" content="a"></head></html>`);
  expect(text).toMatch(
    /^<!-- a --><!doctype html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; /,
  );
  expect(text).toContain(
    '<head><meta name="viewport" content="width=360, initial-scale=1, maximum-scale=1"><title>',
  );
  expect(text.match(/<meta/gi)).toHaveLength(3);
  expect(text).not.toContain("<base");
});

test("a text without tags becomes a page", () => {
  expect(build("Halo")).toMatch(
    /^<!doctype html><meta http-equiv.*><html><head><meta charset="utf-8"><meta name="viewport" .*><\/head><body>Halo<\/body>/,
  );
  expect(build("<html><body>a")).toMatch(
    /<html><head><meta charset="utf-8"><meta name="viewport" .*><\/head><body>a$/,
  );
});

test.each([
  "<h1>Halo</h1>\n<script>galat",
  '<html>\n<head>\n<meta\n name="viewport"\n>\n<link\n rel="stylesheet"\n href="gaya.css"\n>\n<script\n src="/gaya.js"\n></script>\n<script>galat',
])("scripts in %j keep their lines, which errors name", (html) => {
  const lineOf = (text: string) => text.slice(0, text.indexOf("galat")).split("\n").length;
  expect(lineOf(build(html))).toBe(lineOf(html));
});

test("the client script stands at the page's end", () => {
  const klien = { js: "✓ '", peta: [4] };
  const script =
    '<script defer data-kwg-lines="4" src="data:text/javascript;base64,4pyTICc="></script>';
  expect(injectClientScript("a</BODY>b</body>c<!-- </body> -->", klien)).toBe(
    `a</BODY>b${script}</body>c<!-- </body> -->`,
  );
  expect(injectClientScript("a", klien)).toBe(`a${script}`);
  expect(injectClientScript("a</body>", undefined)).toBe("a</body>");
});

test("half of a surrogate pair doesn't stop the document", () => {
  expect(buildPreviewDocument("a.js", "JavaScript", "'\ud800'", 360, read)).toContain(
    "'%EF%BF%BD'",
  );
});

test("a page cannot outgrow memory by naming one file over and over", () => {
  const big = "x".repeat(2 * 1024 * 1024);
  const html = '<script src="a.js"></script>'.repeat(10_000);
  const text = buildPreviewDocument("a.html", "HTML", html, 360, () => big);
  expect(text.match(/<script/g)).toHaveLength(16);
});

test.each([
  "<meta ",
  '<a b="',
  "<a b='\" ",
  "<script>",
  "<script src=a.js>",
  "<title>",
  "<!--",
  "<!-- -->",
  "</",
  "<a b c=d>",
  ' src="ikon.svg',
  " src   =",
  ' srcset="a,b',
  "&a",
])("many %j are read in linear time", (piece) => {
  harapkanLinear(6000, (length) => {
    injectClientScript(build(piece.repeat(length / piece.length)), { js: "x", peta: [1] });
  });
});
