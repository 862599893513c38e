// @test stateless
import { describe, expect, test } from "vitest";
import { diagnostikDokumen } from "../../../src/engine/lsp/diagnostik.ts";
import { Dokumen } from "../../../src/engine/lsp/dokumen.ts";
import { adalahBerkasRute } from "../../../src/engine/lsp/komponen/berkas-kwg.ts";
import { ProyekUji } from "./proyek-uji.ts";

/** Each diagnostic as "line:from-to code", errors with a "!" before the code. */
function diagnostik(teks: string, uri = "file:///proyek/a.indo", ketat = false): string[] {
  const dokumen = new Dokumen(uri, "kawung", 1, teks);
  return diagnostikDokumen(dokumen, { ketat }).map(({ range, severity, code }) => {
    const { start, end } = range;
    return `${start.line}:${start.character}-${end.character} ${severity === 1 ? "!" : ""}${code}`;
  });
}

describe("naskah", () => {
  test.each<[string, string, string[]]>([
    ["tanda di awal teks", "\uFEFFtetap a = 1;\ntetap b = ;", ["1:10-11 !KesalahanParser"]],
    ["sehat", "tetap a = 1;\nkonsol.catat(a);\n", []],
    ["satu kata", "konsol.catat(nilaiku_1);", ["0:13-22 identifier-tak-dikenal"]],
    ["di luar akhir baris", "tetap a = 1", ["0:11-11 !KesalahanParser"]],
    [
      "galat sebelum peringatan di tempat yang sama, lalu menurut letak",
      'kosong_;\ntetap b = "\\q";\nb = 1;',
      ["0:0-7 identifier-tak-dikenal", "1:11-12 escape-tak-perlu", "2:0-1 !KesalahanSimbol"],
    ],
    [
      "tanda konflik, dan apa pun yang lain tidak",
      "tetap a = 1;\n<<<<<<< HEAD\na = ;\n=======\ntakAda;\n>>>>>>> lain\n\n<<<<<<< HEAD\n",
      ["1:0-1 !KesalahanKonflik", "7:0-1 !KesalahanKonflik"],
    ],
    [
      "sisa tanda konflik di html",
      "kembalikan html {\n=======\n<p>a</p>\r\n>>>>>>> lain\r\n};",
      ["3:0-1 !KesalahanKonflik"],
    ],
    [
      "tanda konflik berkas yang berganti nama di kedua sisi",
      "kembalikan html {\n<<<<<<<< HEAD:a.indo\n<p>a</p>\n};",
      ["1:0-1 !KesalahanKonflik"],
    ],
    [
      "hanya pemisah versi yang tersisa",
      "jika (benar) {\n  tetap a = 1\n=======\n  tetap a = 2;\n}\n",
      ["2:0-1 !KesalahanParser"],
    ],
    [
      "pemisah versi di dalam objek",
      "tetap a = {\n  b: 1,\n=======\n  b: 2,\n};\na;",
      ["2:0-1 !KesalahanParser"],
    ],
    ["garis bawah judul", "kembalikan html {\n<pre>\nJudul\n=======\n</pre>\n};", []],
    ["tanpa baris yang dapat dibaca sesudahnya", 'tetap a = "x', ["0:10-11 !KesalahanTokenizer"]],
  ])("%s", (_, teks, hasil) => expect(diagnostik(teks)).toEqual(hasil));

  test("mode ketat menambah satu galat, saran ikut, letak tidak diulang di pesan", () => {
    const teks = "tetap harga = 1;\nkonsol.catat(harg);";
    expect(diagnostik(teks, undefined, true)).toEqual([
      "1:13-17 !KesalahanAnalisis",
      "1:13-17 identifier-tak-dikenal",
    ]);
    const [satu] = diagnostikDokumen(new Dokumen("file:///a.indo", "kawung", 1, teks));
    const perbaikan = [{ range: satu.range, newText: "harga" }];
    expect(satu.data).toEqual({ saran: "harga", perbaikan });
    const [galat] = diagnostikDokumen(new Dokumen("file:///a.indo", "kawung", 1, "tetap a = ;"));
    expect(galat.message).not.toMatch(/baris/);
  });

  test("kegagalan pemeriksa sendiri dilaporkan di awal, yang sudah ditemukan tetap ada", () => {
    const teks = 'pakai Kartu dari "kartu.kwg";\nnama_lain;';
    const daftar = diagnostikDokumen(new Dokumen("file:///proyek/a.indo", "kawung", 1, teks), {
      rootUri: "file:///proyek",
      teksTerbuka() {
        throw new TypeError("rusak");
      },
    });
    expect(daftar).toMatchObject([
      {
        range: { start: { line: 0, character: 0 }, end: { line: 0, character: 5 } },
        code: "KesalahanInternal",
        message: "Kesalahan internal pemeriksa (laporkan sebagai bug): TypeError",
      },
      { code: "identifier-tak-dikenal" },
    ]);
  });
});

