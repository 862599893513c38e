// What people write who come from another language, from school books or from a phone's keyboard, and
// what Kawung has for it. Looked at only where reading has failed: the message then names the mistake
// instead of the sign that the grammar missed.
//
// The way of a mistake: the parser reads by the grammar alone. Only where that fails, `inti/tata-letak.ts`
// tells by the layout of the lines which of them ends too early and where the next statement begins, and this
// module looks for what beginners write; their words for Kawung's stand in one table, `bahasa/sebutan.ts`.
// Each rule guesses, so its cure is tried first: `percobaan.ts` reads the statement again with it, and the
// message names the first cure with which that succeeds. What reads but means something else is found by the
// rules in `analisis/`. An error or warning with a cure carries the edits (`perbaikan`); the editor offers them
// as a quick fix if they make the whole text better. So a half-typed line accuses no other one;
// `tests/engine/lsp/ketik.test.ts` measures that.

import { cariMarkupLepas } from "../markup-lepas.ts";
import type { TipeToken, Token } from "../token.ts";
import { BATAS_GALAT_TOLERAN } from "./blok.ts";
import type { KeadaanParser } from "./keadaan.ts";
import {
  akhiranHarga,
  jamTanpaKutip,
  komaDalamAngka,
  mataUang,
  persen,
  satuanSesudahAngka,
} from "./kekeliruan/angka.ts";
import type { Kekeliruan, Pencari } from "./kekeliruan/dasar.ts";
import {
  awalanLain,
  hurufBesar,
  isiLain,
  kataGanda,
  kataNilaiSalahEja,
  kataSalahEja,
  kataTerpisah,
  operatorLain,
  penugasanDiKondisi,
  pernyataanLain,
} from "./kekeliruan/kata.ts";
import { anggotaKelasLain, kelasBerkurung, penandaLain, turunanLain } from "./kekeliruan/kelas.ts";
import {
  badanFungsiSingkat,
  badanKeliru,
  blokKlien,
  fungsiTanpaKurung,
  kasusBerkurawal,
  kasusLain,
  kepalaTanpaKurung,
  komaDiUntuk,
  komaSyarat,
  langkahLain,
  penghitungTanpaUbah,
  pernyataanDiEkspresi,
  tanpaKataFungsi,
  tanpaLangkah,
  ulangSekian,
  untukDaftar,
} from "./kekeliruan/kepala.ts";
import {
  komaParameter,
  komaSebelumKurung,
  kunciTanpaTitikDua,
  kurangKoma,
  kurungDaftar,
  kurungObjek,
  titikAngka,
  titikKomaDiKumpulan,
} from "./kekeliruan/kumpulan.ts";
import {
  badanPanahTerbuka,
  blokTerbuka,
  kurawalGanda,
  kurungBulat,
  kurungKepala,
  kurungPanah,
  kurungPanggilan,
  kurungTertukar,
  parameterTerbuka,
  pembukaHilang,
  pembukaLebih,
  penutupHilang,
  penutupPanggilanDalam,
  tandaKurang,
} from "./kekeliruan/kurung.ts";
import {
  beberapaNama,
  bukanNama,
  jenisParameter,
  jenisSesudahParameter,
  namaBerspasi,
  namaTerpisah,
  tanpaNilai,
  teksTanpaKutip,
} from "./kekeliruan/nama.ts";
import {
  akhirKeliru,
  alamatWeb,
  argumenTanpaKurung,
  daftarTanpaKurung,
  kalimat,
  komentarLain,
  kutipDalamTeks,
  panggilanTanpaKurung,
  pernyataanSebaris,
  tambahTunggal,
  tandaHilang,
  titikDuaSesudahKata,
  titikHilang,
  titikKomaGanda,
  titikKomaSesudahBlok,
} from "./kekeliruan/panggilan.ts";
import {
  komaArgumen,
  komaPola,
  komaSebelumPanah,
  naikDiNilai,
  nilaiDiTeks,
  panahAsinkron,
  panahHilang,
  panahLain,
  samaDenganArgumen,
  samaDenganHilang,
  sambungTitik,
  tandaTanyaHilang,
  teksBerawalan,
  titikAnggotaHilang,
  titikDuaArgumen,
} from "./kekeliruan/sambungan.ts";
import { penutupDiAtas, penutupSendiri, penutupSendiriDiBlok } from "./kekeliruan/sisa-penutup.ts";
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
import { cobaPerbaikan } from "./percobaan.ts";

/** Its cure changes the inside of an html block, which is one token here: it cannot be tried. */
const markupLepas: Pencari = (tokens, i) => {
  const markup = cariMarkupLepas(tokens, i);
  return markup && { letak: markup.letak, pesan: markup.pesan };
};

