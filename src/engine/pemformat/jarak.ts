/** Decides which neighbouring tokens of a line are joined and which have one space between them. */

import { apakahKodeNama } from "../inti/leksikal.ts";
import {
  apakahDalamOperator,
  apakahTitikAkses,
  type TipeToken,
  type Token,
} from "../inti/token.ts";
import { tokenisasi } from "../inti/tokenizer.ts";
import type { Indentasi } from "./indentasi.ts";
import type { Baris, PeranToken, PotonganToken } from "./pemindai.ts";

/** What is written in front of each piece of a line; undefined where nothing was decided. */
export type JarakBaris = ("" | " " | undefined)[];

/** A token with what its surroundings say about it. */
export interface PandanganToken {
  teks: string;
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
const TITIK = 46;
const GARIS_MIRING = 47;
const TANDA_MENYATU: ReadonlySet<number> = new Set(
  [..."+-*%=<>!?"].map((tanda) => tanda.charCodeAt(0)),
);
const TANPA_JARAK: JarakBaris = [];

/** Whether two texts may be joined, by their kinds and texts: reading them again costs a lexer run. */
const ingatan = new Map<string, boolean>();

/**
 * One entry for each line. The first token of a line and one behind a comment get no decision: the
 * white space in front of them stays.
 */
export function hitungJarak(
  baris: readonly Baris[],
  indentasi: readonly Indentasi[],
): JarakBaris[] {
  const pengukur = new PengukurJarak();
  return baris.map((satu, i) => {
    switch (indentasi[i].jenis) {
      case "kode":
        return pengukur.baca(satu);
      case "mentah":
        pengukur.putus();
        return TANPA_JARAK;
      default:
        return TANPA_JARAK;
    }
  });
}

class PengukurJarak {
  /** The first frame is the program and stays. */
  private readonly tumpukan: Kerangka[] = [{ tanya: 0, blok: true }];
  private sebelumnya: PandanganToken | null = null;

  /** What follows has nothing to do with the last token. */
  putus(): void {
    this.sebelumnya = null;
  }

  baca({ potongan }: Baris): JarakBaris {
    const hasil: JarakBaris = new Array(potongan.length);
    /** Only white space lies between the last token and this piece, or not even that. */
    let sebelah = false;
    let rapat = false;
    for (let i = 0; i < potongan.length; i++) {
      const satu = potongan[i];
      if (satu.jenis === "token") {
        const { sebelumnya } = this;
        const kini = this.pandang(satu, rapat);
        if (sebelah && sebelumnya) {
          const satukan = aturan(sebelumnya, kini) === "rapat" && amanDirapatkan(sebelumnya, kini);
          hasil[i] = satukan ? "" : " ";
        }
        this.sebelumnya = kini;
        sebelah = true;
        rapat = true;
      } else if (satu.jenis === "zona-teks") {
        this.putus();
      } else {
        rapat = false;
        if (satu.jenis !== "spasi") sebelah = false;
      }
    }
    return hasil;
  }

  private pandang({ teks, token, peran }: PotonganToken, rapat: boolean): PandanganToken {
    const { sebelumnya } = this;
    const tipe = this.tipeDiTempat(token, peran);
    let tanda: TandaToken | null = null;
    switch (tipe) {
      case "OPERATOR":
        if (teks === "=") {
          if (rapat && apakahPenugasanLogis(sebelumnya)) tanda = "logis";
        } else if (teks === "+" || teks === "-" || teks === "!") {
          if (!sebelumnya || !apakahAkhirOperan(sebelumnya)) tanda = "unari";
        }
        break;
      case "TANYA":
        this.teratas().tanya++;
        break;
      case "TITIK_DUA": {
        const kerangka = this.teratas();
        if (kerangka.tanya > 0) {
          kerangka.tanya--;
          tanda = "kondisional";
        }
        break;
      }
      case "LPAREN":
      case "LBRACKET":
      case "LBRACE":
        this.tumpukan.push({ tanya: 0, blok: peran === "pembuka-blok" });
        break;
      case "RPAREN":
      case "RBRACKET":
      case "RBRACE":
        if (tipe === "RBRACE" && !this.teratas().blok) tanda = "objek";
        if (this.tumpukan.length > 1) this.tumpukan.pop();
        break;
    }
    return { teks, token, peran, tipe, tanda };
  }

