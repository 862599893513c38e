/** What a command of the console gets to work with, and the rules that all commands share. */
import type { KueriBasisData } from "../../engine/eksekusi/basis-data.ts";
import { pesanGalat } from "../../engine/kesalahan.ts";
import { artiSistem } from "../../engine/util/pesan-sistem.ts";
import { formatBytes } from "../../platform/numbers.ts";
import type { PelaksanaKwgDb } from "../cli-runner.ts";
import type { Giliran } from "../giliran.ts";
import { WORKSPACE_ROOT } from "../program-host.ts";
import { getActiveVfs, type NodeFs, VfsError } from "../vfs.ts";
import { type NamaPerintah, PERINTAH } from "./perintah.ts";

/** 2 and 127 are the user's mistakes, 130 his stop. */
export const KODE = { selesai: 0, gagal: 1, salahPakai: 2, takAda: 127, dihentikan: 130 } as const;

export interface BarisKonsol {
  kind: "cmd" | "out" | "err" | "clear";
  /** One line, without its end. */
  text: string;
}

/** What a command may see and change of the shell that runs it. */
export interface KeadaanShell {
  readonly cwd: string;
  /** Oldest first. */
  readonly riwayat: readonly string[];
  readonly fs: NodeFs;
  readonly onKeluaran: (baris: BarisKonsol) => void;
  readonly onBuka: (jalur: string) => void;
  readonly basisDataQuery: KueriBasisData | undefined;
  readonly kwgDbRunner: PelaksanaKwgDb | undefined;
  abs(jalur?: string): string;
  pindah(folder: string): void;
  hapusRiwayat(): void;
}

export interface KonteksPerintah {
  shell: KeadaanShell;
  /** Each call is one or more whole lines. */
  out: (teks: string) => void;
  err: (teks: string) => void;
  signal: AbortSignal;
  /** The output goes into a file, where the limits of the panel don't hold. */
  dialihkan: boolean;
  /** For a part of a file, which may end within a line. Only for output that goes into a file. */
  mentah: (teks: string) => void;
  giliran: Giliran;
}

/** Gives the exit code. */
export type Pelaksana = (
  argumen: readonly string[],
  konteks: KonteksPerintah,
) => number | Promise<number>;

const PESAN_BERKAS: ReadonlyMap<unknown, string> = new Map([
  ["ENOENT", "tidak ada berkas atau folder itu"],
  ["EISDIR", "adalah folder"],
  ["ENOTDIR", "bukan folder"],
  ["EEXIST", "sudah ada"],
  ["ENOTEMPTY", "folder tidak kosong"],
  ["EROFS", "hanya-baca (milik engine)"],
  ["CHANGED", "di perangkat ada isi lain yang tidak terlihat di sini, jadi tidak ditimpa"],
]);

export const TIDAK_ADA = { code: "ENOENT" };

/** There nothing reaches the device. */
export function diLuarProyek(mutlak: string): boolean {
  return mutlak !== WORKSPACE_ROOT && !mutlak.startsWith(`${WORKSPACE_ROOT}/`);
}

/** Larger files would keep the app busy for too long. */
const BATAS_BACA = 8 * 1024 * 1024;

/**
 * The text of a file. Null when it is no UTF-8 text: it would come out damaged. Throws what
 * `galatBerkas` puts into words.
 */
export async function bacaTeks(berkas: string): Promise<string | null> {
  const vfs = getActiveVfs();
  const status = vfs.fs.statSync(berkas);
  if (status.isDirectory()) throw new VfsError("EISDIR", berkas);
  if (status.size > BATAS_BACA) {
    throw new Error(
      `terlalu besar untuk Konsol (batas ${formatBytes(BATAS_BACA)}); buka di Terminal sistem`,
    );
  }
  const [isi] = await vfs.texts([berkas]);
  if ("error" in isi) throw new Error(isi.error);
  return "text" in isi ? isi.text : null;
}

/** `*.txt`: a terminal would put the names of all such files in its place. */
export function adalahPola(kata: string): boolean {
  return /[*?]/.test(kata);
}

/** For a file that is to be made: a slash behind its name says that a folder was meant. */
export function tolakGarisAkhir(kata: string): void {
  if (kata.endsWith("/")) throw new VfsError("EISDIR", kata);
}

/** Names the path as typed. */
export function galatBerkas(jalur: string, galat: unknown): string {
  const kode = typeof galat === "object" && galat !== null ? Reflect.get(galat, "code") : undefined;
  if (kode === TIDAK_ADA.code && adalahPola(jalur)) {
    return `${jalur}: tanda * dan ? tidak memilih berkas di Konsol; sebut namanya`;
  }
  return `${jalur}: ${PESAN_BERKAS.get(kode) ?? artiSistem(galat) ?? pesanGalat(galat)}`;
}

export function salahPakai(perintah: NamaPerintah, { err }: KonteksPerintah): number {
  err(`Penggunaan: ${PERINTAH[perintah].pemakaian}`);
  return KODE.salahPakai;
}

export interface ArgumenTerbaca {
  opsi: ReadonlySet<string>;
  jalur: string[];
  /** The first one that the command does not know, without its first "-". */
  asing: string | undefined;
}

/** `-rf` is two options and `--force` one; behind `--` everything is a path. */
export function bacaOpsi(perintah: NamaPerintah, argumen: readonly string[]): ArgumenTerbaca {
  const dikenal = PERINTAH[perintah].opsi ?? "";
  const opsi = new Set<string>();
  const jalur: string[] = [];
  const batas = argumen.indexOf("--");
  argumen.forEach((kata, i) => {
    if (i === batas) return;
    const bebas = batas >= 0 && i > batas;
    if (!bebas && /^-[A-Za-z]+$/.test(kata)) for (const huruf of kata.slice(1)) opsi.add(huruf);
    // No command knows such a one, and whoever writes "--dry-run" wants nothing deleted.
    else if (!bebas && /^--[A-Za-z]/.test(kata)) opsi.add(kata.slice(1));
    else jalur.push(kata);
  });
  return { opsi, jalur, asing: [...opsi].find((huruf) => !dikenal.includes(huruf)) };
}

/** For commands without options, where `--` in front is only a habit. */
export function tanpaGaris(argumen: readonly string[]): readonly string[] {
  return argumen[0] === "--" ? argumen.slice(1) : argumen;
}
