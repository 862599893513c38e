/**
 * The console's command line: a small shell on the project's files, without any process of the
 * system. One line runs at a time; whoever calls sees to that.
 */

import type { KueriBasisData } from "../engine/eksekusi/basis-data.ts";
import { pesanGalat } from "../engine/kesalahan.ts";
import { MAX_WORKSPACE_FILE_BYTES } from "../platform/file-limits.ts";
import { formatBytes } from "../platform/numbers.ts";
import type { PelaksanaKwgDb } from "./cli-runner.ts";
import { Giliran, PerintahDihentikan } from "./giliran.ts";
import { WORKSPACE_ROOT } from "./program-host.ts";
import { type PerintahTerbaca, pecahRantai } from "./shell/baris.ts";
import { cp, mkdir, mv, rm, touch } from "./shell/berkas.ts";
import { cd, ls, pwd } from "./shell/folder.ts";
import { grep } from "./shell/grep.ts";
import { bantuan, buka, clear, history, kwg, periksa } from "./shell/ide.ts";
import {
  type BarisKonsol,
  galatBerkas,
  type KeadaanShell,
  KODE,
  type Pelaksana,
  tolakGarisAkhir,
} from "./shell/konteks.ts";
import { type HasilLengkapi, lengkapi } from "./shell/lengkapi.ts";
import { KeluaranBerkas } from "./shell/pengalihan.ts";
import { adalahPerintah, cariPerintah, type NamaPerintah } from "./shell/perintah.ts";
import { tree } from "./shell/pohon.ts";
import { layakDiingat, MAKS_RIWAYAT } from "./shell/riwayat.ts";
import { cat, echo, head } from "./shell/teks.ts";
import { relative, resolve } from "./shims/path.ts";
import { fsProxy, type NodeFs } from "./vfs.ts";

export type { PelaksanaKwgDb } from "./cli-runner.ts";
export type { BarisKonsol } from "./shell/konteks.ts";
export type { HasilLengkapi } from "./shell/lengkapi.ts";

export interface OpsiShell {
  /** Where it begins, also as its prompt names it. Without such a folder it begins in that of the workspace. */
  cwd?: string;
  onKeluaran?: (baris: BarisKonsol) => void;
  /** The user wants to see this file in the editor. */
  onBuka?: (jalur: string) => void;
  onCwd?: (folder: string) => void;
  /**
   * Brings the file system in memory up to date with the device. Each command waits for it: the terminal may
   * have written a moment ago what the command reads or replaces.
   */
  lihatPerangkat?: () => Promise<unknown>;
  /** Oldest first. */
  riwayatAwal?: readonly string[];
  /** Gets a copy of the whole history after each change. */
  onRiwayat?: (riwayat: string[]) => void;
  basisDataQuery?: KueriBasisData;
  kwgDbRunner?: PelaksanaKwgDb;
}

type Keluaran = (teks: string) => void;

const PELAKSANA: Readonly<Record<NamaPerintah, Pelaksana>> = {
  ...{ help: bantuan, bantuan, clear, history, periksa, buka, kwg },
  ...{ pwd, cd, ls, tree, cat, head, echo, mkdir, touch, rm, mv, cp, grep },
};

/** People try these here. */
const ALAT_OS = ["node", "npm", "npx", "git", "python", "curl", "wget", "ssh", "sudo"];

export class Shell implements KeadaanShell {
  cwd = WORKSPACE_ROOT;
  riwayat: string[] = [];
  readonly onKeluaran: (baris: BarisKonsol) => void;
  readonly onBuka: (jalur: string) => void;
  readonly onCwd: (folder: string) => void;
  readonly onRiwayat: (riwayat: string[]) => void;
  readonly lihatPerangkat: () => Promise<unknown>;
  readonly basisDataQuery: KueriBasisData | undefined;
  readonly kwgDbRunner: PelaksanaKwgDb | undefined;

