// What people write who come from another language, from school books or from a phone's keyboard, and
// what Kawung has for it. Looked at only where reading has failed: the message then names the mistake
// instead of the sign that the grammar missed.
//
// The way of a mistake: the parser reads by the grammar alone. Only where that fails, `inti/tata-letak.ts`
// tells by the layout of the lines which of them ends too early and where the next statement begins. This module
// then looks for words that Kawung has others for, which stand in one table, `bahasa/sebutan.ts`, and
// `satu-tanda.ts` for the one sign that is missing or too many. `percobaan.ts` reads the statement again with each
// cure before anybody is told of it. What reads but means something else is found by the rules in `analisis/`.
//
// A cure moves, adds or removes signs and words of the language, and writes nothing anew that the user wrote. It is
// given only when the line has one reading; else the message shows what to choose from. The editor offers it as a
// quick fix if it makes the whole text better (`lsp/aksi.ts`). `tests/engine/pemula/obat.test.ts` makes every mistake
// at every place of sound programs, and `tests/engine/lsp/ketik.test.ts` measures that a half-typed line accuses no
// other one.

import { BATAS_GALAT_TOLERAN } from "../parser/blok.ts";
import type { KeadaanParser } from "../parser/keadaan.ts";
import { galatDi, type KesalahanParser } from "../parser/kesalahan.ts";
import type { TipeToken } from "../token.ts";
import { dideklarasikan, type Kekeliruan, type Pencari } from "./dasar.ts";
import { cariMarkupLepas } from "./markup-lepas.ts";
import {
  akhiranHarga,
  jamTanpaKutip,
  komaDalamAngka,
  mataUang,
  pemisahRibuan,
  persen,
  satuanSesudahAngka,
} from "./pencari/angka.ts";
import {
  awalanLain,
  hurufBesar,
  isiLain,
  KATA_TEMPAT,
  kataGanda,
  kataNilaiSalahEja,
  kataSalahEja,
  kataTerpisah,
  operatorLain,
  penugasanDiKondisi,
  pernyataanLain,
} from "./pencari/kata.ts";
import { anggotaKelasLain, kelasBerkurung, penandaLain, turunanLain } from "./pencari/kelas.ts";
import {
  badanFungsiSingkat,
  badanKeliru,
  fungsiTanpaKurung,
  kasusBerkurawal,
  kasusLain,
  kepalaTanpaKurung,
  langkahLain,
  langkahTerbuka,
  parameterTerbuka,
  penghitungTanpaUbah,
  pernyataanDiEkspresi,
  syaratTerpisah,
  tanpaKataFungsi,
  tanpaLangkah,
} from "./pencari/kepala.ts";
import {
  argumenTanpaKurung,
  blokTerbuka,
  daftarTanpaKurung,
  kurungBulat,
  kurungDaftar,
  kurungObjek,
  panggilanTanpaKurung,
  titikAngka,
} from "./pencari/kurung.ts";
import {
  beberapaNama,
  bukanNama,
  jenisParameter,
  kutipDalamTeks,
  namaBerspasi,
  namaTerpisah,
  tanpaNilai,
  teksTanpaKutip,
} from "./pencari/nama.ts";
import { penutupDiAtas, penutupSendiri } from "./pencari/sisa-penutup.ts";
import {
  komentarLain,
  nilaiDiTeks,
  operatorTerpisah,
  panahLain,
  penugasanDiPanah,
  teksBerawalan,
} from "./pencari/tanda.ts";
import {
  antara,
  bandingTanpaKiri,
  kalimat,
  naikDiNilai,
  nilaiHilang,
  pengantarPanggilan,
  perintahKe,
  rentangUntuk,
  ulangSekian,
} from "./pencari/ungkapan.ts";
import { cobaPerbaikan } from "./percobaan.ts";
import { satuTanda, tandaLain } from "./satu-tanda.ts";

/** Its cure changes the inside of an html block, which is one token here: it cannot be tried. */
const markupLepas: Pencari = (tokens, i) => {
  const markup = cariMarkupLepas(tokens, i);
  return markup && { letak: markup.letak, pesan: markup.pesan };
};

/** Words that Kawung has another one for, or none, and what the lines show of a block. */
const KATA: readonly Pencari[] = [
  komentarLain,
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
  panahLain,
  penugasanDiPanah,
  naikDiNilai,
  langkahTerbuka,
  langkahLain,
  jamTanpaKutip,
  pernyataanDiEkspresi,
  markupLepas,
  isiLain,
  penugasanDiKondisi,
  kataTerpisah,
  operatorLain,
  jenisParameter,
  beberapaNama,
  pernyataanLain,
  hurufBesar,
  ulangSekian,
  kepalaTanpaKurung,
  syaratTerpisah,
  badanFungsiSingkat,
  badanKeliru,
  parameterTerbuka,
  tanpaLangkah,
  penghitungTanpaUbah,
  fungsiTanpaKurung,
  kasusBerkurawal,
  kasusLain,
  awalanLain,
  pemisahRibuan,
  komaDalamAngka,
  akhiranHarga,
  mataUang,
  persen,
  satuanSesudahAngka,
  kataSalahEja,
  kataNilaiSalahEja,
  penutupDiAtas,
  penutupSendiri,
  nilaiHilang,
  tanpaKataFungsi,
  namaBerspasi,
  namaTerpisah,
  bukanNama,
  tanpaNilai,
  teksBerawalan,
];

/** What takes more than one sign, and what can only be explained. */
const BEBERAPA_TANDA: readonly Pencari[] = [
  nilaiDiTeks,
  kutipDalamTeks,
  kurungObjek,
  kurungDaftar,
  kurungBulat,
  titikAngka,
  panggilanTanpaKurung,
  argumenTanpaKurung,
  teksTanpaKutip,
  kalimat,
  daftarTanpaKurung,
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
  const cari = (pencari: readonly Pencari[]) =>
    pilihPerbaikan(parser, semuaKekeliruan(pencari, parser, kurang));
  const ganda = cari([kataGanda]);
  const tanda = () => satuTanda(parser, pesan, kurang);
  // Between two variables of one name, a sign may be missing as well.
  const variabel = [tokens[posisi], tokens[posisi - 1]].some(
    (token) =>
      token?.tipe === "IDENTIFIER" &&
      !KATA_TEMPAT.has(token.nilai) &&
      dideklarasikan(tokens, token.nilai),
  );
  const penjelasan = () => {
    const satu = tanda();
    if (satu && !satu.sebagian) return satu;
    return cari(BEBERAPA_TANDA) ?? tandaLain(parser, pesan) ?? satu;
  };
  const keliru = ganda
    ? { ...ganda, perbaikan: variabel && tanda() ? undefined : ganda.perbaikan }
    : (cari(KATA) ?? penjelasan());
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
  pencari: readonly Pencari[],
  { tokens, posisi }: KeadaanParser,
  kurang: TipeToken | undefined,
): Generator<Kekeliruan> {
  for (const cari of pencari) {
    const keliru = cari(tokens, posisi, kurang);
    if (keliru && "pesan" in keliru) yield keliru;
    else if (keliru) yield* keliru;
  }
}
