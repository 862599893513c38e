/** Tells what the end of a line is part of, from the text of the line and of its html block. */
import { KesalahanBlokHtml } from "../../inti/blok-html.ts";
import { PemindaiBlok } from "../../inti/pemindai-blok.ts";
import { KesalahanTemplate } from "../../inti/template-literal.ts";
import { awalKata } from "../kata.ts";

export interface KeadaanBaris {
  mode: "kode" | "string" | "templat" | "komentar" | "regex";
  /** The quote of the last string; absent in a comment. */
  kutip?: string;
}

/**
 * Strings of one line, and lines that are a comment: braces in them open and close nothing. What holds a
 * tag or an insertion stands between the quotes of attributes.
 */
const POLA_BUKAN_KODE =
  /"(?:[^"\\\n<>{]|\\.|\{(?!\{))*"|'(?:[^'\\\n<>{]|\\.|\{(?!\{))*'|^[ \t]*\/\/.*$/gm;

export function pindaiBaris(teks: string): KeadaanBaris {
  let mode: "kode" | "string" | "templat" = "kode";
  let kutip = "";
  /** The braces open in each template substitution around, the innermost last. */
  const sisipan: number[] = [];
  const blok = new PemindaiBlok(teks);
  let i = 0;
  while (i < teks.length) {
    const huruf = teks[i];
    if (mode !== "kode") {
      if (huruf === "\\") {
        i += 2;
      } else if (mode === "templat" && teks.startsWith("${", i)) {
        sisipan.push(0);
        mode = "kode";
        i += 2;
      } else {
        if (huruf === (mode === "templat" ? "`" : kutip)) mode = "kode";
        i++;
      }
      continue;
    }
    if (huruf === "/") {
      const komentar = blok.akhirKomentar(i);
      if (komentar < 0 || teks[i + 1] === "/") return { mode: "komentar" };
      if (komentar > i) {
        i = komentar;
        continue;
      }
      const regex = blok.regex(i);
      if (regex) {
        if ("galat" in regex) return { mode: "regex", kutip };
        i = regex.akhir;
        continue;
      }
    } else if (huruf === '"' || huruf === "'") {
      mode = "string";
      kutip = huruf;
    } else if (huruf === "`") {
      mode = "templat";
    } else if (huruf === "h") {
      i = Math.max(i, akhirHtml(blok, i));
    } else if (sisipan.length > 0 && huruf === "{") {
      sisipan[sisipan.length - 1]++;
    } else if (sisipan.length > 0 && huruf === "}") {
      if (sisipan[sisipan.length - 1] === 0) {
        sisipan.pop();
        mode = "templat";
      } else {
        sisipan[sisipan.length - 1]--;
      }
    }
    i++;
  }
  return { mode, kutip };
}

/** The index of the brace that closes the html block which begins here; -1 when there is none. */
function akhirHtml(blok: PemindaiBlok, i: number): number {
  try {
    return blok.akhirBlokHtml(i, 0) ?? -1;
  } catch (galat) {
    if (galat instanceof KesalahanBlokHtml || galat instanceof KesalahanTemplate) return -1;
    throw galat;
  }
}

/**
 * The index behind the "{{" of the insertion into html that reaches to an index; null when no html
 * block does. The text is read backwards to `dari`.
 */
export function awalSisipan(teks: string, dari: number, sampai: number): number | "markup" | null {
  const potongan = teks
    .slice(dari, sampai)
    .replace(POLA_BUKAN_KODE, (satu) => satu.replace(/[{}]/g, " "));
  let sisipan: number | null = null;
  let tertutup = 0;
  for (let i = potongan.length - 1; i >= 0; i--) {
    if (potongan[i] === "}") tertutup++;
    if (potongan[i] !== "{") continue;
    if (tertutup > 0) tertutup--;
    else if (apakahSesudahHtml(potongan, i)) return sisipan ?? "markup";
    else if (potongan[i - 1] === "{") sisipan ??= dari + i + 1;
  }
  return null;
}

/** Whether the word before an index is the `html` of a block. */
function apakahSesudahHtml(teks: string, i: number): boolean {
  const akhir = teks.slice(0, i).trimEnd().length;
  const awal = awalKata(teks, akhir);
  return teks.slice(awal, akhir) === "html" && teks[awal - 1] !== ".";
}

/** How many braces before an index are still open there. */
export function kurawalTerbuka(teks: string, sampai: number): number {
  let terbuka = 0;
  for (let i = 0; i < sampai; i++) {
    if (teks[i] === "{") terbuka++;
    else if (teks[i] === "}" && terbuka > 0) terbuka--;
  }
  return terbuka;
}
