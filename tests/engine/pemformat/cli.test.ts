/** `kwg format` on real files: what it says, what it writes, and that a failure leaves the file alone. */
import { execFileSync, spawnSync } from "node:child_process";
import {
  appendFileSync,
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { perintahFormat } from "../../../src/engine/pemformat/cli.ts";

const KWG = fileURLToPath(new URL("../../../dist/engine/bin/kwg.js", import.meta.url));
const LEPAS = "tetap a=1;\n";
const RAPI = "tetap a = 1;\n";

/** Called each time when the command has read a file. */
const gangguan = vi.hoisted(() => ({ sesudahBaca: (_jalur: unknown): void => {} }));
vi.mock("node:fs", async (muatAsli) => {
  const asli = await muatAsli<typeof import("node:fs")>();
  const readFileSync = (jalur: string, opsi?: BufferEncoding) => {
    const isi = asli.readFileSync(jalur, opsi);
    if (opsi === undefined) gangguan.sesudahBaca(jalur);
    return isi;
  };
  return { ...asli, readFileSync };
});

let folder: string;
const semula = process.cwd();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "kawung-format-"));
  process.chdir(folder);
});
afterEach(() => {
  process.chdir(semula);
  gangguan.sesudahBaca = () => {};
  rmSync(folder, { recursive: true, force: true });
});

function format(...argumen: string[]) {
  const [keluar, galat]: string[][] = [[], []];
  const kode = perintahFormat(argumen, {
    keluar: (baris) => keluar.push(baris),
    galat: (baris) => galat.push(baris),
  });
  return { kode, keluar, galat };
}

function tulis(berkas: Record<string, string | Uint8Array>) {
  for (const [rel, isi] of Object.entries(berkas)) {
    mkdirSync(dirname(rel), { recursive: true });
    writeFileSync(rel, isi);
  }
}

const baca = (rel: string) => readFileSync(rel, "utf8");

test("tanda urutan byte di depan program tetap di sana", () => {
  tulis({ "a.indo": `\uFEFF${LEPAS}`, "b.indo": `\uFEFF${RAPI}` });
  expect(format(".").keluar.at(-1)).toBe("1 berkas diformat, 1 sudah rapi, 0 gagal");
  expect([baca("a.indo"), baca("b.indo")]).toEqual([`\uFEFF${RAPI}`, `\uFEFF${RAPI}`]);
});

test("folder dan berkas: memeriksa, lalu menulis; izin dan tautan tetap", () => {
  tulis({
    "b/z.indo": LEPAS,
    "b/a.indo": RAPI,
    "a.indo": LEPAS,
    "rute.kwg": 'rute.halaman ("/","a.indo");\n',
    "catatan.txt": LEPAS,
    "node_modules/a.indo": LEPAS,
    ".rahasia/a.indo": LEPAS,
  });
  chmodSync("a.indo", 0o666);
  symlinkSync("a.indo", "tautan.indo");
  const daftar = [".", "a.indo", "rute.kwg"];
  expect(format("--cek", ...daftar)).toEqual({
    kode: 1,
    keluar: [
      "perlu diformat: a.indo",
      "perlu diformat: b/z.indo",
      "perlu diformat: rute.kwg",
      "3 berkas perlu diformat, 1 sudah rapi, 0 gagal",
    ],
    galat: [],
  });
  expect(baca("a.indo")).toBe(LEPAS);

  expect(format("tautan.indo").keluar[0]).toBe("diformat: tautan.indo");
  expect(baca("a.indo")).toBe(RAPI);
  expect(statSync("a.indo").mode & 0o777).toBe(0o666);
  expect(format(...daftar)).toMatchObject({ kode: 0, galat: [] });
  expect(format("--cek", ...daftar).kode).toBe(0);
  expect([baca("b/z.indo"), baca("rute.kwg")]).toEqual([RAPI, 'rute.halaman("/", "a.indo");\n']);
  expect([baca("catatan.txt"), baca("node_modules/a.indo")]).toEqual([LEPAS, LEPAS]);
  expect(readdirSync(".")).toHaveLength(7);
});

