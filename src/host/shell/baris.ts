/**
 * How the console reads a line. It knows words, quotes, remarks, `;`, `&&` and redirections into files, as a terminal
 * does, but no variables and no patterns of names. A line with another sign that joins commands, such as "|", is refused
 * as a whole before any of it runs: without that sign the rest would do something that nobody has asked for.
 */

/** Both are places in the line; `sampai` is the one after the last character. */
interface Letak {
  dari: number;
  sampai: number;
}

export interface Kata extends Letak {
  jenis: "kata";
  /** Without its quotes and backslashes. */
  nilai: string;
}

export interface Tanda extends Letak {
  jenis: "tanda";
  nilai: string;
}

/** The quote that is open, if any. */
export type Kutip = "" | "'" | '"';

export interface Pengalihan {
  tujuan: Kata;
  /** `>>`: behind what the file holds. */
  tambah: boolean;
}

export interface PerintahTerbaca {
  /** What stands in front of the command; `&&` makes it depend on the one before. */
  sambung: ";" | "&&";
  /** The first one names the command. None, when it is only a redirection. */
  kata: Kata[];
  /** Where its output goes in place of the panel. */
  pengalihan: Pengalihan | null;
}

/**
 * Within a word "&" and "(" are text: "R&D", "catatan(1).txt". But a terminal would not delete "b" for `rm a & b`, nor
 * "proyek" for `rm -r proyek (lama)`, nor "b" for `rm a < b`, nor run the text behind "<<".
 */
const TANDA = /&&|\|\||>>|[;\n|>]|(?<!\S)(?:[&(]|<<|<(?=\s))|&(?=\s)/y;
/** Within double quotes a backslash in front of anything else stands for itself. */
const PERLU_GARIS_BALIK = /["\\$`]/;

/** Throws what the user has to know when the console cannot do what the line says. */
export function pecahRantai(baris: string): PerintahTerbaca[] {
  const { token, kutip } = tokenisasi(baris);
  if (kutip !== "") throw new Error("kutip tidak ditutup");
  const semua: PerintahTerbaca[] = [];
  let perintah: PerintahTerbaca = { sambung: ";", kata: [], pengalihan: null };
  const kosong = (): boolean => perintah.kata.length === 0 && perintah.pengalihan === null;
  for (let i = 0; i < token.length; i++) {
    const satu = token[i];
    if (satu.jenis === "kata") {
      perintah.kata.push(satu);
    } else if (satu.nilai === "\n" && kosong()) {
      // Behind "&&" the command stands in one of the next lines.
    } else if (satu.nilai === ";" || satu.nilai === "&&" || satu.nilai === "\n") {
      if (kosong()) throw new Error(`tidak ada perintah di depan ${satu.nilai}`);
      semua.push(perintah);
      perintah = { sambung: satu.nilai === "&&" ? "&&" : ";", kata: [], pengalihan: null };
    } else if (satu.nilai === ">" || satu.nilai === ">>") {
      const tujuan = token[++i];
      if (tujuan?.jenis !== "kata") throw new Error("pengalihan tanpa berkas tujuan");
      if (perintah.pengalihan) {
        throw new Error("pengalihan ganda belum didukung; pakai satu `>`/`>>`");
      }
      perintah.pengalihan = { tujuan, tambah: satu.nilai === ">>" };
    } else if (satu.nilai === "|") {
      throw new Error("pipa (|) belum didukung; pakai `>` untuk mengalihkan ke berkas");
    } else {
      throw new Error(
        `${satu.nilai} punya arti khusus di terminal, yang belum didukung Konsol; tulis di antara kutip tunggal '…' bila dimaksud apa adanya`,
      );
    }
  }
  if (!kosong()) semua.push(perintah);
  else if (perintah.sambung === "&&") throw new Error("tidak ada perintah di belakang &&");
  return semua;
}

/**
 * The same commands in one line, for a field that has no other. Its browser would put a blank in place of each line
 * break, and an `rm` would delete what the next line names.
 */
export function jadiSatuBaris(teks: string): string {
  const baris = teks.replace(/\r\n?/g, "\n").replaceAll("\\\n", "");
  let hasil = "";
  let sebelum: Kata | Tanda | undefined;
  for (const satu of tokenisasi(baris).token) {
    if (satu.jenis === "tanda" && satu.nilai === "\n") continue;
    const celah = baris.slice(sebelum?.sampai ?? 0, satu.dari);
    // It holds the remark at the end of a line, too.
    const barisBaru = celah.includes("\n");
    const lanjut = !sebelum || (sebelum.jenis === "tanda" && !sebelum.nilai.includes(">"));
    hasil += (barisBaru ? (lanjut ? " " : "; ") : celah) + baris.slice(satu.dari, satu.sampai);
    sebelum = satu;
  }
  return hasil.trimStart().replaceAll("\n", " ");
}

/** Of any text: completion reads a line that is still being typed. */
export function tokenisasi(baris: string): { token: (Kata | Tanda)[]; kutip: Kutip } {
  const token: (Kata | Tanda)[] = [];
  let kutip: Kutip = "";
  /** null between two words: an empty pair of quotes is a word too. */
  let kata: Kata | null = null;
  for (let i = 0; i < baris.length; ) {
    const tanda = kutip === "" ? tandaDi(baris, i) : "";
    if (tanda !== "") {
      token.push({ jenis: "tanda", nilai: tanda, dari: i, sampai: i + tanda.length });
      kata = null;
      i += tanda.length;
    } else if (kutip === "" && /[ \t]/.test(baris[i])) {
      kata = null;
      i++;
    } else if (kutip === "" && baris[i] === "#" && kata === null) {
      i += baris.slice(i).search(/\n|$/);
    } else {
      if (kata === null) {
        kata = { jenis: "kata", nilai: "", dari: i, sampai: i };
        token.push(kata);
      }
      const langkah = bacaLangkah(baris, i, kutip);
      kata.nilai += langkah.isi;
      kutip = langkah.kutip;
      i += langkah.panjang;
      kata.sampai = i;
    }
  }
  return { token, kutip };
}

/** What one or two characters of a word mean where they stand. */
interface Langkah {
  /** What the word gets; nothing for the quotes themselves. */
  isi: string;
  /** Open after them. */
  kutip: Kutip;
  panjang: 1 | 2;
}

function bacaLangkah(teks: string, i: number, kutip: Kutip): Langkah {
  const karakter = teks[i];
  const lanjut = teks[i + 1];
  if (karakter === "\\" && kutip !== "'" && lanjut !== undefined) {
    if (kutip === "" || PERLU_GARIS_BALIK.test(lanjut)) return { isi: lanjut, kutip, panjang: 2 };
  }
  if (karakter === kutip) return { isi: "", kutip: "", panjang: 1 };
  const membuka = kutip === "" && (karakter === "'" || karakter === '"');
  return membuka ? { isi: "", kutip: karakter, panjang: 1 } : { isi: karakter, kutip, panjang: 1 };
}

function tandaDi(baris: string, i: number): string {
  TANDA.lastIndex = i;
  return TANDA.exec(baris)?.[0] ?? "";
}
