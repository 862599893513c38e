import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { buatLingkungan } from "../../../src/engine/eksekusi/lingkungan.ts";
import { muatEnv } from "../../../src/engine/konfigurasi/env.ts";

let root: string;
let lingkungan: object;
beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), "kawung-lingkungan-"));
  const isi =
    'ANGKA=" 42 "\nRIBUAN=15.000\nBUJUR=106.827\nKOSONG=\nYA= Benar\nURL=https://a.id/x\nAPI_KEY=s\nambil=x\n';
  writeFileSync(join(root, ".env"), isi);
  lingkungan = buatLingkungan(muatEnv(root));
});
afterAll(() => rmSync(root, { recursive: true, force: true }));

const panggil = (metode: string, ...argumen: unknown[]) =>
  Reflect.apply(Reflect.get(lingkungan, metode), null, argumen);

test("rahasia terbaca tetapi tidak terdaftar; variabel menutupi pengambil senama", () => {
  expect(Object.keys(lingkungan)).toEqual([
    "ANGKA",
    "RIBUAN",
    "BUJUR",
    "KOSONG",
    "YA",
    "URL",
    "ambil",
  ]);
  expect([Reflect.get(lingkungan, "API_KEY"), Reflect.get(lingkungan, "ambil")]).toEqual([
    "s",
    "x",
  ]);
  expect([Object.isFrozen(lingkungan), Object.getPrototypeOf(lingkungan)]).toEqual([true, null]);
});

test.each<[string, unknown[], unknown]>([
  ["angka", ["ANGKA"], 42],
  ["angka", ["TIADA", 7], 7],
  ["angka", ["BUJUR"], 106.827],
  ["boolean", ["YA"], true],
  ["port", ["ANGKA"], 42],
  ["port", ["TIADA"], undefined],
  ["url", ["URL"], "https://a.id/x"],
  ["url", ["TIADA", "bawaan"], "bawaan"],
  ["wajib", ["YA"], "Benar"],
])("%s(%j) memberi %j", (metode, argumen, harapan) => {
  expect(panggil(metode, ...argumen)).toBe(harapan);
});

test.each([
  ["angka", "KOSONG", "angka"],
  ["angka", "RIBUAN", "angka tanpa titik untuk ribuan"],
  ["boolean", "URL", "boolean"],
  ["port", "YA", "angka"],
  ["url", "YA", "URL yang sah"],
])("%s(%j) menolak tanpa mengutip nilainya", (metode, nama, bentuk) => {
  expect(() => panggil(metode, nama)).toThrow(
    new Error(`Variabel lingkungan "${nama}" harus berupa ${bentuk} (nilainya tidak ditampilkan)`),
  );
});

test("variabel proses menang; yang tidak dideklarasikan terbaca tetapi tidak terdaftar", () => {
  const hasil = buatLingkungan(muatEnv(root, { env: { ANGKA: "1", HOME: "/rumah" } }));
  expect([Reflect.get(hasil, "ANGKA"), Reflect.get(hasil, "HOME")]).toEqual(["1", "/rumah"]);
  expect(Object.keys(hasil)).toEqual(Object.keys(lingkungan));
});

test("yang wajib tidak boleh kosong: pengunjung pun dapat mengirim kata sandi kosong", () => {
  expect(() => panggil("wajib", "KOSONG")).toThrow('"KOSONG" wajib diisi tetapi nilainya kosong');
});

test("url tanpa bawaan wajib ada", () => {
  expect(() => panggil("url", "TIADA")).toThrow('Variabel lingkungan "TIADA" wajib diisi');
});
