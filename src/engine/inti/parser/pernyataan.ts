import { pernyataanLain } from "../kekeliruan/pencari/kata.ts";
import type {
  Awakutu,
  Coba,
  Jika,
  Kembalikan,
  KlausaAkhirnya,
  KlausaTangkap,
  Lempar,
  Pernyataan,
} from "../simpul.ts";
import type { TokenTeks } from "../token.ts";
import { parseBlok } from "./blok.ts";
import { parseDeklarasi } from "./deklarasi.ts";
import { awalEkspor, parseEkspor } from "./ekspor.ts";
import { awalDeklarasiFungsi, parseFungsi } from "./fungsi.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { awalKelasDeklarasi, parseDeklarasiKelas, tolakKelasTanpaNama } from "./kelas.ts";
import { galatDi } from "./kesalahan.ts";
import { parseEkspresiStatement } from "./penugasan.ts";
import {
  awalBerlabel,
  awalLakukan,
  parseBerlabel,
  parseKontrolLoop,
  parseLakukan,
  parseSelama,
  parseUntuk,
} from "./perulangan.ts";
import { awalPilih, parsePilih } from "./pilih.ts";
import { apakahAwalPola, parsePola } from "./pola.ts";
import { rentangBlok } from "./rentang.ts";

export function parseStatement(parser: KeadaanParser): Pernyataan {
  parser.masuk();
  const tingkatAtas = parser.tingkatAtasBerikut;
  parser.tingkatAtasBerikut = false;
  const token = parser.tokenSekarang();
  const { bagian: luar, posisi: awal, pernyataanTerakhir: sebelum } = parser;
  parser.bagian = { awal, sebelum, jenis: tingkatAtas ? "program" : "blok", luar };
  const simpul =
    token.tipe === "KATA_KUNCI"
      ? parseMenurutKataKunci(parser, token)
      : token.tipe === "IDENTIFIER"
        ? parseMenurutNama(parser, tingkatAtas)
        : parseEkspresiStatement(parser);
  parser.bagian = luar;
  parser.pernyataanTerakhir = awal;
  parser.kedalaman--;
  return simpul;
}

function parseMenurutKataKunci(parser: KeadaanParser, token: TokenTeks): Pernyataan {
  switch (token.nilai) {
    case "tetap":
    case "ubah":
      return parseDeklarasi(parser);
    case "fungsi":
    case "asinkron":
      return awalDeklarasiFungsi(parser) ? parseFungsi(parser) : parseEkspresiStatement(parser);
    case "jika":
      return parseJika(parser);
    case "kembalikan":
      return parseKembalikan(parser);
    case "untuk":
      return parseUntuk(parser);
    case "selama":
      return parseSelama(parser);
    case "berhenti":
    case "lanjut":
      return parseKontrolLoop(parser);
    case "awakutu":
      return parseAwakutu(parser);
    case "lempar":
      return parseLempar(parser);
    case "coba":
      return parseCoba(parser);
    default:
      return parseEkspresiStatement(parser);
  }
}

/** Plain words begin a statement only where what follows them says so; elsewhere they are names. */
function parseMenurutNama(parser: KeadaanParser, tingkatAtas: boolean): Pernyataan {
  if (awalEkspor(parser)) return parseEkspor(parser, tingkatAtas);
  if (awalDeklarasiFungsi(parser)) return parseFungsi(parser);
  if (awalKelasDeklarasi(parser)) return parseDeklarasiKelas(parser);
  tolakKelasTanpaNama(parser);
  if (awalPilih(parser)) return parsePilih(parser);
  if (awalLakukan(parser)) return parseLakukan(parser);
  if (awalBerlabel(parser)) return parseBerlabel(parser);
  return parseEkspresiStatement(parser);
}

function parseJika(parser: KeadaanParser): Jika {
  parser.masuk();
  const { baris, kolom } = parser.maju();
  parser.harapkan("LPAREN", "Diharapkan '(' setelah 'jika'");
  const kondisi = parser.parseEkspresi();
  parser.harapkan("RPAREN", "Diharapkan ')' setelah kondisi");
  const badanJika = parseBlok(parser);
  let cabangLain: Jika["cabangLain"] = null;
  if (parser.cekKataKunci("atau_jika")) {
    cabangLain = parseJika(parser);
  } else if (parser.cekKataKunci("melainkan")) {
    parser.maju();
    cabangLain = { tipe: "Blok", badan: parseBlok(parser) };
  }
  parser.kedalaman--;
  return { tipe: "Jika", kondisi, badanJika, cabangLain, baris, kolom };
}