  constructor(opsi: OpsiShell = {}) {
    const diam = () => {};
    const awal = this.abs(opsi.cwd);
    if (this.adalahFolder(awal)) this.cwd = awal;
    this.onKeluaran = opsi.onKeluaran ?? diam;
    this.onBuka = opsi.onBuka ?? diam;
    this.onCwd = opsi.onCwd ?? diam;
    this.onRiwayat = opsi.onRiwayat ?? diam;
    this.lihatPerangkat = opsi.lihatPerangkat ?? (async () => {});
    this.basisDataQuery = opsi.basisDataQuery;
    this.kwgDbRunner = opsi.kwgDbRunner;
    for (const baris of opsi.riwayatAwal ?? []) this.catat(baris);
  }

  /** Of the file system that is active at the moment. */
  get fs(): NodeFs {
    return fsProxy;
  }

  /** Runs a whole line; never rejects. The result is the exit code. */
  async jalankan(baris: string, { signal }: { signal?: AbortSignal } = {}): Promise<number> {
    if (baris.trim() === "") return KODE.selesai;
    this.ingat(baris);
    this.tulis("cmd", `${this.prompt()} $ ${baris}`);
    let kode: number = KODE.selesai;
    try {
      if (adalahBarisProgram(baris)) {
        throw new Error(
          "Ini baris program, bukan perintah. Tulis di berkas .indo di tab Editor, lalu ketuk Jalankan.",
        );
      }
      const semua = pecahRantai(baris);
      for (const perintah of semua) periksaPengalihan(perintah);
      for (const perintah of semua) {
        if (perintah.sambung === "&&" && kode !== KODE.selesai) continue;
        if (signal?.aborted) return KODE.dihentikan;
        kode = await this.jalankanPerintah(perintah, signal ?? new AbortController().signal);
      }
    } catch (galat) {
      // What comes behind a command that cannot be understood may count on it.
      this.tulis("err", `✖ ${pesanGalat(galat)}`);
      return KODE.salahPakai;
    }
    return kode;
  }

  /** The history brings it back, also when it does not run. */
  ingat(baris: string): void {
    if (this.catat(baris)) this.onRiwayat([...this.riwayat]);
  }

  /** What Tab offers at the cursor. */
  lengkapi(baris: string, kursor = baris.length): HasilLengkapi {
    const letak = Math.min(Math.max(0, kursor), baris.length);
    return lengkapi(baris, letak, { fs: this.fs, abs: (jalur) => this.abs(jalur) });
  }

  abs(jalur = "."): string {
    return /^~(?:\/|$)/.test(jalur)
      ? resolve(WORKSPACE_ROOT, `.${jalur.slice(1)}`)
      : resolve(this.cwd, jalur);
  }

  prompt(): string {
    return this.cwd === WORKSPACE_ROOT ? "~" : `~/${relative(WORKSPACE_ROOT, this.cwd)}`;
  }

  pindah(folder: string): void {
    this.cwd = folder;
    this.onCwd(folder);
  }

  /** Somebody has moved files or folders. Gets the new place of each path. */
  ikuti(letakBaru: (jalur: string) => string): void {
    const folder = letakBaru(this.cwd);
    if (folder !== this.cwd) this.pindah(folder);
  }

  hapusRiwayat(): void {
    this.riwayat = [];
    this.onRiwayat([]);
  }

  /** One line record for each line of the text. */
  private tulis(kind: BarisKonsol["kind"], teks: string): void {
    for (const text of teks.split("\n")) this.onKeluaran({ kind, text });
  }

  /** Gives the exit code of one command. With `berkas` its output goes there. */
  private async eksekusi(
    perintah: string,
    argumen: readonly string[],
    err: Keluaran,
    signal: AbortSignal,
    berkas: KeluaranBerkas | null,
  ): Promise<number> {
    if (!adalahPerintah(perintah)) {
      err(
        ALAT_OS.includes(perintah)
          ? `✖ ${perintah} tidak tersedia: konsol ini bukan shell OS (tanpa proses, jaringan, atau paket). Ketik help.`
          : `${perintah}: perintah tidak ditemukan. Ketik help.`,
      );
      return KODE.takAda;
    }
    const out = berkas?.tulis ?? ((isi: string) => this.tulis("out", isi));
    return PELAKSANA[perintah](argumen, {
      ...{ shell: this, out, err, signal, dialihkan: berkas !== null },
      mentah: berkas?.tulisMentah ?? out,
      giliran: new Giliran(signal),
    });
  }

