// @test stateless
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { bacaFileAmanDalamRoot, pastikanDiDalamRoot } from "../../../src/engine/util/jalur-aman.ts";

let dasar: string;
let root: string;

beforeAll(() => {
  dasar = mkdtempSync(join(tmpdir(), "kawung-jalur-"));
  root = join(dasar, "proyek");
  mkdirSync(join(root, "halaman"), { recursive: true });
  mkdirSync(join(dasar, "proyek-lain"));
  writeFileSync(join(dasar, "rahasia"), "rahasia");
  writeFileSync(join(root, "a.indo"), "isi");
  symlinkSync(join(dasar, "rahasia"), join(root, "tautan"));
  symlinkSync(dasar, join(root, "folder-tautan"));
  symlinkSync(join(dasar, "belum-ada"), join(root, "menggantung"));
  symlinkSync("a.indo", join(root, "dalam"));
});
afterAll(() => rmSync(dasar, { recursive: true, force: true }));

const DITOLAK: [string, string][] = [
  ["", "berkas kosong atau bukan teks"],
  ["a\0b", 'berkas "a\\u0000b" memuat karakter NUL'],
  ["../rahasia", 'berkas "../rahasia" keluar dari root proyek'],
  ["../proyek-lain/x", 'berkas "../proyek-lain/x" keluar dari root proyek'],
  ["/etc/passwd", 'berkas "/etc/passwd" keluar dari root proyek'],
  ["tautan", 'berkas "tautan" keluar dari root proyek (melalui symlink)'],
  ["folder-tautan/baru", 'berkas "folder-tautan/baru" keluar dari root proyek (melalui symlink)'],
  ["menggantung", 'berkas "menggantung" keluar dari root proyek (melalui symlink)'],
];
test.each(DITOLAK)("%j ditolak", (jalur, message) => {
  expect(() => pastikanDiDalamRoot(root, jalur, { untuk: "berkas" })).toThrow(
    expect.objectContaining({ name: "KesalahanJalur", message }),
  );
});

test("jalur di dalam root menjadi kanonik, juga bila berkasnya belum ada", () => {
  expect(pastikanDiDalamRoot(root, "halaman/../dalam")).toBe(pastikanDiDalamRoot(root, "a.indo"));
  expect(pastikanDiDalamRoot(root, "x/y.indo")).toMatch(/proyek\/x\/y\.indo$/);
  expect(bacaFileAmanDalamRoot(root, "dalam").isi).toBe("isi");
});

test.each([
  ["halaman", "BUKAN_BERKAS", "berkas bukan file biasa"],
  ["a.indo", "TERLALU_BESAR", "berkas terlalu besar (3 byte, batas 2)"],
])("%s tidak dibaca: %s", (jalur, code, message) => {
  expect(() => bacaFileAmanDalamRoot(root, jalur, { untuk: "berkas", maksByte: 2 })).toThrow(
    expect.objectContaining({ code, message }),
  );
});

test("berkas yang tidak ada memberi galat sistem berkas", () => {
  expect(() => bacaFileAmanDalamRoot(root, "x/y")).toThrow(
    expect.objectContaining({ code: "ENOENT" }),
  );
});
