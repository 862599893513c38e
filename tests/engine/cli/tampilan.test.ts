import { expect, test } from "vitest";
import { DAFTAR_PERINTAH, teksDaftar, teksPerintah } from "../../../src/engine/cli/bantuan.ts";
import { buatTampilan } from "../../../src/engine/cli/tampilan.ts";

function cetak(baris: readonly string[], columns: number, isTTY = true): string[] {
  let teks = "";
  const aliran = { isTTY, columns, write: (bagian: string) => (teks += bagian) };
  const proses = { stdout: aliran, stderr: aliran, env: {}, argv: [], platform: "linux" };
  buatTampilan(proses).keluar.teks(baris);
  return teks.split("\n").slice(0, -1);
}
const kata = (baris: readonly string[]) => baris.join(" ").split(/\s+/).filter(Boolean);

test.each([40, 46])("di layar selebar %i bantuan hanya terputus di antara kata", (lebar) => {
  for (const baris of [teksDaftar(), ...DAFTAR_PERINTAH.map(teksPerintah)]) {
    const dicetak = cetak(baris, lebar);
    expect(dicetak.filter((satu) => satu.length > lebar)).toEqual([]);
    expect(kata(dicetak)).toEqual(kata(baris));
  }
});

test("kolom tetap kolom, dan yang terlalu sempit turun ke bawah barisnya", () => {
  const baris = [
    "  salin-pustaka   menyalin pustaka bawaan ke proyek",
    "  --batas-waktu MS   batas satu",
  ];
  expect(cetak(baris, 40)).toEqual([
    "  salin-pustaka   menyalin pustaka",
    "                  bawaan ke proyek",
    "  --batas-waktu MS   batas satu",
  ]);
  expect(cetak(baris.slice(1), 28)).toEqual(["  --batas-waktu MS", "    batas satu"]);
  expect(cetak(baris, 40, false)).toEqual(baris);
});
