/** The Kawung code that ships with the engine is the first that a newcomer reads. */
import { describe, expect, test } from "vitest";
import { periksaSumber, periksaSumberToleran } from "../../src/engine/kompilasi/periksa.ts";
import { parseKomponen } from "../../src/engine/komponen/parser.ts";
import { parseRuteDariSource } from "../../src/engine/rute/parser.ts";
import { bawaan, contoh, templat } from "../../src/host/engine-texts.ts";

const SEMUA = Object.entries({ bawaan, contoh, templat }).flatMap(([kumpulan, berkas]) =>
  Object.entries(berkas).map(([rel, teks]) => [`${kumpulan}/${rel}`, teks] as const),
);

test.each(SEMUA.filter(([rel]) => rel.endsWith(".indo")))("%s bebas temuan", (_rel, teks) => {
  expect(periksaSumberToleran(teks, { ketat: true })).toEqual({ galat: [], peringatan: [] });
  expect(periksaSumber(teks).galat).toBeNull();
});

describe("berkas .kwg", () => {
  test.each(SEMUA.filter(([rel]) => rel.endsWith("rute.kwg")))(
    "%s menunjuk halaman",
    (rel, teks) => {
      const kumpulan = rel.startsWith("contoh") ? contoh : templat;
      for (const { target } of parseRuteDariSource(teks)) expect(kumpulan).toHaveProperty([target]);
    },
  );
  test.each(SEMUA.filter(([rel]) => rel.includes("/komponen/")))("%s terbaca", (_rel, teks) => {
    expect(parseKomponen(teks).nama).toBe("Kartu");
  });
});

// Whoever stages everything would publish them.
test.each([contoh, templat])(
  "git tidak mengambil rahasia, basis data, dan hasil bangun",
  (berkas) => {
    const baris = berkas[".gitignore"]?.split("\n");
    expect(baris).toEqual(
      expect.arrayContaining(["*.swp", ".env.local", "data/", "dist/", "node_modules/"]),
    );
  },
);
