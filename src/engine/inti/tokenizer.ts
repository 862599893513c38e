import { KATA_KUNCI, KATA_KUNCI_KOSONG, KATA_KUNCI_LITERAL } from "../bahasa/kata-kunci.ts";
import { OPERATOR_KATA } from "../bahasa/operator.ts";
import { bacaAngka } from "./angka.ts";
import { BATAS_HTML_BERSARANG } from "./batas.ts";
import { lewatiBlank, rapikanBagianHtml } from "./blok-html.ts";
import {
  type EscapeMentah,
  KesalahanBlokHtml,
  KesalahanTemplate,
  PemindaiBlok,
} from "./blok-mentah.ts";
import { apakahKodeAkhirBaris, apakahKodeNama, bacaEscapeJs, escapeTakPerlu } from "./leksikal.ts";
import {
  apakahKurungKendali,
  bolehRegexSesudah,
  jenisKurawal,
  pindaiRegex,
  terimaRegexSpekulatif,
} from "./regex.ts";
import {
  apakahTitikAkses,
  type BagianEkspresi,
  type BagianHtml,
  type BagianTemplate,
  type EscapeSia,
  TipeToken,
  type Token,
  type TokenTeks,
} from "./token.ts";

type TipeTeks = TokenTeks["tipe"] | typeof TipeToken.STRING;

/** A stretch of the text that holds one expression of a template literal or html block. */
interface Potongan {
  awal: number;
  akhir: number;
  baris: number;
  /** The index of the first character of the line on which the stretch begins. */
  awalBaris: number;
  kedalamanHtml: number;
  pemindai: PemindaiBlok;
}

export class KesalahanTokenizer extends Error {
  override name = "KesalahanTokenizer";
  readonly baris: number;
  readonly kolom: number;

  constructor(pesan: string, baris: number, kolom: number) {
    super(`${pesan} (baris ${baris}, kolom ${kolom})`);
    this.baris = baris;
    this.kolom = kolom;
  }
}

const TAB = 9;
const LF = 10;
const CR = 13;
const SPASI = 32;
const SERU = 33;
const KUTIP_GANDA = 34;
const PAGAR = 35;
const PERSEN = 37;
const KUTIP_TUNGGAL = 39;
const KURUNG_BUKA = 40;
const KURUNG_TUTUP = 41;
const BINTANG = 42;
const TAMBAH = 43;
const KOMA = 44;
const KURANG = 45;
const TITIK = 46;
const GARIS_MIRING = 47;
const NOL = 48;
const SEMBILAN = 57;
const TITIK_DUA = 58;
const TITIK_KOMA = 59;
const LEBIH_KECIL = 60;
const SAMA_DENGAN = 61;
const LEBIH_BESAR = 62;
const TANYA = 63;
const KURUNG_SIKU_BUKA = 91;
const GARIS_MIRING_BALIK = 92;
const KURUNG_SIKU_TUTUP = 93;
const BACKTICK = 96;
const KURAWAL_BUKA = 123;
const KURAWAL_TUTUP = 125;

/** The kind of every word that is no plain name. */
const TIPE_KATA: ReadonlyMap<string, TipeTeks> = new Map([
  ...[...KATA_KUNCI.keys()].map((kata) => [kata, TipeToken.KATA_KUNCI] as const),
  ...[...KATA_KUNCI_LITERAL.keys()].map((kata) => [kata, TipeToken.BOOLEAN] as const),
  ...[...KATA_KUNCI_KOSONG.keys()].map((kata) => [kata, TipeToken.LITERAL_KOSONG] as const),
  ...[...OPERATOR_KATA.keys()].map((kata) => [kata, TipeToken.OPERATOR_KATA] as const),
]);

/** Operators that Kawung writes as words, with what to write instead; the longer one comes first. */
const OPERATOR_DITOLAK: readonly (readonly [string, string])[] = [
  ["&&", 'operator logika "dan" ditulis dengan kata "dan"'],
  ["&", 'operator bitwise "dan" ditulis dengan kata "bit_dan"'],
  ["||", 'operator logika "atau" ditulis dengan kata "atau"'],
  ["|", 'operator bitwise "atau" ditulis dengan kata "bit_atau"'],
  ["^", 'operator bitwise XOR ditulis dengan kata "bit_xor"'],
  ["~", 'operator bitwise NOT ditulis dengan kata "bit_bukan" (mis. bit_bukan x)'],
];

