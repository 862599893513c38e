import type { AnggotaGalat } from "../simpul.ts";
import type { Token } from "../token.ts";
import type { KeadaanParser } from "./keadaan.ts";
import type { KesalahanParser } from "./kesalahan.ts";
import { cariLanjutan } from "./lanjutan.ts";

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
  cariLanjutan(parser, awal, galat);
  return nodeAnggotaGalat(parser, awal, galat);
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
