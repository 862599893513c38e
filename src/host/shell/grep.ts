/** `grep`: the lines of files that match a pattern. */
import { pesanGalat } from "../../engine/kesalahan.ts";
import { FOLDER_BESAR } from "../../engine/util/folder-besar.ts";
import { join } from "../shims/path.ts";
import {
  BATAS_BERKAS,
  bacaOpsi,
  bacaTeks,
  galatBerkas,
  KODE,
  type KonteksPerintah,
  type Pelaksana,
  salahPakai,
  TIDAK_ADA,
} from "./konteks.ts";
import { PencariPola, PolaTerlaluLambat } from "./pencari-pola.ts";

/** Matching lines in the panel. */
const BATAS_HASIL = 200;

export const grep: Pelaksana = async (argumen, konteks) => {
  const { err, signal } = konteks;
  const { opsi, jalur, asing } = bacaOpsi(argumen, "nir");
  const [pola, ...tempat] = jalur;
  if (asing !== undefined || pola === undefined) {
    return salahPakai("grep [-n] [-i] [-r] <pola> [jalur...]", konteks);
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
  const pencari = new PencariPola(terkompilasi, signal);
  const pencarian = new Pencarian(konteks, pencari, opsi.has("n"));
  try {
    return await pencarian.jalankan(tempat.length > 0 ? tempat : ["."], opsi.has("r"));
  } catch (galat) {
    if (!(galat instanceof PolaTerlaluLambat)) throw galat;
    err(
      `grep: pola ini terlalu lambat untuk ${pencarian.berkas}; sederhanakan, mis. a+ alih-alih (a+)+`,
    );
    return KODE.salahPakai;
  } finally {
    pencari.tutup();
  }
};

class Pencarian {
  /** Searched last, as it is shown. */
  berkas = "";
  private readonly konteks: KonteksPerintah;
  private readonly pencari: PencariPola;
  private readonly bernomor: boolean;
  private hasil = 0;
  private folderDilewati = 0;
  private berkasDilewati = 0;

  constructor(konteks: KonteksPerintah, pencari: PencariPola, bernomor: boolean) {
    this.konteks = konteks;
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
      const mutlak = shell.abs(kata);
      const status = shell.fs.statSync(mutlak, { throwIfNoEntry: false });
      if (!status) tolak(galatBerkas(kata, TIDAK_ADA));
      else if (!status.isDirectory()) {
        try {
          await this.periksa(mutlak, kata);
        } catch (galat) {
          if (!(galat instanceof TakTerbaca)) throw galat;
          tolak(galatBerkas(kata, galat.cause));
        }
      } else if (rekursif) await this.telusuri(mutlak, kata);
      else tolak(`${kata}: adalah folder (pakai -r)`);
    }
    if (this.penuh()) {
      out(
        "… (hasil dibatasi 200 baris pertama di panel; persempit pola/jalur atau alihkan ke berkas)",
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

  private async telusuri(folder: string, nama: string): Promise<void> {
    for (const entri of this.konteks.shell.fs.readdirSync(folder, { withFileTypes: true })) {
      if (this.penuh()) return;
      const besar = FOLDER_BESAR.has(entri.name);
      if (entri.name.startsWith(".") && !besar) continue;
      const tampil = nama === "." ? entri.name : `${nama}/${entri.name}`;
      const mutlak = join(folder, entri.name);
      if (!entri.isDirectory()) {
        // One that cannot be read has no lines to show.
        await this.periksa(mutlak, tampil).catch(abaikanTakTerbaca);
      } else if (besar) this.folderDilewati++;
      else await this.telusuri(mutlak, tampil);
    }
  }

  private async periksa(mutlak: string, tampil: string): Promise<void> {
    if (this.penuh()) return;
    const { shell, out, dialihkan, giliran } = this.konteks;
    await giliran.napas();
    this.berkas = tampil;
    let teks: string | null = null;
    try {
      if (shell.fs.statSync(mutlak).size <= BATAS_BERKAS) teks = bacaTeks(shell.fs, mutlak);
    } catch (galat) {
      throw new TakTerbaca("", { cause: galat });
    }
    if (teks === null) {
      this.berkasDilewati++;
      return;
    }
    // One more than is shown tells that there are more.
    const batas = dialihkan ? Number.POSITIVE_INFINITY : BATAS_HASIL + 1 - this.hasil;
    const cocok = await this.pencari.cari(teks, batas);
    if (cocok.length === 0) return;
    const baris = teks.split("\n");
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

class TakTerbaca extends Error {}

function abaikanTakTerbaca(galat: unknown): void {
  if (!(galat instanceof TakTerbaca)) throw galat;
}
