/** The compiler core against parsers and a compiler of JavaScript. */
import { transformSync } from "@babel/core";
import { parse as acorn } from "acorn";
import { parseScript as meriyah } from "meriyah";
import { analisis } from "../src/engine/analisis/index.ts";
import { generate } from "../src/engine/inti/generator.ts";
import { parse } from "../src/engine/inti/parser.ts";
import { ekstrakPetaBaris } from "../src/engine/inti/peta-baris.ts";
import { buatPetaSumberV3 } from "../src/engine/inti/peta-sumber.ts";
import { bangunTabelSimbol } from "../src/engine/inti/simbol.ts";
import { tokenisasi } from "../src/engine/inti/tokenizer.ts";
import { programPanjang } from "../tests/bantuan/program-panjang.ts";
import { type Baris, ukurBergantian } from "./baris.ts";

const BARIS = 10_000;

export async function ukurKecepatan(): Promise<Baris[]> {
  const sumber = programPanjang(BARIS);
  const js = `(function () {\n${kompilasi(sumber).kode}\n})`;
  // The generated code may have another number of lines than its source, so times are compared per
  // line. If 10,000 lines become 15,000, the factor is 1.5, and 12 ms against 20 ms for the
  // fastest parser gives 12 * 1.5 / 20 = 0.9.
  const perBaris = jumlahBaris(js) / jumlahBaris(sumber);
  const [kita, denganAcorn, denganMeriyah] = ukurBergantian([
    () => parse(tokenisasi(sumber)),
    () => acorn(js, { ecmaVersion: 2024, locations: true }),
    () => meriyah(js, { loc: true, ranges: true, next: true }),
  ]);
  // Five measured rounds instead of the default, after the three that warm up. Babel makes a
  // source map, as `kompilasi` does, and reads no configuration from disk that could change its
  // work.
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

function kompilasi(sumber: string) {
  return kompilasiSemua([sumber])[0];
}

/** With what the stages made on the way, for a comparison that counts memory. */
export function kompilasiSemua(semua: readonly string[]) {
  // Each stage finishes for all sources before the next begins, so the results of every source are
  // held together. The order matters: the analysis and the generator need the symbol table, and
  // the source map needs the `peta` taken from the generated code.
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

/**
 * A final line break counts as one more line, and empty text as one, so the divisor is never zero.
 */
function jumlahBaris(teks: string): number {
  return teks.split("\n").length;
}
