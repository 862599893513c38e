// @test stateless
import { describe, expect, test } from "vitest";
import { cariSaran, jarakEdit } from "../../../src/engine/util/jarak-edit.ts";

describe("jarakEdit", () => {
  test.each([
    ["sama", "sama", 0],
    ["", "abcd", 4],
    ["kucing", "kucig", 1],
    ["ubah", "buah", 2],
    ["makan", "minum", 4],
  ])("%j ke %j: %i", (a, b, jarak) => {
    expect(jarakEdit(a, b)).toBe(jarak);
    expect(jarakEdit(b, a)).toBe(jarak);
  });
});

describe("cariSaran", () => {
  test.each([
    ["kata dua huruf tidak diberi saran", "ab", ["ac", "a"], null],
    ["tiga huruf: satu salah", "abc", ["xyc", "abd"], "abd"],
    ["enam huruf: dua salah", "jumlha", ["jumbo", "jumlah"], "jumlah"],
    ["yang terdekat menang", "jumlah", ["jumlhh1", "jumlahx"], "jumlahx"],
    ["pada jarak sama yang pertama menang", "total", ["totak", "totam"], "totak"],
    ["bukan kata itu sendiri", "total", ["total"], null],
    ["terlalu jauh", "total", ["modal"], null],
    ["dua huruf yang tertukar adalah satu salah", "toatl", ["modal", "total"], "total"],
  ])("%s", (_, kata, kandidat, saran) => {
    expect(cariSaran(kata, kandidat)).toBe(saran);
  });

  test("yang dipilih sama dengan yang dipilih menurut jarak penuh", () => {
    const acak = pengacak(11);
    const buatKata = () =>
      Array.from({ length: 2 + acak(12) }, () => "abcd".charAt(acak(4))).join("");
    const kandidat = new Set(Array.from({ length: 200 }, buatKata));
    for (let i = 0; i < 600; i++) {
      const kata = buatKata();
      expect([kata, cariSaran(kata, kandidat)]).toEqual([kata, saranTerus(kata, kandidat)]);
    }
  });
});

function apakahTertukar(kata: string, calon: string): boolean {
  return Array.from(
    kata.slice(1),
    (_, i) => kata.slice(0, i) + kata[i + 1] + kata[i] + kata.slice(i + 2),
  ).some((satu) => satu === calon && satu !== kata);
}

/** The same choice, made with the full distance to every candidate. */
function saranTerus(kata: string, kandidat: Iterable<string>): string | null {
  let batas = Math.min(2, Math.floor(kata.length / 3));
  let terbaik: string | null = null;
  for (const calon of kandidat) {
    const jarak = apakahTertukar(kata, calon) ? 1 : jarakEdit(kata, calon);
    if (jarak === 0 || jarak > batas) continue;
    terbaik = calon;
    batas = jarak - 1;
  }
  return terbaik;
}

function pengacak(benih: number): (batas: number) => number {
  let keadaan = benih;
  return (batas) => {
    keadaan = (Math.imul(keadaan, 1103515245) + 12345) & 0x7fffffff;
    return (keadaan >>> 8) % batas;
  };
}
