/** Where names are written: the symbol table's occurrences, held against the text as written. */
import type { InfoDeklarasi, InfoLabel, Kemunculan, PeranKemunculan } from "../../inti/simbol.ts";
import { type ImporPustaka, type LetakNamaImpor, petaNamaImpor } from "../../komponen/pustaka.ts";
import { apakahKarakterKata } from "../kata.ts";
import { banding, kunciPosisi } from "./posisi.ts";

export type InfoNama = InfoDeklarasi | InfoLabel;

export interface Entri {
  nama: string;
  baris: number;
  kolom: number;
  peran: PeranKemunculan;
  /** What the name means; null for a name that the text does not declare. */
  info: InfoNama | null;
  /** The text holds exactly this name here. */
  sah: boolean;
  /** One word is both the key and the value of a property. */
  singkat?: true;
  /** Found among the tokens of a broken statement, not by the symbol table. */
  dariToken?: true;
}

const PERINGKAT: Record<PeranKemunculan, number> = { deklarasi: 3, tulis: 2, rujukan: 1 };
const POLA_PLACEHOLDER = /^__js_asli_\d+__$/;

/** In the order in which the symbol table met the places. */
export function susunKemunculan(
  kemunculan: readonly Kemunculan[],
  impor: readonly ImporPustaka[],
  barisAsli: readonly string[],
): Entri[] {
  const namaImpor = new Map(impor.map((satu) => [satu.baris, petaNamaImpor(barisAsli, satu)]));
  const hasil: Entri[] = [];
  for (const satu of satuPerTempat(kemunculan)) {
    const daftar = namaImpor.get(satu.baris);
    const { nama, peran, info, singkat } = satu;
    const letak = daftar ? letakImpor(satu, daftar) : satu;
    if (!letak) continue;
    const { baris, kolom } = letak;
    const entri: Entri = {
      nama,
      baris,
      kolom,
      peran,
      info,
      sah: apakahSah(barisAsli, nama, letak),
    };
    if (singkat && !daftar) entri.singkat = true;
    hasil.push(entri);
  }
  return hasil;
}

export function urutkan(entri: readonly Entri[]): Entri[] {
  return [...entri].sort(banding);
}

function satuPerTempat(kemunculan: readonly Kemunculan[]): Iterable<Kemunculan> {
  const tempat = new Map<string, Kemunculan>();
  for (const satu of kemunculan) {
    if (POLA_PLACEHOLDER.test(satu.nama)) continue;
    const kunci = kunciPosisi(satu.baris, satu.kolom);
    const lama = tempat.get(kunci);
    if (!lama || PERINGKAT[satu.peran] > PERINGKAT[lama.peran]) tempat.set(kunci, satu);
  }
  return tempat.values();
}

/**
 * A library import is parsed as the declaration that stands in for it, so the columns of that line
 * are not those of the text. Null for what only the stand-in holds.
 */
function letakImpor(
  { nama, peran }: Kemunculan,
  daftar: readonly LetakNamaImpor[],
): { baris: number; kolom: number } | null {
  const letak = peran === "deklarasi" && daftar.find(({ lokal }) => lokal === nama);
  return letak ? { baris: letak.baris, kolom: letak.kolomLokal + 1 } : null;
}

function apakahSah(
  barisAsli: readonly string[],
  nama: string,
  { baris, kolom }: { baris: number; kolom: number },
): boolean {
  const isi = barisAsli[baris - 1];
  return (
    isi?.startsWith(nama, kolom - 1) === true &&
    !(kolom > 1 && apakahKarakterKata(isi, kolom - 2)) &&
    !apakahKarakterKata(isi, kolom - 1 + nama.length)
  );
}
