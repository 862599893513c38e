import { posix as nodePath } from "node:path";
import { afterEach, describe, expect, test } from "vitest";
import * as path from "../../../src/host/shims/path.ts";

describe("path", () => {
  afterEach(() => path.setCwd("/"));

  const JALUR = ["", ".", "..", "/", "/a/b/", "/a/../..", "a/./b/../c", "../../x", "./", "a/.."];
  const NAMA = [...JALUR, "/a/b.txt", "a.tar.gz", ".env", "x.", "/a/b.txt/", "a"];

  test.each(NAMA)("satu jalur: %j", (jalur) => {
    expect(path.normalize(jalur)).toBe(nodePath.normalize(jalur));
    expect(path.dirname(jalur)).toBe(nodePath.dirname(jalur));
    expect(path.basename(jalur)).toBe(nodePath.basename(jalur));
    expect(path.basename(jalur, ".txt")).toBe(nodePath.basename(jalur, ".txt"));
    expect(path.extname(jalur)).toBe(nodePath.extname(jalur));
    expect(path.resolve("/k", jalur)).toBe(nodePath.resolve("/k", jalur));
    expect(path.join("a", jalur, "b")).toBe(nodePath.join("a", jalur, "b"));
  });

  test.each([
    ["/a/b", "/a/c/d"],
    ["/a", "/a"],
    ["/", "/x"],
    ["/a/b/c", "/"],
  ])("relatif dari %s ke %s", (dari, ke) => {
    expect(path.relative(dari, ke)).toBe(nodePath.relative(dari, ke));
  });

  test("folder saat ini menjadi pangkal jalur relatif", () => {
    path.setCwd("/workspace/toko/");
    expect(path.resolve("a", "../b")).toBe("/workspace/toko/b");
  });
});
