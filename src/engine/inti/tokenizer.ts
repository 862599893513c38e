import { KesalahanProgram, type Suntingan } from "../kesalahan.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { bacaAngka } from "./angka.ts";
import { BATAS_HTML_BERSARANG } from "./batas.ts";
import {
  awalIsiHtml,
  dalamHtml,
  penutupHtmlLain,
  pesanPernyataan,
  rapikanBagianHtml,
} from "./blok-html.ts";
import {
  AWAL_TEKS,
  apakahKurungKendali,
  bolehRegexSesudah,
  jenisKurawal,
  KATA_KAWUNG,
  NILAI,
} from "./garis-miring.ts";
import {
  type Gantian,
  type KodeTokenizer,
  karakterDitolak,
  type Penolakan,
  renggangkan,
} from "./karakter-ditolak.ts";
import { kataBahasa } from "./kata.ts";
import { kutipTerbuka } from "./kekeliruan/kutip-terbuka.ts";
import { cariMarkupLepas } from "./kekeliruan/markup-lepas.ts";
import {
  akhirKomentar,
  apakahKodeDigit,
  apakahKodeNama,
  cariKarakterBermakna,
} from "./leksikal.ts";
import { PasanganKurung } from "./pasangan-kurung.ts";
import { PemindaiBlok } from "./pemindai-blok.ts";
import { bacaRegexBila } from "./regex.ts";
import { bacaString, type EscapeMentah } from "./string-literal.ts";
import { awalBaris } from "./tata-letak.ts";
import { KesalahanTemplate } from "./template-literal.ts";
import {
  apakahTitikAkses,
  type BagianEkspresi,
  type BagianHtml,
  type BagianTemplate,
  type EscapeSia,
  type Token,
  type TokenTeks,
} from "./token.ts";

type TipeTeks = TokenTeks["tipe"];

/** A stretch of the text that holds one expression of a template literal or html block. */
interface Potongan {
  awal: number;
  akhir: number;
  baris: number;
  /** The index of the first character of the line on which the stretch begins. */
  awalBaris: number;
  kedalamanHtml: number;
  pemindai: PemindaiBlok;
  /** The line on which the outermost template or html block around it begins. */
  barisLuar: number;
}

interface LetakGalat {
  baris: number;
  kolom: number;
  offset: number;
  barisAwal?: number;
}

interface RincianGalat extends Pick<Penolakan, "kode" | "pengganti"> {
  perbaikan?: readonly Suntingan[];
}

export class KesalahanTokenizer extends KesalahanProgram {
  override name = "KesalahanTokenizer";
  declare readonly kode?: KodeTokenizer;
  declare readonly baris: number;
  declare readonly kolom: number;
  /** The line on which the construct begins that cannot be read; what stands above it is sound. */
  readonly barisAwal: number;
  /** The index of what cannot be read. */
  readonly offset: number;
  /** Can stand there, so that what follows can be read. */
  readonly pengganti?: string;

  constructor(
    pesan: string,
    { offset, barisAwal, ...letak }: LetakGalat,
    { kode, pengganti, perbaikan }: RincianGalat = {},
  ) {
    super(pesan, { kode, ...letak, perbaikan });
    this.barisAwal = barisAwal ?? letak.baris;
    this.offset = offset;
    this.pengganti = pengganti;
  }
}

/** In UTF-16 units, from a question mark to the colon of its choice. */
const PILIHAN_TERPANJANG = 200;

const TAB = 9;
const LF = 10;
const CR = 13;
const SPASI = 32;
const SERU = 33;
const KUTIP_GANDA = 34;
const PAGAR = 35;
const KUTIP_TUNGGAL = 39;
const BINTANG = 42;
const TAMBAH = 43;
const KURANG = 45;
const TITIK = 46;
const GARIS_MIRING = 47;
const NOL = 48;
const SAMA_DENGAN = 61;
const LEBIH_BESAR = 62;
const TANYA = 63;
const BACKTICK = 96;

const OPERATOR = "+-*%=<>!";

/** Few programs have more tokens than one for so many characters. */
const HURUF_PER_TOKEN = 4;

/** What a step reads takes about a millisecond. */
const HURUF_PER_LANGKAH = 10_000;

/** No sign is read by more than it and two that follow. */
const TOKEN_TENGOKAN = 2;

/** After these a dot before a digit is a member dot, and not the start of a number. */
const SEBELUM_TITIK_AKSES = new Set(["IDENTIFIER", "ANGKA", "STRING", "RPAREN", "RBRACKET"]);