/** The first one that knows the mistake names it, so what is told apart by more stands higher. */
const PENCARI: readonly Pencari[] = [
  komentarLain,
  titikKomaGanda,
  kataGanda,
  kurawalGanda,
  parameterTerbuka,
  badanPanahTerbuka,
  anggotaKelasLain,
  kelasBerkurung,
  turunanLain,
  penandaLain,
  blokTerbuka,
  rentangUntuk,
  antara,
  bandingTanpaKiri,
  pengantarPanggilan,
  perintahKe,
  operatorTerpisah,
  sambungTitik,
  panahAsinkron,
  komaSebelumPanah,
  kurungPanah,
  panahLain,
  samaDenganArgumen,
  panahHilang,
  naikDiNilai,
  langkahLain,
  tambahTunggal,
  nilaiDiTeks,
  titikAnggotaHilang,
  komaPola,
  jamTanpaKutip,
  pernyataanDiEkspresi,
  markupLepas,
  isiLain,
  titikDuaSesudahKata,
  penugasanDiKondisi,
  kataTerpisah,
  operatorLain,
  jenisParameter,
  jenisSesudahParameter,
  beberapaNama,
  komaParameter,
  pernyataanLain,
  hurufBesar,
  ulangSekian,
  penutupPanggilanDalam,
  penutupHilang,
  kurungTertukar,
  kurungKepala,
  kurungBulat,
  kepalaTanpaKurung,
  badanFungsiSingkat,
  badanKeliru,
  komaDiUntuk,
  komaSyarat,
  untukDaftar,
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
  kataNilaiSalahEja,
  blokKlien,
  penutupDiAtas,
  tanpaKataFungsi,
  namaBerspasi,
  namaTerpisah,
  bukanNama,
  tanpaNilai,
  kutipDalamTeks,
  kunciTanpaTitikDua,
  kurungObjek,
  kurangKoma,
  komaSebelumKurung,
  titikKomaDiKumpulan,
  kurungDaftar,
  titikAngka,
  titikHilang,
  teksBerawalan,
  kurungPanggilan,
  samaDenganHilang,
  panggilanTanpaKurung,
  argumenTanpaKurung,
  penutupSendiriDiBlok,
  pembukaHilang,
  komaArgumen,
  titikDuaArgumen,
  tandaTanyaHilang,
  teksTanpaKutip,
  kalimat,
  alamatWeb,
  akhirKeliru,
  nilaiHilang,
  titikKomaSesudahBlok,
  penutupSendiri,
  daftarTanpaKurung,
  pernyataanSebaris,
  tandaHilang,
  tandaKurang,
  pembukaLebih,
];

/**
 * The error that names the mistake behind the token at the cursor, which cannot stand there. `pesan` says
 * what is expected, and is all that can be said when none of these mistakes was made. Whoever knows a cure
 * is believed when the text can be read with it.
 */
export function galatKekeliruan(
  parser: KeadaanParser,
  pesan: string,
  kurang?: TipeToken,
): KesalahanParser {
  const { tokens, posisi } = parser;
  // Of more errors than are shown, nobody reads why.
  if (parser.percobaan || parser.galat.length >= BATAS_GALAT_TOLERAN) {
    return galatDi(tokens[posisi], pesan);
  }
  const keliru = pilihPerbaikan(parser, semuaKekeliruan(tokens, posisi, kurang));
  if (!keliru) return galatDi(tokens[posisi], pesan);
  const { letak, tambahan, perbaikan } = keliru;
  const teks = tambahan ? [pesan, keliru.pesan].filter(Boolean).join(". ") : keliru.pesan;
  return galatDi(letak, teks, perbaikan);
}

/** The first of several explanations with which the text can be read, or at least read further. */
export function pilihPerbaikan(
  parser: KeadaanParser,
  calon: Iterable<Kekeliruan>,
): Kekeliruan | null {
  let setengah: Kekeliruan | null = null;
  for (const keliru of calon) {
    // Without a cure it only explains.
    if (!keliru.perbaikan) return setengah ?? keliru;
    const hasil = cobaPerbaikan(parser, keliru.perbaikan);
    if (hasil === "utuh") return keliru;
    if (hasil === "lebih-jauh") setengah ??= keliru;
  }
  return setengah;
}

function* semuaKekeliruan(
  tokens: readonly Token[],
  i: number,
  kurang: TipeToken | undefined,
): Generator<Kekeliruan> {
  for (const cari of PENCARI) {
    const keliru = cari(tokens, i, kurang);
    if (keliru && "pesan" in keliru) yield keliru;
    else if (keliru) yield* keliru;
  }
}
