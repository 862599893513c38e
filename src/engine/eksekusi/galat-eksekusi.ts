/** How a run fails: whatever the program threw becomes one error that names its file and line. */
import { KesalahanProgram } from "../kesalahan.ts";
import { PREFIKS_BARIS } from "../kompilasi/unit.ts";
import { letakDariStack } from "./evaluasi.ts";
import { BatasWaktu, Dihentikan } from "./jam-program.ts";
import { inspeksi } from "./pemformat-nilai.ts";

/** A program that failed while it ran. */
export class KesalahanEksekusi extends KesalahanProgram {
  override readonly name = "KesalahanEksekusi";
  /** The name of the error that the program raised. */
  readonly jenisAsli: string | undefined;
  /** What that error says; the text names its kind too. */
  pesanAsli: string | undefined;
  override readonly cause: unknown;
  /** Stopped by the user, or by a time limit. */
  dihentikan = false;
  batasWaktu = false;
  /** What to answer when the request is at fault, not the program. */
  statusHttp: 400 | 415 | undefined;

  constructor(pesan: string, baris?: number, cause?: unknown, berkas?: string) {
    const letak = berkas === undefined ? `baris ${baris}` : `berkas ${berkas}, baris ${baris}`;
    super(pesan, { berkas, baris }, baris === undefined ? pesan : `${pesan} (${letak})`);
    this.cause = cause;
    this.jenisAsli = cause instanceof Error ? cause.name : undefined;
  }
}

/** `peta` holds the line maps of the program and its libraries by their names. */
export function petakanGalat(
  galat: unknown,
  peta: ReadonlyMap<string, readonly number[]>,
  namaProgram: string,
): KesalahanEksekusi {
  if (galat instanceof BatasWaktu || galat instanceof Dihentikan) {
    const hasil = new KesalahanEksekusi(galat.message, undefined, galat);
    hasil.batasWaktu = galat instanceof BatasWaktu;
    hasil.dihentikan = galat instanceof Dihentikan;
    return hasil;
  }
  const jenis = baca(galat, "name") || "Error";
  const pesan = baca(galat, "message") ?? tampilkan(galat);
  const letak = letakDariStack(baca(galat, "stack"), peta, PREFIKS_BARIS);
  const berkas = letak?.sumber === namaProgram ? undefined : letak?.sumber;
  const teks = jenis === "Error" || pesan.startsWith(jenis) ? pesan : `${jenis}: ${pesan}`;
  const sebab = galat instanceof Error ? galat : new Error(pesan);
  const hasil = new KesalahanEksekusi(teks, letak?.baris, sebab, berkas);
  hasil.pesanAsli = pesan;
  return hasil;
}

/** A program may throw anything, also what throws again when it is read. */
function baca(galat: unknown, nama: string): string | undefined {
  if (typeof galat !== "object" || galat === null) return undefined;
  try {
    const isi: unknown = Reflect.get(galat, nama);
    return isi === undefined ? undefined : bentukTeks(isi);
  } catch {
    return undefined;
  }
}

/** `lempar { kode: 404 };` has a text form that would hide what was thrown. */
function tampilkan(nilai: unknown): string {
  const teks = bentukTeks(nilai);
  return teks.startsWith("[object ") ? inspeksi(nilai) : teks;
}

function bentukTeks(nilai: unknown): string {
  try {
    return String(nilai);
  } catch {
    return inspeksi(nilai);
  }
}
