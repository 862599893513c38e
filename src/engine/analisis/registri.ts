// The built-in rules. Their order decides which of two findings at one place comes first.

import * as akhirnyaTakAman from "./aturan/akhirnya-tak-aman.ts";
import * as aksesSebelumDeklarasi from "./aturan/akses-sebelum-deklarasi.ts";
import * as alihanTanpaGaris from "./aturan/alihan-tanpa-garis.ts";
import * as anggotaNilai from "./aturan/anggota-nilai.ts";
import * as anggotaStatisTakDikenal from "./aturan/anggota-statis-tak-dikenal.ts";
import * as angkaBertitik from "./aturan/angka-bertitik.ts";
import * as atributServer from "./aturan/atribut-server.ts";
import * as awakutuTertinggal from "./aturan/awakutu-tertinggal.ts";
import * as belumDipanggil from "./aturan/belum-dipanggil.ts";
import * as belumDitunggu from "./aturan/belum-ditunggu.ts";
import * as bukanFungsi from "./aturan/bukan-fungsi.ts";
import * as dekremenAwalan from "./aturan/dekremen-awalan.ts";
import * as escapeTakPerlu from "./aturan/escape-tak-perlu.ts";
import * as fungsiTanpaHasil from "./aturan/fungsi-tanpa-hasil.ts";
import * as identifierTakDikenal from "./aturan/identifier-tak-dikenal.ts";
import * as indukSebelumIni from "./aturan/induk-sebelum-ini.ts";
import * as iniTanpaPemilik from "./aturan/ini-tanpa-pemilik.ts";
import * as isiHtmlDinamis from "./aturan/isi-html-dinamis.ts";
import * as jsAsliBerisiko from "./aturan/js-asli-berisiko.ts";
import * as kasusGanda from "./aturan/kasus-ganda.ts";
import * as kasusSyarat from "./aturan/kasus-syarat.ts";
import * as kasusTembus from "./aturan/kasus-tembus.ts";
import * as kelasTanpaBaru from "./aturan/kelas-tanpa-baru.ts";
import * as kodeDinamis from "./aturan/kode-dinamis.ts";
import * as labelTakTerpakai from "./aturan/label-tak-terpakai.ts";
import * as lemparLiteral from "./aturan/lempar-literal.ts";
import * as lepasFungsiAnonim from "./aturan/lepas-fungsi-anonim.ts";
import * as metodeSalahEja from "./aturan/metode-salah-eja.ts";
import * as namaCampuran from "./aturan/nama-campuran.ts";
import * as negasiInstans from "./aturan/negasi-instans.ts";
import * as operatorTerbalik from "./aturan/operator-terbalik.ts";
import * as pendengarPasifCegah from "./aturan/pendengar-pasif-cegah.ts";
import * as penyimpananKlien from "./aturan/penyimpanan-klien.ts";
import * as peristiwaTakDikenal from "./aturan/peristiwa-tak-dikenal.ts";
import * as pernyataanPercuma from "./aturan/pernyataan-percuma.ts";
import * as regexBerisikoBt from "./aturan/regex-berisiko-bt.ts";
import * as sisipanHtml from "./aturan/sisipan-html.ts";
import * as sisipanTeks from "./aturan/sisipan-teks.ts";
import * as syaratKeliru from "./aturan/syarat-keliru.ts";
import * as tangkapKosong from "./aturan/tangkap-kosong.ts";
import * as teksDan from "./aturan/teks-dan.ts";
import * as teksJadiHtml from "./aturan/teks-jadi-html.ts";
import * as untukDalamLarik from "./aturan/untuk-dalam-larik.ts";
import type { Aturan } from "./konteks.ts";

export const ATURAN_BAWAAN: readonly Aturan[] = Object.freeze([
  identifierTakDikenal,
  aksesSebelumDeklarasi,
  kodeDinamis,
  jsAsliBerisiko,
  lemparLiteral,
  tangkapKosong,
  akhirnyaTakAman,
  indukSebelumIni,
  iniTanpaPemilik,
  negasiInstans,
  dekremenAwalan,
  awakutuTertinggal,
  escapeTakPerlu,
  pendengarPasifCegah,
  lepasFungsiAnonim,
  kasusGanda,
  kasusTembus,
  untukDalamLarik,
  anggotaStatisTakDikenal,
  labelTakTerpakai,
  regexBerisikoBt,
  penyimpananKlien,
  isiHtmlDinamis,
  metodeSalahEja,
  belumDitunggu,
  anggotaNilai,
  angkaBertitik,
  belumDipanggil,
  bukanFungsi,
  fungsiTanpaHasil,
  namaCampuran,
  operatorTerbalik,
  peristiwaTakDikenal,
  pernyataanPercuma,
  sisipanHtml,
  sisipanTeks,
  syaratKeliru,
  teksDan,
  alihanTanpaGaris,
  kelasTanpaBaru,
  kasusSyarat,
  atributServer,
  teksJadiHtml,
]);
