/**
 * What Tab offers for the word at the cursor. A file is written so that the shell reads exactly that
 * file back, whatever its name holds.
 */
import type { NodeFs } from "../vfs.ts";
import { type Kutip, tokenisasi } from "./baris.ts";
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
  const { token, kutip } = tokenisasi(teks);
  const terakhir = token.at(-1);
  const kata = terakhir?.jenis === "kata" && terakhir.sampai === teks.length ? terakhir : null;
  const sebelum: string[] = [];
  let tujuan = false;
  for (const satu of kata ? token.slice(0, -1) : token) {
    if (satu.jenis === "kata") {
      if (!tujuan) sebelum.push(satu.nilai);
      tujuan = false;
    } else {
      tujuan = satu.nilai.includes(">");
      if (!tujuan) sebelum.length = 0;
    }
  }
  return { dari: kata?.dari ?? teks.length, awalan: kata?.nilai ?? "", kutip, sebelum, tujuan };
}

/** A quote that nothing closes holds no more than the word as it looks. */
function akhirKata(baris: string, kursor: number, terbuka: Kutip): number {
  const { token, kutip } = tokenisasi(baris);
  if (terbuka !== "" && kutip !== "") return kursor + baris.slice(kursor).search(/[\s;&>]|$/);
  const kata = token.find(
    ({ jenis, dari, sampai }) => jenis === "kata" && dari <= kursor && kursor <= sampai,
  );
  return kata?.sampai ?? kursor;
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
    pembuka === '"' || /[^\p{L}\p{N}\p{M}/~.,:@%+=_-]/u.test(satu)
      ? kutipkan(satu, '"', /["\\$`]/g, "\\$&")
      : satu,
  );
}

/** The slash of a folder stays outside the quotes: more may follow it, or nothing. */
function kutipkan(jalur: string, kutip: Kutip, khusus: RegExp, ganti: string): string {
  const [, isi, garis] = /^(.*?)(\/?)$/s.exec(jalur) ?? [];
  return `${kutip}${isi.replace(khusus, ganti)}${kutip}${garis}`;
}
