import { describe, expect, test } from "vitest";
import { buatKonsolLanjutan } from "../../../src/engine/eksekusi/konsol.ts";
import { buatPemformat, inspeksi } from "../../../src/engine/eksekusi/pemformat-nilai.ts";

class Titik {
  x = 1;
  y = 2;
}
const melingkar: Record<string, unknown> = { a: 1 };
melingkar.diri = melingkar;
const sama = { a: 1 };
const f = () => 1;

describe("bentuk nilai", () => {
  const KASUS: [string, unknown, string][] = [
    ["teks di puncak", "a\nb", "a\nb"],
    [
      "teks di dalam",
      ["x", "it's", `'"`, `'"\``, "a\\\n"],
      `[ 'x', "it's", \`'"\`, '\\'"\`', 'a\\\\\\n' ]`,
    ],
    [
      "angka",
      [-0, 1e21, Number.NaN, 10n, null, undefined, true],
      "[ -0, 1e+21, NaN, 10n, null, undefined, true ]",
    ],
    ["kedalaman", { a: { b: { c: { d: 1 } } } }, "{ a: { b: { c: [Object] } } }"],
    ["larik dalam", [[[[1]]]], "[ [ [ [Array] ] ] ]"],
    ["batas item", Array(102).fill(0), `[ ${"0, ".repeat(100)}... 2 more items ]`],
    ["satu item lebih", new Set(Array(101).keys()), /99, \.\.\. 1 more item \}$/.source],
    ["melingkar", melingkar, "{ a: 1, diri: [Circular] }"],
    ["dua kali berdampingan", [sama, sama], "[ { a: 1 }, { a: 1 } ]"],
    ["kelas", new Titik(), "Titik { x: 1, y: 2 }"],
    [
      "tanpa warisan",
      Object.assign(Object.create(null), { a: 1 }),
      "[Object: null prototype] { a: 1 }",
    ],
    ["larik byte", new Uint8Array([1, 2]), "Uint8Array { '0': 1, '1': 2 }"],
    ["kunci bukan nama", { "nama-depan": "Ani" }, "{ 'nama-depan': 'Ani' }"],
    ["peta", new Map([["a", new Map()]]), "Map(1) { 'a' => Map(0) {} }"],
    [
      "fungsi dan kelas",
      [f, Titik, () => 1],
      "[ [Function: f], [class Titik], [Function (anonymous)] ]",
    ],
    ["galat", [new TypeError("x"), new Error("")], "[ TypeError: x, Error ]"],
    [
      "waktu dan regex",
      [new Date(0), new Date(Number.NaN), /a/g],
      "[ 1970-01-01T00:00:00.000Z, Invalid Date, /a/g ]",
    ],
    [
      "getter yang gagal",
      {
        get a() {
          throw new Error();
        },
      },
      "{ a: [Getter error] }",
    ],
  ];
  test.each(KASUS)("%s", (nama, nilai, harapan) => {
    if (nama === "satu item lebih") expect(inspeksi(nilai)).toMatch(new RegExp(harapan));
    else expect(inspeksi(nilai)).toBe(harapan);
  });

  test("nilai yang menolak dibaca tidak menggagalkan pencetakan", () => {
    const { proxy, revoke } = Proxy.revocable({}, {});
    revoke();
    expect(buatPemformat()(["a", proxy, 1])).toBe("a [tidak dapat diformat] 1");
  });
});

function konsol() {
  const baris: string[] = [];
  let waktu = 0;
  const { kirim, metode } = buatKonsolLanjutan(
    buatPemformat(),
    (jenis, teks) => void baris.push(`${jenis}|${teks}`),
    () => waktu,
  );
  return { kirim, ...metode, baris, maju: (ms: number) => void (waktu += ms) };
}

test("kelompok menggeser setiap baris, paling jauh 40 spasi", () => {
  const k = konsol();
  k.group("judul");
  k.groupCollapsed();
  k.kirim("info", "a\nb");
  for (let i = 0; i < 23; i++) k.group();
  k.kirim("log", "x");
  for (let i = 0; i < 30; i++) k.groupEnd();
  k.kirim("log", "y");
  expect(k.baris).toEqual(["log|judul", "info|    a\n    b", `log|${" ".repeat(40)}x`, "log|y"]);
});