/** Plain words that a value follows: `kasus .5:`. As names they have no use for a dot and a digit either. */
const NAMA_SEBELUM_NILAI = new Set(["hasilkan", "hasilkan_dari", "kasus", "dari", "dalam"]);

/** The signs that are a token each, by character code. */
const TANDA: readonly (TipeTeks | undefined)[] = tabelTanda([
  ["(", "LPAREN"],
  [")", "RPAREN"],
  ["{", "LBRACE"],
  ["}", "RBRACE"],
  ["[", "LBRACKET"],
  ["]", "RBRACKET"],
  [":", "TITIK_DUA"],
  [",", "KOMA"],
  [";", "TITIK_KOMA"],
]);

/** The tokens of a text, the last of them `EOF`. Throws `KesalahanTokenizer` at the first error. */
export function tokenisasi(source: string): Token[] {
  return new Tokenizer(source).tokenisasi();
}

/** The same in steps, for long texts. */
export function tokenisasiBertahap(source: string): Bertahap<Token[]> {
  return new Tokenizer(source).tokenisasiBertahap();
}

/**
 * Reads a whole text, or the stretch of it that holds one expression of a template literal or html
 * block. Positions are always those of the whole text.
 */
export class Tokenizer {
  private source: string;
  private akhir: number;
  private readonly kedalamanHtml: number;
  private readonly barisLuar: number | undefined;
  private pemindai: PemindaiBlok;
  /** Made with room for all tokens of most texts: a long list that grows is copied again and again. */
  private readonly tokens: Token[];
  private jumlah = 0;
  /** Index of the next character; `baris` and `awalBaris` always belong to it. */
  private posisi: number;
  private baris: number;
  private awalBaris: number;
  private readonly kurung = new PasanganKurung();

  constructor(source: string, potongan?: Potongan) {
    this.source = source;
    this.akhir = potongan?.akhir ?? source.length;
    this.kedalamanHtml = potongan?.kedalamanHtml ?? 0;
    this.barisLuar = potongan?.barisLuar;
    this.pemindai = potongan?.pemindai ?? new PemindaiBlok(source);
    this.posisi = potongan?.awal ?? 0;
    this.baris = potongan?.baris ?? 1;
    this.awalBaris = potongan?.awalBaris ?? 0;
    this.tokens = new Array<Token>(8 + Math.ceil((this.akhir - this.posisi) / HURUF_PER_TOKEN));
  }

  tokenisasi(): Token[] {
    this.baca(this.akhir);
    return this.selesai();
  }

  /** After an error `gantiSumber` can mend the text, and another call reads on. */
  *tokenisasiBertahap(): Bertahap<Token[]> {
    while (this.posisi < this.akhir) {
      this.baca(Math.min(this.posisi + HURUF_PER_LANGKAH, this.akhir));
      yield;
    }
    return this.selesai();
  }

  /**
   * Goes on with a text that differs from the present one only behind the last token, or after the line
   * `baris`. The last tokens before that are read anew with all of their lines, since what follows a
   * token may decide what it is.
   */
  gantiSumber(source: string, baris: number): void {
    const { tokens } = this;
    let sisa = this.jumlah;
    while (sisa > 0 && tokens[sisa - 1].akhirBaris > baris) sisa--;
    sisa = Math.max(0, sisa - TOKEN_TENGOKAN);
    while (sisa > 0 && tokens[sisa - 1].akhirBaris >= tokens[sisa].baris) sisa--;
    this.mundurKe(sisa);
    this.source = source;
    this.akhir = source.length;
    this.pemindai = new PemindaiBlok(source);
  }

  /** Forgets all tokens but the first `sisa`, as if the text had been read no further. */
  private mundurKe(sisa: number): void {
    while (this.jumlah > sisa) {
      this.kurung.batalkan(this.tokens[--this.jumlah].tipe);
    }
    const terakhir = sisa > 0 ? this.tokens[sisa - 1] : { akhirBaris: 1, akhirKolom: 1 };
    for (; this.baris > terakhir.akhirBaris; this.baris--) {
      const lf = this.awalBaris - 1;
      this.awalBaris = lf === 0 ? 0 : this.source.lastIndexOf("\n", lf - 1) + 1;
    }
    this.posisi = this.awalBaris + terakhir.akhirKolom - 1;
  }