/** The tokens of a text, the last of them `EOF`. Throws `KesalahanTokenizer` at the first error. */
export function tokenisasi(source: string): Token[] {
  return new Tokenizer(source).tokenisasi();
}

/**
 * Reads a whole text, or the stretch of it that holds one expression of a template literal or html
 * block. Positions are always those of the whole text.
 */
export class Tokenizer {
  private readonly source: string;
  private readonly akhir: number;
  private readonly kedalamanHtml: number;
  private readonly pemindai: PemindaiBlok;
  private readonly tokens: Token[] = [];
  /** Index of the next character; `baris` and `awalBaris` always belong to it. */
  private posisi: number;
  private baris: number;
  private awalBaris: number;
  /** The open "(" and the open "{", by their index in `tokens`. */
  private readonly tumpukanKurung: number[] = [];
  private readonly tumpukanKurawal: number[] = [];
  /** The partner of the last ")" or "}" by its index in `tokens`, or -1. */
  private pembukaTerakhir = -1;

  constructor(source: string, potongan?: Potongan) {
    this.source = source;
    this.akhir = potongan?.akhir ?? source.length;
    this.kedalamanHtml = potongan?.kedalamanHtml ?? 0;
    this.pemindai = potongan?.pemindai ?? new PemindaiBlok(source);
    this.posisi = potongan?.awal ?? 0;
    this.baris = potongan?.baris ?? 1;
    this.awalBaris = potongan?.awalBaris ?? 0;
  }

  tokenisasi(): Token[] {
    const { source, akhir } = this;
    for (;;) {
      this.lompatiSpasiDanKomentar();
      const awal = this.posisi;
      if (awal >= akhir) break;
      const kode = source.charCodeAt(awal);
      if ((kode >= 97 && kode <= 122) || kode === 95 || (kode >= 65 && kode <= 90)) {
        this.bacaIdentifierAtauKataKunci(awal);
        continue;
      }
      switch (kode) {
        case KURUNG_BUKA:
          this.tumpukanKurung.push(this.tokens.length);
          this.tambahToken(TipeToken.LPAREN, "(", awal, awal + 1);
          break;
        case KURUNG_TUTUP:
          this.pembukaTerakhir = this.tumpukanKurung.pop() ?? -1;
          this.tambahToken(TipeToken.RPAREN, ")", awal, awal + 1);
          break;
        case KURAWAL_BUKA:
          this.tumpukanKurawal.push(this.tokens.length);
          this.tambahToken(TipeToken.LBRACE, "{", awal, awal + 1);
          break;
        case KURAWAL_TUTUP:
          this.pembukaTerakhir = this.tumpukanKurawal.pop() ?? -1;
          this.tambahToken(TipeToken.RBRACE, "}", awal, awal + 1);
          break;
        case KURUNG_SIKU_BUKA:
          this.tambahToken(TipeToken.LBRACKET, "[", awal, awal + 1);
          break;
        case KURUNG_SIKU_TUTUP:
          this.tambahToken(TipeToken.RBRACKET, "]", awal, awal + 1);
          break;
        case KOMA:
          this.tambahToken(TipeToken.KOMA, ",", awal, awal + 1);
          break;
        case TITIK_KOMA:
          this.tambahToken(TipeToken.TITIK_KOMA, ";", awal, awal + 1);
          break;
        case TITIK_DUA:
          this.tambahToken(TipeToken.TITIK_DUA, ":", awal, awal + 1);
          break;
        case TITIK:
          this.bacaTitik(awal);
          break;
        case KUTIP_GANDA:
        case KUTIP_TUNGGAL:
          this.bacaString(awal, kode);
          break;
        case BACKTICK:
          this.bacaTemplate(awal);
          break;
        case TANYA:
          this.bacaTanya(awal);
          break;
        case GARIS_MIRING:
          if (!this.bacaRegex(awal)) this.bacaOperator(awal, kode);
          break;
        case TAMBAH:
        case KURANG:
        case BINTANG:
        case PERSEN:
        case SAMA_DENGAN:
        case LEBIH_KECIL:
        case LEBIH_BESAR:
        case SERU:
          this.bacaOperator(awal, kode);
          break;
        case PAGAR:
          this.bacaPrivat(awal);
          break;
        default:
          if (kode < NOL || kode > SEMBILAN) this.tolakKarakter(awal);
          this.bacaAngka(awal);
      }
    }
    const kolom = this.posisi - this.awalBaris + 1;
    this.tokens.push({
      tipe: TipeToken.EOF,
      nilai: null,
      baris: this.baris,
      kolom,
      akhirBaris: this.baris,
      akhirKolom: kolom,
    });
    return this.tokens;
  }

