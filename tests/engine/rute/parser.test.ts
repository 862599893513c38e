// @test stateless
import { describe, expect, test } from "vitest";
import { parseRuteDariSource } from "../../../src/engine/rute/parser.ts";

const RUTE = `// alamat
rute.halaman("/", "beranda.indo");
rute.halaman("/kopi/:id", "kopi.indo");
rute.halaman("/kopi/baru", "baru.indo");
rute.kirim("/kopi/:nama", "simpan.indo");
rute.halaman("/:a/b", "ab.indo");
rute.halaman("/teh manis", "teh.indo");
`;

describe("berkas rute", () => {
  test("memberi rute dengan metode dan letaknya", () => {
    expect(parseRuteDariSource(RUTE)[3]).toEqual({
      metode: "POST",
      path: "/kopi/:nama",
      target: "simpan.indo",
      baris: 5,
      kolom: 1,
    });
    expect(parseRuteDariSource("")).toEqual([]);
  });

  test.each([
    ["tetap a = 1;", /^Hanya rute\.halaman\(\.\.\.\).*\(baris 1, kolom 1\)$/],
    ['rute.lain("/", "a.indo");', /^Hanya rute\.halaman/],
    ['rute.halaman("/");', /tepat dua teks/],
    ['rute.halaman("/", `a`);', /tepat dua teks/],
    ['rute.halaman("a", "a.indo");', /harus dimulai dengan "\/"/],
    ['rute.halaman("/a?b", "a.indo");', /tidak boleh memuat/],
    [
      '\nrute.halaman("/:a/:a", "a.indo");',
      /":a" ditulis lebih dari sekali.*\(baris 2, kolom 1\)$/,
    ],
    ['rute.halaman("/:a-b", "a.indo");', /tidak sah/],
  ])("%s ditolak", (teks, pesan) => {
    expect(() => parseRuteDariSource(teks)).toThrow(
      expect.objectContaining({ name: "KesalahanRute", message: expect.stringMatching(pesan) }),
    );
  });
});
