/** Decides which neighbouring tokens of a line are joined and which have one space between them. */

import type { PeranToken } from "../inti/parser.ts";
import {
  apakahPenutupNilai,
  apakahTitikAkses,
  apakahTokenKata,
  type TipeToken,
  type Token,
} from "../inti/token.ts";
import { tokenisasi } from "../inti/tokenizer.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { akhirDari, awalDari, BARIS_PER_LANGKAH, type HasilPindai } from "./pemindai.ts";
import type { DaftarPeran } from "./peran.ts";

/**
 * For each piece the number of spaces to be written in front of it; `SELA_TETAP` leaves what stands
 * there. Small numbers side by side: a list of texts takes longer to make than to read the tokens.
 */
export type DaftarSela = Int16Array;

export const SELA_TETAP = -1;

/** A token with what its surroundings say about it. */
export interface PandanganToken {
  token: Token;
  peran: PeranToken;
  /** The lexer's kind, or the one that the word has by its place. */
  tipe: TipeToken;
  tanda: TandaToken | null;
}

export type TandaToken =
  /** An operator in front of its only operand. */
  | "unari"
  /** The colon of a conditional expression. */
  | "kondisional"
  /** The "=" of a logical assignment, which must follow its word directly. */
  | "logis"
  /** A "}" that closes no block. */
  | "objek";

interface Kerangka {
  /** Conditional expressions whose colon is still to come. */
  tanya: number;
  blok: boolean;
}

/** More answers than this are forgotten all at once. */
const MAKS_INGATAN = 20_000;
const TANPA_TOKEN: Token = {
  tipe: "EOF",
  nilai: null,
  baris: 0,
  kolom: 0,
  akhirBaris: 0,
  akhirKolom: 0,
};

/** Whether two texts may be joined, by their kinds and texts: reading them again costs a lexer run. */
const ingatan = new Map<string, boolean>();

/**
 * One entry for each piece. The first token of a line and one beside a comment get no decision: the
 * white space in front of them stays.
 */
export function* hitungJarak(sumber: HasilPindai, peran: DaftarPeran): Bertahap<DaftarSela> {
  const hasil = new Int16Array(sumber.potongan.jumlah).fill(SELA_TETAP);
  const pemandang = new Pemandang();
  for (let i = 0; i < sumber.baris.length; i += BARIS_PER_LANGKAH) {
    jarakBeberapaBaris(sumber, i, peran, pemandang, hasil);
    yield;
  }
  return hasil;
}

/** Of the lines of one step, from the one with this index on. */
function jarakBeberapaBaris(
  sumber: HasilPindai,
  awal: number,
  peran: DaftarPeran,
  pemandang: Pemandang,
  hasil: DaftarSela,
): void {
  const { potongan } = sumber;
  for (const { dari, sampai, mentah } of sumber.baris.slice(awal, awal + BARIS_PER_LANGKAH)) {
    if (mentah) pemandang.putus();
    /** The piece before, if it is a token of the same line. */
    let kiri: Token | null = null;
    for (let i = dari; i < sampai; i++) {
      const kanan = potongan.ambil(i);
      switch (kanan.tipe) {
        case "komentar-baris":
        case "komentar-blok":
          kiri = null;
          break;
        case "zona-teks":
        case "zona-isi":
          pemandang.putus();
          break;
        default: {
          const menempel = kiri !== null && apakahMenempel(kiri, kanan);
          pemandang.baca(kanan, peran.ambil(i), menempel);
          if (kiri) hasil[i] = pemandang.jarak(sumber, menempel);
          kiri = kanan;
        }
      }
    }
  }
}

/** Reads the tokens from the top and knows what each of them is where it stands. */
class Pemandang {
  /** The last two tokens. Their records are used again and again: one for every token costs more. */
  private sebelumnya = tanpaPandangan();
  private terakhir = tanpaPandangan();
  /** The first frame is the program and stays. */
  private readonly tumpukan: Kerangka[] = [{ tanya: 0, blok: true }];

  /** What follows has nothing to do with the tokens before. */
  putus(): void {
    this.terakhir = tanpaPandangan();
  }

  /** `menempel`: nothing stands between this token and the last. */
  baca(token: Token, peran: PeranToken, menempel: boolean): void {
    const tipe = this.tipeDiTempat(token, peran);
    const tanda = this.tandaDari(tipe, token, peran, menempel);
    const kini = this.sebelumnya;
    this.sebelumnya = this.terakhir;
    this.terakhir = kini;
    kini.token = token;
    kini.peran = peran;
    kini.tipe = tipe;
    kini.tanda = tanda;
  }

