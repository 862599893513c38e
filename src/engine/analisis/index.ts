// The analyzer: finds code that compiles but fails or misbehaves when it runs, and code that is unsafe.

import type { TabelSimbol } from "../inti/simbol.ts";
import { telusuriDahulu } from "../inti/telusur.ts";
import { pesanGalat } from "../kesalahan.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { type Aturan, buatKonteks, type OpsiAnalisis, type Temuan } from "./konteks.ts";
import { ATURAN_BAWAAN } from "./registri.ts";
import { bacaDirektif, barisAbaikan, petunjukAbaikan } from "./util/direktif.ts";

export { jadikanError } from "./ketat.ts";
export type { Aturan, KonteksAnalisis, OpsiAnalisis, Temuan } from "./konteks.ts";
export { ATURAN_BAWAAN };

/** Runs the rules over one file and returns their findings in the order of the text. */
export function analisis(tabel: TabelSimbol, opsi?: OpsiAnalisis): Temuan[] {
  return sekaligus(analisisBertahap(tabel, opsi));
}

/** One rule a step. */
export function* analisisBertahap(tabel: TabelSimbol, opsi: OpsiAnalisis = {}): Bertahap<Temuan[]> {
  yield* telusuriDahulu(tabel.ast);
  const konteks = buatKonteks(tabel, opsi);
  const perAturan: Temuan[][] = [];
  for (const aturan of opsi.aturan ?? ATURAN_BAWAAN) {
    if (opsi.terpotong && aturan.butuhUtuh) continue;
    perAturan.push(jalankan(aturan, konteks));
    yield;
  }
  const diabaikan = opsi.sumberMentah
    ? bacaDirektif(opsi.sumberMentah, opsi.barisMentah)
    : undefined;
  return perAturan
    .flat()
    .filter(({ baris, jenis }) => {
      if (baris === undefined) return true;
      return !diabaikan?.get(barisAbaikan(baris, opsi.barisMentah))?.has(jenis);
    })
    .sort((a, b) => (a.baris ?? 0) - (b.baris ?? 0) || (a.kolom ?? 0) - (b.kolom ?? 0));
}

/** A rule that fails costs its own findings only. */
function jalankan(aturan: Aturan, konteks: ReturnType<typeof buatKonteks>): Temuan[] {
  try {
    const temuan = aturan.periksa(konteks);
    if (aturan.bolehDiabaikan === false) return temuan;
    return temuan.map((t) => {
      if (t.menolakBuild) return t;
      const { baris = 1 } = t;
      const abaikanDi = barisAbaikan(baris, konteks.opsi.barisMentah);
      const petunjuk = petunjukAbaikan(aturan.id, abaikanDi === baris ? undefined : abaikanDi);
      const titik = /[.,;!?]$/.test(t.pesan) ? "" : ".";
      return { ...t, pesan: `${t.pesan}${titik} ${petunjuk}`, abaikanDi };
    });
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
