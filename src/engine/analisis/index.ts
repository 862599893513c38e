// The analyzer: finds code that compiles but fails or misbehaves when it runs, and code that is unsafe.

import type { TabelSimbol } from "../inti/simbol.ts";
import { KesalahanProgram, pesanGalat } from "../kesalahan.ts";
import { type Aturan, buatKonteks, type OpsiAnalisis, type Temuan } from "./konteks.ts";
import { ATURAN_BAWAAN } from "./registri.ts";
import { bacaDirektif } from "./util/direktif.ts";

export type { Aturan, KonteksAnalisis, OpsiAnalisis, Temuan } from "./konteks.ts";
export { ATURAN_BAWAAN };

/** The findings of a strict compile as one error. The message carries no position of its own. */
export class KesalahanAnalisis extends KesalahanProgram {
  override readonly name = "KesalahanAnalisis";
  readonly jenis: string;
  /** All findings, the first one included. */
  readonly temuan: Temuan[];

  constructor(
    pesan: string,
    baris: number | undefined,
    kolom: number | undefined,
    jenis: string,
    temuan: Temuan[] = [],
  ) {
    super(pesan, { baris, kolom, berkas: temuan[0]?.berkas }, pesan);
    this.jenis = jenis;
    this.temuan = temuan;
  }
}

/** Runs the rules over one file and returns their findings in the order of the text. */
export function analisis(tabel: TabelSimbol, opsi: OpsiAnalisis = {}): Temuan[] {
  const konteks = buatKonteks(tabel, opsi);
  const temuan = (opsi.aturan ?? ATURAN_BAWAAN).flatMap((aturan) => jalankan(aturan, konteks));
  const diabaikan = opsi.sumberMentah
    ? bacaDirektif(opsi.sumberMentah, opsi.barisMentah)
    : undefined;
  return temuan
    .filter((t) => t.baris === undefined || !diabaikan?.get(t.baris)?.has(t.jenis))
    .sort((a, b) => (a.baris ?? 0) - (b.baris ?? 0) || (a.kolom ?? 0) - (b.kolom ?? 0));
}

/** Throws the first finding, with the others attached; does nothing when there is none. */
export function jadikanError(daftar: readonly Temuan[]): void {
  const [pertama, ...lain] = daftar;
  if (!pertama) return;
  const tambahan =
    lain.length > 0 ? ` (+${lain.length} temuan lain; daftar lengkap di galat.temuan)` : "";
  throw new KesalahanAnalisis(
    `${pertama.pesan}${tambahan} [mode ketat: peringatan dijadikan error]`,
    pertama.baris,
    pertama.kolom,
    pertama.jenis,
    daftar.map(({ rincian: _, ...temuan }) => temuan),
  );
}

/** A rule that fails costs its own findings only. */
function jalankan(aturan: Aturan, konteks: ReturnType<typeof buatKonteks>): Temuan[] {
  try {
    return aturan.periksa(konteks);
  } catch (galat) {
    return [
      {
        jenis: "analyzer-internal",
        nama: aturan.id,
        pesan: `Aturan analyzer "${aturan.id}" gagal dijalankan (${pesanGalat(galat)}). Ini bug analyzer, bukan kode Anda.`,
        saran: null,
      },
    ];
  }
}
