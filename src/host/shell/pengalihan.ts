/** `>` and `>>`: what a command prints goes into a file of the project. */
import type { Base } from "../../platform/file-base.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../../platform/file-limits.ts";
import { utf8ByteLength } from "../../platform/utf8.ts";
import { getActiveVfs } from "../vfs.ts";
import { bacaTeks, DIUBAH_LAIN, diLuarProyek, LUAR_PROYEK } from "./konteks.ts";

interface Tujuan {
  berkas: string;
  /** `>>`: the output goes behind what the file holds. */
  tambah: boolean;
  lihatPerangkat: () => Promise<unknown>;
}

/** What stands before the output, and how the file was known when it was read. */
interface Awal {
  teks: string;
  dikenal: Base;
}

/** So often the output is put behind what others have written meanwhile. */
const COBA = 5;

/** The file is written when the command has ended, so that it may read the file itself. */
export class KeluaranBerkas {
  /** The output came to the size that a file may have; the rest is lost. */
  penuh = false;
  private readonly tujuan: Tujuan;
  private readonly awal: Awal;
  private readonly bagian: string[] = [];
  private sisaByte: number;
  private readonly saatPenuh = new AbortController();

  private constructor(tujuan: Tujuan, awal: Awal) {
    this.tujuan = tujuan;
    this.awal = awal;
    this.sisaByte = MAX_WORKSPACE_FILE_BYTES - utf8ByteLength(awal.teks);
  }

  /** Rejects, before the command runs, when its output could not be kept. */
  static async buka(tujuan: Tujuan): Promise<KeluaranBerkas> {
    if (diLuarProyek(tujuan.berkas)) throw new Error(LUAR_PROYEK);
    return new KeluaranBerkas(tujuan, await bacaAwal(tujuan));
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

  /** What others have written while the command ran stays: before the output, or in place of it. */
  async simpan(): Promise<void> {
    const { berkas, tambah, lihatPerangkat } = this.tujuan;
    const keluaran = this.bagian.join("");
    let { awal } = this;
    for (let coba = 1; ; coba++) {
      try {
        await getActiveVfs().saveText(berkas, awal.teks + keluaran, awal.dikenal);
        return;
      } catch (galat) {
        const diubah = galat instanceof Error && Reflect.get(galat, "code") === DIUBAH_LAIN;
        if (!diubah || !tambah || coba === COBA) throw galat;
      }
      await lihatPerangkat();
      awal = await bacaAwal(this.tujuan);
    }
  }
}

async function bacaAwal({ berkas, tambah }: Tujuan): Promise<Awal> {
  const vfs = getActiveVfs();
  const dikenal = vfs.seen(berkas);
  const teks = tambah && vfs.exists(berkas) ? await bacaTeks(berkas) : "";
  if (teks === null) throw new Error("bukan berkas teks UTF-8; menambahinya akan merusaknya");
  return { teks, dikenal };
}
