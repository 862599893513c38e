// @test stateless
/** Formats random programs, torn apart between any two tokens, and every Kawung source of the project. */
import { expect, test } from "vitest";
import { kompilasiTeks } from "../../../src/engine/kompilasi/kompilator.ts";
import { formatTeks } from "../../../src/engine/pemformat/indeks.ts";
import { bawaan, contoh, templat } from "../../../src/host/engine-texts.ts";
import { pengacak } from "../../bantuan/acak.ts";
import { programAcak } from "../../bantuan/program-acak.ts";

/** Run with another number to try that many programs. */
const JUMLAH = Number(process.env.KAWUNG_ACAK ?? 60);

const ZONA = [
  '  pakai Kartu dari "komponen/kartu.kwg";  // kartu',
  'pakai {\n      a,\n b } dari "a.indo";',
  "js_asli {\n   let   x = 1; // x\n\n  if (x) { y() }\n  }",
  "js_asli {\n  z() }",
  "   klien {\n konsol.catat( 1 );\n\n/* } */ }",
  "\n \t\n\n",
  "/** a\n * b\n   */",
  "// ekor  ",
];

/** A random program between some of the zones, with line ends of both kinds. */
function sumberAcak(benih: number): string {
  const acak = pengacak(benih);
  const zona = ZONA.filter(() => acak() < 0.3);
  const tengah = Math.floor(acak() * (zona.length + 1));
  const program = programAcak(benih, { berantakan: benih % 4 > 0 });
  const teks = [...zona.slice(0, tengah), program, ...zona.slice(tengah)].join("\n");
  return benih % 5 === 0 ? teks.replace(/\n/g, () => (acak() < 0.5 ? "\r\n" : "\n")) : teks;
}

/** The JavaScript of a source without the marks of source lines. */
function javascript(teks: string): string[] {
  const { badanJs, klien } = kompilasiTeks(teks, { peran: "berkas" });
  return [badanJs, ...klien.map((blok) => blok.badanJs)].map((js) =>
    js.replace(/\/\*@kwg-baris:\d+\*\//g, ""),
  );
}

const tanpaSpasi = (teks: string) => teks.replace(/\s+/g, "");

test(`${JUMLAH} program acak: JavaScript dan komentarnya sama, hasilnya tetap`, () => {
  for (let benih = 1; benih <= JUMLAH; benih++) {
    const sumber = sumberAcak(benih);
    const { teks } = formatTeks(sumber);
    expect(tanpaSpasi(teks), `benih ${benih}`).toBe(tanpaSpasi(sumber));
    expect(javascript(teks), `benih ${benih}`).toEqual(javascript(sumber));
    expect(formatTeks(teks), `benih ${benih}`).toEqual({ teks, berubah: false });
  }
});

const PROYEK = [bawaan, contoh, templat].flatMap((kumpulan) =>
  Object.entries(kumpulan).filter(([rel]) => /\.indo$|rute\.kwg$/.test(rel)),
);

test.each(PROYEK)("%s sudah rapi", (_rel, teks) => {
  expect(formatTeks(teks)).toEqual({ teks, berubah: false });
});
