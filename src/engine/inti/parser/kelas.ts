import type { AnggotaKelas, DeklarasiKelas, Ekspresi, Kelas, KelasEkspresi } from "../simpul.ts";
import type { Token } from "../token.ts";
import { parseArgumenPanggilan, parsePostfix } from "./akses.ts";
import { type BadanKelas, INDUK_TERLARANG, parseAnggotaKelas } from "./anggota-kelas.ts";
import { pulihkanAnggotaKelas } from "./anggota-pulih.ts";
import { apakahKata, type KeadaanParser, type KelasTerbuka } from "./keadaan.ts";
import { galatDi, KesalahanParser } from "./kesalahan.ts";
import { catatRentangBlok } from "./rentang.ts";

/** What a class counts against the frames of recursion, where other constructs count one. */
const BOBOT_KELAS = 4;

// Lookahead

export function awalKelasDeklarasi(parser: KeadaanParser): boolean {
  return parser.cekNama("kelas") && awalNamaKelas(parser, parser.posisi + 1);
}

/** Called on the word `kelas`. */
export function awalKelasEkspresi(parser: KeadaanParser): boolean {
  const berikut = parser.tokens[parser.posisi + 1];
  if (berikut.tipe === "LBRACE" || awalNamaKelas(parser, parser.posisi + 1)) return true;
  if (!apakahKata(berikut, "IDENTIFIER", "turunan")) return false;
  const dasar = parser.tokens[parser.posisi + 2].tipe;
  return dasar === "IDENTIFIER" || dasar === "LPAREN";
}

export function tolakKelasTanpaNama(parser: KeadaanParser): void {
  if (!parser.cekNama("kelas") || !awalKelasEkspresi(parser)) return;
  const berikut = parser.tokenBerikutnya();
  if (berikut?.tipe === "LBRACE" || apakahKata(berikut, "IDENTIFIER", "turunan")) {
    throw galatDi(
      parser.tokenSekarang(),
      'Deklarasi kelas butuh nama: "kelas Nama { ... }". Kelas tanpa nama hanya sah sebagai ekspresi, mis. "tetap K = kelas { };"',
    );
  }
}

/** A name is followed by the body or the base class; in `kelas turunan { }` the word is the name. */
function awalNamaKelas(parser: KeadaanParser, indeks: number): boolean {
  if (parser.tokens[indeks].tipe !== "IDENTIFIER") return false;
  const sesudah = parser.tokens[indeks + 1];
  return sesudah.tipe === "LBRACE" || apakahKata(sesudah, "IDENTIFIER", "turunan");
}

// The class

/** Called where `awalKelasDeklarasi` holds. */
export function parseDeklarasiKelas(parser: KeadaanParser): DeklarasiKelas {
  parser.masuk(BOBOT_KELAS);
  const kata = parser.maju();
  const nama = parser.harapkanNama("Diharapkan nama kelas setelah 'kelas'");
  const kelas = parseIsiKelas(parser, kata, nama);
  parser.kedalaman -= BOBOT_KELAS;
  return { tipe: "DeklarasiKelas", nama: nama.nilai, ...kelas };
}

/** Called where `awalKelasEkspresi` holds. */
export function parseKelasEkspresi(parser: KeadaanParser): KelasEkspresi {
  parser.masuk(BOBOT_KELAS);
  const kata = parser.maju();
  const nama = awalNamaKelas(parser, parser.posisi)
    ? parser.harapkanNama("Diharapkan nama kelas")
    : null;
  const kelas = parseIsiKelas(parser, kata, nama);
  parser.kedalaman -= BOBOT_KELAS;
  return { tipe: "KelasEkspresi", nama: nama?.nilai ?? null, ...kelas };
}

/** Reads what follows the name. */
function parseIsiKelas(parser: KeadaanParser, kata: Token, nama: Token | null): Kelas {
  const kataTurunan = parser.cekNama("turunan") ? parser.maju() : null;
  const turunan = kataTurunan && parseKelasDasar(parser, kataTurunan);
  const pembuka = parser.harapkan("LBRACE", "Diharapkan '{' untuk membuka badan kelas");
  parser.catatPeran(pembuka, "pembuka-blok");
  const kelas: BadanKelas = {
    deklarasi: new Set(),
    pakai: [],
    turunan: turunan !== null,
    adaKonstruktor: false,
    nama: new Map(),
  };
  parser.tumpukanKelas.push(kelas);
  const anggota = parseDaftarAnggota(parser, kelas);
  const akhir = parser.tokenSekarang();
  catatRentangBlok(anggota, pembuka, akhir.tipe === "EOF" ? null : akhir);
  parser.tumpukanKelas.pop();
  // A name that is half-typed will be declared when it is whole.
  const setengahJadi = anggota.flatMap((satu) =>
    satu.jenis === "galat" && satu.jenisKunci === "privat" ? [satu.kunci ?? ""] : [],
  );
  kelas.pakai = kelas.pakai.filter(
    ({ nama }) => !setengahJadi.some((awalan) => nama.startsWith(awalan)),
  );
  periksaPemakaianPrivat(parser, kelas);
  parser.maju();
  const simpul: Kelas = {
    turunan,
    anggota,
    baris: kata.baris,
    kolom: kata.kolom,
    akhirBaris: akhir.baris,
    akhirKolom: akhir.kolom,
  };
  if (kataTurunan !== null) {
    simpul.turunanBaris = kataTurunan.baris;
    simpul.turunanKolom = kataTurunan.kolom;
  }
  if (nama !== null) {
    simpul.namaBaris = nama.baris;
    simpul.namaKolom = nama.kolom;
  }
  return simpul;
}

