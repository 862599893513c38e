import { afterEach, beforeAll, describe, expect, test } from "vitest";
import {
  activeEngine,
  ambilKeadaanEngine,
  binSource,
  loadEngine,
  M,
  pasangEngine,
} from "../../src/host/engine-registry.ts";

beforeAll(loadEngine);
afterEach(() => pasangEngine(null));

describe("pencarian modul engine", () => {
  test("engine bawaan menjawab, juga dengan nama foldernya", () => {
    expect(M("analisis")).toBe(M("analisis/index"));
    expect(() => M("server/server")).toThrow("Modul engine tidak ditemukan: server/server");
    expect(binSource()).toMatch(/^#!/);
  });

  test("engine yang dipasang tidak tercampur dengan yang bawaan", () => {
    const bawaan = M("info");
    let dimuat = 0;
    const peta = new Map([
      ["info", () => ({ VERSI: `9.${++dimuat}` })],
      [
        "rusak",
        () => {
          dimuat++;
          throw new Error("gagal");
        },
      ],
    ]);
    pasangEngine(peta, "teks");
    expect([activeEngine(), M("info").VERSI, M("info").VERSI, binSource()]).toEqual([
      "impor",
      "9.1",
      "9.1",
      "teks",
    ]);
    expect(() => M("inti/parser")).toThrow("Modul engine tidak ditemukan: inti/parser");
    expect(() => M("rusak")).toThrow("gagal");
    expect(() => M("rusak")).toThrow("gagal");
    expect(dimuat).toBe(3);
    const semula = ambilKeadaanEngine();
    pasangEngine(null);
    expect([activeEngine(), M("info")]).toEqual(["bawaan", bawaan]);
    pasangEngine(semula.peta, "");
    expect(binSource()).toMatch(/^#!/);
  });
});
