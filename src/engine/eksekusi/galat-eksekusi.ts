/** How a run fails: whatever the program threw becomes one error that names its file and line. */
import { KesalahanProgram } from "../kesalahan.ts";
import { PREFIKS_BARIS } from "../kompilasi/unit.ts";
import { KesalahanPemanggilKomponen } from "../komponen/perender.ts";
import { letakDiStack, pencariSumber } from "./evaluasi.ts";
import type { GalatProgram } from "./pesan.ts";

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
  galat: GalatProgram,
  peta: ReadonlyMap<string, readonly number[]>,
  namaProgram: string,
  sebab: unknown = sebabDari(galat),
): KesalahanEksekusi {
  const { jenis, pesan, stack, penghenti } = galat;
  const dihentikan = penghenti === "pengguna";
  const cariSumber = pencariSumber(peta, PREFIKS_BARIS);
  const [letak] = dihentikan ? [] : letakDiStack(stack ?? "").flatMap((l) => cariSumber(l) ?? []);
  const berkas = letak?.sumber === namaProgram ? undefined : letak?.sumber;
  const tanpaJenis = jenis === "Error" || pesan.startsWith(jenis) || penghenti !== undefined;
  const teks = tanpaJenis ? pesan : `${jenis}: ${pesan}`;
  const hasil = new KesalahanEksekusi(teks, letak?.baris, sebab, berkas);
  hasil.dihentikan = dihentikan;
  hasil.batasWaktu = penghenti === "waktu";
  hasil.pesanAsli = pesan;
  hasil.statusHttp = galat.statusHttp;
  return hasil;
}

function sebabDari({ jenis, pesan, komponen }: GalatProgram): Error {
  if (komponen) {
    return new KesalahanPemanggilKomponen(komponen.teks, komponen.baris, komponen.berkas);
  }
  return Object.assign(new Error(pesan), { name: jenis });
}
