// @test stateless
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { muatEnv } from "../../../src/engine/konfigurasi/env.ts";

let root: string;
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "kawung-env-"));
});
afterEach(() => rmSync(root, { recursive: true, force: true }));

test("berkas kemudian menang, nilai proses menang atas semuanya", () => {
  writeFileSync(join(root, ".env.contoh"), "# wajib\nPORT=\nMODE=uji\nAPI_KEY=\n");
  writeFileSync(join(root, ".env"), 'PORT = 80 \r\nNAMA=\'a = "b"\'\nKUTIP="\n__proto__=x\n');
  writeFileSync(join(root, ".env.local"), 'PORT="81"\nMODE=lokal\n');
  const hasil = muatEnv(root, { env: { MODE: "proses", AUTH_LAIN: "z" } });
  expect(Object.entries(hasil.nilai)).toEqual([
    ["MODE", "proses"],
    ["PORT", "81"],
    ["NAMA", 'a = "b"'],
    ["KUTIP", '"'],
    ["__proto__", "x"],
    ["AUTH_LAIN", "z"],
  ]);
  expect(hasil.deklarasi).toEqual(["PORT", "MODE", "API_KEY", "NAMA", "KUTIP", "__proto__"]);
  expect(hasil.rahasia).toEqual(["API_KEY", "AUTH_LAIN"]);
  expect(hasil.dariBerkas.PORT).toBe(".env.local");
  expect(hasil.dariBerkas.MODE).toBeUndefined();
});

test("rahasia dikenali dari namanya, juga yang berbahasa Indonesia", () => {
  const rahasia = "KATA_SANDI KUNCI_API Rahasia_JWT KREDENSIAL TOKEN_MASUK DB_PASSWORD".split(" ");
  const terbuka = ["NAMA_TOKO", "PORT", "ALAMAT"];
  const env = Object.fromEntries([...rahasia, ...terbuka].map((nama) => [nama, "x"]));
  expect(muatEnv(root, { env }).rahasia).toEqual(rahasia);
});

test("proyek tanpa berkas lingkungan tidak punya nilai", () => {
  expect(Object.keys(muatEnv(root).nilai)).toEqual([]);
});

test.each([
  ["bukan penugasan", "A=1\nrahasia banget\n", ".env: baris ini bukan NAMA=nilai (baris 2)"],
  ["nama tidak sah", "1A=1", ".env: baris ini bukan NAMA=nilai (baris 1)"],
  [
    "nilai terlalu panjang",
    `A=${"x".repeat(32769)}`,
    ".env: nilai A terlalu panjang (maksimum 32768 karakter) (baris 1)",
  ],
  [
    "terlalu banyak nama",
    Array.from({ length: 501 }, (_, i) => `A${i}=1`).join("\n"),
    ".env: terlalu banyak variabel lingkungan (maksimum 500) (baris 501)",
  ],
])("%s ditolak tanpa mengutip isinya", (_nama, isi, message) => {
  writeFileSync(join(root, ".env"), isi);
  expect(() => muatEnv(root)).toThrow(expect.objectContaining({ name: "KesalahanEnv", message }));
});
