/** How the command-line tool writes lines to a terminal. */
import type { VariabelProses } from "../konfigurasi/env.ts";

export interface Pencetak {
  /** Each line as it is, made safe for a terminal. */
  blok(baris: readonly string[]): void;
  /** The same, but a terminal gets lines that end between words, and columns stay columns. */
  teks(baris: readonly string[]): void;
  /**
   * "label: text", wrapped to the width of a terminal; whoever reads it from a file or a pipe gets one
   * line. The label is coloured where that is wanted.
   */
  pesan(label: string, teks: string): void;
}

export interface Tampilan {
  keluar: Pencetak;
  galat: Pencetak;
}

interface Aliran {
  write(teks: string): unknown;
  isTTY?: boolean;
  columns?: number;
}

/** What of Node's process object is used, so that the app can hand in one of its own. */
export interface ProsesTampilan {
  stdout: Aliran;
  stderr: Aliran;
  env: VariabelProses;
  argv: readonly string[];
  platform: string;
}

const LEBAR_TERKECIL = 24;
const LEBAR_TERBESAR = 100;
const LEBAR_BAWAAN = 80;
/** A last column with less room than this goes below its line. */
const KOLOM_TERSEMPIT = 20;
const INDEN_DI_BAWAH = 4;
/** Control characters but TAB: a file's name or text must not steer the terminal. */
const POLA_KENDALI = /[\0-\x08\x0a-\x1f\x7f-\x9f]/g;

const WARNA = new Map([
  ["galat", 31],
  ["peringatan", 33],
  ["petunjuk", 36],
]);

export function buatTampilan({ stdout, stderr, env, argv, platform }: ProsesTampilan): Tampilan {
  // The app's console shows no colours, but their signs.
  const diminta = argv.includes("--warna") && platform !== "ide";
  const selalu = diminta || Boolean(env.FORCE_COLOR);
  const buat = (aliran: Aliran) =>
    buatPencetak(aliran, selalu || (aliran.isTTY === true && !env.NO_COLOR));
  return { keluar: buat(stdout), galat: buat(stderr) };
}

function buatPencetak(aliran: Aliran, berwarna: boolean): Pencetak {
  const tulis = (baris: string) => void aliran.write(`${baris}\n`);
  const blok = (baris: readonly string[]) => {
    for (const satu of baris) tulis(satu.replace(POLA_KENDALI, ""));
  };
  return {
    blok,
    teks(baris) {
      blok(aliran.isTTY ? baris.flatMap((satu) => lipat(satu, lebarDari(aliran))) : baris);
    },
    pesan(label, teks) {
      const utuh = `${label}: ${teks.replace(POLA_KENDALI, " ")}`;
      const [pertama, ...lain] = aliran.isTTY ? bungkus(utuh, lebarDari(aliran)) : [utuh];
      const kode = berwarna ? WARNA.get(label) : undefined;
      const awal = kode === undefined ? label : `\x1b[${kode}m${label}\x1b[0m`;
      tulis(awal + pertama.slice(label.length));
      for (const baris of lain) tulis(baris);
    },
  };
}

function lebarDari({ columns = LEBAR_BAWAAN }: Aliran): number {
  return Math.min(Math.max(columns, LEBAR_TERKECIL), LEBAR_TERBESAR);
}

/** What doesn't fit goes on below the beginning of the line's last column. */
function lipat(baris: string, lebar: number): string[] {
  if (baris.length <= lebar) return [baris];
  const awal = /^.* {2,}(?=\S)/.exec(baris)?.[0] ?? "";
  const isi = baris.slice(awal.length);
  const lurus = lebar - awal.length >= KOLOM_TERSEMPIT;
  const inden = lurus ? awal.length : INDEN_DI_BAWAH;
  const bagian = bungkus(isi, lebar - inden).map((satu) => " ".repeat(inden) + satu);
  return lurus ? [awal + bagian[0].slice(inden), ...bagian.slice(1)] : [awal.trimEnd(), ...bagian];
}

/** Breaks at blanks; a word longer than a line stays whole. */
function bungkus(teks: string, lebar: number): string[] {
  const baris: string[] = [];
  let kini = "";
  for (const kata of teks.split(/ +/)) {
    if (kini !== "" && kini.length + 1 + kata.length > lebar) {
      baris.push(kini);
      kini = kata;
    } else {
      kini = kini === "" ? kata : `${kini} ${kata}`;
    }
  }
  return [...baris, kini];
}
