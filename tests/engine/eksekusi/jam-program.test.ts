import { expect, test, vi } from "vitest";
import { JamProgram } from "../../../src/engine/eksekusi/jam-program.ts";

/** The programs' clock is taken when their module is loaded; a test can put it forward. */
const waktu = vi.hoisted(() => {
  const asli = Date.now;
  const waktu = { majuMs: 0 };
  Date.now = () => asli() + waktu.majuMs;
  return waktu;
});

test("sesudah batas waktu setiap detak gagal, agar program yang menangkap galat pun berakhir", () => {
  const { detak } = new JamProgram({ batasWaktuMs: 5, batasTotalMs: 0 });
  const berputar = () => {
    for (;;) detak();
  };
  expect(berputar).toThrow("Melewati batas waktu eksekusi 5 ms");
  for (let i = 0; i < 100; i++) expect(detak).toThrow("Melewati batas waktu eksekusi 5 ms");
});

test("waktu menunggu jawaban tuan rumah tidak memakai batas waktu jalan", async () => {
  const jam = new JamProgram({ batasWaktuMs: 60_000, batasTotalMs: 0 });
  const jawaban = jam.nantikan(Promise.resolve("baris"));
  waktu.majuMs += 70_000;
  expect(await jawaban).toBe("baris");
  expect(jam.detak).not.toThrow();
  waktu.majuMs += 70_000;
  expect(jam.detak).toThrow("Melewati batas waktu eksekusi 60000 ms");
});

test("program yang menghentikan jamnya sendiri tetap berakhir", () => {
  const asli = { now: Date.now, min: Math.min };
  try {
    Date.now = () => 0;
    Math.min = () => Number.POSITIVE_INFINITY;
    const { detak } = new JamProgram({ batasWaktuMs: 5, batasTotalMs: 0 });
    expect(() => {
      for (;;) detak();
    }).toThrow("Melewati batas waktu eksekusi 5 ms");
  } finally {
    Date.now = asli.now;
    Math.min = asli.min;
  }
});

test("batas total yang lebih lama dari timer terpanjang tidak langsung tercapai", async () => {
  const jam = new JamProgram({ batasWaktuMs: 0, batasTotalMs: 99_999_999_999 });
  const janji = new Promise((lanjut) => setTimeout(lanjut, 20, "selesai"));
  expect(await jam.tungguNilai(janji)).toBe("selesai");
});

test.each<[unknown[], RegExp]>([
  [[2000, () => {}], /harus fungsi: tunda\(\(\) => \{ … \}, 2000\)/],
  [[() => {}, "2 detik"], /"2 detik" bukan angka/],
  [[() => {}, 25 * 86_400_000], /paling lama 2147483647 milidetik, yaitu 24 hari/],
])("tunda(%j) ditolak, bukan dijalankan seketika", (argumen, pesan) => {
  const { setTimeout } = new JamProgram({ batasWaktuMs: 0, batasTotalMs: 0 }).fungsiPewaktu();
  expect(() => Reflect.apply(setTimeout, undefined, argumen)).toThrow(pesan);
});