  /** Reads the tokens that begin before an index. */
  private baca(sampai: number): void {
    const { source } = this;
    for (;;) {
      this.lompatiSpasiDanKomentar();
      const awal = this.posisi;
      if (awal >= sampai) return;
      const kode = source.charCodeAt(awal);
      if (apakahKodeDigit(kode)) this.bacaAngka(awal);
      else if (apakahKodeNama(kode)) this.bacaIdentifierAtauKataKunci(awal);
      else this.bacaTanda(awal, kode);
    }
  }

  private selesai(): Token[] {
    const kolom = this.posisi - this.awalBaris + 1;
    this.tambah({
      tipe: "EOF",
      nilai: null,
      baris: this.baris,
      kolom,
      akhirBaris: this.baris,
      akhirKolom: kolom,
    });
    this.tokens.length = this.jumlah;
    return this.tokens;
  }

  private tambah(token: Token): void {
    this.tokens[this.jumlah++] = token;
  }

  private bacaTanda(awal: number, kode: number): void {
    const tanda = kode < TANDA.length ? TANDA[kode] : undefined;
    if (tanda) {
      this.kurung.catat(tanda, this.jumlah);
      this.tambahToken(tanda, this.source[awal], awal, awal + 1);
      return;
    }
    switch (kode) {
      case TITIK:
        this.bacaTitik(awal);
        break;
      case KUTIP_GANDA:
      case KUTIP_TUNGGAL:
        this.bacaString(awal);
        break;
      case BACKTICK:
        this.bacaTemplate(awal);
        break;
      case TANYA:
        this.bacaTanya(awal);
        break;
      case PAGAR:
        this.bacaPrivat(awal);
        break;
      case GARIS_MIRING:
        if (!this.bacaRegex(awal)) this.bacaOperator(awal, kode);
        break;
      default:
        if (!OPERATOR.includes(this.source[awal])) {
          this.tolakKarakter(awal);
        }
        this.bacaOperator(awal, kode);
    }
  }

  /**
   * Adds a token that lies on the current line, and goes on after it. Here as below a token is one
   * literal with its fields in the same order: a spread would give it another shape in memory, and the
   * parser reads tokens of one shape faster.
   */
  private tambahToken(tipe: TipeTeks, nilai: string, awal: number, akhir: number): void {
    const { baris, awalBaris } = this;
    this.posisi = akhir;
    this.tambah({
      tipe,
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: baris,
      akhirKolom: akhir - awalBaris + 1,
    });
  }

  private gagal(pesan: string, offset: number, rincian: Omit<Penolakan, "pesan"> = {}): never {
    const barisAwal = this.barisLuar ?? this.barisSah();
    this.majuKe(offset);
    const { baris, awalBaris } = this;
    const letak = { baris, kolom: offset - awalBaris + 1, offset, barisAwal };
    const perbaikan = rincian.perbaikan && this.suntingan(rincian.perbaikan);
    throw new KesalahanTokenizer(pesan, letak, { ...rincian, perbaikan });
  }

  /** The current line, or the one on which a block of several lines begins that ends here. */
  private barisSah(): number {
    const terakhir = this.jumlah - 1;
    if (terakhir < 0 || this.tokens[terakhir].akhirBaris < this.baris) return this.baris;
    return this.tokens[awalBaris(this.tokens, terakhir)].baris;
  }

  /** Of changes on the current line and below, in their order, each within one line. */
  private suntingan(gantian: readonly Gantian[]): Suntingan[] {
    const { source } = this;
    let { baris, awalBaris } = this;
    let akhirBaris = source.indexOf("\n", awalBaris);
    return gantian.map(({ awal, akhir, teks }) => {
      while (akhirBaris !== -1 && akhirBaris < awal) {
        baris++;
        awalBaris = akhirBaris + 1;
        akhirBaris = source.indexOf("\n", awalBaris);
      }
      const kolom = awal - awalBaris + 1;
      return { baris, kolom, akhirBaris: baris, akhirKolom: akhir - awalBaris + 1, teks };
    });
  }

  private tolakKarakter(offset: number): never {
    const { pesan, ...rincian } = karakterDitolak(this.source, offset);
    this.gagal(pesan, offset, rincian);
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
    const bahasa = kataBahasa(kata);
    // The table's own string, not the slice: comparing it with a constant is comparing two pointers.
    if (bahasa) this.tambahToken(bahasa.tipe, bahasa.teks, awal, i);
    else if (kata === "html" && this.apakahAwalBlokHtml(awal)) this.bacaBlokHtml(awal);
    else {
      if (kata === "Html" || kata === "HTML") this.tolakHtmlBesar(kata, awal);
      this.tambahToken("IDENTIFIER", kata, awal, i);
    }
  }

