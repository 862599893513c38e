import { lanjutanSesudah } from "../kekeliruan/percobaan.ts";
import type { DeklarasiTerselamatkan, Galat, Pernyataan } from "../simpul.ts";
import { mengawaliBaris } from "../tata-letak.ts";
import type { Token } from "../token.ts";
import { BATAS_GALAT_TOLERAN } from "./blok.ts";
import { awalPembangkit } from "./fungsi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { KesalahanParser } from "./kesalahan.ts";
import { cariLanjutan } from "./lanjutan.ts";
import { apakahAwalPola, parsePola } from "./pola.ts";

/** Reads a statement; one that fails becomes a `Galat` node, and reading goes on behind it. */
export function parseStatementToleran(parser: KeadaanParser): Pernyataan {
  const awal = parser.posisi;
  const konteks = parser.simpanKonteks();
  try {
    return parser.parseStatement();
  } catch (galat) {
    if (!(galat instanceof KesalahanParser)) throw galat;
    // With a mistake that can be mended, what follows is read as it will be then.
    const lanjutan = lanjutanSesudah(parser, awal, galat.perbaikan);
    parser.pulihkanKonteks(konteks);
    if (parser.galat.length < BATAS_GALAT_TOLERAN) parser.catatGalat(galat);
    const simpul = simpulGalat(parser.tokens[awal], galat);
    selamatkanDeklarasi(parser, awal, simpul);
    if (lanjutan > awal) parser.posisi = lanjutan;
    else cariLanjutan(parser, awal, galat);
    const akhir = akhirWilayah(parser);
    simpul.akhirBaris = akhir?.baris ?? null;
    simpul.akhirKolom = akhir?.kolom ?? null;
    return simpul;
  }
}

function simpulGalat(awal: Token, galat: KesalahanParser): Galat {
  return {
    tipe: "Galat",
    pesan: galat.message,
    baris: galat.baris,
    kolom: galat.kolom,
    barisAwal: awal.baris,
    kolomAwal: awal.kolom,
    akhirBaris: null,
    akhirKolom: null,
  };
}

/** The next statement begins where the failed one ends; at the end of the text, only ";" or "}" ends one. */
function akhirWilayah(parser: KeadaanParser): { baris: number; kolom: number } | null {
  const kini = parser.tokenSekarang();
  if (kini.tipe !== "EOF") return kini;
  const akhir = parser.tokens[parser.posisi - 1];
  if (akhir?.tipe !== "TITIK_KOMA" && akhir?.tipe !== "RBRACE") return null;
  return { baris: akhir.baris, kolom: akhir.kolom + 1 };
}

// What a failed statement would have declared, so that the editor still knows the names

function selamatkanDeklarasi(parser: KeadaanParser, awal: number, simpul: Galat): void {
  const { tokens } = parser;
  const kata = tokens[awal];
  if (kata.tipe === "KATA_KUNCI" && (kata.nilai === "tetap" || kata.nilai === "ubah")) {
    const target = tokens[awal + 1];
    if (target.tipe === "IDENTIFIER") {
      // `tetap` that is being typed above `konsol.catat(…);` does not declare `konsol`.
      if (mengawaliBaris(tokens, awal + 1)) return;
      simpul.deklarasi = deklarasiDari(target, kata.nilai);
    } else if (apakahAwalPola(target)) {
      const pola = bacaUlangPola(parser, awal + 1);
      const { nilai: kind, baris, kolom } = kata;
      if (pola !== null) simpul.deklarasiPola = { kind, pola, baris, kolom };
    }
    return;
  }
  const indeks = awal + (apakahKata(kata, "KATA_KUNCI", "asinkron") ? 1 : 0);
  const fungsi = indeks + (awalPembangkit(parser, indeks) ? 1 : 0);
  const nama = tokens[fungsi + 1];
  if (apakahKata(tokens[fungsi], "KATA_KUNCI", "fungsi") && nama.tipe === "IDENTIFIER") {
    simpul.deklarasi = deklarasiDari(nama, "fungsi");
  }
}

function deklarasiDari(
  { nilai: nama, baris, kolom }: Token & { nilai: string },
  jenis: DeklarasiTerselamatkan["jenis"],
): DeklarasiTerselamatkan {
  return { nama, jenis, baris, kolom };
}

function bacaUlangPola(parser: KeadaanParser, indeks: number) {
  const pembaca = parser.parserBaru();
  pembaca.posisi = indeks;
  try {
    return parsePola(pembaca, false);
  } catch (galat) {
    if (galat instanceof KesalahanParser) return null;
    throw galat;
  }
}
