import { cariKurungBukaHtml, type HasilBlokHtml, pindaiBlokHtml } from "./blok-html.ts";
import { bolehRegexSetelahTeks, type JejakRegex, pindaiRegex } from "./regex.ts";
import { type HasilTemplate, type PemindaiIsi, pindaiTemplate } from "./template-literal.ts";

/**
 * The scans of one text for template literals and html blocks, which hold each other. A block inside
 * another is scanned to find where the outer one ends, and asked for again when the outer one's
 * expressions become tokens: it is kept, so every text is read once.
 */
export class PemindaiBlok implements PemindaiIsi {
  readonly jejakRegex: JejakRegex = { mulai: -1, sampai: -1, bertutup: false, galat: "" };
  private readonly teks: string;
  /** By the index at which the scan of the nested block began. */
  private readonly blokDalam = new Map<number, HasilBlokHtml>();
  private readonly templateDalam = new Map<number, HasilTemplate>();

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

  akhirRegex(garis: number): number {
    if (!bolehRegexSetelahTeks(this.teks, garis)) return garis;
    const hasil = pindaiRegex(this.teks, garis, this.jejakRegex);
    return "galat" in hasil ? garis : hasil.akhir - 1;
  }
}