  /** `kembalikan Html {`: a phone's capital. A class may have that name. */
  private tolakHtmlBesar(kata: string, awal: number): void {
    const sebelum = this.tokens[this.jumlah - 1]?.nilai;
    if (sebelum === "kelas" || sebelum === "turunan" || !this.apakahAwalBlokHtml(awal)) return;
    const perbaikan = [{ awal, akhir: awal + kata.length, teks: "html" }];
    const pesan = `"${kata}" ditulis dengan huruf kecil: html`;
    this.gagal(pesan, awal, { pengganti: "html", perbaikan });
  }

  /** Reads "...", a number that begins with its dot, or a member dot. */
  private bacaTitik(awal: number): void {
    const { source } = this;
    if (source.startsWith("...", awal)) {
      this.tambahToken("SPREAD", "...", awal, awal + 3);
    } else if (apakahKodeDigit(source.charCodeAt(awal + 1)) && !this.sesudahOperand()) {
      this.bacaAngka(awal);
    } else {
      this.tambahToken("TITIK", ".", awal, awal + 1);
    }
  }

  private sesudahOperand(): boolean {
    const terakhir = this.tokens[this.jumlah - 1];
    if (terakhir === undefined || !SEBELUM_TITIK_AKSES.has(terakhir.tipe)) return false;
    return terakhir.tipe !== "IDENTIFIER" || !NAMA_SEBELUM_NILAI.has(terakhir.nilai);
  }

  private bacaAngka(awal: number): void {
    const { source, akhir } = this;
    let i = awal;
    while (i < akhir && apakahKodeDigit(source.charCodeAt(i))) i++;
    // Most numbers are a few plain digits; only the others need the whole grammar.
    const polos = i === akhir || !(apakahKodeNama(source.charCodeAt(i)) || source[i] === ".");
    if (polos && (source.charCodeAt(awal) !== NOL || i === awal + 1)) {
      this.tambahToken("ANGKA", source.slice(awal, i), awal, i);
      return;
    }
    const hasil = bacaAngka(source, awal);
    if ("galat" in hasil) this.gagal(hasil.galat, hasil.offset, hasil);
    this.tambahToken("ANGKA", hasil.nilai, awal, hasil.akhir);
  }

  private bacaTanya(awal: number): void {
    const { source } = this;
    const sesudah = source.charCodeAt(awal + 1);
    if (sesudah === TANYA) {
      const operator = { awal, akhir: awal + 2, teks: "bila_kosong" };
      this.gagal(
        'Operator "??" tidak dikenal: nullish ditulis dengan kata "bila_kosong" (mis. nama bila_kosong "Anonim")',
        awal,
        // `a??.b` is a "?." with one sign too many, `a ?? b : c` a choice.
        /^\?\?(?:\.|[^\n;]*:)/.test(source.slice(awal, awal + PILIHAN_TERPANJANG))
          ? { pengganti: "+ " }
          : { pengganti: "+ ", perbaikan: [renggangkan(source, operator)] },
      );
    }
    if (sesudah === TITIK && !apakahKodeDigit(source.charCodeAt(awal + 2))) {
      this.tambahToken("TANYA_TITIK", "?.", awal, awal + 2);
    } else {
      this.tambahToken("TANYA", "?", awal, awal + 1);
    }
  }

  private bacaOperator(awal: number, kode: number): void {
    const { source } = this;
    const sesudah = source.charCodeAt(awal + 1);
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
    this.tambahToken("OPERATOR", source.slice(awal, awal + panjang), awal, awal + panjang);
  }

  /**
   * Whether nothing but the end of a statement, group or item follows: only there are "++" and "--"
   * operators, so that an increment is a statement of its own or the step of a loop.
   */
  private apakahAkhirPernyataan(mulai: number): boolean {
    const i = cariKarakterBermakna(this.source, mulai, this.akhir);
    return i >= 0 && (i === this.akhir || ";)]},".includes(this.source.charAt(i)));
  }

  private bacaPrivat(awal: number): void {
    const { source, akhir } = this;
    let i = awal + 1;
    while (i < akhir && apakahKodeNama(source.charCodeAt(i))) i++;
    if (i === awal + 1 || apakahKodeDigit(source.charCodeAt(awal + 1))) {
      this.tolakKarakter(awal);
    }
    this.tambahToken("PRIVAT", source.slice(awal, i), awal, i);
  }