  /** Adds a token that lies on the current line, and goes on after it. */
  private tambahToken(tipe: TipeTeks, nilai: string, awal: number, akhir: number): void {
    const { baris, awalBaris } = this;
    this.posisi = akhir;
    this.tokens.push({
      tipe,
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: baris,
      akhirKolom: akhir - awalBaris + 1,
    });
  }

  private gagal(pesan: string, offset: number): never {
    this.majuKe(offset);
    throw new KesalahanTokenizer(pesan, this.baris, this.posisi - this.awalBaris + 1);
  }

  /** Goes on to an index at or after the current one, counting the lines between. */
  private majuKe(offset: number): void {
    const { source } = this;
    for (let i = this.posisi; i < offset; i++) {
      if (source.charCodeAt(i) === LF) {
        this.baris++;
        this.awalBaris = i + 1;
      }
    }
    this.posisi = offset;
  }

  private lompatiSpasiDanKomentar(): void {
    const { source, akhir } = this;
    let i = this.posisi;
    while (i < akhir) {
      const kode = source.charCodeAt(i);
      if (kode === SPASI || kode === TAB || kode === CR) {
        i++;
      } else if (kode === LF) {
        i++;
        this.baris++;
        this.awalBaris = i;
      } else if (kode === GARIS_MIRING) {
        this.posisi = i;
        const sesudah = akhirKomentar(source, i, akhir);
        if (sesudah === i) return;
        if (sesudah < 0) this.gagal("Komentar blok tidak ditutup (butuh penutup */)", i);
        this.majuKe(sesudah);
        i = sesudah;
      } else if (kode === 0x2028 || kode === 0x2029) {
        i++;
      } else {
        break;
      }
    }
    this.posisi = i;
  }

  private bacaIdentifierAtauKataKunci(awal: number): void {
    const { source, akhir } = this;
    let i = awal + 1;
    while (i < akhir && apakahKodeNama(source.charCodeAt(i))) i++;
    const kata = source.slice(awal, i);
    const tipe = TIPE_KATA.get(kata);
    if (tipe !== undefined) {
      this.tambahToken(tipe, kata, awal, i);
    } else if (kata === "html" && this.apakahAwalBlokHtml(awal)) {
      this.bacaBlokHtml(awal);
    } else {
      this.tambahToken(TipeToken.IDENTIFIER, kata, awal, i);
    }
  }

  /** Reads "...", a number that begins with its dot, or a member dot. */
  private bacaTitik(awal: number): void {
    const { source } = this;
    if (source.startsWith("...", awal)) {
      this.tambahToken(TipeToken.SPREAD, "...", awal, awal + 3);
    } else if (apakahDigitDi(source, awal + 1) && !this.sesudahOperand()) {
      this.bacaAngka(awal);
    } else {
      this.tambahToken(TipeToken.TITIK, ".", awal, awal + 1);
    }
  }

  private sesudahOperand(): boolean {
    switch (this.tokens.at(-1)?.tipe) {
      case TipeToken.IDENTIFIER:
      case TipeToken.ANGKA:
      case TipeToken.STRING:
      case TipeToken.RPAREN:
      case TipeToken.RBRACKET:
        return true;
      default:
        return false;
    }
  }