describe("komponen", () => {
  const uri = "file:///proyek/kartu.kwg";
  test.each<[string, string, string[]]>([
    ["sehat", "komponen Kartu(judul):\n<b>{{ judul }}</b>", []],
    [
      "nama yang tidak dideklarasikan",
      "\r\nkomponen Kartu(judul):\r\n<p>\r\n {{ isi }}{{judul}}",
      ["3:1-10 !KesalahanLoader"],
    ],
    [
      "sisipan yang bukan nama",
      "komponen Kartu(harga):\n<p>{{ harga * 2 }}</p>\n<p>{{ harga }} {{\n harga.x }}</p>",
      ["1:3-18 sisipan-asing", "2:15-17 sisipan-asing"],
    ],
    ["tanpa deklarasi", "\n  <b>x</b>  \n", ["1:2-10 !KesalahanKomponen"]],
    [
      "blok klien, yang hanya milik halaman",
      "komponen A():\n<p>a</p>\nklien {\n  b();\n}",
      ["2:0-7 !KesalahanKomponen"],
    ],
    [
      "gaya yang tidak dapat diamankan",
      'komponen A(n):\n<p style="color: {{ n }}">a</p>',
      ["1:0-31 !KesalahanLoader"],
    ],
    ["impor", 'komponen A():\npakai B dari "b.kwg";', ["1:0-21 !KesalahanKomponen"]],
    [
      "tulisan tentang program",
      'komponen A():\npakai gula dari "Toko Sari"\n<pre>\nklien {\n}\n</pre>',
      [],
    ],
    ["kosong", "", ["0:0-0 !KesalahanKomponen"]],
  ])("%s", (_, teks, hasil) => expect(diagnostik(teks, uri)).toEqual(hasil));
});

describe("berkas rute", () => {
  test.each<[string, string[]]>([
    ['rute.halaman("/", "a.indo");', []],
    ['rute.halaman("/");', ["0:0-4 !KesalahanRute"]],
    ['\uFEFFrute.halaman("/");', ["0:1-5 !KesalahanRute"]],
    ["rute.halaman(", ["0:13-13 !KesalahanParser"]],
  ])("%s", (teks, hasil) => expect(diagnostik(teks, "file:///proyek/rute.kwg")).toEqual(hasil));

  test("halaman yang tidak ada di folder proyeknya", () => {
    const proyek = new ProyekUji({ "a.indo": "", "lain/b.indo": "" });
    const teks = 'rute.halaman("/", "a.indo");\n  rute.kirim("/b", "b.indo");';
    expect(diagnostik(teks, proyek.uri("rute.kwg"))).toEqual(["1:2-6 halaman-hilang"]);
    proyek.hapus();
  });

  test.each([
    ["file:///p/RUTE.kwg", true],
    ["rute.kwg", true],
    ["file:///p/%72ute.kwg", true],
    ["file:///p/subrute.kwg", false],
    ["file:///p/rute.kwg.txt", false],
    ["file:///p/%E0%A4/rute.kwg", true],
  ])("%s: %s", (uri, hasil) => expect(adalahBerkasRute(uri)).toBe(hasil));
});
