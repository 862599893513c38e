/**
 * Reads the Markdown of a document. Only what the reader in the app can show is accepted; everything
 * else is refused with its line, so that nothing is lost on the way.
 */
import { lexer, type Token, type Tokens } from "marked";
import type { DocBlock, DocCode, DocSpan } from "../../src/screens/docs/document.ts";
import { type Arti, bacaArti, KesalahanTulisan } from "./arti.ts";
import { buatTabel, type Uraian } from "./tabel.ts";

export interface Sumber {
  /** The lines between the first two "---". */
  kepala: ReadonlyMap<string, string>;
  bagian: Bagian[];
}

/** A block with its place in the text. */
export interface Bagian {
  blok: DocBlock;
  /** Counts from 1. */
  baris: number;
  /** Of a code block and a reference table. */
  pagar?: Pagar;
  /** What the document writes into a reference table. */
  arti?: Arti[];
}

export interface Pagar {
  /** The words behind the label. */
  keterangan: string;
  /** The lines between the fences, and their offsets. */
  teks: string;
  awal: number;
  akhir: number;
}

/** Called for each fault; reading goes on behind it. */
export type Lapor = (baris: number, pesan: string) => void;

const POLA_KEPALA = /^---\n([\s\S]*?\n)---\n/;
/** What people type who look for the section above it. */
const POLA_DICARI = /^<!-- dicari: ([^\n]+?) -->\s*$/;
const TABEL = "tabel";
const TAMBAH = "tambah";
const TAG = ["jalan", "galat", "ilustratif"] as const;
const LABEL = new Set(["Keluaran", "Galat", "Sintaks", "Respons", "js", "json", "Alur"]);
const BENTUK_KAWUNG = `tulis salah satu dari ${TAG.map((tag) => `"kawung ${tag}"`).join(", ")}`;

export function bacaMarkdown(teks: string, lapor: Lapor): Sumber {
  const [atas = "", isiKepala = ""] = POLA_KEPALA.exec(teks) ?? [];
  const kepala = new Map<string, string>();
  for (const [i, satu] of isiKepala.split("\n").slice(0, -1).entries()) {
    const [, nama, nilai] = /^([a-z]+): *(.*?) *$/.exec(satu) ?? [];
    if (nama) kepala.set(nama, nilai);
    else lapor(i + 2, 'Di antara dua "---" setiap baris berbentuk "nama: nilai"');
  }
  const bagian: Bagian[] = [];
  let letak = atas.length;
  let baris = atas.split("\n").length;
  for (const token of lexer(teks.slice(letak))) {
    try {
      if (token.type === "code") {
        const kode = token as Tokens.Code;
        bagian.push({ ...bacaKode(kode), baris, pagar: bacaPagar(kode, letak) });
      } else {
        const dicari = POLA_DICARI.exec(token.raw)?.[1];
        const blok = dicari ? null : bacaBlok(token);
        if (dicari) catatDicari(bagian.at(-1)?.blok, dicari);
        if (blok) bagian.push({ blok, baris });
      }
    } catch (galat) {
      if (!(galat instanceof KesalahanTulisan)) throw galat;
      lapor(baris, galat.message);
    }
    letak += token.raw.length;
    baris += token.raw.split("\n").length - 1;
  }
  return { kepala, bagian };
}

function catatDicari(judul: DocBlock | undefined, dicari: string): void {
  if (judul?.k !== "h") throw new KesalahanTulisan('"dicari" ditulis tepat di bawah sebuah judul');
  judul.dicari = dicari;
}

/** Null for what leaves no trace in the document: blank lines and remarks for other writers. */
function bacaBlok(token: Token): DocBlock | null {
  switch (token.type) {
    case "space":
      return null;
    case "html":
      if (/^<!--[\s\S]*-->\s*$/.test(token.raw)) return null;
      throw new KesalahanTulisan("HTML tidak ditampilkan: tulis contohnya di dalam blok kode");
    case "heading": {
      const { depth } = token as Tokens.Heading;
      if (depth === 2 || depth === 3) return { k: "h", l: depth, s: bacaSpan(token) };
      throw new KesalahanTulisan('Judul bagian ditulis dengan "##" atau "###"');
    }
    case "paragraph":
      return { k: "p", s: bacaSpan(token) };
    case "blockquote":
      return { k: "cat", s: bacaSpan(tunggal(token, "paragraph", "Catatan")) };
    case "list": {
      const { ordered, items } = token as Tokens.List;
      const i = items.map((item) => bacaSpan(tunggal(item, "text", "Butir daftar")));
      return { k: ordered ? "ol" : "ul", i };
    }
    case "table": {
      const { header, rows } = token as Tokens.Table;
      return { k: "tbl", h: header.map(bacaSpan), r: rows.map((baris) => baris.map(bacaSpan)) };
    }
    default:
      throw new KesalahanTulisan(`Bentuk ini tidak ditampilkan: ${token.raw.trim()}`);
  }
}

