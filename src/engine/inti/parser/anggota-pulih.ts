import type { AnggotaGalat } from "../simpul.ts";
import type { Token } from "../token.ts";
import type { KeadaanParser } from "./keadaan.ts";
import type { KesalahanParser } from "./kesalahan.ts";

const PENANDA: ReadonlySet<string> = new Set(["statis", "asinkron", "pembangkit", "ambil", "atur"]);

/**
 * Moves the cursor past a member that failed to parse, so that the tolerant parse keeps the rest of
 * the class, and gives the record that stands in for it. `awal` is the index of its first token.
 */
export function pulihkanAnggotaKelas(
  parser: KeadaanParser,
  awal: number,
  galat: KesalahanParser,
): AnggotaGalat {
  parser.posisi = cariLanjutan(parser, awal);
  return nodeAnggotaGalat(parser, awal, galat);
}

/** Braces count from the class body, which has depth 1. */
function cariLanjutan(parser: KeadaanParser, awal: number): number {
  const { tokens, posisi } = parser;
  const akhir = tokens.length - 1;
  if (tokens[posisi].baris > tokens[awal].baris) {
    // The member was most likely meant to end with the line before the error.
    let awalBaris = posisi;
    while (awalBaris - 1 > awal && tokens[awalBaris - 1].baris === tokens[posisi].baris)
      awalBaris--;
    if (tokens[awalBaris].tipe !== "RBRACE" && kedalamanKurawal(tokens, awal, awalBaris) === 1) {
      return Math.max(awalBaris, awal + 1);
    }
  }
  let kedalaman = kedalamanKurawal(tokens, awal, posisi);
  let i = posisi;
  for (; i < akhir; i++) {
    const { tipe } = tokens[i];
    if (tipe === "LBRACE") kedalaman++;
    if (tipe === "RBRACE") {
      if (kedalaman === 1) break;
      kedalaman--;
    }
    if (kedalaman === 1 && (tipe === "RBRACE" || tipe === "TITIK_KOMA")) {
      i++;
      break;
    }
  }
  return Math.min(Math.max(i, awal + 1), akhir);
}

function kedalamanKurawal(tokens: readonly Token[], dari: number, sampai: number): number {
  let kedalaman = 1;
  for (let i = dari; i < sampai; i++) {
    if (tokens[i].tipe === "LBRACE") kedalaman++;
    else if (tokens[i].tipe === "RBRACE" && kedalaman > 1) kedalaman--;
  }
  return kedalaman;
}

function nodeAnggotaGalat(
  parser: KeadaanParser,
  awal: number,
  galat: KesalahanParser,
): AnggotaGalat {
  const { tokens } = parser;
  const { baris, kolom } = tokens[awal];
  const simpul: AnggotaGalat = {
    jenis: "galat",
    pesan: galat.message,
    baris,
    kolom,
    akhirBaris: baris,
    akhirKolom: kolom,
  };
  let i = awal;
  while (apakahPenanda(tokens[i]) && apakahNamaAnggota(tokens[i + 1])) i++;
  const kunci = tokens[i];
  if (!apakahNamaAnggota(kunci) || (i === awal && apakahPenanda(kunci))) return simpul;
  simpul.kunci = kunci.nilai;
  simpul.jenisKunci = kunci.tipe === "PRIVAT" ? "privat" : "nama";
  simpul.kunciBaris = kunci.baris;
  simpul.kunciKolom = kunci.kolom;
  simpul.mungkinMetode = tokens[i + 1].tipe === "LPAREN";
  return simpul;
}

function apakahPenanda(token: Token): boolean {
  return typeof token.nilai === "string" && token.tipe !== "STRING" && PENANDA.has(token.nilai);
}

function apakahNamaAnggota(
  token: Token | undefined,
): token is Token & { tipe: "IDENTIFIER" | "KATA_KUNCI" | "PRIVAT"; nilai: string } {
  return token?.tipe === "IDENTIFIER" || token?.tipe === "KATA_KUNCI" || token?.tipe === "PRIVAT";
}
