/** Cuts JavaScript text into its pieces. Raw JavaScript in a Kawung file is read here and nowhere else. */
import {
  AWAL_TEKS,
  apakahKurungKendali,
  bolehRegexSesudah,
  type JenisKurawal,
  jenisKurawal,
  KATA_JS,
  NILAI,
} from "./garis-miring.ts";
import {
  akhirKomentar,
  akhirString,
  apakahKodeAkhirBaris,
  apakahKodeNama,
  apakahKodeSpasi,
} from "./leksikal.ts";
import { bacaRegexBila, jejakRegexBaru } from "./regex.ts";

/**
 * "templat" is one stretch of a template's text with the signs at both its ends; "penutup" is a "}" that
 * nothing in the text has opened.
 */
export type JenisPotonganJs =
  "kata" | "tanda" | "string" | "templat" | "regex" | "komentar" | "penutup";

const KUTIP_GANDA = 34;
const DOLAR = 36;
const KUTIP_TUNGGAL = 39;
const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const BACKTICK = 96;
const KURAWAL_BUKA = 123;

/** The signs of several characters that decide what a slash behind them is. */
const TANDA_PANJANG = ["...", "=>", "++", "--"];

/** Reads a text from an index on; its public fields tell of the piece that it stands on. */
export class PemindaiJs {
  jenis: JenisPotonganJs = "tanda";
  awal: number;
  /** The index after the piece. */
  akhir: number;
  /** What is no code in it: a comment whole, and a literal without the signs at its ends and its flags. */
  awalIsi: number;
  akhirIsi: number;
  private readonly teks: string;
  private readonly jejakRegex = jejakRegexBaru();
  /** The last piece that is no comment, and the one before it, as they count for a slash. */
  private terakhir = AWAL_TEKS;
  private sebelumItu = AWAL_TEKS;
  /** Whether a line ended since the last piece that is no comment. */
  private barisBaru = false;
  /** For each open "(" whether it holds the head of a control statement. */
  private readonly kurung: boolean[] = [];
  private readonly kurawal: (JenisKurawal | "templat")[] = [];
  /** Whether the last closed bracket was such a head, or a statement block. */
  private pembukaPernyataan = false;

  constructor(teks: string, mulai = 0) {
    this.teks = teks;
    this.awal = mulai;
    this.akhir = mulai;
    this.awalIsi = mulai;
    this.akhirIsi = mulai;
  }

  /** Goes on to the next piece; false at the end of the text. */
  maju(): boolean {
    const { teks } = this;
    let i = this.akhir;
    while (i < teks.length && apakahKodeSpasi(teks.charCodeAt(i))) {
      if (apakahKodeAkhirBaris(teks.charCodeAt(i))) this.barisBaru = true;
      i++;
    }
    this.awal = i;
    if (i >= teks.length) return false;
    const kode = teks.charCodeAt(i);
    if (apakahKodeKata(kode)) {
      while (i < teks.length && apakahKodeKata(teks.charCodeAt(i))) i++;
      this.ambil("kata", i, teks.slice(this.awal, i));
    } else if (kode === KUTIP_GANDA || kode === KUTIP_TUNGGAL) {
      const penutup = akhirString(teks, i);
      const tertutup = teks.charCodeAt(penutup) === kode;
      this.ambil("string", tertutup ? penutup + 1 : penutup, NILAI, penutup);
    } else if (kode === BACKTICK) {
      this.bacaTemplat();
    } else if (kode !== GARIS_MIRING || !(this.bacaKomentar() || this.bacaRegex())) {
      this.bacaTanda();
    }
    return true;
  }

  /** `satuan` is what the piece counts as for a slash behind it. */
  private ambil(
    jenis: JenisPotonganJs,
    akhir: number,
    satuan: string,
    akhirIsi = this.awal + 1,
  ): void {
    this.jenis = jenis;
    this.akhir = akhir;
    this.awalIsi = this.awal + 1;
    this.akhirIsi = akhirIsi;
    this.sebelumItu = this.terakhir;
    this.terakhir = satuan;
    this.barisBaru = false;
  }

