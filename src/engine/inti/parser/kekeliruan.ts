// What people write who come from another language, from school books or from a phone's keyboard, and
// what Kawung has for it. Looked at only where reading has failed: the message then names the mistake
// instead of the sign that the grammar missed.
//
// The way of a mistake: the parser reads by the grammar alone. Only where that fails, `inti/tata-letak.ts`
// tells by the layout of the lines which of them ends too early and where the next statement begins, and this
// module looks for what beginners write; their words for Kawung's stand in one table, `bahasa/sebutan.ts`. What
// reads but means something else is found by the rules in `analisis/`. An error or warning whose cure is certain
// carries the edits (`perbaikan`), which the editor offers as a quick fix. So a half-typed line accuses no other
// one; `tests/engine/lsp/ketik.test.ts` measures that.

import { letakMarkupLepas, PESAN_MARKUP_LEPAS } from "../markup-lepas.ts";
import type { TipeToken, Token } from "../token.ts";
import {
  akhiranHarga,
  komaDalamAngka,
  mataUang,
  persen,
  satuanSesudahAngka,
} from "./kekeliruan/angka.ts";
import type { Pencari } from "./kekeliruan/dasar.ts";
import {
  awalanLain,
  hurufBesar,
  isiLain,
  kataSalahEja,
  kataTerpisah,
  operatorLain,
  penugasanDiKondisi,
  pernyataanLain,
} from "./kekeliruan/kata.ts";
import { anggotaKelasLain, kelasBerkurung } from "./kekeliruan/kelas.ts";
import {
  badanFungsiSingkat,
  badanKeliru,
  fungsiTanpaKurung,
  kasusBerkurawal,
  kasusLain,
  kepalaTanpaKurung,
  komaDiUntuk,
  penghitungTanpaUbah,
  pernyataanDiEkspresi,
  tanpaKataFungsi,
  tanpaLangkah,
  ulangSekian,
} from "./kekeliruan/kepala.ts";
import {
  komaParameter,
  kunciTanpaTitikDua,
  kurangKoma,
  kurungDaftar,
  kurungObjek,
  titikAngka,
  titikKomaDiKumpulan,
} from "./kekeliruan/kumpulan.ts";
import {
  bukanNama,
  jenisParameter,
  namaBerspasi,
  namaTerpisah,
  tanpaNilai,
  teksTanpaKutip,
} from "./kekeliruan/nama.ts";
import {
  akhirKeliru,
  argumenTanpaKurung,
  daftarTanpaKurung,
  kalimat,
  komentarLain,
  kutipDalamTeks,
  panggilanTanpaKurung,
  penutupBerlebih,
  penutupSendiri,
  pernyataanSebaris,
  tandaHilang,
  titikHilang,
} from "./kekeliruan/panggilan.ts";
import {
  antara,
  bandingTanpaKiri,
  nilaiHilang,
  operatorTerpisah,
  pengantarPanggilan,
  perintahKe,
  rentangUntuk,
} from "./kekeliruan/ungkapan.ts";
import { galatDi, type KesalahanParser } from "./kesalahan.ts";

const markupLepas: Pencari = (tokens, i) => {
  const letak = letakMarkupLepas(tokens, i);
  return letak && { letak, pesan: PESAN_MARKUP_LEPAS };
};

/** The first one that knows the mistake names it, so what is told apart by more stands higher. */
const PENCARI: readonly Pencari[] = [
  komentarLain,
  anggotaKelasLain,
  kelasBerkurung,
  rentangUntuk,
  antara,
  bandingTanpaKiri,
  pengantarPanggilan,
  perintahKe,
  operatorTerpisah,
  pernyataanDiEkspresi,
  markupLepas,
  isiLain,
  penugasanDiKondisi,
  kataTerpisah,
  operatorLain,
  jenisParameter,
  komaParameter,
  pernyataanLain,
  hurufBesar,
  ulangSekian,
  kepalaTanpaKurung,
  badanFungsiSingkat,
  badanKeliru,
  komaDiUntuk,
  tanpaLangkah,
  penghitungTanpaUbah,
  fungsiTanpaKurung,
  kasusBerkurawal,
  kasusLain,
  awalanLain,
  komaDalamAngka,
  akhiranHarga,
  mataUang,
  satuanSesudahAngka,
  persen,
  kataSalahEja,
  tanpaKataFungsi,
  namaBerspasi,
  namaTerpisah,
  bukanNama,
  tanpaNilai,
  kutipDalamTeks,
  kunciTanpaTitikDua,
  kurungObjek,
  kurangKoma,
  titikKomaDiKumpulan,
  kurungDaftar,
  titikAngka,
  titikHilang,
  panggilanTanpaKurung,
  argumenTanpaKurung,
  teksTanpaKutip,
  kalimat,
  penutupBerlebih,
  akhirKeliru,
  nilaiHilang,
  penutupSendiri,
  daftarTanpaKurung,
  pernyataanSebaris,
  tandaHilang,
];

/**
 * The error that names the mistake behind a token that cannot stand there. `pesan` says what is expected,
 * and is all that can be said when none of these mistakes was made.
 */
export function galatKekeliruan(
  tokens: readonly Token[],
  i: number,
  pesan: string,
  kurang?: TipeToken,
): KesalahanParser {
  for (const cari of PENCARI) {
    const keliru = cari(tokens, i, kurang);
    if (!keliru) continue;
    const { letak, tambahan, perbaikan } = keliru;
    return galatDi(letak, tambahan ? `${pesan}. ${keliru.pesan}` : keliru.pesan, perbaikan);
  }
  return galatDi(tokens[i], pesan);
}
