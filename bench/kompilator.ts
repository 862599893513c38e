/** The compiler core against parsers and a compiler of JavaScript, and its growth. */
import { transformSync } from "@babel/core";
import { parse as acorn } from "acorn";
import { parseScript as meriyah } from "meriyah";
import { ATURAN_BAWAAN, analisis } from "../src/engine/analisis/index.ts";
import { buatKonteks } from "../src/engine/analisis/konteks.ts";
import { generate } from "../src/engine/inti/generator.ts";
import { parse, parseToleran } from "../src/engine/inti/parser.ts";
import { ekstrakPetaBaris } from "../src/engine/inti/peta-baris.ts";
import { buatPetaSumberV3 } from "../src/engine/inti/peta-sumber.ts";
import { bangunTabelSimbol, type TabelSimbol } from "../src/engine/inti/simbol.ts";
import type { Program } from "../src/engine/inti/simpul.ts";
import { tokenisasi } from "../src/engine/inti/tokenizer.ts";
import { programPanjang } from "../tests/bantuan/program-panjang.ts";
import { type Baris, ukurBergantian } from "./baris.ts";

const BARIS = 10_000;

/** Rounds of a comparison of growth, after those that only warm up. */
const PUTARAN = 41;
const PEMANASAN = 5;

export async function ukurKecepatan(): Promise<Baris[]> {
  const sumber = programPanjang(BARIS);
  const js = `(function () {\n${kompilasi(sumber).kode}\n})`;
  const perBaris = jumlahBaris(js) / jumlahBaris(sumber);
  const [kita, denganAcorn, denganMeriyah] = ukurBergantian([
    () => parse(tokenisasi(sumber)),
    () => acorn(js, { ecmaVersion: 2024, locations: true }),
    () => meriyah(js, { loc: true, ranges: true, next: true }),
  ]);
  const [semua, babel] = ukurBergantian(
    [
      () => kompilasi(sumber),
      () =>
        transformSync(js, {
          sourceMaps: true,
          configFile: false,
          babelrc: false,
          compact: false,
          sourceType: "script",
        }),
    ],
    5,
  );
  return [
    {
      nama: "tokenisasi dan parse",
      nilai: (kita * perBaris) / Math.min(denganAcorn, denganMeriyah),
      batas: 1,
      satuan: "waktu per baris terhadap parser JavaScript tercepat (acorn, meriyah)",
    },
    { nama: "kompilasi penuh", nilai: semua / babel, batas: 0.25, satuan: "waktu terhadap babel" },
  ];
}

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

  const panjang = (n: number) => programPanjang((n * BARIS) / 10);
  const pohon = (n: number) => parse(tokenisasi(panjang(n)));
  const tabel = (n: number) => bangunTabelSimbol(pohon(n));
  bandingkan("tokenisasi", panjang, (semua) => semua.map(tokenisasi));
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
    ["larik panjang", (n) => `tetap a = [${"1, ".repeat(n * 5000)}1];`],
    ["nama dalam satu blok", (n) => deklarasi(n * 500)],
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
  return hasil;
}

/**
 * The time of a work as a multiple of another's: the median over rounds that do both, so that a busy
 * moment of the machine hits both alike. Each begins with a clean heap, or one would pay for what the
 * other has left behind.
 */
function rasioWaktu(kerja: () => unknown, pembanding: () => unknown): number {
  const waktu = (satu: () => unknown): number => {
    globalThis.gc?.();
    const mulai = performance.now();
    satu();
    return performance.now() - mulai;
  };
  const rasio: number[] = [];
  for (let i = -PEMANASAN; i < PUTARAN; i++) {
    const satu = waktu(pembanding);
    const hasil = waktu(kerja) / satu;
    if (i >= 0) rasio.push(hasil);
  }
  return rasio.sort((a, b) => a - b)[PUTARAN >> 1];
}

function kompilasi(sumber: string) {
  return kompilasiSemua([sumber])[0];
}

/** With what the stages made on the way, for a comparison that counts memory. */
function kompilasiSemua(semua: readonly string[]) {
  return semua
    .map((sumber) => ({ sumber, token: tokenisasi(sumber) }))
    .map((satu) => ({ ...satu, tree: parse(satu.token) }))
    .map((satu) => ({ ...satu, tabel: bangunTabelSimbol(satu.tree) }))
    .map((satu) => ({ ...satu, temuan: analisis(satu.tabel, { sumberMentah: satu.sumber }) }))
    .map((satu) => ({ ...satu, js: generate(satu.tree, satu.tabel, { penandaBaris: true }) }))
    .map((satu) => ({ ...satu, ...ekstrakPetaBaris(satu.js) }))
    .map(({ sumber: isiSumber, peta, ...satu }) => ({
      ...satu,
      v3: buatPetaSumberV3({ berkas: "a.js", sumber: "a.indo", peta, barisAwal: 0, isiSumber }),
    }));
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

function jumlahBaris(teks: string): number {
  return teks.split("\n").length;
}
