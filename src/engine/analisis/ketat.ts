// What the analyzer finds keeps a program from running in strict mode, and some of it a site from being built.
import { KesalahanProgram } from "../kesalahan.ts";
import type { Temuan } from "./konteks.ts";

/** The findings of a strict compile as one error. The message carries no position of its own. */
export class KesalahanAnalisis extends KesalahanProgram {
  override readonly name = "KesalahanAnalisis";
  readonly jenis: string;
  /** All findings, the first one included. */
  readonly temuan: Temuan[];

  constructor(
    pesan: string,
    baris: number | undefined,
    kolom: number | undefined,
    jenis: string,
    temuan: Temuan[] = [],
  ) {
    super(pesan, { baris, kolom, berkas: temuan[0]?.berkas }, pesan);
    this.jenis = jenis;
    this.temuan = temuan;
  }
}

/** Throws the first finding, with the others attached; does nothing when there is none. */
export function jadikanError(
  daftar: readonly Temuan[],
  alasan = " [mode ketat: peringatan dijadikan error]",
): void {
  const [pertama, ...lain] = daftar;
  if (!pertama) return;
  const tambahan =
    lain.length > 0 ? ` (+${lain.length} temuan lain; daftar lengkap di galat.temuan)` : "";
  throw new KesalahanAnalisis(
    `${pertama.pesan}${tambahan}${alasan}`,
    pertama.baris,
    pertama.kolom,
    pertama.jenis,
    daftar.map(({ rincian: _, ...temuan }) => temuan),
  );
}
