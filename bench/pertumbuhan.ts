/** How the time of the compiler core grows with its input. */
import { ATURAN_BAWAAN } from "../src/engine/analisis/index.ts";
import { buatKonteks } from "../src/engine/analisis/konteks.ts";
import { generate } from "../src/engine/inti/generator.ts";
import { parse, parseToleran } from "../src/engine/inti/parser.ts";
import { bangunTabelSimbol, type TabelSimbol } from "../src/engine/inti/simbol.ts";
import type { Program } from "../src/engine/inti/simpul.ts";
import { tokenisasi } from "../src/engine/inti/tokenizer.ts";
import { tokenisasiPulih } from "../src/engine/kompilasi/urai.ts";
import { programPanjang } from "../tests/bantuan/program-panjang.ts";
import { type Baris, rasioWaktu } from "./baris.ts";
import { kompilasiSemua } from "./kompilator.ts";

const BARIS_PENDEK = 1000;
/**
 * Ten times as many still fit into a table of 4096 entries. JavaScript engines fetch the memory for larger
 * ones from the system each time, which takes longer than to fill them.
 */
const NAMA_PENDEK = 400;

/**
 * A source ten times as long may take twelve times as long. Ten short sources stand against the long
 * one, and what comes out of them is kept until the last is done, so that both need the same amount of
 * memory: one short source alone would fit in the processor's cache and be gone before the collector
 * comes, which says nothing about the algorithm. For the same reason each stage of a compile and each
 * rule of the analyzer goes over all ten before the next one does: one at a time, a short source would
 * still lie in the cache from the stage before.
 */
export async function ukurPertumbuhan(): Promise<Baris[]> {
  const hasil: Baris[] = [];
  const bandingkan = <T>(
    nama: string,
    buat: (n: number) => T,
    kerja: (masukan: T[]) => unknown,
  ) => {
    const kecil = Array.from({ length: 10 }, () => buat(1));
    const besar = [buat(10)];
    const nilai =
      10 *
      rasioWaktu(
        () => kerja(besar),
        () => kerja(kecil),
      );
    hasil.push({ nama, nilai, batas: 12, satuan: "waktu untuk masukan sepuluh kali lipat" });
  };

  const panjang = (n: number) => programPanjang(n * BARIS_PENDEK);
  const pohon = (n: number) => parse(tokenisasi(panjang(n)));
  const tabel = (n: number) => bangunTabelSimbol(pohon(n));
  // Long enough that also the shorter text's list of tokens is a large one, which costs more to make.
  bandingkan(
    "tokenisasi",
    (n) => panjang(5 * n),
    (semua) => semua.map(tokenisasi),
  );
  bandingkan(
    "parse",
    (n) => tokenisasi(panjang(n)),
    (semua) => semua.map((token) => parse(token)),
  );
  bandingkan("tabel simbol", pohon, (semua) => semua.map((tree) => bangunTabelSimbol(tree)));
  bandingkan("analyzer", tabel, periksaSemua);
  bandingkan("generator", tabel, (semua) =>
    semua.map((t) => generate(t.ast, t, { penandaBaris: true })),
  );

  const bentuk: [string, (n: number) => string][] = [
    [
      "ekspresi dalam",
      (n) => `tetap a = ${"(1 + [".repeat(n * 12)}1${"])".repeat(n * 12)};\n`.repeat(50),
    ],
    ["larik panjang", (n) => `tetap a = [${"1, ".repeat(n * 40000)}1];`],
    ["nama dalam satu blok", (n) => deklarasi(n * NAMA_PENDEK)],
  ];
  for (const [nama, buat] of bentuk) {
    bandingkan(
      nama,
      (n) => (nama === "ekspresi dalam" ? beriNama(buat(n)) : buat(n)),
      kompilasiSemua,
    );
  }
  bandingkan(
    "galat dalam mode toleran",
    (n) => tokenisasi("tetap = 1;\njika (a { b(; }\n".repeat(n * 250)),
    (semua) => semua.map(parseToleran),
  );
  const baik = panjang(20);
  hasil.push({
    nama: "25 karakter asing sesudah 20.000 baris",
    nilai: rasioWaktu(
      () => tokenisasiPulih(baik + "§".repeat(25)),
      () => tokenisasiPulih(baik),
    ),
    // Each has the text copied. Reading it anew each time would take 26 times as long.
    batas: 8,
    satuan: "× waktu tanpa karakter itu",
  });
  return hasil;
}

/** Runs each rule of the analyzer on all sources before the next rule. */
function periksaSemua(semua: readonly TabelSimbol[]) {
  // The analyzer keeps a list of a tree's nodes, so every run gets a tree of its own.
  const konteks = semua.map((t) =>
    buatKonteks(Object.assign(t, { ast: salinan(t.ast) }), { aturan: ATURAN_BAWAAN }),
  );
  return ATURAN_BAWAAN.map((aturan) => konteks.map((satu) => aturan.periksa(satu)));
}

function salinan(tree: Program): Program {
  return { ...tree };
}

function deklarasi(n: number): string {
  const nama = Array.from({ length: n }, (_, i) => `nama${i}`);
  return nama.map((satu, i) => `tetap ${satu} = ${i > 0 ? nama[i - 1] : 0};\n`).join("");
}

/** Gives each line's declaration a name of its own. */
function beriNama(sumber: string): string {
  let n = 0;
  return sumber.replace(/^tetap a/gm, () => `tetap a${n++}`);
}