/** The only token inside, of the given type; "paragraph" when blank lines stand around it. */
function tunggal(token: Token, jenis: string, sebutan: string): Token {
  const [isi, ...lain] = anakDari(token).filter(({ type }) => type !== "space");
  if (isi && lain.length === 0 && (isi.type === jenis || isi.type === "paragraph")) return isi;
  throw new KesalahanTulisan(`${sebutan} hanya berisi satu paragraf`);
}

function bacaSpan(token: Token | Tokens.TableCell): DocSpan[] {
  const hasil: DocSpan[] = [];
  for (const anak of anakDari(token)) {
    const span = bacaSatuSpan(anak);
    const sebelum = hasil.at(-1);
    if (span.t === "x" && sebelum?.t === "x") sebelum.x += span.x;
    else hasil.push(span);
  }
  return hasil;
}

function bacaSatuSpan(token: Token): DocSpan {
  switch (token.type) {
    case "text":
    case "escape":
      return { t: "x", x: sebaris(token.text) };
    case "codespan":
      return { t: "c", x: token.text };
    case "strong":
      return { t: "b", x: teksPolos(token) };
    case "link":
      if (token.raw.startsWith("[")) return { t: "a", x: teksPolos(token), h: token.href };
      throw new KesalahanTulisan(`Alamat web ditulis sebagai kode: \`${token.raw}\``);
    default:
      throw new KesalahanTulisan(
        `Di dalam kalimat hanya ada \`kode\`, **tebal**, dan [tautan](id#bagian), bukan ${token.raw}`,
      );
  }
}

function teksPolos(token: Token): string {
  return anakDari(token)
    .map((satu) => bacaSatuSpan(satu).x)
    .join("");
}

function anakDari(token: Token | Tokens.TableCell): Token[] {
  return ("tokens" in token && token.tokens) || [];
}

function sebaris(teks: string): string {
  return teks.replaceAll("\n", " ");
}

function bacaKode({ lang = "", text }: Tokens.Code): Pick<Bagian, "blok" | "arti"> {
  const [label, ...lain] = lang.split(" ");
  if (label === TABEL) {
    const arti = bacaArti(text);
    return { blok: buatTabel(lain.join(" "), arti.map(bacaUraian)), arti };
  }
  const kode: DocCode = { k: "kode", x: text, b: label };
  if (label === "kawung") {
    const run = TAG.find((tag) => tag === lain.join(" "));
    if (run) return { blok: { ...kode, b: "", run } };
  } else if (/[./]/.test(label) && lain.join(" ") === TAMBAH) {
    return { blok: { ...kode, tambah: true } };
  } else if (LABEL.has(label) || /[./]/.test(label)) {
    return { blok: kode };
  }
  throw new KesalahanTulisan(
    `Blok kode "${lang}" tidak dikenal: ${BENTUK_KAWUNG}, label seperti "Keluaran", atau jalur berkas`,
  );
}

function bacaUraian({ nama, contoh, arti, hasil }: Arti): Uraian {
  if (arti === undefined) return { nama, contoh };
  const [paragraf] = lexer(arti);
  const akhir: DocSpan[] = hasil
    ? [
        // The arrow never ends a line without its result.
        { t: "x", x: " →\u00a0" },
        { t: "c", x: hasil },
      ]
    : [];
  return { nama, contoh, arti: [...bacaSpan(paragraf), ...akhir] };
}

function bacaPagar({ raw, text, lang = "" }: Tokens.Code, letak: number): Pagar {
  const awal = letak + raw.indexOf("\n") + 1;
  const akhir = letak + raw.trimEnd().lastIndexOf("\n") + 1;
  return { keterangan: lang.split(" ").slice(1).join(" "), teks: text, awal, akhir };
}
