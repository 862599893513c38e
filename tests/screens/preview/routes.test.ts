/*
 * Checks two lookups over the routes in a rute.kwg: findRoute, which answers a request it will not
 * open with a refusal in words, and ownRoute, which gives the address a page can be visited at.
 * Each case hands over a small project whose getText returns the same route text for any path, so
 * the file list alone tells which files exist.
 */
import { beforeAll, describe, expect, test } from "vitest";
import { loadEngine } from "../../../src/host/engine-facade.ts";
import { findRoute, ownRoute } from "../../../src/screens/preview/routes.ts";

describe("routes", () => {
  beforeAll(loadEngine);

  const files = ["proj/rute.kwg", "proj/a.indo"];
  // hilang.indo has a route but is missing from the files, and /kirim is registered through
  // rute.kirim alone, so each leads to a refusal of its own.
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
    // The project is untrusted in each row, yet the first four get another refusal: trust is the
    // last reason given, and GET /a is the row that reaches it.
    const project = { files, trusted: false, getText: () => routes };
    const found = findRoute({ ...request, jalur }, "proj/a.indo", project);
    expect(found).toEqual({ refusal: expect.stringMatching(refusal) });
  });

  test.each([
    ["proj/a.indo", "/a"],
    // The workspace's own page at that address is another one, and this one needs a parameter.
    ["a.indo", undefined],
    ["proj/b.indo", undefined],
    ["proj/c.indo", "/kopi%20susu"],
  ])("%s is visited at %s", (page, url) => {
    // The blank in /kopi susu must come back as %20, and ./c.indo is resolved from the folder of
    // rute.kwg to proj/c.indo.
    const text = `${routes}
rute.halaman("/b/:id", "b.indo");
rute.halaman("/kopi susu", "./c.indo");`;
    const all = [...files, "proj/b.indo", "proj/c.indo", "a.indo"];
    const project = { files: all, trusted: true, getText: () => text };
    expect(ownRoute(page, project)?.permintaan.url).toBe(url);
    // Route text that cannot be read gives null here and does not throw.
    expect(ownRoute(page, { ...project, getText: () => "rute." })).toBeNull();
  });

  test("a route file that is none, or missing", () => {
    const open = (from: string, text: string) =>
      findRoute({ ...link, jalur: "/a" }, from, { files, trusted: true, getText: () => text });
    expect(open("proj/a.indo", "{")).toEqual({
      refusal: expect.stringMatching(
        /^Tautan rute \/a tidak dibuka: proj\/rute\.kwg tidak sah — ./,
      ),
    });
    // a.indo lies above proj, and the search goes up through parent folders, so proj/rute.kwg does
    // not count for it.
    expect(open("a.indo", "")).toEqual({
      refusal:
        "Tautan rute /a tidak dibuka: tidak ada rute.kwg di folder berkas ini atau leluhurnya.",
    });
  });
});
