// @test browser
/** Client blocks in a real browser: a page is run as the preview runs it, opened and tapped. */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { jalankanProgram } from "../../src/engine/eksekusi/program.ts";
import {
  buildPreviewDocument,
  injectClientScript,
} from "../../src/screens/preview/preview-document.ts";
import { sharedBrowser } from "./browser.ts";

const CONTOH = fileURLToPath(new URL("../../src/engine-texts/contoh", import.meta.url));

let context: BrowserContext;
let root: string;
beforeAll(async () => {
  context = await (await sharedBrowser()).newContext({ hasTouch: true });
  root = mkdtempSync(join(tmpdir(), "kawung-klien-"));
});
afterAll(async () => {
  rmSync(root, { recursive: true, force: true });
  await context.close();
});

/** `galat` collects what the page's scripts throw. */
async function buka(berkas: string, akar: string): Promise<{ page: Page; galat: string[] }> {
  const { nilai, klien } = await jalankanProgram(join(akar, berkas), { root: akar });
  const html = injectClientScript(String(nilai), klien);
  const page = await context.newPage();
  const galat: string[] = [];
  page.on("pageerror", ({ message }) => galat.push(message));
  await page.setContent(buildPreviewDocument(berkas, "HTML", html, 360, () => null));
  return { page, galat };
}

test("tombol beranda contoh mengganti warna halaman", async () => {
  const { page, galat } = await buka("halaman/beranda.indo", CONTOH);
  const kelas = () => page.evaluate(() => document.body.className);
  expect(await kelas()).toBe("");
  await page.tap("#terang");
  expect([await kelas(), galat]).toEqual(["gelap", []]);
});

test("setiap blok gagal sendiri, dan menyebut sebabnya", async () => {
  const blok: [klien: string, galat: string][] = [
    [
      'dokumen.cari_semua("p").petakan(p => p.teks);',
      'Tidak ada metode "petakan" pada daftar elemen. Ambil elemennya dengan pilih_semua(...): hasilnya larik, yang punya metode itu',
    ],
    [
      'tetap t = pilih("#hilang"); dengarkan(t, "click", () => { });',
      'Elemen "#hilang" tidak ditemukan di halaman ini',
    ],
    [
      'tetap n = "tombol"; pilih("." + n).teks = 1;',
      'Elemen ".tombol" tidak ditemukan di halaman ini',
    ],
    [
      'pilih("tombol").tambahkan("a");',
      'Elemen "tombol" tidak ditemukan di halaman ini. Maksud Anda "#tombol"?',
    ],
    ['pilih("#tombol").tambahkan("a");', 'Tidak ada metode "tambahkan" pada elemen'],
    [
      'pilih("input").teks = "a";',
      "Isi sebuah <input> dibaca dan diubah dengan .nilai, bukan dengan .teks",
    ],
    [
      'tetap p = pilih("p"); p.nilai = 5;',
      "<p> tidak punya .nilai: tulisan di dalamnya adalah .teks",
    ],
    [
      'pilih_semua("p").teks = "a";',
      "Daftar elemen tidak punya .teks, tetapi setiap elemennya: pilih_semua(...).untuk_setiap(e => { e.teks = ...; })",
    ],
    [
      'dengarkan(pilih("p"), "click", () => { }, { satu_kali: benar });',
      'Tidak ada pilihan bernama "satu_kali" di sini. Tulis mis. dengarkan(tombol, "click", tambah, { sekali: benar })',
    ],
    [
      'dengarkan("click", pilih("p"), () => { });',
      'Urutannya elemen, nama peristiwa, lalu fungsi, mis. dengarkan(pilih("#tombol"), "click", tambah)',
    ],
    [
      'fungsi f() { } dengarkan(pilih("#tombol"), "click", f());',
      'Yang dijalankan di sini harus fungsi. Tulis namanya tanpa "()", mis. dengarkan(pilih("#tombol"), "click", tambah)',
    ],
    [
      'dengarkan("#tombol", "click", () => { });',
      '"#tombol" adalah teks, bukan elemen. Tulis pilih("#tombol"), mis. dengarkan(pilih("#tombol"), "click", tambah)',
    ],
    [
      "fungsi f() { } tunda(f(), 100);",
      "Yang pertama di sini harus fungsi: tunda(() => { … }, 2000)",
    ],
  ];
  const akhir = `pilih("#hilang")?.teks;
  coba { pilih("##"); } tangkap (galat) { pilih("#akhir").teks = galat.pesan; }`;
  const isi = [...blok.map(([klien]) => klien), akhir].map((klien) => `klien {\n  ${klien}\n}\n`);
  const markup = '<button id="tombol">a</button><input><p id="akhir"></p>';
  writeFileSync(join(root, "a.indo"), `${isi.join("")}kembalikan html { ${markup} };\n`);
  const { page, galat } = await buka("a.indo", root);
  expect(galat).toEqual(blok.map(([, pesan]) => pesan));
  expect(await page.textContent("#akhir")).toBe(
    '"##" bukan pemilih yang sah: tulis "#id", ".kelas", atau nama sebuah tag',
  );
});

test("isian formulir tidak menutupi anggotanya", async () => {
  writeFileSync(
    join(root, "a.indo"),
    `klien {
  tetap formulir = pilih("form");
  formulir.cari("b").teks = formulir.hapus.teks + formulir.data.harga;
  dengarkan(pilih("button"), "click", () => { formulir.teks = "x"; formulir.hapus(); });
}
kembalikan html {
  <form data-harga="5">
    <input name="cari"><input name="data"><input name="teks">
    <b></b><button type="button" name="hapus">Hapus</button>
  </form>
};
`,
  );
  const { page, galat } = await buka("a.indo", root);
  expect(await page.textContent("b")).toBe("Hapus5");
  await page.tap("button");
  expect([await page.locator("form").count(), galat]).toEqual([0, []]);
});

test("dua blok klien berbagi satu pustaka", async () => {
  const berkas: Record<string, string> = {
    "hitung.indo": `pakai { kapital } dari "bawaan:teks";
ubah n = 0;
ekspor fungsi naik() { n++; kembalikan kapital("ke-") + n; }
`,
    "utama.indo": `klien {
  pakai { naik } dari "hitung.indo";
  pilih("#a").teks = naik();
  dengarkan(pilih("#a"), "click", () => { pilih("#a").teks = naik(); });
}
klien {
  pakai { naik sebagai tambah } dari "./hitung.indo";
  pilih("#b").teks = tambah() + "</script>";
}
kembalikan html { <button id="a">a</button><p id="b"></p> };
`,
  };
  for (const [rel, isi] of Object.entries(berkas)) writeFileSync(join(root, rel), isi);
  const { page, galat } = await buka("utama.indo", root);
  expect(galat).toEqual([]);
  await page.tap("#a");
  expect(await page.locator("#a, #b").allTextContents()).toEqual(["Ke-3", "Ke-2</script>"]);
});
