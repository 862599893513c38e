/**
 * How the console reads a line: quotes and backslashes, the separators `;` and `&&` between
 * commands, words, and redirections into files. There are no pipes, variables or wildcards.
 */

export interface Segmen {
  /** As typed between the separators. */
  teks: string;
  /** What stands in front of the command; `&&` makes it depend on the one before. */
  sambung: ";" | "&&";
}

export interface Token {
  nilai: string;
  /** A redirection, `>` or `>>`, and no word. */
  alih: boolean;
}

/** The quote that is open, if any. */
export type Kutip = "" | "'" | '"';

/** What one or two characters of a line mean where they stand. */
export interface Langkah {
  /** What the word gets; nothing for the quotes themselves. */
  isi: string;
  /** Open after them. */
  kutip: Kutip;
  panjang: 1 | 2;
  /** Neither quoted nor escaped: the character may end a word or a command. */
  polos: boolean;
}

export function bacaLangkah(teks: string, i: number, kutip: Kutip): Langkah {
  const karakter = teks[i];
  if (karakter === "\\" && kutip !== "'" && i + 1 < teks.length) {
    return { isi: teks[i + 1], kutip, panjang: 2, polos: false };
  }
  if (kutip === "" && (karakter === "'" || karakter === '"')) {
    return { isi: "", kutip: karakter, panjang: 1, polos: false };
  }
  if (karakter === kutip) return { isi: "", kutip: "", panjang: 1, polos: false };
  return { isi: karakter, kutip, panjang: 1, polos: kutip === "" };
}

/** The length of the separator that stands at `i` outside quotes; 0 without one. */
export function panjangPemisah(teks: string, i: number): 0 | 1 | 2 {
  if (teks[i] === ";") return 1;
  return teks.startsWith("&&", i) ? 2 : 0;
}

export function pecahRantai(baris: string): Segmen[] {
  const hasil: Segmen[] = [];
  let sambung: Segmen["sambung"] = ";";
  let kutip: Kutip = "";
  let awal = 0;
  const tutup = (akhir: number): void => {
    const teks = baris.slice(awal, akhir);
    if (teks.trim() !== "") hasil.push({ teks, sambung });
  };
  for (let i = 0; i < baris.length; ) {
    const langkah = bacaLangkah(baris, i, kutip);
    const pemisah = langkah.polos ? panjangPemisah(baris, i) : 0;
    if (pemisah > 0) {
      tutup(i);
      sambung = pemisah === 1 ? ";" : "&&";
      awal = i + pemisah;
    }
    kutip = langkah.kutip;
    i += pemisah || langkah.panjang;
  }
  if (kutip !== "") throw new Error("kutip tidak ditutup");
  tutup(baris.length);
  return hasil;
}

export function tokenisasi(segmen: string): Token[] {
  const hasil: Token[] = [];
  let kutip: Kutip = "";
  /** null between two words: an empty pair of quotes is a word too. */
  let kata: string | null = null;
  const tutupKata = (): void => {
    if (kata !== null) hasil.push({ nilai: kata, alih: false });
    kata = null;
  };
  for (let i = 0; i < segmen.length; ) {
    const langkah = bacaLangkah(segmen, i, kutip);
    kutip = langkah.kutip;
    i += langkah.panjang;
    if (!langkah.polos) {
      kata = (kata ?? "") + langkah.isi;
    } else if (/\s/.test(langkah.isi)) {
      tutupKata();
    } else if (langkah.isi === "|") {
      throw new Error("pipa (|) belum didukung; pakai `>` untuk mengalihkan ke berkas");
    } else if (langkah.isi === ">") {
      tutupKata();
      const ganda = segmen[i] === ">";
      if (ganda) i++;
      hasil.push({ nilai: ganda ? ">>" : ">", alih: true });
    } else {
      kata = (kata ?? "") + langkah.isi;
    }
  }
  if (kutip !== "") throw new Error("kutip tidak ditutup");
  tutupKata();
  return hasil;
}

/** Where a command's output goes in place of the panel. */
export interface Pengalihan {
  /** As typed. */
  tujuan: string;
  /** `>>`: behind what the file holds. */
  tambah: boolean;
}

export interface PerintahTerbaca {
  /** Absent when the segment is only a redirection, which does nothing. */
  perintah: string | undefined;
  argumen: string[];
  pengalihan: Pengalihan | null;
}

/** Throws what the user has to know when the command cannot be read. */
export function bacaPerintah(segmen: string): PerintahTerbaca {
  const token = tokenisasi(segmen);
  const kata: string[] = [];
  let pengalihan: Pengalihan | null = null;
  for (let i = 0; i < token.length; i++) {
    const { nilai, alih } = token[i];
    if (!alih) {
      kata.push(nilai);
      continue;
    }
    const tujuan = token[++i];
    if (!tujuan || tujuan.alih) throw new Error("pengalihan tanpa berkas tujuan");
    if (pengalihan) throw new Error("pengalihan ganda belum didukung; pakai satu `>`/`>>`");
    pengalihan = { tujuan: tujuan.nilai, tambah: nilai === ">>" };
  }
  const [perintah, ...argumen] = kata;
  return { perintah, argumen, pengalihan };
}
