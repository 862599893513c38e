/** The reference tables of words and operators. */
import { KAWUNG_KEYWORDS } from "../../src/editor/highlight/highlight-keywords.ts";
import { PADANAN_KAWUNG } from "../../src/engine/bahasa/kata-cadangan-js.ts";
import {
  KATA_KUNCI,
  KATA_KUNCI_KOSONG,
  KATA_KUNCI_LITERAL,
} from "../../src/engine/bahasa/kata-kunci.ts";
import { OPERATOR_KATA, PRESEDENSI_BINER } from "../../src/engine/bahasa/operator.ts";
import { kataBahasa } from "../../src/engine/inti/kata.ts";
import { PENUGASAN_LOGIS } from "../../src/engine/inti/parser/keadaan.ts";
import { OPERATOR_GABUNGAN } from "../../src/engine/inti/parser/penugasan.ts";
import { padanan, type Tabel } from "./bentuk-tabel.ts";

/** Words that are keywords only in their place. Some have no counterpart in JavaScript. */
const KATA_TEMPAT: ReadonlyMap<string, string> = new Map([
  ...Array.from(PADANAN_KAWUNG, ([js, kawung]): [string, string] => [kawung, js]),
  ["kelas", "class"],
  ["konstruktor", "constructor"],
  ["turunan", "extends"],
  ["induk", "super"],
  ["ini", "this"],
  ["statis", "static"],
  ["ambil", "get"],
  ["atur", "set"],
  ["pembangkit", "function*"],
  ["hasilkan", "yield"],
  ["hasilkan_dari", "yield*"],
  ["dari", "of"],
  ["dalam", "in"],
  ["pakai", "import"],
  ["ekspor", "export"],
  ["sebagai", "as"],
  ["hapus", "delete"],
]);

const KATA_OPERATOR = new Map(
  [...OPERATOR_KATA, ["dalam", "in"] as const].map(([kawung, js]) => [js, kawung]),
);
/** They stand in front of their only operand, and bind tightest. */
const AWALAN = ["!", "-", "+", "jenis_dari", "tunggu", "hapus", "bit_bukan"];

export const TABEL_KATA: readonly [string, Tabel][] = [
  ["kata-kunci", kataKunci()],
  ["operator-kata", padanan(OPERATOR_KATA)],
  ["operator-tanda", tanda([...PRESEDENSI_BINER.keys()].filter((js) => !KATA_OPERATOR.has(js)))],
  [
    "penugasan",
    tanda([
      "=",
      ...OPERATOR_GABUNGAN.keys(),
      "++",
      "--",
      ...Array.from(PENUGASAN_LOGIS.keys(), (kata) => `${kata}=`),
    ]),
  ],
  ["urutan-operator", urutanOperator()],
  [
    "kata-javascript",
    {
      kolom: ["JavaScript", "Kawung"],
      baris: Array.from(PADANAN_KAWUNG, ([js, kawung]) => ({ nama: js, sel: [js, kawung] })),
    },
  ],
];

function kataKunci(): Tabel {
  const tempat = [...KAWUNG_KEYWORDS.filter((kata) => !kataBahasa(kata)), "hapus"];
  return padanan([
    ...KATA_KUNCI,
    ...KATA_KUNCI_LITERAL,
    ...KATA_KUNCI_KOSONG,
    ...tempat.map((kata) => [kata, KATA_TEMPAT.get(kata) ?? ""] as const),
  ]);
}

function tanda(daftar: readonly string[]): Tabel {
  return { kolom: ["Kawung"], baris: daftar.map((nama) => ({ nama, sel: [nama] })) };
}

/** What binds tightest comes first. A row has the name of its first operator. */
function urutanOperator(): Tabel {
  const tingkat = [...new Set(PRESEDENSI_BINER.values())].sort((a, b) => b - a);
  const biner = tingkat.map((satu) =>
    [...PRESEDENSI_BINER.keys()]
      .filter((js) => PRESEDENSI_BINER.get(js) === satu)
      .map((js) => KATA_OPERATOR.get(js) ?? js),
  );
  const baris = [...[AWALAN, ...biner].map((operator) => operator.join("  ")), "? :"].map(
    (operator) => ({ nama: operator.split(" ", 1)[0], sel: [operator] }),
  );
  return { kolom: ["Operator"], baris };
}
