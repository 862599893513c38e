/** What a published site writes into its log, whatever its visitors do. */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { laporanGalat } from "../../../src/engine/cli/galat-kompilator.ts";
import { CatatanSitus, sebutPermintaan } from "../../../src/engine/server/catatan.ts";

const SEMENIT_MS = 60_000;

let cetakan: string[];
let catatan: CatatanSitus;
beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.stubEnv("TZ", "Asia/Jakarta");
  cetakan = [];
  const cetak = (baris: readonly string[]) => void cetakan.push(...baris);
  const pencetak = { blok: cetak, teks: cetak, pesan: (a: string, b: string) => cetak([a, b]) };
  catatan = new CatatanSitus({ keluar: pencetak, galat: pencetak });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const laporan = (baris: number, pesan: string) => [
  "✖ Kesalahan eksekusi",
  "File : a.indo",
  `Posisi: baris ${baris}`,
  `Pesan: ${pesan}`,
];

test("galat di tempat yang sama dihitung, di tempat lain disebut", () => {
  for (let i = 0; i < 1000; i++) catatan.galat(`GET /a${i}`, laporan(1, `isian ${i}`));
  catatan.galat("GET /b", laporan(2, "lain"));
  expect(cetakan).toEqual([
    "1970-01-01 07:00:00 GET /a0",
    ...laporan(1, "isian 0"),
    "1970-01-01 07:00:00 GET /b",
    ...laporan(2, "lain"),
  ]);
  cetakan.length = 0;
  vi.advanceTimersByTime(SEMENIT_MS);
  expect(cetakan).toEqual(["1970-01-01 07:01:00 999 kali lagi:", ...laporan(1, "").slice(0, 3)]);
  catatan.galat("GET /a", laporan(1, "masih"));
  expect(cetakan.at(-1)).toBe("Pesan: masih");
});

test("yang dicetak halaman dan isi pesannya punya batas", () => {
  catatan.galat("GET /", laporan(1, "x".repeat(200_000)));
  for (let i = 0; i < 10_000; i++) catatan.cetak("log", "y".repeat(100));
  vi.advanceTimersByTime(SEMENIT_MS);
  expect(cetakan.join("\n").length).toBeLessThan(70_000);
  expect(cetakan.at(-1)).toMatch(/ 9\d{3} cetakan dilewati: /);
  catatan.cetak("log", "lagi");
  expect(cetakan.at(-1)).toBe("  lagi");
});

test("isian pengunjung tidak menjadi catatan sendiri", () => {
  const palsu = "1970-01-01 07:00:00 GET /palsu\n✖ Situs dibobol\n".repeat(25_000);
  catatan.galat("GET /", laporanGalat(new Error(`Tanggal "${palsu}" tidak dikenal`), "a.indo"));
  catatan.cetak("log", palsu.slice(0, 100));
  catatan.cetak("log", "1970-01-01 07:00:00 GET /palsu");
  const awal = cetakan.filter((baris) => !baris.startsWith(" "));
  expect([cetakan.length < 30, awal.length]).toEqual([true, 5]);
});

test.each([
  ["/masuk?sandi=rahasia", "GET /masuk"],
  ["http://toko.id/a?b", "GET http://toko.id/a"],
  [`/${"a".repeat(5000)}`, `GET /${"a".repeat(199)}…`],
])("permintaan %.30s", (url, tertulis) => {
  expect(sebutPermintaan({ method: "GET", url })).toBe(tertulis);
});