test("penghitung dan pengukur waktu", () => {
  const k = konsol();
  k.count();
  k.count();
  k.countReset();
  k.count();
  k.countReset("x");
  k.time("t");
  k.time("t");
  for (const ms of [12, 1488, 61_000, 3_660_504]) {
    k.maju(ms);
    k.timeLog("t", 1);
  }
  k.timeEnd("t");
  k.timeEnd("t");
  expect(k.baris).toEqual([
    "log|default: 1",
    "log|default: 2",
    "log|default: 1",
    "warn|Warning: Count for 'x' does not exist",
    "warn|Warning: Label 't' already exists for console.time()",
    "log|t: 12ms 1",
    "log|t: 1.500s 1",
    "log|t: 1:02.500 (m:ss.mmm) 1",
    "log|t: 1:02:03.004 (h:mm:ss.mmm) 1",
    "log|t: 1:02:03.004 (h:mm:ss.mmm)",
    "warn|Warning: No such label 't' for console.timeEnd()",
  ]);
});

test("label terbatas jumlah dan panjangnya", () => {
  const k = konsol();
  for (let i = 0; i < 1001; i++) k.count(i);
  k.count(0);
  expect(k.baris.slice(-2)).toEqual([
    "warn|Warning: terlalu banyak label count (batas 1000)",
    "log|0: 2",
  ]);
  k.time("x".repeat(101));
  k.timeEnd("x".repeat(101));
  expect(k.baris.at(-1)).toBe(`log|${"x".repeat(100)}…: 0ms`);
});

test("penegasan hanya bicara bila gagal, tanpa mengganti penanda", () => {
  const k = konsol();
  k.assert(true, "a");
  k.assert(false);
  k.assert(0, "nilai %d", 5);
  k.assert("", { a: 1 });
  expect(k.baris).toEqual([
    "warn|Assertion failed",
    "warn|Assertion failed: nilai %d 5",
    "warn|Assertion failed { a: 1 }",
  ]);
});

describe("tabel", () => {
  const TABEL: [string, unknown[], string[]][] = [
    [
      "baris dengan kunci berbeda",
      [[{ a: 1, b: "x" }, { a: 3, c: 4 }, 5]],
      [
        "┌─────────┬───┬─────┬───┬────────┐",
        "│ (index) │ a │ b   │ c │ Values │",
        "├─────────┼───┼─────┼───┼────────┤",
        "│ 0       │ 1 │ 'x' │   │        │",
        "│ 1       │ 3 │     │ 4 │        │",
        "│ 2       │   │     │   │ 5      │",
        "└─────────┴───┴─────┴───┴────────┘",
      ],
    ],
    [
      "kolom dipilih, huruf lebar",
      [{ r: { 名: "日本", x: 1 } }, ["名"]],
      [
        "┌─────────┬────────┐",
        "│ (index) │ 名     │",
        "├─────────┼────────┤",
        "│ r       │ '日本' │",
        "└─────────┴────────┘",
      ],
    ],
    [
      "peta",
      [new Map([["a", { b: 1, c: 2, d: 3 }]])],
      [
        "┌───────────────────┬─────┬──────────┐",
        "│ (iteration index) │ Key │ Values   │",
        "├───────────────────┼─────┼──────────┤",
        "│ 0                 │ 'a' │ [Object] │",
        "└───────────────────┴─────┴──────────┘",
      ],
    ],
    ["bukan objek", ["teks"], ["teks"]],
  ];
  test.each(TABEL)("%s", (_nama, argumen, harapan) => {
    const k = konsol();
    k.table(...argumen);
    expect(k.baris[0].slice(4).split("\n")).toEqual(harapan);
  });

  test("yang tidak muat disebut jumlahnya", () => {
    const k = konsol();
    const lebar = Object.fromEntries(Array.from({ length: 22 }, (_, i) => [`k${i}`, i]));
    k.table(Array(103).fill(lebar));
    expect(k.baris[0]).toMatch(
      /\n\(… 3 baris tidak ditampilkan\) \(… 2 kolom tidak ditampilkan\)$/,
    );
  });
});
