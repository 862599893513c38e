import { analisis, type OpsiAnalisis, type Temuan } from "../../../src/engine/analisis/index.ts";
import { parse } from "../../../src/engine/inti/parser.ts";
import { bangunTabelSimbol, type TabelSimbol } from "../../../src/engine/inti/simbol.ts";
import { tokenisasi } from "../../../src/engine/inti/tokenizer.ts";

export function bangun(sumber: string): TabelSimbol {
  return bangunTabelSimbol(parse(tokenisasi(sumber)));
}

export function periksa(sumber: string, opsi: OpsiAnalisis = {}): Temuan[] {
  return analisis(bangun(sumber), { sumberMentah: sumber, ...opsi });
}

/** What all rules together say about a source, each finding as "rule name line:column". */
export function ringkas(sumber: string, opsi?: OpsiAnalisis): string[] {
  return periksa(sumber, opsi).map((t) => `${t.jenis} ${t.nama} ${t.baris}:${t.kolom}`);
}
