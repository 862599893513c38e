/** Shows that a rename leaves a text sound, or refuses it. */
import { periksaSumber } from "../../kompilasi/periksa.ts";
import { type InfoNama, ModelDokumen } from "../model.ts";
import { GalatNavigasi } from "../navigasi/galat.ts";
import type { PosisiLsp, SuntinganTeks } from "../protokol.ts";

/** The text with its edits, or null when two of them overlap. */
export function terapkan(teks: string, suntingan: readonly SuntinganTeks[]): string | null {
  const awalBaris = [0];
  for (let lf = teks.indexOf("\n"); lf >= 0; lf = teks.indexOf("\n", lf + 1)) {
    awalBaris.push(lf + 1);
  }
  const offset = ({ line, character }: PosisiLsp) =>
    line < awalBaris.length ? awalBaris[line] + character : teks.length;
  const urut = suntingan
    .map(({ range, newText }) => ({ a: offset(range.start), b: offset(range.end), newText }))
    .sort((x, y) => x.a - y.a);
  const potongan: string[] = [];
  let sampai = 0;
  for (const { a, b, newText } of urut) {
    if (a < sampai) return null;
    potongan.push(teks.slice(sampai, a), newText);
    sampai = b;
  }
  return potongan.join("") + teks.slice(sampai);
}

/**
 * The text of `lama` with its edits. Refuses edits with which a sound text would no longer compile, or with
 * which a name would mean something else: some words are only names in some places.
 */
export function periksaLolos(
  berkas: string,
  lama: ModelDokumen,
  suntingan: readonly SuntinganTeks[],
): string {
  const baru = terapkan(lama.teks, suntingan);
  if (baru === null) {
    throw new GalatNavigasi(
      "Dua suntingan rename saling tumpang tindih (kemunculan ganda): dibatalkan.",
    );
  }
  const { galat } = periksaSumber(baru);
  let pesan = galat && periksaSumber(lama.teks).galat === null ? galat.message : null;
  if (pesan === null && !artiSama(lama, new ModelDokumen(baru))) {
    pesan = "ada nama yang berubah artinya";
  }
  if (pesan !== null) {
    throw new GalatNavigasi(
      `Verifikasi gagal: ${berkas} tidak lagi lolos analisis setelah rename (${pesan}). Dibatalkan.`,
    );
  }
  return baru;
}

/** Whether names are written in the same order and every one still reaches the same declaration. */
function artiSama(lama: ModelDokumen, baru: ModelDokumen): boolean {
  const pasangan = new Map<InfoNama, InfoNama>();
  return (
    lama.kemunculan.length === baru.kemunculan.length &&
    lama.kemunculan.every(({ info, nama }, i) => {
      const lain = baru.kemunculan[i];
      if (!info || !lain.info) return info === lain.info && nama === lain.nama;
      const dulu = pasangan.get(info);
      pasangan.set(info, lain.info);
      return dulu === undefined || dulu === lain.info;
    })
  );
}