  /** What is written between the last two tokens; `menempel` as above. */
  jarak(sumber: HasilPindai, menempel: boolean): 0 | 1 {
    const { sebelumnya: kiri, terakhir: kanan } = this;
    // Who writes `--n` means to count down. Apart, the signs would say nothing of it any more, neither
    // to a reader nor to the rule that warns of it.
    if (menempel && apakahNegasi(kiri) && apakahNegasi(kanan)) return 0;
    const rapat =
      aturan(kiri, kanan) === "rapat" && amanDirapatkan(sumber, kiri.token, kanan.token);
    return rapat ? 0 : 1;
  }

  /** Words are names, keywords or operators by their place. */
  private tipeDiTempat(token: Token, peran: PeranToken): TipeToken {
    const { tipe } = token;
    const { terakhir } = this;
    switch (tipe) {
      case "KATA_KUNCI":
      case "OPERATOR_KATA":
      case "BOOLEAN":
      case "LITERAL_KOSONG":
        return apakahTitikAkses(terakhir.tipe) ? "IDENTIFIER" : tipe;
      case "IDENTIFIER":
        if (peran === "kata-kunci" || peran === "awal-klausa") return "KATA_KUNCI";
        // Behind a member's name, too, whatever that word means elsewhere: `a.baru dalam b`.
        return token.nilai === "dalam" && terakhir.tanda !== "objek" && apakahAkhirOperan(terakhir)
          ? "OPERATOR_KATA"
          : tipe;
      default:
        return tipe;
    }
  }

  private tandaDari(
    tipe: TipeToken,
    { nilai }: Token,
    peran: PeranToken,
    menempel: boolean,
  ): TandaToken | null {
    const { terakhir, tumpukan } = this;
    const kerangka = tumpukan[tumpukan.length - 1];
    switch (tipe) {
      case "OPERATOR":
        if (nilai === "=") return menempel && apakahKataPenugasan(terakhir) ? "logis" : null;
        if (nilai !== "+" && nilai !== "-" && nilai !== "!") return null;
        return apakahAkhirOperan(terakhir) ? null : "unari";
      case "TANYA":
        kerangka.tanya++;
        return null;
      case "TITIK_DUA":
        if (kerangka.tanya === 0) return null;
        kerangka.tanya--;
        return "kondisional";
      case "LPAREN":
      case "LBRACKET":
      case "LBRACE":
        tumpukan.push({ tanya: 0, blok: peran === "pembuka-blok" });
        return null;
      case "RPAREN":
      case "RBRACKET":
      case "RBRACE":
        if (tumpukan.length > 1) tumpukan.pop();
        return tipe === "RBRACE" && !kerangka.blok ? "objek" : null;
      default:
        return null;
    }
  }
}

/** What looks best between two tokens; the first rule that applies decides. */
export function aturan(kiri: PandanganToken, kanan: PandanganToken): "rapat" | "spasi" {
  if (kanan.tanda === "logis") return "rapat";
  if (kanan.tipe === "OPERATOR" && (kanan.token.nilai === "++" || kanan.token.nilai === "--")) {
    return "rapat";
  }
  if (kiri.tipe === "SPREAD") return "rapat";
  if (kanan.tipe === "RPAREN" || kanan.tipe === "RBRACKET") return "rapat";
  if (kiri.tipe === "LPAREN" || kiri.tipe === "LBRACKET") return "rapat";
  if (kanan.tipe === "KOMA" || kanan.tipe === "TITIK_KOMA") return "rapat";
  if (kiri.tipe === "KOMA" || kiri.tipe === "TITIK_KOMA") return "spasi";
  if (apakahTitikAkses(kiri.tipe) || apakahTitikAkses(kanan.tipe)) return "rapat";
  if (kanan.tipe === "TITIK_DUA") return kanan.tanda === "kondisional" ? "spasi" : "rapat";
  if (kiri.tipe === "TITIK_DUA") return "spasi";
  if (kiri.tipe === "LBRACE") return kanan.tipe === "RBRACE" ? "rapat" : "spasi";
  if (kanan.tipe === "RBRACE") return "spasi";
  if (kiri.tanda === "unari") {
    return kiri.token.nilai !== "!" && kanan.tipe === "OPERATOR" ? "spasi" : "rapat";
  }
  // A method's key, however it is spelled, is the name of its list of parameters; a computed one stands
  // behind a modifier and is no index.
  if (kanan.tipe === "LPAREN") {
    return kiri.peran === "kunci-metode" || apakahDapatDipanggil(kiri.tipe) ? "rapat" : "spasi";
  }
  if (kanan.tipe === "LBRACKET" && kanan.peran !== "kunci-metode") {
    return apakahDapatDiindeks(kiri.tipe) ? "rapat" : "spasi";
  }
  return "spasi";
}

