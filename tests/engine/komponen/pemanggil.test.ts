// @test stateless
import { describe, expect, test } from "vitest";
import { prosesPakai } from "../../../src/engine/komponen/pemanggil.ts";
import { cariZonaMentah } from "../../../src/engine/komponen/zona-mentah.ts";

const baris = (...isi: string[]) => isi.join("\n");

describe("impor komponen", () => {
  test("baris impor dikosongkan, yang di zona mentah tetap", () => {
    const teks = baris(
      'pakai Kartu dari "komponen/kartu.kwg"; // ini',
      "/*",
      "*/ pakai B dari 'b.kwg';",
      "tetap t = `",
      'pakai C dari "c.kwg";',
      "`;",
    );
    const { sourceBersih, daftarImport } = prosesPakai(teks, cariZonaMentah(teks));
    expect(daftarImport).toEqual([
      { nama: "Kartu", path: "komponen/kartu.kwg", baris: 1 },
      { nama: "B", path: "b.kwg", baris: 3 },
    ]);
    expect(sourceBersih).toBe(baris("", "/*", "*/", "tetap t = `", 'pakai C dari "c.kwg";', "`;"));
  });
});