  private bacaString(awal: number): void {
    const { baris, awalBaris } = this;
    const hasil = bacaString(this.source, awal, this.akhir);
    if ("galat" in hasil) this.tolakString(hasil.galat, hasil.offset, awal);
    const escapeSia = hasil.escapeSia && this.posisikanEscape(hasil.escapeSia);
    this.majuKe(hasil.akhir);
    const token = {
      tipe: "STRING" as const,
      nilai: hasil.nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: hasil.akhir - this.awalBaris + 1,
    };
    this.tambah(escapeSia ? { ...token, escapeSia } : token);
  }

  private tolakString(pesan: string, offset: number, awal: number): never {
    if (offset !== awal) this.gagal(pesan, offset);
    const { saran, perbaikan } = kutipTerbuka(this.source, awal);
    this.gagal(`${pesan}. ${saran}`, awal, { perbaikan });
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
    const { source, jumlah } = this;
    const keputusan = bolehRegexSesudah(
      KATA_KAWUNG,
      this.satuanDi(jumlah - 1),
      this.satuanDi(jumlah - 2),
      this.apakahPembukaPernyataan(),
    );
    const hasil = bacaRegexBila(keputusan, source, awal, this.pemindai.jejakRegex);
    if (!hasil) return false;
    if ("galat" in hasil) this.tolakRegex(hasil.galat, awal);
    if (hasil.akhir > this.akhir) {
      this.gagal('Literal regex tidak ditutup dengan "/" (sampai akhir masukan)', awal);
    }
    this.posisi = hasil.akhir;
    this.tambah({
      tipe: "REGEX",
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
    const { tokens, jumlah } = this;
    const pembuka = this.kurung.pembukaTerakhir;
    if (pembuka < 0) return false;
    const sebelumnya = this.satuanDi(pembuka - 1);
    const sebelumItu = this.satuanDi(pembuka - 2);
    return tokens[jumlah - 1].tipe === "RPAREN"
      ? apakahKurungKendali(KATA_KAWUNG, sebelumnya, sebelumItu)
      : jenisKurawal(KATA_KAWUNG, sebelumnya, sebelumItu) === "blok";
  }

  /** A token as it counts for a slash behind it. */
  private satuanDi(indeks: number): string {
    const token = this.tokens[indeks];
    if (!token) return AWAL_TEKS;
    switch (token.tipe) {
      case "STRING":
      case "REGEX":
      case "TEMPLATE":
      case "HTML_BLOK":
      case "EOF":
        return NILAI;
      default:
        return token.nilai;
    }
  }

  /** `/ catatan` */
  private mengawaliKomentar(awal: number): boolean {
    const sendiri = this.source.slice(this.awalBaris, awal).trim() === "";
    return sendiri && this.source.charCodeAt(awal + 1) === SPASI;
  }

  private tolakRegex(pesan: string, awal: number): never {
    const akhir = this.jumlah - 1;
    const tag = this.source[awal - 1] === "<" ? cariMarkupLepas(this.tokens, akhir) : null;
    if (!tag && this.mengawaliKomentar(awal)) {
      const perbaikan = [{ awal, akhir: awal + 1, teks: "//" }];
      this.gagal(`${pesan}. Komentar diawali dengan //`, awal, { perbaikan });
    }
    if (!tag) this.gagal(pesan, awal);
    const { baris, kolom } = tag.letak;
    const barisAwal = this.barisLuar ?? this.barisSah();
    const pernyataan = this.kedalamanHtml > 0 ? pesanPernyataan(this.tokens[0].nilai) : null;
    const letak = { baris, kolom, offset: awal, barisAwal };
    const perbaikan = tag.perbaikan ?? this.denganHtml(awal);
    throw new KesalahanTokenizer(pernyataan ?? tag.pesan, letak, { perbaikan });
  }

  /** `b => <li>{{ b }}</li>`, whose markup stands on the line of its end. */
  private denganHtml(garis: number): Suntingan[] | undefined {
    this.majuKe(garis);
    const panah = this.source.lastIndexOf("=>", garis);
    const gantian =
      panah === -1 ? undefined : dalamHtml(this.source.slice(panah, garis + 50), panah);
    const sebaris = gantian && gantian.awal >= this.awalBaris && !gantian.teks.includes("\n");
    return sebaris ? this.suntingan([gantian]) : undefined;
  }

  private bacaTemplate(awal: number): void {
    const { baris, awalBaris } = this;
    const hasil = this.pindaiBlok(() => this.pemindai.template(awal + 1, this.kedalamanHtml));
    if (hasil.akhir >= this.akhir) {
      this.gagal("Template literal tidak ditutup (backtick penutup tidak ditemukan)", awal);
    }
    const nilai = hasil.bagian.map((bagian): BagianTemplate => {
      if (bagian.tipe === "ekspresi") return this.bacaEkspresi(bagian.awal, bagian.akhir, baris);
      if (!bagian.escapeSia) return { tipe: "teks", nilai: bagian.nilai };
      const escapeSia = this.posisikanEscape(bagian.escapeSia);
      return { tipe: "teks", nilai: bagian.nilai, escapeSia };
    });
    this.majuKe(hasil.akhir + 1);
    this.tambah({
      tipe: "TEMPLATE",
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: this.posisi - this.awalBaris + 1,
    });
  }

  private apakahAwalBlokHtml(awal: number): boolean {
    const terakhir = this.tokens[this.jumlah - 1];
    return !(terakhir && apakahTitikAkses(terakhir.tipe)) && awalIsiHtml(this.source, awal) > 0;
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
    if (!hasil || hasil.akhir >= this.akhir) this.tolakHtmlTerbuka(awal);
    const { bagian: rapi, indentasi } = rapikanBagianHtml(hasil.bagian, hasil.isiMentah);
    const nilai = rapi.map((bagian): BagianHtml => {
      if (bagian.tipe === "ekspresi") {
        return this.bacaEkspresi(bagian.offset, bagian.offset + bagian.sumber.length, baris);
      }
      this.majuKe(bagian.offset);
      const kolom = this.posisi - this.awalBaris + 1;
      return { tipe: "teks", nilai: bagian.nilai, baris: this.baris, kolom, indentasi };
    });
    this.majuKe(hasil.akhir + 1);
    this.tambah({
      tipe: "HTML_BLOK",
      nilai,
      baris,
      kolom: awal - awalBaris + 1,
      akhirBaris: this.baris,
      akhirKolom: this.posisi - this.awalBaris + 1,
    });
  }

  /** What is missing of a page belongs at its end, where it is being typed, or where another sign closes it. */
  private tolakHtmlTerbuka(awal: number): never {
    const penutup = penutupHtmlLain(this.source, awal);
    if (penutup) {
      const pesan = `Blok html di baris ${this.baris} belum ditutup: di sini harus ada "}"`;
      this.gagal(pesan, penutup.awal, { perbaikan: [penutup] });
    }
    const sebab =
      'kurung kurawal "{" tidak pernah kembali seimbang sampai akhir file. Tambahkan "}" sesudah isinya';
    if (this.source.indexOf("\n", awal) < 0) this.gagal(`Blok html tidak ditutup: ${sebab}`, awal);
    this.gagal(`Blok html yang dibuka di baris ${this.baris} tidak ditutup: ${sebab}`, this.akhir);
  }

  /** Runs a raw scan from the current position; its error gets a line and column. */
  private pindaiBlok<T>(pindai: () => T): T {
    try {
      return pindai();
    } catch (galat) {
      if (!(galat instanceof KesalahanTemplate)) throw galat;
      const { message, offset, gantian } = galat;
      return this.gagal(message, offset, { perbaikan: gantian && [gantian] });
    }
  }

  /** The tokens of one expression of a template literal or html block; goes on after it. */
  private bacaEkspresi(awal: number, akhir: number, barisBlok: number): BagianEkspresi {
    this.majuKe(awal);
    const { baris, awalBaris } = this;
    const dalam = new Tokenizer(this.source, {
      awal,
      akhir,
      baris,
      awalBaris,
      kedalamanHtml: this.kedalamanHtml + 1,
      pemindai: this.pemindai,
      barisLuar: this.barisLuar ?? barisBlok,
    });
    const tokens = dalam.tokenisasi();
    this.posisi = akhir;
    this.baris = dalam.baris;
    this.awalBaris = dalam.awalBaris;
    return { tipe: "ekspresi", tokens, baris, kolom: awal - awalBaris + 1 };
  }
}

function tabelTanda(baris: readonly (readonly [string, TipeTeks])[]): (TipeTeks | undefined)[] {
  const tabel = new Array<TipeTeks | undefined>(128).fill(undefined);
  for (const [tanda, tipe] of baris) tabel[tanda.charCodeAt(0)] = tipe;
  return tabel;
}
