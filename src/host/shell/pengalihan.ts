/** `>` and `>>`: what a command prints goes into a file of the project. */
import { MAX_WORKSPACE_FILE_BYTES } from "../../platform/file-limits.ts";
import { utf8ByteLength } from "../../platform/utf8.ts";
import { getActiveVfs, VfsError } from "../vfs.ts";
import { bacaTeks } from "./konteks.ts";

/** The file is written when the command has ended, so that it may read the file itself. */
export class KeluaranBerkas {
  /** The output came to the size that a file may have; the rest is lost. */
  penuh = false;
  private readonly berkas: string;
  /** `>>`: the output goes behind what the file holds. */
  private readonly tambah: boolean;
  private readonly bagian: string[] = [];
  private sisaByte: number;
  private readonly saatPenuh = new AbortController();

  private constructor(berkas: string, tambah: boolean, ada: string) {
    this.berkas = berkas;
    this.tambah = tambah;
    this.sisaByte = MAX_WORKSPACE_FILE_BYTES - utf8ByteLength(ada);
  }

  /** Rejects, before the command runs, when its output could not be kept. */
  static async buka(berkas: string, tambah: boolean): Promise<KeluaranBerkas> {
    const vfs = getActiveVfs();
    vfs.checkPlace(berkas);
    if (vfs.status(berkas)?.isDirectory()) throw new VfsError("EISDIR", berkas);
    const ada = tambah && vfs.exists(berkas) ? await bacaTeks(berkas) : "";
    if (ada === null) throw new Error("bukan berkas teks UTF-8; menambahinya akan merusaknya");
    return new KeluaranBerkas(berkas, tambah, ada);
  }

  /** Ends the command when nothing more fits. */
  get signal(): AbortSignal {
    return this.saatPenuh.signal;
  }

  /** Whole lines. */
  readonly tulis = (teks: string): void => this.tulisMentah(`${teks}\n`);

  readonly tulisMentah = (isi: string): void => {
    if (this.penuh) return;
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

  /** Others may have written the file while the command ran. */
  simpan(): Promise<void> {
    const { berkas } = this;
    const vfs = getActiveVfs();
    const keluaran = this.bagian.join("");
    return this.tambah
      ? vfs.editText(berkas, (ada) => (ada ?? "") + keluaran)
      : vfs.putTexts(new Map([[berkas, keluaran]]));
  }
}
