import { classHighlighter, highlightTree } from "@lezer/highlight";
import { parser } from "@lezer/javascript";
import sumberJs from "../node_modules/acorn/dist/acorn.mjs?raw";
import { tokenizeLineState } from "../src/editor/highlight/highlighter.ts";
import { linesForText } from "../src/editor/highlight/line-list.ts";
import { statesForLines } from "../src/editor/highlight/line-states.ts";
import { mergeSemanticTokens } from "../src/editor/highlight/semantic-tokens.ts";
import type { Baris } from "./baris.ts";

const JUMLAH_BARIS = 1500;
const PEMANASAN = 5;
const PUTARAN = 25;
const KETUKAN = 40;
/** The editor draws its lines in blocks of this many. */
const BARIS_PER_BLOK = 50;
/** More lines than the highlighter remembers. */
const BARIS_PENGOSONG = 4100;

/** The highlighter against a parser that editors use, on the same text, and one key against all. */
export async function ukurSorotan(): Promise<Baris[]> {
  const teks = sumberJs.split("\n").slice(0, JUMLAH_BARIS).join("\n");
  const diketik = ketukan(teks);
  const waktu = { sorot: [] as number[], lezer: [] as number[], ketuk: [] as number[] };
  for (let putaran = -PEMANASAN; putaran < PUTARAN; putaran++) {
    lupakanBaris();
    const sorot = lama(() => sorotSemua(teks));
    const ketuk = lama(() => sorotKetukan(diketik)) / KETUKAN;
    const lezer = lama(() => sorotLezer(teks));
    if (putaran < 0) continue;
    waktu.sorot.push(sorot);
    waktu.ketuk.push(ketuk);
    waktu.lezer.push(lezer);
  }
  const sorot = median(waktu.sorot);
  return [
    {
      nama: `Sorot ${JUMLAH_BARIS} baris dari awal`,
      nilai: sorot / median(waktu.lezer),
      batas: 1,
      satuan: "× waktu @lezer/javascript",
    },
    {
      nama: "Satu huruf diketik di tengah berkas itu",
      nilai: median(waktu.ketuk) / sorot,
      batas: 0.05,
      satuan: "× waktu menyorot semuanya",
    },
  ];
}

/** Empties what the highlighter keeps of earlier rounds. */
function lupakanBaris(): void {
  linesForText("");
  statesForLines([""], "Teks");
  for (let i = 0; i < BARIS_PENGOSONG; i++) tokenizeLineState(`${i}`, "Teks");
}

function sorotSemua(teks: string): void {
  const baris = linesForText(teks);
  sorotBaris(baris, 0, baris.length);
}

/** The text after each of some letters typed in its middle, as the input field hands it over. */
function ketukan(teks: string): string[] {
  const tengah = teks.indexOf("\n", teks.length / 2);
  return Array.from({ length: KETUKAN }, (_, i) => {
    const hasil = teks.slice(0, tengah) + "x".repeat(i + 1) + teks.slice(tengah);
    // Reading a character makes the engine join the pieces, which an input field has done already.
    hasil.charCodeAt(0);
    return hasil;
  });
}

/** Draws the block around the middle after every letter. */
function sorotKetukan(ketukan: readonly string[]): void {
  for (const teks of ketukan) {
    const baris = linesForText(teks);
    const blok = Math.floor(baris.length / 2 / BARIS_PER_BLOK) * BARIS_PER_BLOK;
    sorotBaris(baris, blok, blok + BARIS_PER_BLOK);
  }
}

function sorotBaris(baris: readonly string[], dari: number, sampai: number): void {
  const keadaan = statesForLines(baris, "JavaScript");
  for (let i = dari; i < sampai; i++) {
    mergeSemanticTokens(baris[i], "JavaScript", null, keadaan[i]);
  }
}

function sorotLezer(teks: string): void {
  let token = 0;
  highlightTree(parser.parse(teks), classHighlighter, () => {
    token++;
  });
  if (token === 0) throw new Error("Tidak ada token.");
}

function lama(kerja: () => void): number {
  const mulai = performance.now();
  kerja();
  return performance.now() - mulai;
}

function median(angka: readonly number[]): number {
  return angka.toSorted((a, b) => a - b)[angka.length >> 1];
}
