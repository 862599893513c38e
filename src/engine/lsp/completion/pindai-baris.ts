/** Tells what the end of a text is part of, from the line or the html block that holds it. */
import { PemindaiBlok } from "../../inti/pemindai-blok.ts";
import { KesalahanTemplate } from "../../inti/template-literal.ts";
import { awalKata } from "../kata.ts";

export interface KeadaanBaris {
  mode: "kode" | "string" | "templat" | "komentar" | "regex";
  /** The quote of the last string; absent in a comment. */
  kutip?: string;
  /**
   * Where the code begins that reaches to the end: behind the last open "${", or behind a literal or
   * comment that ran over several lines.
   */
  awalKode: number;
  /** That code stands in an insertion of a template literal. */
  sisipan: boolean;
}

/** An open "${" with what the code around it will go on with. */
interface Sisipan {
  kurawal: number;
  awalTemplat: number;
  awalKode: number;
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
  let awalTemplat = 0;
  let awalKode = 0;
  /** The innermost last. */
  const sisipan: Sisipan[] = [];
  const blok = new PemindaiBlok(teks);
  const lfTerakhir = teks.lastIndexOf("\n");
  /** Goes on behind a piece that is no code. */
  const lewati = (awal: number, akhir: number): number => {
    if (teks.slice(awal, akhir).includes("\n")) awalKode = akhir;
    return akhir;
  };
  const keadaan = (kini: KeadaanBaris["mode"]): KeadaanBaris => ({
    mode: kini,
    ...(kini === "komentar" ? {} : { kutip }),
    awalKode,
    sisipan: sisipan.length > 0,
  });
  let i = 0;
  while (i < teks.length) {
    const huruf = teks[i];
    if (mode === "string") {
      // An unclosed string stops at its line end.
      if (huruf === kutip || huruf === "\n") mode = "kode";
      i += huruf === "\\" ? 2 : 1;
      continue;
    }
    if (mode === "templat") {
      if (teks.startsWith("${", i)) {
        sisipan.push({ kurawal: 0, awalTemplat, awalKode });
        mode = "kode";
        i += 2;
        awalKode = i;
      } else if (huruf === "`") {
        mode = "kode";
        i = lewati(awalTemplat, i + 1);
      } else {
        i += huruf === "\\" ? 2 : 1;
      }
      continue;
    }
    const dalam = sisipan.at(-1);
    if (huruf === "/") {
      const komentar = blok.akhirKomentar(i);
      const komentarBaris = teks[i + 1] === "/";
      if (komentar < 0 || (komentarBaris && komentar === teks.length)) return keadaan("komentar");
      if (komentar > i) {
        i = lewati(i, komentar);
        continue;
      }
      const regex = blok.regex(i);
      if (regex && "akhir" in regex) {
        i = regex.akhir;
        continue;
      }
      if (regex && i > lfTerakhir) return keadaan("regex");
    } else if (huruf === '"' || huruf === "'") {
      mode = "string";
      kutip = huruf;
    } else if (huruf === "`") {
      mode = "templat";
      awalTemplat = i;
    } else if (huruf === "h") {
      const akhir = akhirHtml(blok, i);
      if (akhir > i) i = lewati(i, akhir);
    } else if (dalam && huruf === "{") {
      dalam.kurawal++;
    } else if (dalam && huruf === "}") {
      if (dalam.kurawal === 0) {
        sisipan.pop();
        mode = "templat";
        ({ awalTemplat, awalKode } = dalam);
      } else {
        dalam.kurawal--;
      }
    }
    i++;
  }
  return keadaan(mode);
}

/** The index of the brace that closes the html block which begins here; -1 when there is none. */
function akhirHtml(blok: PemindaiBlok, i: number): number {
  try {
    return blok.akhirBlokHtml(i, 0) ?? -1;
  } catch (galat) {
    if (galat instanceof KesalahanTemplate) return -1;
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