  /** Words are names, keywords or operators by their place. */
  private tipeDiTempat(token: Token, peran: PeranToken): TipeToken {
    const { tipe } = token;
    const { sebelumnya } = this;
    switch (tipe) {
      case "KATA_KUNCI":
      case "OPERATOR_KATA":
      case "BOOLEAN":
      case "LITERAL_KOSONG":
        return sebelumnya && apakahTitikAkses(sebelumnya.tipe) ? "IDENTIFIER" : tipe;
      case "IDENTIFIER":
        if (peran === "kata-kunci" || peran === "awal-klausa") return "KATA_KUNCI";
        return apakahDalamOperator(sebelumnya?.token, token) ? "OPERATOR_KATA" : tipe;
      default:
        return tipe;
    }
  }

  private teratas(): Kerangka {
    return this.tumpukan[this.tumpukan.length - 1];
  }
}

/** What looks best between two tokens; the first rule that applies decides. */
export function aturan(kiri: PandanganToken, kanan: PandanganToken): "rapat" | "spasi" {
  if (kanan.tanda === "logis") return "rapat";
  if (kanan.tipe === "OPERATOR" && (kanan.teks === "++" || kanan.teks === "--")) return "rapat";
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
  if (kiri.tanda === "unari")
    return kiri.teks !== "!" && kanan.tipe === "OPERATOR" ? "spasi" : "rapat";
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

/** Whether the lexer reads the two tokens unchanged when nothing stands between them. */
export function amanDirapatkan(kiri: PandanganToken, kanan: PandanganToken): boolean {
  if (!dapatMenyatu(kiri, kanan)) return true;
  if (apakahBerbagian(kiri.tipe) || apakahBerbagian(kanan.tipe)) return false;
  // The lexer would tell them apart, but a reader takes "1." for the beginning of a fraction.
  if (kanan.tipe === "TITIK" && /^[0-9_]+$/.test(kiri.teks)) return false;
  const kunci = `${kiri.token.tipe}\0${kiri.teks}\0${kanan.token.tipe}\0${kanan.teks}`;
  const diingat = ingatan.get(kunci);
  if (diingat !== undefined) return diingat;
  const aman = terbacaSama(kiri, kanan);
  if (ingatan.size > MAKS_INGATAN) ingatan.clear();
  ingatan.set(kunci, aman);
  return aman;
}

function apakahPenugasanLogis(kata: PandanganToken | null): boolean {
  if (kata?.tipe !== "OPERATOR_KATA") return false;
  return kata.teks === "atau" || kata.teks === "dan" || kata.teks === "bila_kosong";
}

/** Whether an operand can end with this token, so that a sign behind it has two operands. */
function apakahAkhirOperan({ tipe, tanda }: PandanganToken): boolean {
  switch (tipe) {
    case "IDENTIFIER":
    case "ANGKA":
    case "STRING":
    case "REGEX":
    case "TEMPLATE":
    case "HTML_BLOK":
    case "BOOLEAN":
    case "LITERAL_KOSONG":
    case "PRIVAT":
    case "RPAREN":
    case "RBRACKET":
      return true;
    default:
      return tanda === "objek";
  }
}

function apakahDapatDipanggil(tipe: TipeToken): boolean {
  return tipe === "IDENTIFIER" || tipe === "PRIVAT" || tipe === "RPAREN" || tipe === "RBRACKET";
}

function apakahDapatDiindeks(tipe: TipeToken): boolean {
  return apakahDapatDipanggil(tipe) || tipe === "STRING" || tipe === "TEMPLATE";
}

/** Its value is a list of parts, which two readings never share. */
function apakahBerbagian(tipe: TipeToken): boolean {
  return tipe === "TEMPLATE" || tipe === "HTML_BLOK";
}

/** Whether the characters that would meet could belong to one token. */
function dapatMenyatu(kiri: PandanganToken, kanan: PandanganToken): boolean {
  const akhir = kiri.teks.charCodeAt(kiri.teks.length - 1);
  const awal = kanan.teks.charCodeAt(0);
  // Of the words, only a number reads on over a point.
  if (akhir === TITIK) return kanan.tipe === "ANGKA";
  if (awal === TITIK) return kiri.tipe === "ANGKA";
  if (apakahKodeNama(akhir) && apakahKodeNama(awal)) return true;
  if (akhir === GARIS_MIRING || awal === GARIS_MIRING) return true;
  return TANDA_MENYATU.has(akhir) && TANDA_MENYATU.has(awal);
}

function terbacaSama(kiri: PandanganToken, kanan: PandanganToken): boolean {
  let terbaca: Token[];
  try {
    terbaca = tokenisasi(kiri.teks + kanan.teks);
  } catch {
    return false;
  }
  return terbaca.length === 3 && apakahSama(terbaca[0], kiri) && apakahSama(terbaca[1], kanan);
}

function apakahSama(terbaca: Token, { token }: PandanganToken): boolean {
  return terbaca.tipe === token.tipe && terbaca.nilai === token.nilai;
}
