import { describe, expect, test } from "vitest";
import { fileURLToPath, pathToFileURL } from "../../../src/host/shims/url.ts";

describe("url", () => {
  test.each(["/a b/ñ#1?.indo", "/x@y:z", "tanpa-garis"])("jalur %j pulang pergi", (jalur) => {
    const { href } = pathToFileURL(jalur);
    expect(fileURLToPath(href)).toBe(jalur.startsWith("/") ? jalur : `/${jalur}`);
  });

  test.each([
    ["http://a/b", "ERR_INVALID_URL_SCHEME", "URL harus berskema file:"],
    ["file://orang/b", "ERR_INVALID_FILE_URL_HOST", "URL file: host harus kosong atau localhost"],
    ["file:///a%2fb", "ERR_INVALID_FILE_URL_PATH", "URL file: mengandung %2F"],
  ])("%s ditolak", (url, code, message) => {
    expect(() => fileURLToPath(url)).toThrow(expect.objectContaining({ code, message }));
  });

  test("query, pecahan, dan localhost tidak ikut", () => {
    expect(fileURLToPath("file://localhost/a%20b?x#y")).toBe("/a b");
    expect(fileURLToPath("file://localhost")).toBe("/");
  });
});
