import { describe, expect, test } from "vitest";
import {
  blockedNavigationLabel,
  PREVIEW_ORIGIN,
  parsePreviewNavigation,
  resolveRouteTarget,
} from "../../../src/screens/preview/navigation.ts";
import { findRouteProjectRoot } from "../../../src/workspace/model/project-root.ts";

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
