/**
 * The commands of the console, one row each. What `help` says, what Tab offers, how a wrong call is
 * answered, and whether a line runs code of the project follow from it.
 */
import { DAFTAR_PERINTAH, menjalankanKodeProyek } from "../../engine/cli/bantuan.ts";
import { pecahRantai } from "./baris.ts";

export interface Perintah {
  pemakaian: string;
  /** What it is for. `help` leaves out a command without it. */
  ringkas?: string;
  /** One letter each. */
  opsi?: string;
  /** Its paths are folders. */
  hanyaFolder?: boolean;
  /** Speaks to the app, not to its output. */
  tanpaPengalihan?: boolean;
  /** The words that may follow the command and those behind it; undefined where a file is meant. */
  lanjutan?: (kata: readonly string[]) => readonly string[] | undefined;
  menjalankanKode?: (argumen: readonly string[]) => boolean;
}

/** In the order in which Tab offers them. */
const BARIS = {
  help: { pemakaian: "help" },
  bantuan: { pemakaian: "bantuan" },
  pwd: { pemakaian: "pwd", ringkas: "lihat folder kerja" },
  cd: { pemakaian: "cd [jalur]", ringkas: "pindah folder kerja", hanyaFolder: true },
  ls: { pemakaian: "ls [-a] [-l] [jalur]", ringkas: "isi folder", opsi: "al" },
  cat: { pemakaian: "cat <berkas>...", ringkas: "tampilkan isi" },
  head: { pemakaian: "head [-n N] <berkas>", ringkas: "tampilkan baris awal", opsi: "n" },
  tree: { pemakaian: "tree [jalur]", ringkas: "pohon berkas", hanyaFolder: true },
  mkdir: { pemakaian: "mkdir [-p] <folder>...", ringkas: "buat folder", opsi: "p" },
  touch: { pemakaian: "touch <berkas>...", ringkas: "buat berkas kosong" },
  rm: { pemakaian: "rm [-r] [-f] <jalur>...", ringkas: "hapus; -r untuk folder", opsi: "rf" },
  mv: { pemakaian: "mv <asal> <tujuan>", ringkas: "pindahkan atau ganti nama" },
  cp: { pemakaian: "cp [-r] <asal> <tujuan>", ringkas: "salin; -r untuk folder", opsi: "r" },
  echo: {
    pemakaian: "echo <teks>",
    ringkas: "cetak teks; echo <teks> > berkas menyimpannya",
  },
  grep: {
    pemakaian: "grep [-n] [-i] [-r] <pola> [jalur...]",
    ringkas: "cari teks; -r di seluruh folder",
    opsi: "nir",
  },
  clear: { pemakaian: "clear", ringkas: "kosongkan konsol", tanpaPengalihan: true },
  history: {
    pemakaian: "history [-c]",
    ringkas: "riwayat perintah (tersimpan di perangkat; -c menghapusnya)",
    opsi: "c",
  },
  periksa: {
    pemakaian: "periksa <berkas.indo>",
    ringkas: "pemeriksaan sintaks + analyzer",
  },
  buka: { pemakaian: "buka <berkas>", ringkas: "buka di editor", tanpaPengalihan: true },
  kwg: {
    pemakaian: "kwg <subperintah>",
    ringkas: "CLI Kawung asli (kwg bantuan untuk daftarnya)",
    lanjutan: kataKwg,
    menjalankanKode: ([sub]) => menjalankanKodeProyek(sub),
  },
} satisfies Record<string, Perintah>;

export type NamaPerintah = keyof typeof BARIS;

export const PERINTAH: Readonly<Record<NamaPerintah, Perintah>> = BARIS;

export function cariPerintah(nama: string | undefined): Perintah | undefined {
  return nama !== undefined && adalahPerintah(nama) ? PERINTAH[nama] : undefined;
}

export function adalahPerintah(nama: string): nama is NamaPerintah {
  return Object.hasOwn(PERINTAH, nama);
}

/** Whether the shell would run code of the project for this line, whatever quotes hide that. */
export function isWorkspaceExecution(baris: string): boolean {
  try {
    return pecahRantai(baris).some(({ kata }) => {
      const [perintah, ...argumen] = kata.map(({ nilai }) => nilai);
      return cariPerintah(perintah)?.menjalankanKode?.(argumen) ?? false;
    });
  } catch {
    // The shell cannot read the line either, and runs nothing of it.
    return false;
  }
}

function kataKwg([sub, ...lain]: readonly string[]): readonly string[] | undefined {
  if (sub === undefined) return DAFTAR_PERINTAH.map(({ nama }) => nama);
  if (lain.length > 0) return undefined;
  return DAFTAR_PERINTAH.find(({ nama }) => nama === sub)?.tindakan;
}
