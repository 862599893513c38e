// @test stateless
import vm from "node:vm";
import { expect, test } from "vitest";
import * as pembaca from "../../../src/engine/bahasa/pembaca.ts";
import { buatRuntime } from "../../../src/engine/bahasa/runtime-html.ts";
import { inspeksi } from "../../../src/engine/eksekusi/pemformat-nilai.ts";
import { parse } from "../../../src/engine/inti/parser.ts";
import { bangunTabelSimbol } from "../../../src/engine/inti/simbol.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";
import { pengacak } from "../../bantuan/acak.ts";
import { kompilasi, skrip } from "../../bantuan/kompilasi.ts";
import { pasanganAcak } from "../../bantuan/pasangan-acak.ts";
import { programAcak } from "../../bantuan/program-acak.ts";

// The options follow from the seed, so the mix is the same in every run: seed 30 is divisible by
// 2, 3 and 5 and gets `berantakan`, `ekspor`, line markers and the client, while seed 7 gets none
// of them and the server. The code is handed to `skrip` but not run here.
test("JavaScript accepts the code of every program that Kawung accepts", () => {
  for (let benih = 0; benih < 150; benih++) {
    const sumber = programAcak(benih, { berantakan: benih % 3 === 0, ekspor: benih % 2 === 0 });
    const lingkungan = benih % 5 === 0 ? "klien" : "server";
    try {
      skrip(kompilasi(sumber, { penandaBaris: benih % 2 === 0, lingkungan }));
    } catch (galat) {
      // Names the seed and keeps the first error as the cause.
      throw new Error(`benih ${benih}`, { cause: galat });
    }
  }
});

test("random programs declare every name that they use", () => {
  for (let benih = 0; benih < 50; benih++) {
    const { resolusi } = bangunTabelSimbol(parse(tokenisasi(programAcak(benih))));
    const asing = [...resolusi].filter(([, { asal }]) => asal === "tidak-terdefinisi");
    const nama = new Set(asing.map(([node]) => node.nama));
    // The one undeclared name that a program may use; another one left in the set fails the test.
    nama.delete("permintaan");
    expect([...nama], `benih ${benih}`).toEqual([]);
  }
});

test("programs print what the same programs in JavaScript print", async () => {
  let tercetak: string[] = [];
  const sekitar = vm.createContext({
    console: {
      // The closure reads the variable at each call, so output goes to whichever array `tercetak`
      // names at that moment.
      log: (...nilai: unknown[]) => tercetak.push(nilai.map((n) => inspeksi(n)).join(" ")),
    },
    __kwg: { ...pembaca, ...buatRuntime().RUNTIME_KWG },
    __kwg_tik: () => false,
  });
  const cetakan = async (kode: string) => {
    // A new array, not the old one emptied: the first result is still held while the second
    // program runs.
    tercetak = [];
    skrip(kode).runInContext(sekitar);
    // What is asynchronous there goes on at once.
    await new Promise((lanjut) => setImmediate(lanjut));
    return tercetak;
  };
  for (let benih = 0; benih < 200; benih++) {
    const { kawung, js } = pasanganAcak(benih);
    const { badanJs } = kompilasiTeks(kawung, { detak: true });
    // Both runs share one context and one `tercetak`, so they must follow each other and not run
    // side by side.
    expect(await cetakan(badanJs), `benih ${benih}`).toEqual(await cetakan(js));
  }
});

/** Word operators and what they are in JavaScript. */
const BINER = Object.entries({
  bila_kosong: "??",
  atau: "||",
  dan: "&&",
  bit_atau: "|",
  bit_xor: "^",
  bit_dan: "&",
  sama_dengan: "===",
  "<": "<",
  geser_kiri: "<<",
  geser_kanan_tanpa_tanda: ">>>",
  "+": "+",
  "-": "-",
  "*": "*",
  "%": "%",
  "**": "**",
});
const UNARY = Object.entries({ "!": "!", "-": "-", bit_bukan: "~", jenis_dari: "typeof" });
/**
 * `Object.entries` lists whole-number keys first, so 0 comes before 3. A new entry changes what
 * `satu` picks for the same seed.
 */
const NILAI = Object.entries({
  3: "3",
  0: "0",
  '"2"': '"2"',
  kosong: "null",
  tak_terdefinisi: "void 0",
});

test("operators keep the grouping of the source", () => {
  const acak = pengacak(7);
  const satu = <T>(daftar: T[]): T => daftar[Math.floor(acak() * daftar.length)];
  /** One expression in both languages, every operand in parentheses. */
  const pasangan = (sisa: number): [kawung: string, js: string] => {
    if (sisa === 0 || acak() < 0.1) return satu(NILAI);
    const [a, b, c] = [pasangan(sisa - 1), pasangan(sisa - 1), pasangan(sisa - 1)];
    // Below 0.2 the form is unary, below 0.3 a conditional, otherwise binary. The parentheses also
    // keep the reference text valid, as JavaScript refuses `a ?? b || c` and `-a ** b`.
    const bentuk = acak();
    if (bentuk < 0.2) {
      const [kawung, js] = satu(UNARY);
      return [`${kawung} (${a[0]})`, `${js} (${a[1]})`];
    }
    if (bentuk < 0.3) {
      const [x, y] = [0, 1].map((i) => `(${a[i]}) ? (${b[i]}) : (${c[i]})`);
      return [x, y];
    }
    const [kawung, js] = satu(BINER);
    return [`(${a[0]}) ${kawung} (${b[0]})`, `(${a[1]}) ${js} (${b[1]})`];
  };
  for (let i = 0; i < 2000; i++) {
    const [kawung, js] = pasangan(4);
    const hasil = kompilasi(`(${kawung});`);
    // A script's result is the value of its last expression statement, so running both texts
    // compares the values.
    expect(vm.runInThisContext(hasil), `${kawung}\n${hasil}`).toEqual(vm.runInThisContext(js));
  }
});
