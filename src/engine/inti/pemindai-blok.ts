import { cariKurungBukaHtml, type HasilBlokHtml, pindaiBlokHtml } from "./blok-html.ts";
import { bolehRegexSetelahTeks } from "./garis-miring.ts";
import { akhirKomentar, apakahKodeSpasi } from "./leksikal.ts";
import { bacaRegexBila, type HasilRegex, jejakRegexBaru } from "./regex.ts";
import { type HasilTemplate, type PemindaiIsi, pindaiTemplate } from "./template-literal.ts";

/**
 * The scans of one text for template literals and html blocks, which hold each other. A block inside
 * another is scanned to find where the outer one ends, and asked for again when the outer one's
 * expressions become tokens: it is kept, so every text is read once.
 */
export class PemindaiBlok implements PemindaiIsi {
  readonly jejakRegex = jejakRegexBaru();
  private readonly teks: string;
  /** By the index at which the scan of the nested block began. */
  private readonly blokDalam = new Map<number, HasilBlokHtml>();
  private readonly templateDalam = new Map<number, HasilTemplate>();
  /** Where the last comment ends, and the code before it and the comments directly before it. */
  private komentar = { asal: -1, akhir: -1 };

  constructor(teks: string) {
    this.teks = teks;
  }

  /** Scans an html block from the index after its "{"; null when it is not closed. */
  blokHtml(mulai: number, kedalaman: number): HasilBlokHtml | null {
    const dikenal = this.blokDalam.get(mulai);
    if (dikenal) return dikenal;
    const hasil = pindaiBlokHtml(this.teks, mulai, kedalaman, this);
    if (hasil && kedalaman > 0) this.blokDalam.set(mulai, hasil);
    return hasil;
  }

  /** Scans a template literal from the index after its opening backtick. */
  template(mulai: number, kedalaman: number): HasilTemplate {
    const dikenal = this.templateDalam.get(mulai);
    if (dikenal) return dikenal;
    const hasil = pindaiTemplate(this.teks, mulai, kedalaman, this);
    if (kedalaman > 0) this.templateDalam.set(mulai, hasil);
    return hasil;
  }

  akhirBlokHtml(h: number, kedalaman: number): number | null {
    const isi = cariKurungBukaHtml(this.teks, h);
    if (isi < 0) return -1;
    return this.blokHtml(isi, kedalaman)?.akhir ?? null;
  }

  akhirTemplate(backtick: number, kedalaman: number): number {
    return this.template(backtick + 1, kedalaman).akhir;
  }

  akhirKomentar(garis: number): number {
    const akhir = akhirKomentar(this.teks, garis, this.teks.length);
    if (akhir > garis) this.komentar = { asal: this.akhirKode(garis), akhir };
    return akhir;
  }

  akhirRegex(garis: number): number {
    const hasil = this.regex(garis);
    return hasil && "akhir" in hasil ? hasil.akhir - 1 : garis;
  }

  /** Reads the regular expression at a slash; null when the slash divides. */
  regex(garis: number): HasilRegex | null {
    const { teks, jejakRegex } = this;
    const keputusan = bolehRegexSetelahTeks(teks, this.akhirKode(garis));
    return bacaRegexBila(keputusan, teks, garis, jejakRegex);
  }

  /** The index before the comments that stand directly before this one, else the index itself. */
  private akhirKode(i: number): number {
    const { asal, akhir } = this.komentar;
    if (akhir < 0 || akhir > i) return i;
    let j = akhir;
    while (j < i && apakahKodeSpasi(this.teks.charCodeAt(j))) j++;
    return j === i ? asal : i;
  }
}
