/** The stand-ins must answer as Node does, so Node itself is the expected result where it can be. */
import * as nodeCrypto from "node:crypto";
import * as nodeNet from "node:net";
import { posix as nodePath } from "node:path";
import { afterEach, describe, expect, test } from "vitest";
import * as crypto from "../../../src/host/shims/crypto.ts";
import * as net from "../../../src/host/shims/net.ts";
import * as path from "../../../src/host/shims/path.ts";
import { fileURLToPath, pathToFileURL } from "../../../src/host/shims/url.ts";
import * as vm from "../../../src/host/shims/vm.ts";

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

describe("crypto", () => {
  test.each(["sha1", "SHA256"])("%s sama dengan hash Node", (nama) => {
    for (const panjang of [0, 1, 55, 56, 63, 64, 65, 1000]) {
      const teks = "é".repeat(panjang);
      const dua = crypto
        .createHash(nama)
        .update(teks)
        .update(new Uint8Array([0, 255]));
      const node = nodeCrypto
        .createHash(nama)
        .update(teks)
        .update(new Uint8Array([0, 255]));
      const byte = node.digest();
      expect(dua.digest("hex")).toBe(byte.toString("hex"));
      expect(dua.digest("base64")).toBe(byte.toString("base64"));
    }
  });

  test("algoritma lain ditolak", () => {
    expect(() => crypto.createHash("md5")).toThrow("Algoritma hash tidak didukung di IDE: md5");
  });
});

describe("net", () => {
  const ALAMAT = [
    ["1.2.3.4", "01.2.3.4", "1.2.3", "256.1.1.1", "1.2.3.4.5", ""],
    ["::", "::1", "1::", "1:2:3:4:5:6:7:8", "1:2:3:4:5:6:7", "1::2::3", "::ffff:1.2.3.4"],
    ["1:2:3:4:5:6:1.2.3.4", "1.2.3.4::", "12345::", ":1", "1:", "::1.2.3", "1:2:3:4:5:6:7::"],
  ].flat();
  test.each(ALAMAT)("isIP(%j)", (alamat) => {
    expect(net.isIP(alamat)).toBe(nodeNet.isIP(alamat));
  });

  test("daftar blokir menjawab seperti Node", () => {
    const [kita, node] = [new net.BlockList(), new nodeNet.BlockList()];
    for (const daftar of [kita, node]) {
      daftar.addSubnet("10.0.0.0", 8);
      daftar.addRange("192.168.1.5", "192.168.1.9");
      daftar.addSubnet("fc00::", 7, "ipv6");
    }
    for (const [alamat, keluarga] of [
      ["10.255.0.1", "ipv4"],
      ["11.0.0.0", "ipv4"],
      ["192.168.1.9", "ipv4"],
      ["192.168.1.10", "ipv4"],
      ["fdff::1", "ipv6"],
      ["fe00::1", "ipv6"],
      ["::ffff:10.1.1.1", "ipv6"],
    ] as const) {
      expect([alamat, kita.check(alamat, keluarga)]).toEqual([
        alamat,
        node.check(alamat, keluarga),
      ]);
    }
  });
});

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

test("vm hanya memeriksa sintaks", () => {
  expect(() => new vm.Script("return 1 +;")).toThrow(SyntaxError);
  expect(() => new vm.Script("1 + 1").runInContext()).toThrow(
    "vm.runInContext tidak tersedia di IDE",
  );
  expect(() => vm.runInNewContext()).toThrow("vm tidak tersedia di IDE");
});
