// What the analyzer finds keeps a program from running in strict mode, and some of it a site from being built.
import { KesalahanProgram } from "../kesalahan.ts";
import type { Temuan } from "./konteks.ts";

/**
 * Findings as one error. Its message counts the others, for who sees nothing else; its text leaves that to who
 * shows them as well. Neither carries a position of its own.
 */
export class KesalahanAnalisis extends KesalahanProgram {
  override readonly name = "KesalahanAnalisis";
  readonly jenis: string;
  /** All findings, the first one included. */
  readonly temuan: Temuan[];

  constructor([pertama, ...lain]: readonly [Temuan, ...Temuan[]], alasan: string) {
    const { pesan, jenis, baris, kolom, berkas } = pertama;
    const tambahan =
      lain.length > 0 ? ` (+${lain.length} temuan lain; daftar lengkap di galat.temuan)` : "";
    super(pesan + alasan, { baris, kolom, berkas }, pesan + tambahan + alasan);
    this.jenis = jenis;
    this.temuan = [pertama, ...lain].map(({ rincian: _, ...temuan }) => temuan);
  }
}

/** Throws the first finding, with the others attached; does nothing when there is none. */
export function jadikanError(
  [pertama, ...lain]: readonly Temuan[],
  alasan = " [mode ketat: peringatan dijadikan error]",
): void {
  if (pertama) throw new KesalahanAnalisis([pertama, ...lain], alasan);
}
