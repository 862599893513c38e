// @test stateless
import { afterEach, expect, test, vi } from "vitest";
import { programPanjang } from "../../bantuan/program-panjang.ts";
import { Klien } from "./klien.ts";

const URI = "file:///a.indo";
const LAIN = "file:///b.indo";
const textDocument = { uri: URI };

afterEach(() => void vi.restoreAllMocks());

function mulai(bergiliran: boolean): Klien {
  const klien = new Klien({ bergiliran, jedaDiagnostikMs: 0 }).mulai();
  // Every look at the clock finds a turn over, so whatever can pause does.
  let kini = performance.now();
  vi.spyOn(performance, "now").mockImplementation(() => {
    kini += 1000;
    return kini;
  });
  return klien;
}

function tanya(klien: Klien, id: number, method: string, params: object = {}): void {
  const pesan = { jsonrpc: "2.0", id, method: `textDocument/${method}` };
  klien.server.tangani({ ...pesan, params: { textDocument, ...params } });
}

const terbit = (klien: Klien, jumlah: number) =>
  vi.waitUntil(() => klien.terbitan().length >= jumlah, { timeout: 60_000 });

const jawaban = (klien: Klien, id: number) =>
  klien.diterima.find((pesan) => "id" in pesan && pesan.id === id && !("method" in pesan));

test("dalam langkah-langkah semua jawaban dan temuan sama dengan yang sekaligus", async () => {
  const program = programPanjang(400);
  const teks = `${program}\ntetap rusak = ;\nf(takAda, “);\n${program.replaceAll("  ", "   ")}`;
  const position = { line: 40, character: 8 };
  const hasil = [true, false].map(async (bergiliran) => {
    const klien = mulai(bergiliran);
    for (const [i, satu] of [program.replaceAll("  ", "   "), teks].entries()) {
      klien.buka(URI, satu);
      const awal = 100 * (i + 1);
      tanya(klien, awal, "semanticTokens/full");
      tanya(klien, awal + 1, "completion", { position });
      tanya(klien, awal + 2, "formatting");
      tanya(klien, awal + 3, "documentSymbol");
      tanya(klien, awal + 4, "hover", { position });
      await terbit(klien, i + 1);
    }
    return { terbitan: klien.terbitan(), pesan: klien.diterima.filter((p) => !("method" in p)) };
  });
  const [bertahap, sekaligus] = await Promise.all(hasil);
  expect(bertahap).toEqual(sekaligus);
  expect(sekaligus.terbitan.map(({ diagnostics }) => diagnostics.length > 0)).toEqual([
    false,
    true,
  ]);
});

test("permintaan dijawab menurut urutannya, dan sebelum pemeriksaan", async () => {
  const klien = mulai(true);
  klien.buka(LAIN, "tetap a = ;");
  klien.buka(URI, programPanjang(200));
  tanya(klien, 7, "foldingRange");
  tanya(klien, 8, "documentSymbol", { textDocument: { uri: LAIN } });
  await terbit(klien, 2);
  const urutan = klien.diterima.slice(1).map((p) => ("method" in p ? p.method : p.id));
  expect(urutan.slice(0, 2)).toEqual([7, 8]);
});

test("teks baru mengakhiri pemeriksaan dan jawaban yang setengah jalan", async () => {
  const klien = mulai(true);
  klien.buka(URI, programPanjang(200));
  // The check has begun, and has far to go.
  await new Promise((lanjut) => setTimeout(lanjut));
  await new Promise(setImmediate);
  tanya(klien, 5, "semanticTokens/full");
  expect([klien.terbitan(), jawaban(klien, 5)]).toEqual([[], undefined]);
  klien.ubah(URI, "tetap a = ;", 2);
  tanya(klien, 6, "documentSymbol");
  await terbit(klien, 1);
  expect(jawaban(klien, 5)).toMatchObject({ error: { code: -32801 } });
  expect(jawaban(klien, 6)).toHaveProperty("result");
  expect(klien.terbitan().map(({ version }) => version)).toEqual([2]);
});
