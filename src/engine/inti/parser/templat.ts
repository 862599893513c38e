import { galatKekeliruan } from "../kekeliruan/kekeliruan.ts";
import { analisisKonteksHtml, KesalahanKonteksHtml } from "../konteks-html.ts";
import type {
  Ekspresi,
  HtmlEkspresi,
  HtmlTeks,
  HtmlTemplate,
  Posisi,
  TemplateLiteral,
} from "../simpul.ts";
import { gantiSepanjang } from "../sunting.ts";
import type { BagianEkspresi, TokenHtml, TokenTemplate } from "../token.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";

// Template literals and html blocks arrive as one token each, their interpolations already tokenized.

export function parseTemplateLiteral(parser: KeadaanParser, token: TokenTemplate): TemplateLiteral {
  const bagian: TemplateLiteral["bagian"] = [];
  for (const potongan of token.nilai) {
    if (potongan.tipe === "teks") {
      const { nilai, escapeSia } = potongan;
      bagian.push(
        escapeSia === undefined
          ? { tipe: "TemplateTeks", nilai }
          : { tipe: "TemplateTeks", nilai, escapeSia },
      );
      continue;
    }
    if (potongan.tokens[0].tipe === "EOF") {
      throw galatDi(potongan, 'Ekspresi kosong di dalam "${ }"');
    }
    const ekspresi = parseSisipan(parser, potongan, "${ }");
    const { baris, kolom } = potongan;
    bagian.push({ tipe: "TemplateEkspresi", ekspresi, baris, kolom });
  }
  return { tipe: "TemplateLiteral", bagian, baris: token.baris, kolom: token.kolom };
}

export function parseHtmlTemplate(parser: KeadaanParser, token: TokenHtml): HtmlTemplate {
  const konteks = bacaKonteks(token);
  const bagian: HtmlTemplate["bagian"] = [];
  let urutan = 0;
  for (const potongan of token.nilai) {
    if (potongan.tipe === "teks") {
      const { nilai, baris, kolom, indentasi } = potongan;
      bagian.push({ tipe: "HtmlTeks", nilai, baris, kolom, indentasi });
      continue;
    }
    const ekspresi = parseSisipan(parser, potongan, "{{ }}");
    const { baris, kolom } = potongan;
    bagian.push({ tipe: "HtmlEkspresi", ekspresi, konteks: konteks[urutan++], baris, kolom });
  }
  return { tipe: "HtmlTemplate", bagian, baris: token.baris, kolom: token.kolom };
}

/** One escaping context per interpolation, in order. */
function bacaKonteks(token: TokenHtml): HtmlEkspresi["konteks"][] {
  try {
    return analisisKonteksHtml(token.nilai);
  } catch (galat) {
    if (!(galat instanceof KesalahanKonteksHtml)) throw galat;
    const letak = letakBagian(token, galat);
    const { kutipHilang } = galat;
    const perbaikan = kutipHilang && [
      gantiSepanjang(letak, kutipHilang.panjang, kutipHilang.tulis),
    ];
    throw galatDi(letak, galat.message, perbaikan);
  }
}

function letakBagian({ nilai }: TokenHtml, { indeksBagian, offset }: KesalahanKonteksHtml): Posisi {
  const bagian = nilai[indeksBagian];
  return bagian.tipe === "ekspresi" ? bagian : letakDiTeksHtml(bagian, offset);
}

/** The place in the source of a character of an html block's text. */
export function letakDiTeksHtml(
  { nilai, ...awal }: Omit<HtmlTeks, "tipe">,
  offset: number,
): Posisi {
  const sebelum = nilai.slice(0, offset).split("\n");
  const baris = awal.baris + sebelum.length - 1;
  const kolom = sebelum.length === 1 ? awal.kolom : awal.indentasi + 1;
  return { baris, kolom: kolom + sebelum[sebelum.length - 1].length };
}

function parseSisipan(
  parser: KeadaanParser,
  bagian: BagianEkspresi,
  kurung: "${ }" | "{{ }}",
): Ekspresi {
  const sisipan = parser.parserSisipan(bagian.tokens);
  const ekspresi = sisipan.parseEkspresi();
  const sisa = sisipan.tokenSekarang();
  if (sisa.tipe !== "EOF") {
    const pesan = `Ekspresi di dalam "${kurung}" tidak valid, ada sisa ${parser.deskripsiToken(sisa)}`;
    throw galatKekeliruan(sisipan, pesan);
  }
  parser.gabungkanTemuan(sisipan);
  return ekspresi;
}