  /** Rejects with what the user has to know when the rest of the line must not run either. */
  private async jalankanPerintah(
    { kata, pengalihan }: PerintahTerbaca,
    signal: AbortSignal,
  ): Promise<number> {
    await this.lihatPerangkat();
    if (signal.aborted) return KODE.dihentikan;
    this.periksaFolderKerja();
    // A redirection alone leaves its file as it is.
    if (kata.length === 0) return KODE.selesai;
    const [perintah, ...argumen] = kata.map(({ nilai }) => nilai);
    const err = (pesan: string) => this.tulis("err", pesan);
    if (!pengalihan) {
      return this.jaga(perintah, err, () => this.eksekusi(perintah, argumen, err, signal, null));
    }
    const tujuan = pengalihan.tujuan.nilai;
    const gagal = (galat: unknown): number => {
      err(`✖ tidak dapat menulis ${galatBerkas(tujuan, galat)}`);
      return KODE.gagal;
    };
    let berkas: KeluaranBerkas;
    try {
      tolakGarisAkhir(tujuan);
      berkas = await KeluaranBerkas.buka(this.abs(tujuan), pengalihan.tambah);
    } catch (galat) {
      return gagal(galat);
    }
    const henti = hentiBersama(signal, berkas.signal);
    const kode = await this.jaga(perintah, err, () =>
      this.eksekusi(perintah, argumen, err, henti, berkas),
    );
    try {
      await berkas.simpan();
    } catch (galat) {
      return gagal(galat);
    }
    if (!berkas.penuh) return kode;
    err(
      `✖ ${tujuan}: keluaran dipotong pada ${formatBytes(MAX_WORKSPACE_FILE_BYTES)}, batas sebuah berkas`,
    );
    return KODE.gagal;
  }

  /** What a command throws becomes a message and an exit code. */
  private async jaga(
    perintah: string,
    err: Keluaran,
    kerja: () => Promise<number>,
  ): Promise<number> {
    try {
      return await kerja();
    } catch (galat) {
      if (galat instanceof PerintahDihentikan) return KODE.dihentikan;
      err(`✖ ${perintah}: ${pesanGalat(galat)}`);
      return KODE.gagal;
    }
  }

  /** In a folder that is gone each command would make it again, or do its work somewhere else. */
  private periksaFolderKerja(): void {
    if (this.adalahFolder(this.cwd)) return;
    const hilang = this.prompt();
    this.pindah(WORKSPACE_ROOT);
    throw new Error(`folder kerja ${hilang} sudah tidak ada; Konsol kini di ~`);
  }

  private adalahFolder(jalur: string): boolean {
    return this.fs.statSync(jalur, { throwIfNoEntry: false })?.isDirectory() ?? false;
  }

  /** False for what is not worth remembering. */
  private catat(baris: unknown): boolean {
    if (!layakDiingat(baris, this.riwayat.at(-1))) return false;
    this.riwayat.push(baris);
    if (this.riwayat.length > MAKS_RIWAYAT) this.riwayat.shift();
    return true;
  }
}

/** Stops with the first of them. `AbortSignal.any` is younger than many a phone's browser. */
function hentiBersama(...semua: AbortSignal[]): AbortSignal {
  const pemutus = new AbortController();
  for (const signal of semua) {
    if (signal.aborted) pemutus.abort(signal.reason);
    signal.addEventListener("abort", () => pemutus.abort(signal.reason), { once: true });
  }
  return pemutus.signal;
}

/**
 * `konsol.catat("a")`, `ubah a = 1;`: what a program prints stands here, so beginners write the program here, too. No
 * command begins like that.
 */
function adalahBarisProgram(baris: string): boolean {
  const [, kata] = /^\s*([\w.]+)\s*\(/.exec(baris) ?? /^\s*(ubah|tetap)\s/i.exec(baris) ?? [];
  return kata !== undefined && !adalahPerintah(kata);
}

function periksaPengalihan({ kata: [perintah], pengalihan }: PerintahTerbaca): void {
  if (pengalihan !== null && cariPerintah(perintah?.nilai)?.tanpaPengalihan) {
    throw new Error(`${perintah.nilai} tidak mendukung pengalihan keluaran`);
  }
}
