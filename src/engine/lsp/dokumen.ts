/** The text of an open document, and how places in it are named. */
import type { PosisiLsp, RentangLsp } from "./protokol.ts";

/** An edit as "textDocument/didChange" brings it. Without a range the whole text is replaced. */
export interface PerubahanTeks {
  text: string;
  range?: RentangLsp | null;
}

const LF = 10;
const CR = 13;

export class Dokumen {
  readonly uri: string;
  readonly idBahasa: string;
  versi: number;
  private isi: string;
  /** Where each line of `isi` begins; made when a place is first asked for. */
  private indeks: number[] | null = null;

  constructor(uri: string, idBahasa: string, versi: number, teks: string) {
    this.uri = uri;
    this.idBahasa = idBahasa;
    this.versi = versi;
    this.isi = teks;
  }

  get teks(): string {
    return this.isi;
  }

  /** Offsets rise strictly; the first is 0. */
  get awalBaris(): readonly number[] {
    this.indeks ??= hitungAwalBaris(this.isi);
    return this.indeks;
  }

  /** A character beyond the end of its line means the end of that line. */
  offsetDari(line: number, character: number): number {
    if (!Number.isInteger(line) || line < 0) return 0;
    const { awalBaris } = this;
    if (line >= awalBaris.length) return this.isi.length;
    const geser = Number.isInteger(character) && character > 0 ? character : 0;
    return Math.min(awalBaris[line] + geser, this.akhirIsi(line));
  }

  posisiDari(offset: number): PosisiLsp {
    const { awalBaris } = this;
    const di = Math.max(0, Math.min(offset, this.isi.length));
    let rendah = 0;
    let tinggi = awalBaris.length - 1;
    while (rendah < tinggi) {
      const tengah = (rendah + tinggi + 1) >> 1;
      if (awalBaris[tengah] <= di) rendah = tengah;
      else tinggi = tengah - 1;
    }
    return { line: rendah, character: di - awalBaris[rendah] };
  }

  terapkan({ text, range }: PerubahanTeks, versi?: number): void {
    if (range) {
      const a = this.offsetDari(range.start.line, range.start.character);
      const b = this.offsetDari(range.end.line, range.end.character);
      this.isi = this.isi.slice(0, Math.min(a, b)) + text + this.isi.slice(Math.max(a, b));
    } else {
      this.isi = text;
    }
    this.indeks = null;
    if (versi !== undefined && Number.isInteger(versi)) this.versi = versi;
  }

  /** Without its line break; empty for a line that does not exist. */
  teksBaris(line: number): string {
    const awal = this.awalBaris[line];
    return awal === undefined ? "" : this.isi.slice(awal, this.akhirIsi(line));
  }

  /** The offset behind the last character of a line that is no line break. */
  private akhirIsi(line: number): number {
    const awal = this.awalBaris[line];
    let akhir = this.awalBaris[line + 1] ?? this.isi.length;
    while (akhir > awal && apakahPemisah(this.isi.charCodeAt(akhir - 1))) akhir--;
    return akhir;
  }
}

/** A line ends at LF, at CR LF and at a CR alone. */
export function hitungAwalBaris(teks: string): number[] {
  const hasil = [0];
  let lf = teks.indexOf("\n");
  let cr = teks.indexOf("\r");
  while (lf >= 0 || cr >= 0) {
    if (cr < 0 || (lf >= 0 && lf < cr)) {
      hasil.push(lf + 1);
      lf = teks.indexOf("\n", lf + 1);
      continue;
    }
    if (lf === cr + 1) lf = teks.indexOf("\n", lf + 1);
    const akhir = teks.charCodeAt(cr + 1) === LF ? cr + 2 : cr + 1;
    hasil.push(akhir);
    cr = teks.indexOf("\r", akhir);
  }
  return hasil;
}

function apakahPemisah(kode: number): boolean {
  return kode === LF || kode === CR;
}