function parseKelasDasar(parser: KeadaanParser, kataTurunan: Token): Ekspresi {
  if (parser.cek("LBRACE")) {
    throw galatDi(
      kataTurunan,
      "Diharapkan kelas dasar setelah 'turunan' (mis. \"kelas Anjing turunan Hewan { }\")",
    );
  }
  const rantaiLuar = parser.mulaiRantai();
  const dasar = parser.parsePrimary();
  parser.akhiriRantai(rantaiLuar, 0);
  return dasar;
}

function parseDaftarAnggota(parser: KeadaanParser, kelas: BadanKelas): AnggotaKelas[] {
  const daftar: AnggotaKelas[] = [];
  const luar = parser.bagian;
  while (!parser.cek("RBRACE")) {
    parser.bagian = { awal: parser.posisi, sebelum: -1, jenis: "anggota", luar };
    if (parser.apakahSelesai()) {
      laporkan(parser, parser.galatDitemukan("Diharapkan '}' untuk menutup badan kelas"));
      break;
    }
    const anggota = parser.bolehGagal
      ? parseAnggotaPulih(parser, kelas)
      : parseAnggotaKelas(parser, kelas);
    if (anggota === null) continue;
    const akhir = parser.tokens[parser.posisi - 1];
    anggota.akhirBaris = akhir.baris;
    anggota.akhirKolom = akhir.kolom;
    daftar.push(anggota);
  }
  parser.bagian = luar;
  return daftar;
}

function parseAnggotaPulih(parser: KeadaanParser, kelas: BadanKelas): AnggotaKelas | null {
  const awal = parser.posisi;
  const konteks = parser.simpanKonteks();
  const pemakaian = kelas.pakai.length;
  try {
    return parseAnggotaKelas(parser, kelas);
  } catch (galat) {
    if (!(galat instanceof KesalahanParser)) throw galat;
    parser.pulihkanKonteks(konteks);
    // A part of the member may be read again, and must not count its private names twice.
    kelas.pakai.length = pemakaian;
    parser.catatGalat(galat);
    return pulihkanAnggotaKelas(parser, awal, galat);
  }
}

/** A private name that this class does not declare may still belong to a class around it. */
function periksaPemakaianPrivat(parser: KeadaanParser, kelas: KelasTerbuka): void {
  const luar = parser.tumpukanKelas.at(-1);
  for (const pemakaian of kelas.pakai) {
    if (kelas.deklarasi.has(pemakaian.nama)) continue;
    if (luar !== undefined) {
      luar.pakai.push(pemakaian);
      continue;
    }
    const { nama } = pemakaian;
    laporkan(
      parser,
      galatDi(
        pemakaian,
        `Nama privat "${nama}" tidak dideklarasikan di kelas mana pun. Deklarasikan sebagai field atau metode di badan kelas (mis. "${nama} = nilai;")`,
      ),
    );
  }
}

/** The strict parse stops at an error, the tolerant one notes it. */
function laporkan(parser: KeadaanParser, galat: KesalahanParser): void {
  if (!parser.toleran) throw galat;
  parser.catatGalat(galat);
}

// `induk`

/** Reads `induk(...)` or a member of `induk`, inside a class member. */
export function parseInduk(parser: KeadaanParser): Ekspresi {
  const kata = parser.maju();
  const { baris, kolom } = kata;
  const konteks = parser.konteksInduk;
  if (konteks === INDUK_TERLARANG) {
    throw galatDi(
      kata,
      "'induk' tidak boleh dipakai di kunci terhitung kelas: kunci dihitung di luar anggota kelas",
    );
  }
  if (parser.cek("TITIK") || parser.cek("LBRACKET")) {
    const anggota = parser.tokenBerikutnya();
    if (parser.cek("TITIK") && anggota?.tipe === "PRIVAT") {
      throw galatDi(
        anggota,
        `Anggota privat tidak dapat diakses lewat 'induk' (JavaScript menolaknya): tulis "ini.${anggota.nilai}"`,
      );
    }
    return parsePostfix(parser, { tipe: "Induk", baris, kolom }, kata);
  }
  if (!parser.cek("LPAREN")) {
    throw galatDi(
      kata,
      '\'induk\' harus dipakai sebagai "induk(...)" (di konstruktor) atau "induk.nama" (anggota kelas induk)',
    );
  }
  if (!konteks?.turunan) {
    throw galatDi(
      kata,
      "'induk(...)' hanya sah di konstruktor kelas yang memakai 'turunan' (kelas ini tidak punya kelas induk)",
    );
  }
  if (!konteks.konstruktor) {
    throw galatDi(
      kata,
      "'induk(...)' hanya boleh dipanggil langsung di dalam 'konstruktor' (atau fungsi panah di dalamnya). Untuk metode induk tulis \"induk.nama(...)\"",
    );
  }
  const { argumen, argumenBernama } = parseArgumenPanggilan(parser, kata);
  if (argumenBernama.length > 0) {
    throw galatDi(
      kata,
      "Argumen bernama tidak didukung pada 'induk(...)': konstruktor induk menerima argumen posisional",
    );
  }
  return parsePostfix(parser, { tipe: "PanggilanInduk", argumen, baris, kolom }, kata);
}
