/** The formatter against the one that most JavaScript is formatted with, and its growth. */
import { format } from "prettier";
import { formatTeks } from "../src/engine/pemformat/indeks.ts";
import { kompilasi } from "../tests/bantuan/kompilasi.ts";
import { programPanjang } from "../tests/bantuan/program-panjang.ts";
import { type Baris, rasioWaktu } from "./baris.ts";

const BARIS = 10_000;
const PUTARAN = 11;
/** Runs per round, so that both sides get about the same time in a round. */
const ULANGAN = 10;

export async function ukurPemformat(): Promise<Baris[]> {
  const panjang = berantakan(BARIS);
  const js = `(function () {\n${kompilasi(panjang)}\n})`;
  const kita: number[] = [];
  const denganPrettier: number[] = [];
  for (let putaran = 0; putaran < PUTARAN; putaran++) {
    for (let i = 0; i < ULANGAN; i++) {
      const mulai = performance.now();
      formatTeks(panjang);
      kita.push(performance.now() - mulai);
    }
    const mulai = performance.now();
    await format(js, { parser: "babel" });
    denganPrettier.push(performance.now() - mulai);
  }

  const [pendek, sepuluhKali] = [berantakan(BARIS / 2), berantakan(BARIS * 5)];
  const pertumbuhan = rasioWaktu(
    () => formatTeks(sepuluhKali),
    () => {
      for (let i = 0; i < 10; i++) formatTeks(pendek);
    },
  );
  return [
    {
      nama: "program 10.000 baris",
      nilai: tengah(kita) / tengah(denganPrettier),
      batas: 0.1,
      satuan: "waktu terhadap prettier pada JavaScript-nya",
    },
    {
      nama: "pertumbuhan",
      nilai: 10 * pertumbuhan,
      // A long text leaves the processor's cache, which costs it a fifth; anything worse than linear
      // costs it several times as much.
      batas: 15,
      satuan: "waktu untuk masukan sepuluh kali lipat",
    },
  ];
}

/** With every line indented wrongly, so that nothing passes as formatted already. */
function berantakan(baris: number): string {
  return programPanjang(baris).replace(/^/gm, "   ");
}

function tengah(waktu: readonly number[]): number {
  return waktu.toSorted((a, b) => a - b)[waktu.length >> 1];
}