  private bacaKomentar(): boolean {
    const { teks, awal } = this;
    const akhir = akhirKomentar(teks, awal, teks.length);
    if (akhir === awal) return false;
    this.jenis = "komentar";
    this.akhir = akhir < 0 ? teks.length : akhir;
    this.awalIsi = awal;
    this.akhirIsi = this.akhir;
    return true;
  }

  private bacaRegex(): boolean {
    const { teks, awal } = this;
    const hasil = bacaRegexBila(this.keputusanRegex(), teks, awal, this.jejakRegex, Infinity);
    if (!hasil || "galat" in hasil) return false;
    this.ambil("regex", hasil.akhir, NILAI, awal + 1 + hasil.badan.length);
    return true;
  }

  private keputusanRegex() {
    return bolehRegexSesudah(KATA_JS, this.terakhir, this.sebelumItu, this.pembukaPernyataan);
  }

  private bacaTanda(): void {
    const { teks, awal, terakhir, sebelumItu } = this;
    const tanda = TANDA_PANJANG.find((satu) => teks.startsWith(satu, awal)) ?? teks.charAt(awal);
    const akhir = awal + tanda.length;
    switch (tanda) {
      case "(":
        this.kurung.push(apakahKurungKendali(KATA_JS, terakhir, sebelumItu));
        break;
      case ")":
        this.pembukaPernyataan = this.kurung.pop() ?? false;
        break;
      case "{":
        this.kurawal.push(jenisKurawal(KATA_JS, terakhir, sebelumItu));
        break;
      case "}": {
        const pembuka = this.kurawal.pop();
        if (pembuka === "templat") {
          this.bacaTemplat();
          return;
        }
        this.pembukaPernyataan = pembuka === "blok";
        this.ambil(pembuka ? "tanda" : "penutup", akhir, tanda);
        return;
      }
      case ":":
        // A label or clause ends here, or a conditional's first value, after which a "{" matters little.
        this.ambil("tanda", akhir, this.kurawal.at(-1) === "ekspr" ? tanda : ";");
        return;
      case "++":
      case "--":
        // Behind a value of the same line it belongs to that value.
        if (!this.barisBaru && this.keputusanRegex() === "tidak") {
          this.ambil("tanda", akhir, NILAI);
          return;
        }
    }
    this.ambil("tanda", akhir, tanda);
  }

  /** Reads from a backtick, or from the "}" of an insertion, to the next insertion or the template's end. */
  private bacaTemplat(): void {
    const { teks } = this;
    let i = this.awal + 1;
    while (i < teks.length) {
      const kode = teks.charCodeAt(i);
      if (kode === BACKTICK) {
        this.ambil("templat", i + 1, NILAI, i);
        return;
      }
      if (kode === DOLAR && teks.charCodeAt(i + 1) === KURAWAL_BUKA) {
        this.kurawal.push("templat");
        this.ambil("templat", i + 2, "(", i);
        return;
      }
      i += kode === GARIS_MIRING_BALIK ? 2 : 1;
    }
    this.ambil("templat", teks.length, NILAI, teks.length);
  }
}

/** The index of the brace that balances one opened before `mulai`, or -1. */
export function akhirBlokJs(teks: string, mulai: number): number {
  const pemindai = new PemindaiJs(teks, mulai);
  while (pemindai.maju()) if (pemindai.jenis === "penutup") return pemindai.awal;
  return -1;
}

/** Letters of other scripts and escapes are part of names too. */
function apakahKodeKata(kode: number): boolean {
  return (
    apakahKodeNama(kode) ||
    kode === DOLAR ||
    kode === GARIS_MIRING_BALIK ||
    (kode >= 128 && !apakahKodeSpasi(kode))
  );
}
