/*
 * Parses the `pilih` statement, made of `kasus` clauses and at most one `bawaan` clause. awalPilih
 * decides by lookahead whether the word starts a statement at all; parsePilih then reads the head
 * and collects clauses until the closing brace. parseKlausa and parseBadanKlausa both rely on
 * awalKlausaPilih, so the same test that opens a clause also ends the body of the previous one.
 */
import type { KlausaPilih, Pernyataan, Pilih } from "../simpul.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { catatRentangBlok } from "./rentang.ts";

/** `pilih (x)` without a "{" behind it is a call. */
export function awalPilih(parser: KeadaanParser): boolean {
  if (!parser.cekNama("pilih") || parser.tokenBerikutnya()?.tipe !== "LPAREN") return false;
  // The matching ")" is looked up so that a head of any length can be skipped; -1 means that it is
  // never closed, which counts as no `pilih`.
  const penutup = parser.pasanganUmum(parser.posisi + 1);
  return penutup !== -1 && parser.tokens[penutup + 1].tipe === "LBRACE";
}

export function parsePilih(parser: KeadaanParser): Pilih {
  const kata = parser.maju();
  parser.catatPeran(kata, "kata-kunci");
  parser.harapkan("LPAREN", "Diharapkan '(' setelah 'pilih'");
  const diskriminan = parser.parseEkspresi();
  parser.harapkan("RPAREN", "Diharapkan ')' setelah ekspresi 'pilih'");
  const awal = parser.harapkan("LBRACE", "Diharapkan '{' setelah 'pilih (...)'");
  parser.catatPeran(awal, "pembuka-blok");
  const klausa: KlausaPilih[] = [];
  let adaBawaan = false;
  // The end of the input also stops the loop, so an unclosed `pilih` is reported by the `harapkan`
  // for "}" below.
  while (!parser.cek("RBRACE") && !parser.apakahSelesai()) {
    // The second `bawaan` is refused before it is parsed, so the error stands on the word itself.
    // The clause may appear anywhere among the cases, not just last.
    if (adaBawaan && parser.cekNama("bawaan")) {
      throw galatDi(parser.tokenSekarang(), "'bawaan' hanya boleh satu kali di dalam 'pilih'");
    }
    const satu = parseKlausa(parser);
    adaBawaan ||= satu.jenis === "bawaan";
    klausa.push(satu);
  }
  const akhir = parser.harapkan("RBRACE", "Diharapkan '}' untuk menutup 'pilih'");
  catatRentangBlok(klausa, awal, akhir);
  const { baris, kolom } = kata;
  return {
    tipe: "Pilih",
    diskriminan,
    klausa,
    baris,
    kolom,
    akhirBaris: akhir.baris,
    akhirKolom: akhir.kolom,
  };
}

function parseKlausa(parser: KeadaanParser): KlausaPilih {
  if (!awalKlausaPilih(parser)) {
    throw parser.galatDitemukan("Di dalam 'pilih' diharapkan 'kasus nilai:' atau 'bawaan:'");
  }
  const kata = parser.maju();
  parser.catatPeran(kata, "awal-klausa");
  const { baris, kolom } = kata;
  // awalKlausaPilih admits just two words, so whatever is not `bawaan` is `kasus` and needs a
  // value before its colon.
  if (apakahKata(kata, "IDENTIFIER", "bawaan")) {
    const titikDua = parser.harapkan("TITIK_DUA", "Diharapkan ':' setelah 'bawaan'");
    parser.catatPeran(titikDua, "titik-dua-klausa");
    return {
      jenis: "bawaan",
      badan: parseBadanKlausa(parser),
      baris,
      kolom,
      titikDuaBaris: titikDua.baris,
      titikDuaKolom: titikDua.kolom,
    };
  }
  const nilai = parser.parseEkspresi();
  const titikDua = parser.harapkan("TITIK_DUA", "Diharapkan ':' setelah nilai 'kasus'");
  parser.catatPeran(titikDua, "titik-dua-klausa");
  return {
    jenis: "kasus",
    nilai,
    badan: parseBadanKlausa(parser),
    baris,
    kolom,
    titikDuaBaris: titikDua.baris,
    titikDuaKolom: titikDua.kolom,
  };
}

/**
 * The body may be empty. In `kasus 1: kasus 2: f();` the first clause gets no statements and the
 * second gets the call; both remain separate clauses in the node.
 */
function parseBadanKlausa(parser: KeadaanParser): Pernyataan[] {
  const badan: Pernyataan[] = [];
  while (!awalKlausaPilih(parser) && !parser.cek("RBRACE") && !parser.apakahSelesai()) {
    // With a mistake in it a `pilih` fails as a whole, but not where the cure of another one is tried.
    badan.push(parser.percobaan ? parser.parseStatementPulih() : parser.parseStatement());
  }
  return badan;
}

/**
 * A statement inside a clause cannot begin with either word, because parseBadanKlausa would end
 * the body there.
 */
function awalKlausaPilih(parser: KeadaanParser): boolean {
  return parser.cekNama("kasus") || parser.cekNama("bawaan");
}