/** Whether the lexer reads two tokens of a text unchanged when nothing stands between them. */
function amanDirapatkan(sumber: HasilPindai, kiri: Token, kanan: Token): boolean {
  if (!dapatMenyatu(kiri, kanan)) return true;
  if (apakahBerbagian(kiri) || apakahBerbagian(kanan)) return false;
  const [teksKiri, teksKanan] = [kiri, kanan].map((token) =>
    sumber.teks.slice(awalDari(sumber, token), akhirDari(sumber, token)),
  );
  // The lexer would tell them apart, but a reader takes "1." for the beginning of a fraction.
  if (teksKanan === "." && /^[0-9_]+$/.test(teksKiri)) return false;
  const kunci = [kiri.tipe, teksKiri, kanan.tipe, teksKanan].join("\0");
  let aman = ingatan.get(kunci);
  if (aman === undefined) {
    aman = terbacaSama(teksKiri + teksKanan, kiri, kanan);
    if (ingatan.size > MAKS_INGATAN) ingatan.clear();
    ingatan.set(kunci, aman);
  }
  return aman;
}

/** Stands for the token before the first one, which nothing can belong to. */
function tanpaPandangan(): PandanganToken {
  return { token: TANPA_TOKEN, peran: "biasa", tipe: "EOF", tanda: null };
}

function apakahKataPenugasan({ tipe, token: { nilai } }: PandanganToken): boolean {
  if (tipe !== "OPERATOR_KATA") return false;
  return nilai === "atau" || nilai === "dan" || nilai === "bila_kosong";
}

/** Whether an operand can end with this token, so that a sign behind it has two operands. */
function apakahAkhirOperan({ tipe, tanda }: PandanganToken): boolean {
  return apakahPenutupNilai(tipe) || tipe === "PRIVAT" || tanda === "objek";
}

function apakahNegasi({ tanda, token }: PandanganToken): boolean {
  return tanda === "unari" && token.nilai === "-";
}

function apakahMenempel(kiri: Token, kanan: Token): boolean {
  return kiri.akhirBaris === kanan.baris && kiri.akhirKolom === kanan.kolom;
}

function apakahDapatDipanggil(tipe: TipeToken): boolean {
  return tipe === "IDENTIFIER" || tipe === "PRIVAT" || tipe === "RPAREN" || tipe === "RBRACKET";
}

function apakahDapatDiindeks(tipe: TipeToken): boolean {
  return apakahDapatDipanggil(tipe) || tipe === "STRING" || tipe === "TEMPLATE";
}

/** Its value is a list of parts, which two readings never share. */
function apakahBerbagian({ tipe }: Token): boolean {
  return tipe === "TEMPLATE" || tipe === "HTML_BLOK";
}

/** Whether the characters that would meet could belong to one token. */
function dapatMenyatu(kiri: Token, kanan: Token): boolean {
  // Of the words, only a number reads on over a point.
  if (kanan.tipe === "TITIK") return kiri.tipe === "ANGKA";
  if (apakahTitikAkses(kiri.tipe) || kiri.tipe === "SPREAD") return kanan.tipe === "ANGKA";
  // A regular expression begins with a sign and may end in letters.
  if (apakahKataAtauAngka(kiri) || kiri.tipe === "PRIVAT" || kiri.tipe === "REGEX") {
    return apakahKataAtauAngka(kanan) || kanan.tipe === "HTML_BLOK";
  }
  return apakahTanda(kiri.tipe) && (apakahTanda(kanan.tipe) || kanan.tipe === "REGEX");
}

function apakahKataAtauAngka(token: Token): boolean {
  return apakahTokenKata(token) || token.tipe === "ANGKA";
}

function apakahTanda(tipe: TipeToken): boolean {
  return tipe === "OPERATOR" || tipe === "TANYA";
}

function terbacaSama(gabungan: string, kiri: Token, kanan: Token): boolean {
  let terbaca: Token[];
  try {
    terbaca = tokenisasi(gabungan);
  } catch {
    return false;
  }
  const sama = (satu: Token, asli: Token) => satu.tipe === asli.tipe && satu.nilai === asli.nilai;
  return terbaca.length === 3 && sama(terbaca[0], kiri) && sama(terbaca[1], kanan);
}