test.each<[string, string | Uint8Array, string]>([
  ["a.indo", "tetap = 1;\n", "Dokumen tidak valid, tidak diformat: Diharapkan nama variabel"],
  ["a.indo", Buffer.from("tetap a='\xff';", "latin1"), "bukan UTF-8 yang valid (tidak diformat"],
  ["a.indo", "a".repeat(8_388_609), "terlalu besar (8388609 byte; batas 8388608)"],
  // There is no room for the name of the file that is written first.
  [`${"a".repeat(240)}.indo`, LEPAS, "nama berkas terlalu panjang"],
])("%.9s gagal dan isinya tetap", (nama, isi, pesan) => {
  tulis({ [nama]: isi, "lain.indo": LEPAS });
  const hasil = format(".");
  expect(hasil).toMatchObject({ kode: 1, keluar: ["diformat: lain.indo", expect.anything()] });
  expect(hasil.keluar[1]).toBe("1 berkas diformat, 0 sudah rapi, 1 gagal");
  expect(hasil.galat[0].slice(0, `galat: ${nama}: ${pesan}`.length)).toBe(
    `galat: ${nama}: ${pesan}`,
  );
  expect(readFileSync(nama).equals(Buffer.from(isi))).toBe(true);
  expect(readdirSync(".")).toHaveLength(2);
});

test("berkas yang berubah saat diformat tidak ditimpa", () => {
  tulis({ "a.indo": LEPAS });
  gangguan.sesudahBaca = () => appendFileSync("a.indo", "b();\n");
  expect(format("a.indo")).toEqual({
    kode: 1,
    keluar: ["0 berkas diformat, 0 sudah rapi, 1 gagal"],
    galat: ["galat: a.indo: berkas berubah saat diformat; tidak ditimpa (jalankan ulang)"],
  });
  expect(baca("a.indo")).toBe(`${LEPAS}b();\n`);
  expect(readdirSync(".")).toEqual(["a.indo"]);
});

test("berkas yang dilindungi tetap seperti adanya", () => {
  tulis({ "a.indo": LEPAS });
  chmodSync("a.indo", 0o444);
  expect(format("--cek", "a.indo").keluar[0]).toBe("perlu diformat: a.indo");
  expect(format("a.indo")).toEqual({
    kode: 1,
    keluar: ["0 berkas diformat, 0 sudah rapi, 1 gagal"],
    galat: ["galat: a.indo: hanya dapat dibaca; tidak diubah"],
  });
  expect([baca("a.indo"), statSync("a.indo").mode & 0o777]).toEqual([LEPAS, 0o444]);
});

test("yang bukan berkas, dan yang tidak ada", () => {
  execFileSync("mkfifo", ["pipa.indo"]);
  expect(format("pipa.indo", "hilang.indo").galat).toEqual([
    "galat: hilang.indo: tidak ditemukan",
    "galat: pipa.indo: bukan berkas biasa",
  ]);
});

test.each([
  [["--apa", "a.indo"], "Opsi tidak dikenal untuk kwg format: --apa", "Lihat opsi yang tersedia"],
  [["--stdin", "a.indo"], "--stdin tidak dapat digabung dengan berkas atau --cek.", "Lihat peng"],
  [["--stdin", "--cek"], "--stdin tidak dapat digabung dengan berkas atau --cek.", "Lihat peng"],
  [["--cek"], "Sebutkan berkas atau folder yang akan diformat.", "Lihat penggunaan"],
])("%j ditolak dengan kode 2", (argumen, galat, petunjuk) => {
  const hasil = format(...argumen);
  expect(hasil).toMatchObject({ kode: 2, keluar: [] });
  expect(hasil.galat[0]).toBe(`galat: ${galat}`);
  expect(hasil.galat[1]).toMatch(new RegExp(`^petunjuk: ${petunjuk}.*: kwg format --bantuan$`));
});

test.each([
  [LEPAS, 0, RAPI, ""],
  ["tetap = 1;", 1, "", "galat: Dokumen tidak valid, tidak diformat: Diharapkan nama"],
  [Buffer.from([0xff]), 1, "", "galat: bukan UTF-8 yang valid"],
])("masukan standar %j", (input, kode, keluar, galat) => {
  const hasil = spawnSync(process.execPath, [KWG, "format", "--stdin"], { input });
  expect([hasil.status, hasil.stdout.toString()]).toEqual([kode, keluar]);
  const stderr = hasil.stderr.toString();
  expect(stderr.slice(0, galat.length || undefined)).toBe(galat);
  // For whoever searches it, a message is one line.
  expect(stderr.trimEnd()).not.toContain("\n");
});
