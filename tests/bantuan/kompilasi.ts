// The road from a Kawung text to its JavaScript and to what that prints, with the compiler core alone.

import vm from "node:vm";
import { buatRuntime } from "../../src/engine/bahasa/runtime-html.ts";
import { generate, type OpsiGenerator } from "../../src/engine/inti/generator.ts";
import { parse } from "../../src/engine/inti/parser.ts";
import { bangunTabelSimbol } from "../../src/engine/inti/simbol.ts";
import { tokenisasi } from "../../src/engine/inti/tokenizer.ts";

export function kompilasi(sumber: string, opsi?: OpsiGenerator): string {
  const ast = parse(tokenisasi(sumber));
  return generate(ast, bangunTabelSimbol(ast), opsi);
}

/** Fails with a SyntaxError where JavaScript refuses the text. */
export function skrip(kode: string): vm.Script {
  return new vm.Script(`(function () {"use strict";\n${kode}\n})()`);
}

/** What the program prints, one entry for each call, also from promises that settle at once. */
export async function jalankan(sumber: string): Promise<string[]> {
  const keluaran: string[] = [];
  const log = (...nilai: unknown[]) => keluaran.push(nilai.map(String).join(" "));
  const konteks = vm.createContext({ console: { log }, __kwg: buatRuntime(), setTimeout });
  skrip(kompilasi(sumber)).runInContext(konteks, { timeout: 5000 });
  await new Promise((selesai) => setTimeout(selesai, 5));
  return keluaran;
}
