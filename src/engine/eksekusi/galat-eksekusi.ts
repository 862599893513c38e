/** A program that failed while it ran. */
export class KesalahanEksekusi extends Error {
  override readonly name = "KesalahanEksekusi";
  readonly baris: number | undefined;
  readonly berkas: string | undefined;
  /** The name of the error that the program raised. */
  readonly jenisAsli: string | undefined;
  override readonly cause: unknown;
  /** Stopped by the user, or by a time limit. */
  dihentikan = false;
  batasWaktu = false;

  constructor(pesan: string, baris?: number, cause?: unknown, berkas?: string) {
    const letak = berkas === undefined ? `baris ${baris}` : `berkas ${berkas}, baris ${baris}`;
    super(baris === undefined ? pesan : `${pesan} (${letak})`);
    this.baris = baris;
    this.berkas = berkas;
    this.cause = cause;
    this.jenisAsli = cause instanceof Error ? cause.name : undefined;
  }
}
