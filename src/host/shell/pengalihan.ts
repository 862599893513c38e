/** `>` and `>>`: what a command prints goes into a file of the project. */
import { utf8ByteLength } from "../../platform/utf8.ts";
import { getActiveVfs } from "../vfs.ts";
import { BATAS_BERKAS, bacaTeks, diLuarProyek, LUAR_PROYEK } from "./konteks.ts";

/** The file is written when the command has ended, so that it may read the file itself. */
export class KeluaranBerkas {
  /** The output came to the size that a file may have; the rest is lost. */
  penuh = false;
  private readonly berkas: string;
  private readonly bagian: string[];
  private sisaByte: number;
  private readonly saatPenuh = new AbortController();

  private constructor(berkas: string, lama: string) {
    this.berkas = berkas;
    this.bagian = [lama];
    this.sisaByte = BATAS_BERKAS - utf8ByteLength(lama);
  }

  /** Rejects, before the command runs, when its output could not be kept. */
  static async buka(berkas: string, tambah: boolean): Promise<KeluaranBerkas> {
    if (diLuarProyek(berkas)) throw new Error(LUAR_PROYEK);
    const lama = tambah && getActiveVfs().exists(berkas) ? await bacaTeks(berkas) : "";
    if (lama === null) throw new Error("bukan berkas teks UTF-8; menambahinya akan merusaknya");
    return new KeluaranBerkas(berkas, lama);
  }

  /** Ends the command when nothing more fits. */
  get signal(): AbortSignal {
    return this.saatPenuh.signal;
  }

  readonly tulis = (teks: string): void => {
    if (this.penuh) return;
    const isi = `${teks}\n`;
    const byte = utf8ByteLength(isi);
    if (byte <= this.sisaByte) {
      this.bagian.push(isi);
      this.sisaByte -= byte;
      return;
    }
    for (const baris of isi.split(/(?<=\n)/)) {
      this.sisaByte -= utf8ByteLength(baris);
      if (this.sisaByte < 0) break;
      this.bagian.push(baris);
    }
    this.penuh = true;
    this.saatPenuh.abort();
  };

  simpan(): Promise<void> {
    return getActiveVfs().saveText(this.berkas, this.bagian.join(""));
  }
}
