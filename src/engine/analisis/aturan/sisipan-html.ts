import { TAG_HTML } from "../../bahasa/tag-html.ts";
import { PERNYATAAN_DI_HTML } from "../../inti/blok-html.ts";
import { letakDiTeksHtml } from "../../inti/parser/templat.ts";
import type { HtmlTemplate } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import { cariSaran } from "../../util/jarak-edit.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { teksTampak } from "../util/markup.ts";

export const id = "sisipan-html";

interface Maksud extends Pick<Temuan, "nama" | "pesan" | "menolakBuild"> {
  /** What should stand in place of all that was matched. */
  hasil?: string;
  /** Which part of the match it takes the place of, if not all. */
  bagian?: { awal: number; panjang: number };
}

/** Tells what is meant by a piece of markup; null where it may be meant as it is written. */
type Pembaca = (cocok: RegExpExecArray, konteks: KonteksAnalisis) => Maksud | null;

const PEMBACA: readonly [pola: RegExp, baca: Pembaca][] = [
  // `{ nama }` and `${nama}`; a rule of a style sheet has a colon, and a formula `x^{n}` a sign in front.
  [/(?<![\w^\\}{$])\$?\{\s*([A-Za-z_]\w*)((?:\.\w+)*)\s*\}/g, nilai],
  // `class=“judul”`: for a browser these quotes are part of the value.
  [/=\s*[“”„]([^“”„<>\n]*)[“”„]/g, kutip],
  // A tag, unless its ">" may belong to a value
  [/<[a-z][^<>]*>(?=[^"<]*(?:<|$))/gi, kutipHilang],
  // `<Kartu nama="Kopi" />`, `<kartu nama="Kopi"></kartu>`
  [/<([A-Za-z]\w*)((?:\s+\w+="[^"<>]*")*)\s*(?:\/>|><\/\1>|>)/g, komponen],
  // Where a sentence would not begin with these words and a brace.
  [/\b(?:klien|js_asli)(?=[ \t]*\{(?!\{))/g, blok],
  // `{% for x in daftar %}`
  [/\{%-?\s*(\w+)[^%\n]*%\}/g, templat],
  // With the brace of its body: in a sentence a bracket may follow these words too.
  [/\b(?:jika|untuk)(?=\s*\([^\n{]*\)\s*\{)/g, pernyataan],
];

/** The beginning of a tag, as far as its attributes are sound; and one that lacks a quote before or behind its value. */
const ATRIBUT_UTUH = /^<\w+(?:\s+[\w:-]+(?:="[^"]*"|='[^']*'|=[^\s"'>]+)?(?=\s|\/?>))*/;
const ATRIBUT_TANPA_KUTIP = /^\s+([\w:-]+)=("?)([^"]*?)(?="|\s+[\w:-]+="|\s*\/?>$)/;

/** How far back the beginning of a line, or of a tag, is looked for, in UTF-16 units. */
const JANGKAUAN = 500;

/** Code that would be shown to the visitor as it is written. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(konteks.ast, "HtmlTemplate").flatMap((html) => periksaHtml(html, konteks));
}

function periksaHtml(html: HtmlTemplate, konteks: KonteksAnalisis): Temuan[] {
  return teksTampak(html).flatMap(({ teks, tampak }) =>
    PEMBACA.flatMap(([pola, baca]) =>
      Array.from(tampak.matchAll(pola)).flatMap((cocok): Temuan[] => {
        const maksud = baca(cocok, konteks);
        if (!maksud) return [];
        const { hasil, bagian, ...isi } = maksud;
        const { awal, panjang } = bagian ?? { awal: 0, panjang: cocok[0].length };
        const letak = letakDiTeksHtml(teks, cocok.index + awal);
        const satuBaris = !cocok[0].slice(awal, awal + panjang).includes("\n");
        const perbaikan =
          hasil !== undefined && satuBaris ? [gantiSepanjang(letak, panjang, hasil)] : undefined;
        return [{ jenis: id, ...isi, ...letak, saran: null, perbaikan }];
      }),
    ),
  );
}

function nilai(
  [tulisan, nama, anggota]: RegExpExecArray,
  { ast, dideklarasikan }: KonteksAnalisis,
): Maksud | null {
  if (!dideklarasikan(nama)) return null;
  // The program itself looks for this text, to put something else in its place.
  if (simpulBerjenis(ast, "String").some((teks) => teks.nilai === tulisan)) return null;
  const hasil = `{{ ${nama}${anggota} }}`;
  const pesan = `Ini tampil di halaman apa adanya. Nilai ditulis di antara dua kurung kurawal: ${hasil}`;
  return { nama, pesan, hasil };
}

function kutip({ 1: isi, input, index }: RegExpExecArray): Maksud | null {
  const sebelum = input.slice(Math.max(0, index - JANGKAUAN), index);
  const diTag = sebelum.lastIndexOf("<") > sebelum.lastIndexOf(">");
  if (!diTag) return null;
  const hasil = `="${isi}"`;
  return { nama: isi, pesan: `Nilai atribut diapit tanda kutip lurus: ${hasil}`, hasil };
}

/** `<input name="nama placeholder="Nama">`: a browser reads on to the next quote, and sends the field by another name. */
function kutipHilang([tag]: RegExpExecArray): Maksud | null {
  if (tag.split('"').length % 2 === 1) return null;
  const ganda = tag.search(/(?<=[^=]")"|(?<==")"(?!\s|\/?>)/);
  if (ganda !== -1) {
    const bagian = { awal: ganda, panjang: 1 };
    return { nama: '"', pesan: "Tanda kutip ini berlebih", hasil: "", bagian };
  }
  const utuh = ATRIBUT_UTUH.exec(tag)?.[0].length ?? 0;
  const cocok = ATRIBUT_TANPA_KUTIP.exec(tag.slice(utuh));
  if (!cocok) return null;
  const [{ length }, nama, pembuka, isi] = cocok;
  const nilai = isi.replace(/^["'“”„]+|["'“”„]+$/g, "");
  const pesan = `Kurang tanda kutip: tulis ${nama}="${nilai}"`;
  const panjang = isi.length - nilai.length;
  const awal = utuh + length - (pembuka ? panjang : isi.length);
  return { nama, pesan, hasil: '"', bagian: { awal, panjang } };
}

function komponen(
  [tulisan, tag, atribut]: RegExpExecArray,
  konteks: KonteksAnalisis,
): Maksud | null {
  if (TAG_HTML.has(tag.toLowerCase())) return null;
  const nama = konteks.dideklarasikan(tag) ? tag : komponenMirip(tag, konteks);
  if (nama === null) return null;
  const isi = [...atribut.matchAll(/(\w+)=("[^"]*")/g)].map(([, kunci, n]) => `${kunci}: ${n}`);
  const panggilan = `{{ ${nama}(${isi.join(", ")}) }}`;
  const pesan = `Browser tidak mengenal <${tag}>. Komponen dipanggil seperti fungsi: ${panggilan}`;
  return { nama: tag, pesan, hasil: /\/>$|<\//.test(tulisan) ? panggilan : undefined };
}

/** The component that a tag is nearly called like. Drawings have tags of their own. */
function komponenMirip(tag: string, { ast, tabel }: KonteksAnalisis): string | null {
  const semua = [...tabel.scopeGlobal.deklarasi.values()].flatMap(({ jenis, nama }) =>
    jenis === "komponen" ? [nama] : [],
  );
  const kecil = new Map(semua.map((nama) => [nama.toLowerCase(), nama]));
  const mirip = cariSaran(tag.toLowerCase(), [...kecil.keys()]);
  const nama = kecil.get(tag.toLowerCase()) ?? (mirip === null ? null : kecil.get(mirip));
  if (!nama) return null;
  const gambar = simpulBerjenis(ast, "HtmlTeks").some((teks) =>
    /<(?:svg|math)\b/i.test(teks.nilai),
  );
  return gambar ? null : nama;
}

function blok(cocok: RegExpExecArray): Maksud | null {
  if (!mengawaliBaris(cocok)) return null;
  const [kata] = cocok;
  const pesan = `Blok ${kata} { } ini tampil di halaman sebagai tulisan. Pindahkan ke luar html { }, ke baris tersendiri di tingkat atas berkas.`;
  return { nama: kata, pesan, menolakBuild: true };
}

function pernyataan(cocok: RegExpExecArray): Maksud | null {
  if (!mengawaliBaris(cocok)) return null;
  const [kata] = cocok;
  const pesan = `"${kata}" tampil di halaman apa adanya. ${PERNYATAAN_DI_HTML.get(kata)}`;
  return { nama: kata, pesan };
}

/** The words of other template languages; what ends a block has been told of at its beginning. */
function templat([, kata]: RegExpExecArray): Maksud | null {
  const kawung = kata === "for" || kata === "foreach" ? "untuk" : kata === "if" ? "jika" : "";
  const saran = PERNYATAAN_DI_HTML.get(kawung);
  return saran ? { nama: kata, pesan: `"{% %}" tampil di halaman apa adanya. ${saran}` } : null;
}

function mengawaliBaris({ input, index }: RegExpExecArray): boolean {
  const sebelum = input.slice(Math.max(0, index - JANGKAUAN), index);
  return /(?:^|[\n>])[ \t]*$/.test(sebelum);
}