function parseKembalikan(parser: KeadaanParser): Kembalikan {
  const kata = parser.maju();
  if (parser.dalamBlokStatis) {
    throw galatDi(
      kata,
      "'kembalikan' tidak boleh dipakai langsung di dalam blok 'statis { }' (blok inisialisasi bukan fungsi)",
    );
  }
  const nilai = parser.cek("TITIK_KOMA") ? null : parser.parseEkspresi();
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah 'kembalikan'");
  return { tipe: "Kembalikan", nilai, baris: kata.baris, kolom: kata.kolom };
}

function parseAwakutu(parser: KeadaanParser): Awakutu {
  const { baris, kolom } = parser.maju();
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah 'awakutu'");
  return { tipe: "Awakutu", baris, kolom };
}

function parseLempar(parser: KeadaanParser): Lempar {
  const kata = parser.maju();
  if (parser.cek("TITIK_KOMA") || parser.apakahSelesai()) {
    throw galatDi(
      kata,
      "'lempar' membutuhkan nilai yang dilempar (bentuknya: lempar baru Error(\"pesan\");)",
    );
  }
  const nilai = parser.parseEkspresi();
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah 'lempar'");
  return { tipe: "Lempar", nilai, baris: kata.baris, kolom: kata.kolom };
}

function parseCoba(parser: KeadaanParser): Coba {
  const kata = parser.maju();
  const badan = parseBlok(parser);
  const penutup = parser.tokens[parser.posisi - 1];
  const tangkap = parser.cekKataKunci("tangkap") ? parseTangkap(parser) : null;
  const akhirnya = parser.cekKataKunci("akhirnya") ? parseAkhirnya(parser) : null;
  // A block that the text never closes is an error already; its clauses may still be to come.
  const terbuka = rentangBlok(badan)?.akhir === null;
  if (tangkap === null && akhirnya === null && !terbuka) {
    const keliru = parser.apakahSelesai() ? null : pernyataanLain(parser.tokens, parser.posisi);
    if (keliru) throw galatDi(keliru.letak, keliru.pesan, keliru.perbaikan);
    throw galatDi(
      penutup.baris === kata.baris ? kata : penutup,
      "'coba' membutuhkan blok 'tangkap' atau 'akhirnya' sesudahnya (bentuknya: coba { ... } tangkap (galat) { ... } akhirnya { ... })",
    );
  }
  if (parser.cekKataKunci("tangkap")) {
    throw galatDi(
      parser.tokenSekarang(),
      "'tangkap' harus berada sebelum 'akhirnya' dan hanya boleh satu per 'coba'",
    );
  }
  return { tipe: "Coba", badan, tangkap, akhirnya, baris: kata.baris, kolom: kata.kolom };
}

function parseTangkap(parser: KeadaanParser): KlausaTangkap {
  const { baris, kolom } = parser.maju();
  if (!parser.cek("LPAREN")) {
    return { parameter: null, badan: parseBlok(parser), baris, kolom };
  }
  parser.maju();
  if (apakahAwalPola(parser.tokenSekarang())) {
    const pola = parsePola(parser, false);
    parser.harapkan("RPAREN", "Diharapkan ')' setelah pola galat");
    return { parameter: null, pola, badan: parseBlok(parser), baris, kolom };
  }
  const nama = parser.harapkanNama(
    "Diharapkan nama variabel galat di dalam kurung setelah 'tangkap'",
  );
  parser.harapkan("RPAREN", "Diharapkan ')' setelah nama variabel galat");
  const parameter = { nama: nama.nilai, baris: nama.baris, kolom: nama.kolom };
  return { parameter, badan: parseBlok(parser), baris, kolom };
}

function parseAkhirnya(parser: KeadaanParser): KlausaAkhirnya {
  const { baris, kolom } = parser.maju();
  return { badan: parseBlok(parser), baris, kolom };
}
