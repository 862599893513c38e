/** `kwg format`: formats files in place, checks them, or formats standard input. */
import { readdirSync, readFileSync, realpathSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { buatTampilan } from "../cli/tampilan.ts";
import { kodeSistem, pesanGalat } from "../kesalahan.ts";
import { dekodeTeks, type SuntingTeks, timpaBerkas } from "../util/berkas-teks.ts";
import { type Bertahap, bergiliran, ditunggu, sekaligus } from "../util/bertahap.ts";
import { MAKS_TEKS } from "../util/jalur-aman.ts";
import { artiSistem } from "../util/pesan-sistem.ts";
import { formatTeksBertahap } from "./indeks.ts";

/** What stands in for the terminal. Each line of `galat` begins with "galat: " or "petunjuk: ". */
export interface OpsiPerintahFormat {
  /**
   * Takes effect together with `galat`; if either is missing, both kinds of output go to the
   * terminal.
   */
  keluar?: (baris: string) => void;
  galat?: (baris: string) => void;
  bacaStdin?: () => string;
  tulisMentah?: (teks: string) => void;
  /** Where nobody may wait for the disk. Null for what is no text. */
  bacaTeks?: (jalur: string) => Promise<string | null>;
  /**
   * When given, it does the writing in place of `timpaBerkas`, and gets a function from the
   * current text to the new one.
   */
  suntingTeks?: SuntingTeks;
}

interface Laporan {
  keluar(baris: string): void;
  galat(label: "galat" | "petunjuk", pesan: string): void;
}

/** A file as it was when it was read. */
interface BerkasTerbaca {
  /** Where it really is, behind symbolic links. */
  kanonik: string;
  teks: string;
  /**
   * Size and time are what `pastikanSama` compares before the file is overwritten.
   */
  ukuran: number;
  mtimeMs: number;
}

const MAKS_BERKAS = 10_000;
const BERUBAH = "berkas berubah saat diformat; tidak ditimpa (jalankan ulang)";
const LIHAT_PENGGUNAAN = "Lihat penggunaan: kwg format --bantuan";

/**
 * Looked up before the general system messages, so an entry here overrides them.
 */
const ALASAN = new Map<unknown, string>([
  ["BUKAN_UTF8", "bukan UTF-8 yang valid (tidak diformat agar isinya tidak rusak)"],
]);

/** Gives the exit code: 1 when a file failed or, with `--cek`, needs formatting; 2 for wrong usage. */
export function perintahFormat(
  argumen: readonly string[],
  opsi: OpsiPerintahFormat = {},
): 0 | 1 | 2 {
  return sekaligus(formatBertahap(argumen, opsi));
}

export function* formatBertahap(
  argumen: readonly string[],
  opsi: OpsiPerintahFormat = {},
): Bertahap<0 | 1 | 2> {
  const laporan = buatLaporan(opsi);
  // Returns the exit code itself, so that a wrong call can be reported and ended in one
  // expression.
  const salah = (pesan: string, petunjuk = LIHAT_PENGGUNAAN): 2 => {
    laporan.galat("galat", pesan);
    laporan.galat("petunjuk", petunjuk);
    return 2;
  };
  // Options may stand anywhere among the paths. A file whose name begins with `--` has to be given
  // as `./--name`.
  const pilihan = argumen.filter((satu) => satu.startsWith("--"));
  const jalur = argumen.filter((satu) => !satu.startsWith("--"));
  const asing = pilihan.find((satu) => satu !== "--cek" && satu !== "--stdin");
  if (asing !== undefined) {
    return salah(
      `Opsi tidak dikenal untuk kwg format: ${asing}`,
      "Lihat opsi yang tersedia: kwg format --bantuan",
    );
  }
  const cek = pilihan.includes("--cek");
  if (pilihan.includes("--stdin")) {
    return cek || jalur.length > 0
      ? salah("--stdin tidak dapat digabung dengan berkas atau --cek.")
      : formatStdin(opsi, laporan);
  }
  if (jalur.length === 0) return salah("Sebutkan berkas atau folder yang akan diformat.");
  return yield* formatBerkas(jalur, cek, laporan, opsi);
}

function buatLaporan({ keluar, galat }: OpsiPerintahFormat): Laporan {
  if (keluar && galat) {
    return { keluar, galat: (label, pesan) => galat(`${label}: ${pesan}`) };
  }
  const tampilan = buatTampilan(process);
  return {
    keluar: (baris) => tampilan.keluar.blok([baris]),
    galat: (label, pesan) => tampilan.galat.pesan(label, pesan),
  };
}

function formatStdin(opsi: OpsiPerintahFormat, laporan: Laporan): 0 | 1 {
  const { bacaStdin = () => dekodeTeks(readFileSync(0)) } = opsi;
  const { tulisMentah = (teks: string) => void process.stdout.write(teks) } = opsi;
  try {
    // Formatting is finished before anything is written, so a faulty source leaves the output
    // empty. Text that was already tidy is written out as well.
    tulisMentah(sekaligus(formatTeksBertahap(bacaStdin())).teks);
    return 0;
  } catch (galat) {
    laporan.galat("galat", alasan(galat));
    return 1;
  }
}

/**
 * A file that fails is reported and counted, and the next one is taken; one bad file does not end
 * the run.
 */
function* formatBerkas(
  jalur: readonly string[],
  cek: boolean,
  laporan: Laporan,
  opsi: OpsiPerintahFormat,
): Bertahap<0 | 1> {
  let [berubah, rapi, gagal] = [0, 0, 0];
  const catatGagal = (berkas: string, pesan: string): void => {
    gagal++;
    laporan.galat("galat", `${berkas}: ${pesan}`);
  };
  // The whole list is gathered before the first file is read, so paths that cannot be found are
  // reported first.
  for (const berkas of kumpulkanBerkas(jalur, catatGagal)) {
    yield;
    try {
      const terbaca = yield* bacaBerkas(berkas, opsi);
      yield;
      const hasil = yield* formatTeksBertahap(terbaca.teks);
      yield;
      if (!hasil.berubah) {
        rapi++;
        continue;
      }
      // Counted after the write, so a file that could not be written adds to `gagal` alone.
      if (!cek) yield* gantiIsi(terbaca, hasil.teks, opsi);
      berubah++;
      laporan.keluar(`${cek ? "perlu diformat" : "diformat"}: ${berkas}`);
    } catch (galat) {
      catatGagal(berkas, alasan(galat));
    }
  }
  const keadaan = cek ? "berkas perlu diformat" : "berkas diformat";
  laporan.keluar(`${berubah} ${keadaan}, ${rapi} sudah rapi, ${gagal} gagal`);
  // Changed files mean failure just under `--cek`; a plain run that formatted them all gives 0.
  return gagal > 0 || (cek && berubah > 0) ? 1 : 0;
}

/** The files that were named and the ".indo" files below the folders that were; each one once. */
function kumpulkanBerkas(
  jalur: readonly string[],
  gagal: (jalur: string, pesan: string) => void,
): Iterable<string> {
  /** Absolute path → the path as the user wrote it. */
  const berkas = new Map<string, string>();
  // Keyed by absolute path, so `a.indo ./a.indo` gives one file, reported under the first
  // spelling.
  const tambah = (satu: string): void => {
    const mutlak = resolve(satu);
    if (!berkas.has(mutlak) && berkas.size < MAKS_BERKAS) berkas.set(mutlak, satu);
  };
  // Directory entries do not follow symbolic links, so links met inside a folder are skipped and
  // cannot lead in circles. A link named by the user is followed, through `statusDari`.
  const telusuri = (folder: string): void => {
    for (const entri of isiFolder(folder, gagal)) {
      if (berkas.size >= MAKS_BERKAS) return;
      const satu = join(folder, entri.name);
      if (entri.isDirectory()) {
        // The skipped names apply to subfolders; such a folder is searched when the user names it
        // directly.
        if (entri.name !== "node_modules" && !entri.name.startsWith(".")) telusuri(satu);
      } else if (entri.isFile() && entri.name.endsWith(".indo")) {
        tambah(satu);
      }
    }
  };
  // A file named here is taken whatever its ending; `.indo` is required just of those found in
  // folders.
  for (const satu of jalur) {
    const status = statusDari(satu);
    if (!status) gagal(satu, "tidak ditemukan");
    else if (status.isDirectory()) telusuri(satu);
    else tambah(satu);
  }
  // The map stops growing at the limit, so its size cannot pass it. Reaching it counts as one
  // failure, yet the files gathered so far are still formatted.
  if (berkas.size >= MAKS_BERKAS) {
    gagal("(pencarian)", `terlalu banyak berkas (batas ${MAKS_BERKAS})`);
  }
  return berkas.values();
}

function statusDari(jalur: string) {
  try {
    return statSync(jalur);
  } catch {
    return null;
  }
}

/** By name in code-unit order, so that every machine reports in the same order. */
function isiFolder(folder: string, gagal: (jalur: string, pesan: string) => void) {
  try {
    const isi = readdirSync(folder, { withFileTypes: true });
    return isi.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : 0));
  } catch (galat) {
    // An unreadable folder counts as a failure and then as empty, so the search goes on beside it.
    gagal(folder, `tidak dapat dibaca: ${alasan(galat)}`);
    return [];
  }
}