  private bacaAngka(awal: number): void {
    const { source, akhir } = this;
    let i = awal;
    while (i < akhir && source.charCodeAt(i) >= NOL && source.charCodeAt(i) <= SEMBILAN) i++;
    // Most numbers are a few plain digits; only the others need the whole grammar.
    const polos = i === akhir || !(apakahKodeNama(source.charCodeAt(i)) || source[i] === ".");
    if (polos && (source.charCodeAt(awal) !== NOL || i === awal + 1)) {
      this.tambahToken(TipeToken.ANGKA, source.slice(awal, i), awal, i);
      return;
    }
    const hasil = bacaAngka(source, awal);
    if ("galat" in hasil) this.gagal(hasil.galat, hasil.offset);
    this.tambahToken(TipeToken.ANGKA, hasil.nilai, awal, hasil.akhir);
  }

  private bacaTanya(awal: number): void {
    const { source } = this;
    const sesudah = source.charCodeAt(awal + 1);
    if (sesudah === TANYA) {
      this.gagal(
        'Operator "??" tidak dikenal: nullish ditulis dengan kata "bila_kosong" (mis. nama bila_kosong "Anonim")',
        awal,
      );
    }
    if (sesudah === TITIK && !apakahDigitDi(source, awal + 2)) {
      this.tambahToken(TipeToken.TANYA_TITIK, "?.", awal, awal + 2);
    } else {
      this.tambahToken(TipeToken.TANYA, "?", awal, awal + 1);
    }
  }

  private bacaOperator(awal: number, kode: number): void {
    const { source, akhir } = this;
    const sesudah = awal + 1 < akhir ? source.charCodeAt(awal + 1) : 0;
    let panjang = 1;
    if (kode === SAMA_DENGAN) {
      if (sesudah === LEBIH_BESAR) panjang = 2;
    } else if (kode === BINTANG && sesudah === BINTANG) {
      panjang = source.startsWith("=", awal + 2) ? 3 : 2;
    } else if (sesudah === SAMA_DENGAN) {
      if (kode !== SERU) panjang = 2;
    } else if (kode === sesudah && (kode === TAMBAH || kode === KURANG)) {
      if (this.apakahAkhirPernyataan(awal + 2)) panjang = 2;
    }
    this.tambahToken(TipeToken.OPERATOR, source.slice(awal, awal + panjang), awal, awal + panjang);
  }

  /**
   * Whether nothing but the end of a statement, group or item follows: only there are "++" and "--"
   * operators, so that an increment is a statement of its own or the step of a loop.
   */
  private apakahAkhirPernyataan(mulai: number): boolean {
    const i = this.cariKarakterBermakna(mulai);
    return i >= 0 && (i === this.akhir || ";)]},".includes(this.source.charAt(i)));
  }

  /** The index of the next character outside whitespace and comments; -1 when a comment never closes. */
  private cariKarakterBermakna(mulai: number): number {
    const { source, akhir } = this;
    let i = mulai;
    while (i < akhir) {
      const kode = source.charCodeAt(i);
      if (kode === SPASI || kode === TAB || apakahKodeAkhirBaris(kode)) {
        i++;
        continue;
      }
      const sesudah = kode === GARIS_MIRING ? akhirKomentar(source, i, akhir) : i;
      if (sesudah === i || sesudah < 0) return sesudah;
      i = sesudah;
    }
    return akhir;
  }

  private bacaPrivat(awal: number): void {
    const { source, akhir } = this;
    let i = awal + 1;
    while (i < akhir && apakahKodeNama(source.charCodeAt(i))) i++;
    if (i === awal + 1 || apakahDigitDi(source, awal + 1)) this.tolakKarakter(awal);
    this.tambahToken(TipeToken.PRIVAT, source.slice(awal, i), awal, i);
  }

