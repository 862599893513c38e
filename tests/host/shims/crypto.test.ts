/** The stand-ins must answer as Node does, so Node itself is the expected result where it can be. */
import * as nodeCrypto from "node:crypto";
import { describe, expect, test } from "vitest";
import * as crypto from "../../../src/host/shims/crypto.ts";

describe("crypto", () => {
  test.each(["sha1", "SHA256"])("%s sama dengan hash Node", (nama) => {
    for (const panjang of [0, 1, 55, 56, 63, 64, 65, 1000]) {
      const teks = "é".repeat(panjang);
      const dua = () =>
        crypto
          .createHash(nama)
          .update(teks)
          .update(new Uint8Array([0, 255]));
      const node = nodeCrypto
        .createHash(nama)
        .update(teks)
        .update(new Uint8Array([0, 255]));
      const byte = node.digest();
      expect(dua().digest("hex")).toBe(byte.toString("hex"));
      expect(dua().digest("base64")).toBe(byte.toString("base64"));
    }
  });

  test("algoritma lain ditolak", () => {
    expect(() => crypto.createHash("md5")).toThrow("Algoritma hash tidak didukung di IDE: md5");
  });
});
