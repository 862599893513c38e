/** Markup that stands outside an html block, where it reads as comparisons and regular expressions. */
import type { Suntingan } from "../../kesalahan.ts";
import { pesanTanpaHtml } from "../blok-html.ts";
import type { Posisi } from "../simpul.ts";
import { gantiSepanjang } from "../sunting.ts";
import { awalBaris } from "../tata-letak.ts";
import type { BagianHtml, TipeToken, Token } from "../token.ts";

export interface MarkupLepas {
  letak: Posisi;
  pesan: string;
  perbaikan?: readonly Suntingan[];
}

const PESAN = "Tag HTML hanya dapat ditulis di dalam blok html, mis. html { <h1>Halo</h1> }";

/** Before a "<" that compares stands one of these. */
const NILAI: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "IDENTIFIER",
  "ANGKA",
  "STRING",
  "TEMPLATE",
  "RPAREN",
  "RBRACKET",
]);
const AKHIR_PERNYATAAN: ReadonlySet<TipeToken> = new Set<TipeToken>([
  "TITIK_KOMA",
  "LBRACE",
  "RBRACE",
]);

/**
 * What is wrong if the line of a token holds markup. The word `html` is missing at the first tag, or at
 * the end of the line above it when that one is not complete; below an html block, a "}" too many in its
 * styles may have ended it.
 */
export function cariMarkupLepas(tokens: readonly Token[], i: number): MarkupLepas | null {
  let awal = awalBaris(tokens, i);
  let tag = awal;
  while (tag <= i && !awalTag(tokens, tag, awal)) tag++;
  if (tag > i) return null;
  if (tag > awal) {
    const nama = tokens[tag + 1];
    if (tokens[tag - 1].tipe !== "HTML_BLOK") {
      const pesan = nama?.tipe === "IDENTIFIER" ? pesanTanpaHtml(nama.nilai) : PESAN;
      return { letak: tokens[tag], pesan };
    }
    awal = tag;
  }
  for (let atas = awal; atas > 0 && awalTag(tokens, atas, atas); ) {
    awal = atas;
    atas = awalBaris(tokens, awal - 1);
  }
  const sebelum = tokens[awal - 1];
  if (!sebelum || AKHIR_PERNYATAAN.has(sebelum.tipe)) return { letak: tokens[awal], pesan: PESAN };
  const { akhirBaris: baris, akhirKolom: kolom } = sebelum;
  if (sebelum.tipe !== "HTML_BLOK") return { letak: { baris, kolom }, pesan: PESAN };
  const letak = { baris, kolom: kolom - 1 };
  const terakhir = sebelum.nilai.at(-1);
  const pesan = 'Tanda "}" ini menutup blok html, padahal sesudahnya masih ada tag HTML';
  // Behind words it may be the end of a "{" that is missing.
  const sendiri = baris > akhirIsi(terakhir);
  return { letak, pesan, perbaikan: sendiri ? [gantiSepanjang(letak, 1, "")] : undefined };
}

/** The last line of an html block that is not blank; 0 for an empty one. */
function akhirIsi(terakhir: BagianHtml | undefined): number {
  if (!terakhir) return 0;
  if (terakhir.tipe === "ekspresi") return terakhir.tokens.at(-1)?.baris ?? terakhir.baris;
  return terakhir.baris + terakhir.nilai.trimEnd().split("\n").length - 1;
}

/** Whether a "<" stands here that no value stands before, with a name close behind it. */
function awalTag(tokens: readonly Token[], i: number, awalBaris: number): boolean {
  const { tipe, nilai, akhirKolom } = tokens[i];
  if (tipe !== "OPERATOR" || nilai !== "<") return false;
  const berikut = tokens[i + 1];
  const menempel = berikut === undefined || berikut.kolom === akhirKolom;
  return menempel && (i === awalBaris || !NILAI.has(tokens[i - 1].tipe));
}