function* bacaBerkas(jalur: string, { bacaTeks }: OpsiPerintahFormat): Bertahap<BerkasTerbaca> {
  // Reading and writing both use the real path, so a symbolic link stays a link and its target is
  // changed.
  const kanonik = realpathSync(jalur);
  // Before the content, so that a change while it is read shows too.
  const status = statSync(kanonik);
  if (!status.isFile()) throw new Error("bukan berkas biasa");
  const { size: ukuran, mtimeMs } = status;
  // Checked before reading, so an oversized file is not loaded into memory.
  if (ukuran > MAKS_TEKS) {
    throw new Error(`terlalu besar (${ukuran} byte; batas ${MAKS_TEKS})`);
  }
  // Without `bacaTeks`, or when it gives null, the file is read directly, and `dekodeTeks` decides
  // on its content. An empty string is a valid text and is kept.
  const teks =
    (bacaTeks && (yield* ditunggu(bacaTeks(kanonik)))) ?? dekodeTeks(readFileSync(kanonik));
  return { kanonik, teks, ukuran, mtimeMs };
}

function* gantiIsi(
  terbaca: BerkasTerbaca,
  teks: string,
  { suntingTeks }: OpsiPerintahFormat,
): Bertahap<void> {
  if (!suntingTeks) {
    // The check is handed over to run with the overwrite; by throwing, it turns the change into a
    // failure of this file.
    timpaBerkas(terbaca.kanonik, teks, () => pastikanSama(terbaca));
    return;
  }
  const sunting = async (kini: string | null): Promise<string> => {
    if (kini === null) throw new Error("berkas tidak ada lagi");
    // If the text is still the one that was read, the finished result is used. If it has changed,
    // the current text is formatted instead, so edits made meanwhile are not lost.
    return kini === terbaca.teks ? teks : (await bergiliran(formatTeksBertahap(kini))).teks;
  };
  yield* ditunggu(suntingTeks(terbaca.kanonik, sunting));
}

function pastikanSama({ kanonik, ukuran, mtimeMs }: BerkasTerbaca): void {
  const kini = statusDari(kanonik);
  // A file that is gone fails the first comparison, so `kini.size` is not reached with null.
  if (kini?.mtimeMs !== mtimeMs || kini.size !== ukuran) throw new Error(BERUBAH);
}

/**
 * From the most specific to the most general: the wording above, the meaning of a system error,
 * then the error's own message.
 */
function alasan(galat: unknown): string {
  return ALASAN.get(kodeSistem(galat)) ?? artiSistem(galat) ?? pesanGalat(galat);
}
