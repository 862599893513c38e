// @test stateless
import { expect, test } from "vitest";
import {
  ambilPembungkus,
  apakahAksesBawaan,
  apakahHanyaKlien,
  apakahHanyaServer,
  apakahKelasBawaan,
  apakahObjekBawaan,
  apakahStatisKelasSah,
  daftarAnggotaBawaan,
  daftarStatisKelas,
  globalAksesBawaan,
  KELAS_BAWAAN,
  namaJsKelas,
  OBJEK_BAWAAN,
  terjemahkanAksesBawaan,
} from "../../../src/engine/bahasa/bawaan.ts";

test("every member and class names something that JavaScript has", () => {
  // Browser objects are checked by name only; everything else is looked up for real.
  const peramban = /^(document|window|localStorage|sessionStorage)\b/;
  const js = [
    ...KELAS_BAWAAN.values(),
    ...[...OBJEK_BAWAAN.values()].flatMap((a) => [...a.values()]),
  ];
  for (const teks of js.filter((t) => !peramban.test(t))) {
    const nilai = teks.split(".").reduce((o: unknown, k) => Reflect.get(Object(o), k), globalThis);
    expect(nilai, teks).toBeDefined();
  }
});

test("accesses are translated by their exact names", () => {
  expect(terjemahkanAksesBawaan("matematika", "pi")).toBe("Math.PI");
  expect(terjemahkanAksesBawaan("jaringan", "ambil")).toBe("fetch");
  expect(terjemahkanAksesBawaan("penyimpanan_sesi", "panjang")).toBe("sessionStorage.length");
  expect(() => terjemahkanAksesBawaan("matematika", "PI")).toThrow(
    '"matematika.PI" bukan akses bawaan Kawung yang dikenal.',
  );
  for (const nama of ["toString", "constructor", "__proto__"]) {
    expect(apakahObjekBawaan(nama) || apakahKelasBawaan(nama)).toBe(false);
    expect(apakahAksesBawaan("konsol", nama)).toBe(false);
    expect(daftarAnggotaBawaan(nama)).toEqual([]);
  }
  expect(namaJsKelas("tunda")).toBe("setTimeout");
  expect(namaJsKelas("konsol")).toBeUndefined();
});

test.each([
  ["Janji", "semua", true],
  ["Janji", "withResolvers", true],
  ["Himpunan", "prototype", true],
  ["Peta", "groupBy", true],
  ["Janji", "peta", false],
  ["Tanggal", "sekarang", false],
  ["tunda", "apa", null],
  ["dokumen", "cari", null],
  ["konsol", "catat", null],
])("static member %s.%s: %s", (kelas, anggota, sah) => {
  expect(apakahStatisKelasSah(kelas, anggota)).toBe(sah);
});

test("static members are listed in Indonesian first", () => {
  expect(daftarStatisKelas("Larik")).toEqual(["from", "fromAsync", "isArray", "of"]);
  expect(daftarStatisKelas("Janji").slice(5, 8)).toEqual(["tolak", "all", "allSettled"]);
  expect(daftarStatisKelas("Himpunan")).toEqual([]);
});

test("storage wrappers survive full, blocked and malformed stores", () => {
  expect(ambilPembungkus("penyimpanan_lokal", "simpan")).toBeUndefined();
  expect(ambilPembungkus("konsol", "catat")).toBeUndefined();
  const isi = new Map([["rusak", "{"]]);
  const sessionStorage = {
    getItem: (k: string) => isi.get(k) ?? null,
    setItem: (k: string, v: string) => {
      if (k === "penuh") throw new Error("QuotaExceededError");
      isi.set(k, v);
    },
  };
  const panggil = (anggota: string, ...argumen: unknown[]) =>
    new Function(
      "sessionStorage",
      "a",
      `return ${ambilPembungkus("penyimpanan_sesi", anggota)}(...a)`,
    )(sessionStorage, argumen);
  const siklik: unknown[] = [];
  siklik.push(siklik);
  expect(panggil("simpan_aman", "a", "1")).toBe(true);
  expect(panggil("simpan_aman", "penuh", "1")).toBe(false);
  expect(panggil("simpan_json", "o", { a: 1 })).toBe(true);
  expect(panggil("simpan_json", "o", undefined)).toBe(false);
  expect(panggil("simpan_json", "o", siklik)).toBe(false);
  expect(panggil("ambil_json", "o", 0)).toEqual({ a: 1 });
  expect(panggil("ambil_json", "rusak", 7)).toBe(7);
  expect(panggil("ambil_aman", "tiada", 7)).toBe(7);
});

test("the globals that an access reads", () => {
  expect(globalAksesBawaan("json", "ke_teks")).toEqual(["JSON"]);
  expect(globalAksesBawaan("penyimpanan_lokal", "ambil_json")).toEqual(["localStorage", "JSON"]);
});

test("browser and server built-ins are kept apart", () => {
  expect(["jendela", "konsol", "segera"].map(apakahHanyaKlien)).toEqual([true, false, false]);
  expect(["jendela", "tunda", "segera"].map(apakahHanyaServer)).toEqual([false, false, true]);
});