  private bacaString(awal: number, kutip: number): void {
    const { source, akhir } = this;
    let nilai = "";
    const sia: EscapeMentah[] = [];
    /** Everything before this index is in `nilai` already. */
    let tersalin = awal + 1;
    let i = awal + 1;
    for (;;) {
      if (i >= akhir) this.gagal("String tidak ditutup", awal);
      const kode = source.charCodeAt(i);
      if (kode === kutip) break;
      if (kode === GARIS_MIRING_BALIK) {
        const terbaca = bacaEscapeJs(source, i);
        if (!terbaca) this.gagal("String tidak ditutup", awal);
        if ("galat" in terbaca) this.gagal(terbaca.galat, i);
        if (escapeTakPerlu(terbaca, { kutip: source.charAt(awal) })) {
          sia.push({ offset: i, karakter: terbaca.karakter });
        }
        nilai += source.slice(tersalin, i) + terbaca.nilai;
        i += terbaca.maju;
        tersalin = i;
      } else if (kode === LF || kode === CR) {
        this.gagal("String tidak ditutup sebelum akhir baris", awal);
      } else {
        i++;
      }
    }
    if (tersalin === awal + 1) {
      this.tambahToken(TipeToken.STRING, source.slice(tersalin, i), awal, i + 1);
      return;
    }
    nilai += source.slice(tersalin, i);
    const { baris, awalBaris } = this;
    const escapeSia = this.posisikanEscape(sia);
    this.majuKe(i + 1);
    const token = {
      tipe: TipeToken.STRING,
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: this.posisi - this.awalBaris + 1,
    };
    this.tokens.push(escapeSia.length > 0 ? { ...token, escapeSia } : token);
  }

  /** Goes on to each of the escapes, which stand at or after the current position, in order. */
  private posisikanEscape(daftar: readonly EscapeMentah[]): EscapeSia[] {
    return daftar.map(({ offset, karakter }) => {
      this.majuKe(offset);
      return { baris: this.baris, kolom: offset - this.awalBaris + 1, karakter };
    });
  }

  /** Reads a regular expression; false when the slash is a division. */
  private bacaRegex(awal: number): boolean {
    const { source, tokens } = this;
    const terakhir = tokens.at(-1);
    const keputusan = bolehRegexSesudah(terakhir, tokens.at(-2), this.apakahPembukaPernyataan());
    if (keputusan === "tidak") return false;
    const hasil = pindaiRegex(source, awal, this.pemindai.jejakRegex);
    if (keputusan === "spekulatif" && !terimaRegexSpekulatif(source, awal, hasil)) return false;
    if ("galat" in hasil) this.gagal(hasil.galat, awal);
    if (hasil.akhir > this.akhir) {
      this.gagal('Literal regex tidak ditutup dengan "/" (sampai akhir masukan)', awal);
    }
    this.posisi = hasil.akhir;
    tokens.push({
      tipe: TipeToken.REGEX,
      nilai: source.slice(awal, hasil.akhir),
      baris: this.baris,
      kolom: awal - this.awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: hasil.akhir - this.awalBaris + 1,
      badan: hasil.badan,
      bendera: hasil.bendera,
    });
    return true;
  }

  /** Whether the last token closes the head of a control statement, or a statement block. */
  private apakahPembukaPernyataan(): boolean {
    const { tokens, pembukaTerakhir: pembuka } = this;
    if (pembuka < 0) return false;
    const sebelumnya = tokens[pembuka - 1];
    const sebelumItu = tokens[pembuka - 2];
    return tokens.at(-1)?.tipe === TipeToken.RPAREN
      ? apakahKurungKendali(sebelumnya, sebelumItu)
      : jenisKurawal(sebelumnya, sebelumItu) === "blok";
  }

  private bacaTemplate(awal: number): void {
    const { baris, awalBaris } = this;
    const hasil = this.pindaiBlok(() => this.pemindai.template(awal + 1, this.kedalamanHtml));
    if (hasil.akhir >= this.akhir) {
      this.gagal("Template literal tidak ditutup (backtick penutup tidak ditemukan)", awal);
    }
    const nilai = hasil.bagian.map((bagian): BagianTemplate => {
      if (bagian.tipe === "ekspresi") return this.bacaEkspresi(bagian.awal, bagian.akhir);
      if (!bagian.escapeSia) return { tipe: "teks", nilai: bagian.nilai };
      const escapeSia = this.posisikanEscape(bagian.escapeSia);
      return { tipe: "teks", nilai: bagian.nilai, escapeSia };
    });
    this.majuKe(hasil.akhir + 1);
    this.tokens.push({
      tipe: TipeToken.TEMPLATE,
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: this.posisi - this.awalBaris + 1,
    });
  }

  private apakahAwalBlokHtml(awal: number): boolean {
    const terakhir = this.tokens.at(-1);
    if (terakhir && apakahTitikAkses(terakhir.tipe)) return false;
    return awalIsiHtml(this.source, awal) > 0;
  }

