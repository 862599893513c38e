/**
 * Rewrites a source into its one canonical layout: indentation, the white space between two tokens
 * of a line, and blank lines. The result is only handed out once it is proven to mean the same.
 */
import { pesanGalat } from "../kesalahan.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { tanpaBom } from "../util/jalur-aman.ts";
import { hitungIndentasi, LEBAR_INDENTASI } from "./indentasi.ts";
import { type DaftarSela, hitungJarak } from "./jarak.ts";
import {
  galatInternal,
  type HasilPindai,
  KesalahanPemformat,
  type KodePemformat,
  pindai,
} from "./pemindai.ts";
import { susunTeks } from "./penulis.ts";
import { type DaftarPeran, kumpulkanPeran } from "./peran.ts";
import { verifikasi } from "./verifikasi.ts";

export { LEBAR_INDENTASI } from "./indentasi.ts";
export { KesalahanPemformat } from "./pemindai.ts";

export interface OpsiFormat {
  /** False leaves out the proof that formatting the result again would change nothing. */
  periksaIdempoten?: boolean;
}

export interface HasilFormat {
  teks: string;
  /** `teks` differs from the input. */
  berubah: boolean;
}

/** Throws `KesalahanPemformat` when the source is not valid or the result cannot be proven equal. */
export function formatTeks(teks: string, opsi?: OpsiFormat): HasilFormat {
  return sekaligus(formatTeksBertahap(teks, opsi));
}

/** The same in steps. A byte-order mark in front of the program stays there. */
export function* formatTeksBertahap(isi: string, opsi: OpsiFormat = {}): Bertahap<HasilFormat> {
  if (typeof isi !== "string") {
    throw new KesalahanPemformat("Sumber harus berupa teks", "INTERNAL");
  }
  const program = tanpaBom(isi);
  const { teks, berubah } = yield* formatProgram(program, opsi);
  return { teks: isi.slice(0, isi.length - program.length) + teks, berubah };
}

function* formatProgram(teks: string, opsi: OpsiFormat): Bertahap<HasilFormat> {
  const asal = yield* pindai(teks);
  yield;
  const peran = yield* kumpulkanPeran(asal);
  yield;
  const sela = yield* putuskanSela(asal, peran);
  yield;
  const hasil = yield* susunTeks(asal, sela);
  // The same text needs no proof: it means the same, and formatting it again gives it again.
  if (hasil === teks) return { teks, berubah: false };

  yield;
  const ulang = yield* pindaiUlang(hasil);
  yield;
  const pelanggaran = yield* verifikasi(asal, ulang);
  if (pelanggaran) throw galatInvarian(pelanggaran.kode, pelanggaran.pesan);
  yield;
  // Proven to hold the same pieces on the same lines, the result gets the same decisions.
  if (opsi.periksaIdempoten !== false && (yield* susunTeks(ulang, sela)) !== hasil) {
    throw galatInvarian("V4", "hasil tidak idempoten");
  }
  return { teks: hasil, berubah: true };
}

/** What is written in front of each piece: the indentation of its line, or what parts it from the last. */
function* putuskanSela(sumber: HasilPindai, peran: DaftarPeran): Bertahap<DaftarSela> {
  try {
    const sela = yield* hitungJarak(sumber, peran);
    const tingkat = yield* hitungIndentasi(sumber, peran);
    for (let i = 0; i < tingkat.length; i++) {
      const { dari, sampai } = sumber.baris[i];
      if (dari < sampai) sela[dari] = tingkat[i] * LEBAR_INDENTASI;
    }
    return sela;
  } catch (galat) {
    throw galatInternal(galat);
  }
}

function* pindaiUlang(hasil: string): Bertahap<HasilPindai> {
  try {
    return yield* pindai(hasil);
  } catch (galat) {
    throw galatInvarian("V0", `hasil pemformatan tidak dapat dipindai lagi: ${pesanGalat(galat)}`);
  }
}

function galatInvarian(kode: KodePemformat, pesan: string): KesalahanPemformat {
  return new KesalahanPemformat(
    `Pemformatan dibatalkan, invarian ${kode} dilanggar: ${pesan}`,
    kode,
  );
}
