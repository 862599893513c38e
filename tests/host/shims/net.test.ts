import * as nodeNet from "node:net";
import { describe, expect, test } from "vitest";
import * as net from "../../../src/host/shims/net.ts";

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
