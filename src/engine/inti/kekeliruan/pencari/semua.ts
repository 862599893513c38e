/** Every search for a mistake that has a name of its own, in the order in which they are asked. */

import type { Pencari } from "../dasar.ts";
import { cariMarkupLepas } from "../markup-lepas.ts";
import {
  akhiranHarga,
  jamTanpaKutip,
  komaDalamAngka,
  mataUang,
  pemisahRibuan,
  persen,
  satuanSesudahAngka,
} from "./angka.ts";
import {
  awalanLain,
  hurufBesar,
  isiLain,
  kataNilaiSalahEja,
  kataSalahEja,
  kataTerpisah,
  operatorLain,
  penugasanDiKondisi,
  pernyataanLain,
} from "./kata.ts";
import { anggotaKelasLain, kelasBerkurung, penandaLain, turunanLain } from "./kelas.ts";
import {
  badanFungsiSingkat,
  badanKeliru,
  fungsiTanpaKurung,
  kasusBerkurawal,
  kasusLain,
  kepalaLain,
  kepalaTanpaKurung,
  langkahLain,
  langkahTerbuka,
  parameterTerbuka,
  penghitungTanpaUbah,
  pernyataanDiEkspresi,
  syaratTerpisah,
  tanpaKataFungsi,
  tanpaLangkah,
} from "./kepala.ts";
import {
  argumenTanpaKurung,
  blokTerbuka,
  daftarTanpaKurung,
  daftarTerbuka,
  jumlahTanpaPembuka,
  kurungBulat,
  kurungDaftar,
  kurungObjek,
  panggilanTanpaKurung,
  titikAngka,
} from "./kurung.ts";
import {
  beberapaNama,
  bukanNama,
  jenisParameter,
  kutipDalamTeks,
  namaBerspasi,
  namaTerpisah,
  tanpaNilai,
  teksTanpaKutip,
} from "./nama.ts";
import { penutupDiAtas, penutupSendiri } from "./sisa-penutup.ts";
import {
  komentarLain,
  nilaiDiTeks,
  operatorTerpisah,
  panahLain,
  penugasanDiPanah,
  teksBerawalan,
} from "./tanda.ts";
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
} from "./ungkapan.ts";

/** Its cure changes the inside of an html block, which is one token here: it cannot be tried. */
const markupLepas: Pencari = (tokens, i) => {
  const markup = cariMarkupLepas(tokens, i);
  return markup && { letak: markup.letak, pesan: markup.pesan };
};

/** Words that Kawung has another one for, or none, and what the lines show of a block. */
export const KATA: readonly Pencari[] = [
  komentarLain,
  anggotaKelasLain,
  kelasBerkurung,
  turunanLain,
  penandaLain,
  blokTerbuka,
  daftarTerbuka,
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
  kepalaLain,
  hurufBesar,
  ulangSekian,
  kepalaTanpaKurung,
  syaratTerpisah,
  badanFungsiSingkat,
  badanKeliru,
  jumlahTanpaPembuka,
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
export const BEBERAPA_TANDA: readonly Pencari[] = [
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
