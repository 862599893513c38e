import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { Diagnostik } from "../../src/engine/lsp/protokol.ts";
import { loadEngine } from "../../src/host/engine-registry.ts";
import { SesiLsp } from "../../src/host/lsp-session.ts";
import { getActiveVfs } from "../../src/host/vfs.ts";

const JALUR = "/workspace/halaman/a b.indo";
/** What is due now is done by then: it may take turns. */
const SESAAT_MS = 5;
const URI = "file:///workspace/halaman/a%20b.indo";
let terbitan: [string, number][];
let sesi: SesiLsp;

beforeAll(loadEngine);
beforeEach(() => {
  vi.useFakeTimers();
  terbitan = [];
  sesi = new SesiLsp({
    onDiagnostik: (uri: string, daftar: Diagnostik[]) => terbitan.push([uri, daftar.length]),
  });
});
afterEach(() => {
  sesi.berhenti();
  vi.useRealTimers();
});

test("dokumen dapat dibuka sebelum sesi siap, dan diperiksa sesudah ditampilkan", async () => {
  expect(sesi.buka(JALUR, "tetap x = ;")).toBe(URI);
  expect(terbitan).toEqual([]);
  await vi.advanceTimersByTimeAsync(SESAAT_MS);
  expect(terbitan).toEqual([[URI, 1]]);
  expect(new SesiLsp().kemampuan).toBeUndefined();
  await expect(sesi.siap).resolves.toMatchObject({ serverInfo: { name: "kawung-lsp" } });
  expect(sesi.kemampuan?.semanticTokensProvider.legend.tokenTypes[12]).toBe("regexp");
});

test("ketikan diperiksa sekali, 500 ms sesudah yang terakhir; yang ditutup menjadi kosong", async () => {
  sesi.buka(JALUR, "");
  await vi.advanceTimersByTimeAsync(SESAAT_MS);
  sesi.ubah(JALUR, "tetap x = ;");
  await vi.advanceTimersByTimeAsync(400);
  sesi.ubah(JALUR, "tetap x = ; tetap y = ;");
  await vi.advanceTimersByTimeAsync(499);
  expect(terbitan).toEqual([[URI, 0]]);
  await vi.advanceTimersByTimeAsync(SESAAT_MS);
  sesi.tutup(JALUR);
  expect(terbitan.slice(1)).toEqual([
    [URI, 2],
    [URI, 0],
  ]);
  sesi.buka(JALUR, "");
  sesi.ubah(JALUR, "tetap x = ;");
  sesi.berhenti();
  await vi.runAllTimersAsync();
  expect(terbitan).toHaveLength(3);
});

test("yang disimpan selagi diketik tidak memeriksa berkas lain, kecuali yang tidak terbuka", async () => {
  const vfs = getActiveVfs();
  const panjang = "/workspace/panjang.indo";
  for (const jalur of [JALUR, panjang]) vfs.writeText(jalur, "");
  sesi.buka(JALUR, "");
  await vi.runAllTimersAsync();
  const pemeriksaan = async (jalur: string, teks: string) => {
    terbitan = [];
    await vfs.saveText(jalur, teks, vfs.seen(jalur));
    await vi.runAllTimersAsync();
    return terbitan.length;
  };
  expect([
    await pemeriksaan(JALUR, "ekspor tetap a = 1;"),
    await pemeriksaan(panjang, "ekspor tetap a = 1;"),
    await pemeriksaan(panjang, "tetap a = 1;"),
  ]).toEqual([0, 1, 1]);
  sesi.berhenti();
  expect(await pemeriksaan(panjang, "ekspor tetap a = 2;")).toBe(0);
});

test("yang tidak pernah dibuka diabaikan, dan penolakan sampai dengan kodenya", async () => {
  sesi.ubah(JALUR, "tetap x = ;");
  await vi.runAllTimersAsync();
  expect(terbitan).toEqual([]);
  sesi.buka(JALUR, "konsol;");
  const simbol = sesi.simbol(JALUR);
  await vi.runAllTimersAsync();
  expect(await simbol).toEqual([]);
  await expect(sesi.minta("tidak/ada", {})).rejects.toMatchObject({
    kode: -32601,
    message: "Metode tidak didukung: tidak/ada",
  });
});
