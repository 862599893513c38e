/** Client blocks: taken out of the server code before it is parsed. */
import { parse, parseBertahap } from "../inti/parser.ts";
import { sisipSebelum } from "../inti/sunting.ts";
import { tokenisasi } from "../inti/tokenizer.ts";
import { KesalahanProgram, type RincianKesalahan } from "../kesalahan.ts";
import { sekaligus } from "../util/bertahap.ts";
import { galatSesudahBlok } from "./sesudah-blok.ts";
import type { BlokKlienMentah } from "./zona-mentah.ts";

export interface BlokKlien {
  badan: string;
  /** The header's line, from 1. */
  baris: number;
}

export class KesalahanKlien extends KesalahanProgram {
  override readonly name = "KesalahanKlien";
  constructor(pesan: string, baris: number, rincian: RincianKesalahan = {}) {
    super(pesan, { ...rincian, baris });
  }
}

/** Each block is compiled with the lines before it, so many of them in one file would take long. */
const MAKS_BLOK = 256;

export function prosesKlien(
  teks: string,
  blokKlien: readonly BlokKlienMentah[],
): { sourceBersih: string; daftarBlokKlien: BlokKlien[] } {
  if (blokKlien.length === 0) return { sourceBersih: teks, daftarBlokKlien: [] };
  if (blokKlien.length > MAKS_BLOK) {
    throw new KesalahanKlien(
      `Terlalu banyak blok klien dalam satu berkas (maksimum ${MAKS_BLOK}): gabungkan isinya`,
      blokKlien[MAKS_BLOK].baris + 1,
    );
  }
  let baris = teks.split("\n");
  for (const blok of blokKlien) {
    const kepala = blok.baris + 1;
    if (blok.kedalaman > 0) {
      // A bracket that was left open before it makes a block look nested: then that is the mistake.
      parse(tokenisasi(blokKlien.reduce(kosongkan, baris).join("\n")));
      throw new KesalahanKlien(
        "Blok klien hanya boleh di tingkat atas berkas, bukan di dalam fungsi atau blok lain",
        kepala,
      );
    }
    if (blok.akhir < 0) {
      const akhir = akhirMenjorok(baris, blok.baris);
      // A function within that lacks its "}" has taken the one of the block: then that is the mistake.
      if (baris[akhir]?.trim().startsWith("}")) {
        const isi = baris.slice(0, akhir).fill("", 0, kepala).join("\n");
        sekaligus(parseBertahap(tokenisasi(isi), { teks: isi }));
      }
      const pesan = `Blok klien tidak ditutup: tambahkan "}" sesudah isinya, yang dimulai di baris ${kepala}`;
      if (akhir <= kepala) throw new KesalahanKlien(pesan, baris.length);
      const terakhir = baris[akhir - 1].trimEnd();
      const letak = { baris: akhir, kolom: terakhir.length + 1 };
      const teks = terakhir === "" ? "}" : "\n}";
      throw new KesalahanKlien(pesan, akhir, { perbaikan: [sisipSebelum(letak, teks)] });
    }
    const kolom = baris[blok.akhir].trimEnd().length - blok.sisa.length + 1;
    const sisa = galatSesudahBlok("klien", blok.sisa, { baris: blok.akhir + 1, kolom });
    if (sisa) throw new KesalahanKlien(sisa.pesan, blok.akhir + 1, sisa.rincian);
    baris = kosongkan(baris, blok);
  }
  return {
    sourceBersih: baris.join("\n"),
    daftarBlokKlien: blokKlien.map(({ badan, baris: kepala }) => ({ badan, baris: kepala + 1 })),
  };
}

/** The index of the first line below a header that is not indented further. */
function akhirMenjorok(baris: readonly string[], kepala: number): number {
  const indentasi = (isi: string) => isi.search(/\S/);
  const kolom = indentasi(baris[kepala]);
  return baris.findIndex((isi, i) => i > kepala && isi.trim() !== "" && indentasi(isi) <= kolom);
}

function kosongkan(baris: string[], { baris: kepala, akhir }: BlokKlienMentah): string[] {
  return [...baris].fill("", kepala, akhir < 0 ? baris.length : akhir + 1);
}
