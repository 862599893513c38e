/** `grep`: the lines of files that match a pattern. */

import { pesanGalat } from "../../engine/kesalahan.ts";
import { FOLDER_BESAR } from "../../engine/util/folder-besar.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../../platform/file-limits.ts";
import { SearchThread } from "../../search/search-thread.ts";
import { PerintahDihentikan } from "../giliran.ts";
import { join } from "../shims/path.ts";
import { type BerkasDibaca, bacaBerkelompok } from "./baca-kelompok.ts";
import {
  bacaOpsi,
  galatBerkas,
  KODE,
  type KonteksPerintah,
  type Pelaksana,
  salahPakai,
  TIDAK_ADA,
} from "./konteks.ts";

/** Matching lines in the panel. */
const BATAS_HASIL = 200;

export const grep: Pelaksana = async (argumen, konteks) => {
  const { err, signal } = konteks;
  const { opsi, jalur, asing } = bacaOpsi("grep", argumen);
  const [pola, ...tempat] = jalur;
  if (asing !== undefined || pola === undefined) {
    return salahPakai("grep", konteks);
  }
  let terkompilasi: RegExp;
  try {
    terkompilasi = new RegExp(pola, opsi.has("i") ? "i" : "");
  } catch (galat) {
    err(`grep: pola tidak valid: ${pesanGalat(galat)}`);
    return KODE.salahPakai;
  }
  if (tempat.length === 0 && !opsi.has("r")) {
    err("grep: sebutkan berkas atau pakai -r");
    return KODE.salahPakai;
  }
  const pencari = new SearchThread();
  const hentikan = () => pencari.close();
  signal.addEventListener("abort", hentikan);
  try {
    const pencarian = new Pencarian(konteks, terkompilasi, pencari, opsi.has("n"));
    return await pencarian.jalankan(tempat.length > 0 ? tempat : ["."], opsi.has("r"));
  } finally {
    signal.removeEventListener("abort", hentikan);
    pencari.close();
  }
};

interface BerkasDicari extends BerkasDibaca {
  /** As the lines of the output begin. */
  tampil: string;
}

class Pencarian {
  private readonly konteks: KonteksPerintah;
  private readonly pola: RegExp;
  private readonly pencari: SearchThread;
  private readonly bernomor: boolean;
  private hasil = 0;
  private folderDilewati = 0;
  private berkasDilewati = 0;

  constructor(konteks: KonteksPerintah, pola: RegExp, pencari: SearchThread, bernomor: boolean) {
    this.konteks = konteks;
    this.pola = pola;
    this.pencari = pencari;
    this.bernomor = bernomor;
  }

  async jalankan(tempat: readonly string[], rekursif: boolean): Promise<number> {
    const { shell, out, err } = this.konteks;
    let salah = false;
    const tolak = (pesan: string): void => {
      err(`grep: ${pesan}`);
      salah = true;
    };
    for (const kata of tempat) {
      const jalur = shell.abs(kata);
      const status = shell.fs.statSync(jalur, { throwIfNoEntry: false });
      if (!status) tolak(galatBerkas(kata, TIDAK_ADA));
      else if (status.size > MAX_WORKSPACE_FILE_BYTES) this.berkasDilewati++;
      else if (!status.isDirectory()) {
        const berkas = { jalur, tampil: kata, ukuran: status.size };
        await this.cari([berkas], (sebab) => tolak(`${kata}: ${sebab}`));
      } else if (rekursif) {
        // Of a whole folder, one that cannot be read has no lines to show.
        await this.cari(this.telusuri(jalur, kata), () => {});
      } else tolak(`${kata}: adalah folder (pakai -r)`);
    }
    if (this.penuh()) {
      out(
        `… (hasil dibatasi ${BATAS_HASIL} baris pertama di panel; persempit pola/jalur atau alihkan ke berkas)`,
      );
    }
    if (this.folderDilewati > 0) {
      out(
        `grep: ${this.folderDilewati} folder berat (node_modules dll.) tidak ditelusuri; sebut eksplisit bila perlu, mis. grep -r pola dist`,
      );
    }
    if (this.berkasDilewati > 0) {
      out(`grep: ${this.berkasDilewati} berkas biner/terlalu besar dilewati`);
    }
    if (salah) return KODE.salahPakai;
    return this.hasil > 0 ? KODE.selesai : KODE.gagal;
  }

  private async *telusuri(folder: string, nama: string): AsyncGenerator<BerkasDicari> {
    const { shell, giliran } = this.konteks;
    await giliran.napas();
    for (const entri of shell.fs.readdirSync(folder, { withFileTypes: true })) {
      const besar = FOLDER_BESAR.has(entri.name);
      // What a link leads to is found where it lies.
      if (entri.isSymbolicLink() || (entri.name.startsWith(".") && !besar)) continue;
      // Tab ends a folder's name with a slash.
      const tampil = nama === "." ? entri.name : `${nama.replace(/\/$/, "")}/${entri.name}`;
      const jalur = join(folder, entri.name);
      if (!entri.isDirectory()) {
        if (entri.size <= MAX_WORKSPACE_FILE_BYTES) yield { jalur, tampil, ukuran: entri.size };
        else this.berkasDilewati++;
      } else if (besar) this.folderDilewati++;
      else yield* this.telusuri(jalur, tampil);
    }
  }

  private async cari(
    berkas: Iterable<BerkasDicari> | AsyncIterable<BerkasDicari>,
    tolak: (sebab: string) => void,
  ): Promise<void> {
    if (this.penuh()) return;
    for await (const [{ tampil }, isi] of bacaBerkelompok(berkas, this.konteks.giliran)) {
      if ("text" in isi) await this.cetak(tampil, isi.text);
      else if ("binary" in isi) this.berkasDilewati++;
      else tolak(isi.error);
      if (this.penuh()) return;
    }
  }

  private async cetak(tampil: string, teks: string): Promise<void> {
    const { out, dialihkan, signal } = this.konteks;
    // One more than is shown tells that there are more.
    const batas = dialihkan ? Number.POSITIVE_INFINITY : BATAS_HASIL + 1 - this.hasil;
    let cocok: number[];
    try {
      cocok = await this.pencari.run("matchingLines", teks, this.pola, batas);
    } catch (galat) {
      if (signal.aborted) throw new PerintahDihentikan();
      throw galat;
    }
    const baris = cocok.length > 0 ? teks.split("\n") : [];
    for (const nomor of cocok) {
      this.hasil++;
      if (this.penuh()) return;
      out(`${tampil}:${this.bernomor ? `${nomor + 1}:` : ""}${baris[nomor]}`);
    }
  }

  private penuh(): boolean {
    return !this.konteks.dialihkan && this.hasil > BATAS_HASIL;
  }
}
