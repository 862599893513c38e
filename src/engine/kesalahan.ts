/**
 * What the engine's errors have in common. What is wrong and where it is wrong are kept apart, so
 * that whoever shows an error can choose its form, and nobody has to read the wording of a message.
 */

/** A change of the text: what stands from one place up to another one becomes `teks`. */
export interface Suntingan {
  /** From 1, like `kolom`. */
  baris: number;
  kolom: number;
  akhirBaris: number;
  akhirKolom: number;
  teks: string;
}

export interface RincianKesalahan {
  /** Tells apart the errors of one class that callers treat differently. */
  kode?: string;
  /** Only known to whoever read the file. */
  berkas?: string;
  /** From 1, like `kolom`. */
  baris?: number;
  kolom?: number;
  /** What would mend it, where the right text is certain. */
  perbaikan?: readonly Suntingan[];
  /** What the editor calls the change, where what it writes does not tell. */
  judulPerbaikan?: string;
}

export class KesalahanKawung extends Error implements RincianKesalahan {
  /** What is wrong, without the place that `message` names at its end. */
  readonly teks: string;
  readonly kode?: string;
  berkas?: string;
  readonly baris?: number;
  readonly kolom?: number;
  readonly perbaikan?: readonly Suntingan[];
  readonly judulPerbaikan?: string;

  constructor(teks: string, rincian: RincianKesalahan = {}, pesan = denganLetak(teks, rincian)) {
    super(pesan);
    this.teks = teks;
    this.kode = rincian.kode;
    this.berkas = rincian.berkas;
    this.baris = rincian.baris;
    this.kolom = rincian.kolom;
    this.perbaikan = rincian.perbaikan;
    this.judulPerbaikan = rincian.judulPerbaikan;
  }
}

/** Keeps a program from being compiled, or ended its run. */
export class KesalahanProgram extends KesalahanKawung {}

/** What an exception says, whoever raised it. */
export function pesanGalat(galat: unknown): string {
  return galat instanceof Error ? galat.message : String(galat);
}

/** The code by which the file system tells its failures apart, such as "ENOENT". */
export function kodeSistem(galat: unknown): unknown {
  return galat instanceof Error && "code" in galat ? galat.code : undefined;
}

function denganLetak(teks: string, { baris, kolom }: RincianKesalahan): string {
  if (baris === undefined) return teks;
  return `${teks} (baris ${baris}${kolom === undefined ? "" : `, kolom ${kolom}`})`;
}