  private bacaBlokHtml(awal: number): void {
    const { baris, awalBaris } = this;
    if (this.kedalamanHtml >= BATAS_HTML_BERSARANG) {
      this.gagal(
        `Blok html bersarang terlalu dalam (batas ${BATAS_HTML_BERSARANG} tingkat). Pindahkan bagian dalam ke komponen atau variabel perantara`,
        awal,
      );
    }
    const mulai = awalIsiHtml(this.source, awal);
    const hasil = this.pindaiBlok(() => this.pemindai.blokHtml(mulai, 0));
    if (!hasil || hasil.akhir >= this.akhir) {
      this.gagal(
        'Blok html tidak ditutup: kurung kurawal "{" tidak pernah kembali seimbang sampai akhir file',
        awal,
      );
    }
    const nilai = rapikanBagianHtml(hasil.bagian, hasil.isiMentah).map((bagian): BagianHtml => {
      if (bagian.tipe === "teks") return bagian;
      return this.bacaEkspresi(bagian.offset, bagian.offset + bagian.sumber.length);
    });
    this.majuKe(hasil.akhir + 1);
    this.tokens.push({
      tipe: TipeToken.HTML_BLOK,
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: this.posisi - this.awalBaris + 1,
    });
  }

  /** Runs a raw scan from the current position; its error gets a line and column. */
  private pindaiBlok<T>(pindai: () => T): T {
    try {
      return pindai();
    } catch (galat) {
      if (!(galat instanceof KesalahanTemplate || galat instanceof KesalahanBlokHtml)) throw galat;
      return this.gagal(galat.message, galat.offset);
    }
  }

  /** The tokens of one expression of a template literal or html block; goes on after it. */
  private bacaEkspresi(awal: number, akhir: number): BagianEkspresi {
    this.majuKe(awal);
    const { baris, awalBaris } = this;
    const dalam = new Tokenizer(this.source, {
      awal,
      akhir,
      baris,
      awalBaris,
      kedalamanHtml: this.kedalamanHtml + 1,
      pemindai: this.pemindai,
    });
    const tokens = dalam.tokenisasi();
    this.posisi = akhir;
    this.baris = dalam.baris;
    this.awalBaris = dalam.awalBaris;
    return { tipe: "ekspresi", tokens, baris, kolom: awal - awalBaris + 1 };
  }

  private tolakKarakter(awal: number): never {
    const { source } = this;
    for (const [operator, saran] of OPERATOR_DITOLAK) {
      if (source.startsWith(operator, awal)) {
        this.gagal(`Karakter "${operator}" tidak dikenal: ${saran}`, awal);
      }
    }
    return this.gagal(`Karakter tidak dikenal: "${karakterUtuh(source, awal)}"`, awal);
  }
}

function apakahDigitDi(teks: string, i: number): boolean {
  return i < teks.length && teks.charCodeAt(i) >= NOL && teks.charCodeAt(i) <= SEMBILAN;
}

/**
 * The index after the comment that begins at a slash: the slash itself when none does, -1 when a block
 * comment is not closed before `batas`. A line comment ends before its line end.
 */
function akhirKomentar(teks: string, garis: number, batas: number): number {
  if (teks.startsWith("//", garis)) {
    let i = garis + 2;
    while (i < batas && !apakahKodeAkhirBaris(teks.charCodeAt(i))) i++;
    return i;
  }
  if (!teks.startsWith("/*", garis)) return garis;
  const penutup = teks.indexOf("*/", garis + 2);
  return penutup < 0 || penutup + 2 > batas ? -1 : penutup + 2;
}

/** The index after the "{" that follows the word "html" at an index, or -1. */
function awalIsiHtml(teks: string, html: number): number {
  const kurawal = lewatiBlank(teks, html + "html".length);
  return teks.startsWith("{", kurawal) ? kurawal + 1 : -1;
}

/** The character at an index for a message; half of a surrogate pair is shown as its escape. */
function karakterUtuh(teks: string, i: number): string {
  const kode = teks.codePointAt(i) ?? 0;
  const setengah = kode >= 0xd800 && kode <= 0xdfff;
  return setengah ? `\\u${kode.toString(16).toUpperCase()}` : String.fromCodePoint(kode);
}
