/** What is missing of a text whose closing quote was not found on its line. */
import type { Gantian } from "./karakter-ditolak.ts";

export interface KutipTerbuka {
  saran: string;
  perbaikan?: readonly Gantian[];
}

/** `'Jum'at'`: the sign within the word ended the text. */
const DENGAN_APOSTROF = /'(\p{L}[^'"]*\p{L}'\p{L}[^'"]*)'/u;
const SESUDAH_TEKS = /^\s*(?:[,+)\]};]|$)/;
/** What usually stands behind a text at the end of a line. */
const PENUTUP_BARIS = /[)\]}]*[;,]?\s*$/;
/** A longer line, in UTF-16 units, is none that somebody types. */
const BARIS_TERPANJANG = 500;

/** `pembuka` is the index of the quote that was never closed. */
export function kutipTerbuka(teks: string, pembuka: number): KutipTerbuka {
  const awalBaris = teks.lastIndexOf("\n", pembuka) + 1;
  const lf = teks.indexOf("\n", pembuka);
  const akhirBaris = lf === -1 ? teks.length : lf;
  const kutip = teks.charAt(pembuka);
  const saran = `Tambahkan tanda kutip ${kutip} di akhir teksnya`;
  if (akhirBaris - awalBaris > BARIS_TERPANJANG) return { saran };
  const baris = teks.slice(awalBaris, akhirBaris);
  const apostrof = DENGAN_APOSTROF.exec(baris);
  if (apostrof) {
    const awal = awalBaris + apostrof.index;
    const akhir = awal + apostrof[0].length;
    return {
      saran: `Teks yang memuat tanda ' diapit kutip ganda: "${apostrof[1]}"`,
      perbaikan: [
        { awal, akhir: awal + 1, teks: '"' },
        { awal: akhir - 1, akhir, teks: '"' },
      ],
    };
  }
  const lain = kutip === '"' ? "'" : '"';
  const sisa = teks.slice(pembuka + 1, akhirBaris);
  const di = sisa.indexOf(lain);
  if (di !== -1 && di === sisa.lastIndexOf(lain) && SESUDAH_TEKS.test(sisa.slice(di + 1))) {
    const awal = pembuka + 1 + di;
    return {
      saran: `Teks yang diawali ${kutip} diakhiri tanda kutip yang sama: ganti ${lain} dengan ${kutip}`,
      perbaikan: [{ awal, akhir: awal + 1, teks: kutip }],
    };
  }
  const penutup = PENUTUP_BARIS.exec(sisa);
  if (di !== -1 || !penutup?.[0].trim()) return { saran };
  const awal = pembuka + 1 + penutup.index;
  return { saran, perbaikan: [{ awal, akhir: awal, teks: kutip }] };
}
