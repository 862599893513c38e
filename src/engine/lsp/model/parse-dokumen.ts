/**
 * Parses what is being typed. A statement that lacks its semicolon ends, for the parser, only behind
 * the next one, whose names would then be unknown in the rest of the file. Here it ends with its line.
 */
import { type HasilToleran, type KesalahanParser, parseToleran } from "../../inti/parser.ts";
import { apakahTitikAkses, type Token } from "../../inti/token.ts";
import { jumlahSampai } from "./posisi.ts";

/** Each parse may find statements that were part of a failed one before. */
const MAKS_PERCOBAAN = 4;

/** Keywords that go on with a statement of the lines above. */
const KATA_LANJUTAN = new Set(["atau_jika", "melainkan", "tangkap", "akhirnya"]);
/** Names, for the tokenizer, that begin a statement where they begin a line. */
const KATA_PEMBUKA: ReadonlySet<Token["nilai"]> = new Set(["ekspor", "kelas"]);

/** The errors are those of the tokens as they are. */
export function parseDokumen(tokens: readonly Token[]): HasilToleran {
  const asli = parseToleran(tokens);
  let hasil = asli;
  let kini = tokens;
  for (let i = 0; i < MAKS_PERCOBAAN; i++) {
    const awalBaru = new Set<number>();
    for (const galat of hasil.galat) {
      const awal = awalPernyataan(kini, galat);
      if (awal >= 0) awalBaru.add(awal);
    }
    if (awalBaru.size === 0) break;
    const lama = kini;
    kini = lama.flatMap((token, i) =>
      awalBaru.has(i) ? [...akhirPaksa(lama[i - 1]), token] : [token],
    );
    hasil = parseToleran(kini);
  }
  return { program: hasil.program, galat: asli.galat };
}

/** The index of the token with which a new statement begins at an error; -1 when none does. */
function awalPernyataan(tokens: readonly Token[], { baris, kolom, kode }: KesalahanParser): number {
  const galat = jumlahSampai(tokens, { baris, kolom }, (token) => token) - 1;
  let awal = galat;
  while (awal > 0 && !mengawaliBaris(tokens, awal)) awal--;
  if (awal < 1 || tokens[awal - 1].tipe === "TITIK_KOMA") return -1;
  if (awal < galat && !terbacaSalah(tokens, awal, galat)) return -1;
  const { tipe, nilai } = tokens[awal];
  if (tipe === "KATA_KUNCI") return KATA_LANJUTAN.has(nilai) ? -1 : awal;
  const nama = tipe === "IDENTIFIER" || tipe === "PRIVAT";
  return nama && (KATA_PEMBUKA.has(nilai) || kode === "KURANG_TITIK_KOMA") ? awal : -1;
}

/** Whether the first words of a line went into the statement above, and only the next one failed. */
function terbacaSalah(tokens: readonly Token[], awal: number, galat: number): boolean {
  const sebelum = tokens[galat - 1];
  if (sebelum.tipe === "KATA_KUNCI" && sebelum.nilai === "fungsi") return galat - awal <= 2;
  const sesudahTitik = apakahTitikAkses(tokens[awal - 1].tipe);
  return galat - awal === 1 && (sesudahTitik || KATA_PEMBUKA.has(sebelum.nilai));
}

function mengawaliBaris(tokens: readonly Token[], i: number): boolean {
  return tokens[i - 1].akhirBaris < tokens[i].baris;
}

/** What no statement goes on with, so that the unfinished one fails as before, but here. */
function akhirPaksa({ akhirBaris, akhirKolom }: Token): Token[] {
  const letak = { baris: akhirBaris, kolom: akhirKolom, akhirBaris, akhirKolom };
  return [
    { tipe: "TANYA", nilai: "?", ...letak },
    { tipe: "TITIK_KOMA", nilai: ";", ...letak },
  ];
}
