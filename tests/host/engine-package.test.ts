import { describe, expect, test } from "vitest";
import { readEnginePackage, validasiBerkas } from "../../src/host/engine-package.ts";
import { type EntriTulis, tulisZip } from "../bantuan/zip.ts";

const MANIFES = '{"name": "mesin", "version": "1.2.3"}';
const MINIMUM: Record<string, string> = {
  "package.json": MANIFES,
  "bin/kwg.js": "",
  "src/info.js": "",
  "src/inti/a.js": "",
  "src/bahasa/a.js": "",
  "src/analisis/a.js": "",
  "src/pemformat/a.js": "",
  "src/pustaka-bawaan/a.indo": "",
  "src/klien/runtime.js": "1;",
};
const TETAP = "Engine aktif sebelumnya tetap dipertahankan.";

function baca(tambahan: readonly EntriTulis[] = [], isi = MINIMUM, awalan = "") {
  const entri = Object.entries(isi).map(([nama, teks]) => ({ nama: awalan + nama, isi: teks }));
  return readEnginePackage(tulisZip([...entri, ...tambahan]), "e.zip");
}

describe("membaca paket", () => {
  test("dari folder yang ikut dizip, tanpa yang bukan milik engine", async () => {
    const lain = [
      { nama: "k-1/README.md", bendera: 1 },
      { nama: "k-1/src/inti/tautan.js", unix: 0o120777 },
      { nama: "k-1/docs/" },
      { nama: "k-1/.DS_Store" },
      { nama: "__MACOSX/k-1/._README.md" },
    ];
    expect(await baca(lain, MINIMUM, "k-1/")).toEqual({
      ok: true,
      files: MINIMUM,
      info: {
        packageName: "mesin",
        version: "1.2.3",
        namaArsip: "e.zip",
        fileCount: 9,
        ignoredCount: 2,
      },
    });
    expect(await baca([{ nama: "src\\inti\\b.js" }])).toHaveProperty(
      ["files", "src/inti/b.js"],
      "",
    );
  });

  test.each<[string, EntriTulis, string]>([
    ["jalur ke atas", { nama: "src/../../a" }, "ZIP ditolak: path traversal '..' ditolak."],
    ["jalur mutlak", { nama: "C:\\a" }, "ZIP ditolak: nama berkas absolut ditolak."],
    ["karakter kontrol", { nama: "a\n" }, "ZIP ditolak: nama berkas mengandung karakter kontrol."],
    ["dua kali", { nama: "./src/info.js" }, "ZIP ditolak: nama file duplikat/ambigu."],
    [
      "hanya beda huruf besar",
      { nama: "SRC/inti/A.js" },
      "ZIP ditolak: nama file yang hanya berbeda huruf besar/kecil (ambigu).",
    ],
    [
      "berkas dan folder",
      { nama: "src/klien" },
      "ZIP ditolak: berkas src/klien juga dipakai sebagai folder oleh entri lain.",
    ],
    [
      "terenkripsi",
      { nama: "src/b.js", bendera: 0x801 },
      `ZIP ditolak: entri ZIP terenkripsi tidak didukung: src/b.js. Buat ZIP tanpa kata sandi. ${TETAP}`,
    ],
    [
      "terlalu besar",
      { nama: "src/b.js", ukuranAsli: 26_214_401 },
      "Berkas src/b.js melewati batas 25 MB per berkas.",
    ],
    [
      "mengembang terlalu jauh",
      { nama: "src/b.js", isi: " ".repeat(2_000_000) },
      "Rasio kompresi ZIP tidak wajar; arsip berpotensi decompression bomb.",
    ],
    [
      "isi rusak",
      { nama: "src/b.js", isi: "a", crc: 1 },
      `ZIP rusak: isi src/b.js tidak cocok dengan CRC/ukuran di direktori ZIP. ${TETAP}`,
    ],
    [
      "bukan teks",
      { nama: "template-proyek/a.png", isi: Uint8Array.of(0xff) },
      "template-proyek/a.png bukan teks UTF-8 yang valid.",
    ],
  ])("menolak entri %s", async (_apa, entri, message) => {
    expect(await baca([entri])).toEqual({ ok: false, message });
  });

  test("menolak yang bukan paket", async () => {
    const ditolak = (isi: Record<string, string>) => baca([], isi);
    const tanpa = (jalur: string) =>
      Object.fromEntries(Object.entries(MINIMUM).filter(([satu]) => satu !== jalur));
    expect([
      await readEnginePackage(new Uint8Array(), "e.zip"),
      await readEnginePackage(tulisZip([]), "e.zip"),
      await readEnginePackage(new Uint8Array(30), "e.zip"),
      await ditolak(tanpa("src/bahasa/a.js")),
      await ditolak(tanpa("bin/kwg.js")),
      await ditolak({ ...MINIMUM, "package.json": "{" }),
      await ditolak({ ...MINIMUM, "package.json": "[]" }),
      await ditolak({ ...MINIMUM, "package.json": '{"version": "1.2"}' }),
    ]).toMatchObject([
      { message: "Arsip kosong." },
      { message: "ZIP tidak berisi file." },
      { message: expect.stringContaining("ZIP tidak dapat dibaca atau rusak (direktori ZIP") },
      { message: "Struktur minimum tidak lengkap: folder src/bahasa/ wajib ada." },
      { message: "Struktur minimum tidak lengkap: bin/kwg.js wajib ada." },
      { message: "package.json tidak dapat dibaca sebagai JSON." },
      { message: "package.json bukan objek JSON." },
      { message: "package.json memiliki version yang tidak valid (semver)." },
    ]);
  });

  test.each([
    ["1.2.3-rc.1", "  mesin  ", "mesin"],
    ["01.2.3", " ", "Kawung Engine"],
    ["1.2.3", "m".repeat(215), "Kawung Engine"],
  ])("menamai versi %s dengan nama yang dapat dipakai", async (version, name, packageName) => {
    const hasil = await baca([], {
      ...MINIMUM,
      "package.json": `\ufeff${JSON.stringify({ name, version })}`,
    });
    expect(hasil).toMatchObject({ info: { packageName, version } });
  });
});

test.each<[string, unknown]>([
  ["bukan objek berkas", ["a"]],
  ["kosong", {}],
  ["a bukan teks", { a: 1 }],
  ["jalur a/../b tidak aman", { "a/../b": "" }],
  ["jalur /a tidak aman", { "/a": "" }],
  ["nama berkas ambigu A", { a: "", A: "" }],
  ["berkas a juga dipakai sebagai folder oleh berkas lain", { a: "", "A/b": "" }],
  ["bin/kwg.js wajib ada", { "package.json": MANIFES }],
  ["package.json bukan JSON yang valid", { ...MINIMUM, "package.json": "{" }],
  ["package.json bukan objek", { ...MINIMUM, "package.json": "[]" }],
])("berkas tersimpan ditolak: %s", (alasan, files) => {
  expect(validasiBerkas(files)).toEqual({
    ok: false,
    message: `Berkas engine tidak valid: ${alasan}. Engine sebelumnya tetap aktif.`,
  });
});
