/**
 * What Tab offers for the word at the cursor. A file is written so that the shell reads exactly that
 * file back, whatever its name holds.
 */
import type { NodeFs } from "../vfs.ts";
import { bacaLangkah, type Kutip, panjangPemisah } from "./baris.ts";
import { cariPerintah, PERINTAH } from "./perintah.ts";

export interface HasilLengkapi {
  /** The range of the line that a choice replaces, quotes included. */
  dari: number;
  sampai: number;
  pilihan: string[];
}

interface KataDiKursor {
  /** Where the word begins, at its quote if it has one. */
  dari: number;
  /** What the shell reads of it up to the cursor. */
  awalan: string;
  /** Open at the cursor. */
  kutip: Kutip;
  /** The words of the same command in front of it. */
  sebelum: string[];
  /** The word names the file of a redirection. */
  tujuan: boolean;
}

export function lengkapi(
  baris: string,
  kursor: number,
  { fs, abs }: { fs: NodeFs; abs: (jalur: string) => string },
): HasilLengkapi {
  const kata = kataDiKursor(baris.slice(0, kursor));
  const tabel = tabelUntuk(kata);
  return {
    dari: kata.dari,
    sampai: akhirKata(baris, kursor, kata.kutip),
    pilihan: tabel
      ? tabel.filter((pilihan) => pilihan.startsWith(kata.awalan))
      : tulisJalur(berkasUntuk(kata, fs, abs), baris[kata.dari]),
  };
}

function kataDiKursor(teks: string): KataDiKursor {
  let kutip: Kutip = "";
  let dari = 0;
  /** null between two words. */
  let kata: string | null = null;
  let sebelum: string[] = [];
  let tujuan = false;
  const tutup = (): void => {
    if (kata === null) return;
    if (!tujuan) sebelum.push(kata);
    tujuan = false;
    kata = null;
  };
  for (let i = 0; i < teks.length; ) {
    const langkah = bacaLangkah(teks, i, kutip);
    const pemisah = langkah.polos ? panjangPemisah(teks, i) : 0;
    if (pemisah > 0) {
      sebelum = [];
      kata = null;
      tujuan = false;
    } else if (langkah.polos && /\s/.test(langkah.isi)) {
      tutup();
    } else if (langkah.polos && langkah.isi === ">") {
      tutup();
      tujuan = true;
    } else {
      if (kata === null) dari = i;
      kata = (kata ?? "") + langkah.isi;
    }
    kutip = langkah.kutip;
    i += pemisah || langkah.panjang;
  }
  return { dari: kata === null ? teks.length : dari, awalan: kata ?? "", kutip, sebelum, tujuan };
}

/** A quote that nothing closes holds no more than the word as it looks. */
function akhirKata(baris: string, kursor: number, terbuka: Kutip): number {
  let kutip = terbuka;
  let i = kursor;
  while (i < baris.length) {
    const langkah = bacaLangkah(baris, i, kutip);
    if (langkah.polos && (/[\s>]/.test(langkah.isi) || panjangPemisah(baris, i) > 0)) break;
    kutip = langkah.kutip;
    i += langkah.panjang;
  }
  return kutip === "" ? i : kursor + baris.slice(kursor).search(/[\s;&>]|$/);
}

/** The words that may stand here; null where a file is meant. */
function tabelUntuk({ awalan, sebelum, tujuan }: KataDiKursor): readonly string[] | null {
  if (tujuan) return null;
  const [nama, ...kata] = sebelum;
  if (nama === undefined) return Object.keys(PERINTAH);
  const perintah = cariPerintah(nama);
  const lanjutan = perintah?.lanjutan?.(kata);
  if (lanjutan) return lanjutan;
  const mulaiOpsi = awalan.startsWith("-") && !sebelum.includes("--");
  return mulaiOpsi && perintah?.opsi ? [...perintah.opsi].map((huruf) => `-${huruf}`) : null;
}

function berkasUntuk(
  { awalan, sebelum, tujuan }: KataDiKursor,
  fs: NodeFs,
  abs: (jalur: string) => string,
): string[] {
  const batas = awalan.lastIndexOf("/") + 1;
  const folder = awalan.slice(0, batas);
  const nama = awalan.slice(batas);
  const hanyaFolder = !tujuan && cariPerintah(sebelum[0])?.hanyaFolder;
  try {
    return fs
      .readdirSync(abs(folder || "."), { withFileTypes: true })
      .filter(
        (entri) =>
          entri.name.startsWith(nama) &&
          (nama.startsWith(".") || !entri.name.startsWith(".")) &&
          (!hanyaFolder || entri.isDirectory()),
      )
      .map((entri) => {
        // As it stands, "-n" would be an option and "~" the workspace.
        const depan = folder === "" && /^-|^~$/.test(entri.name) ? "./" : folder;
        return `${depan}${entri.name}${entri.isDirectory() ? "/" : ""}`;
      });
  } catch {
    return [];
  }
}

/** As the word begins, and without a quote wherever none is needed. */
function tulisJalur(jalur: readonly string[], pembuka: string | undefined): string[] {
  if (pembuka === "'") return jalur.map((satu) => kutipkan(satu, "'", /'/g, "'\\''"));
  return jalur.map((satu) =>
    pembuka === '"' || /[\s'"\\;&|>]/.test(satu) ? kutipkan(satu, '"', /["\\]/g, "\\$&") : satu,
  );
}

/** The slash of a folder stays outside the quotes: more may follow it, or nothing. */
function kutipkan(jalur: string, kutip: Kutip, khusus: RegExp, ganti: string): string {
  const [, isi, garis] = /^(.*?)(\/?)$/s.exec(jalur) ?? [];
  return `${kutip}${isi.replace(khusus, ganti)}${kutip}${garis}`;
}
