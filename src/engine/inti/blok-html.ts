import { BATAS_HTML_BERSARANG } from "./batas.ts";
import type { Gantian } from "./karakter-ditolak.ts";
import { apakahKodeAkhirBaris, apakahKodeNama, apakahKodeSpasi } from "./leksikal.ts";
import { KesalahanTemplate, type PemindaiIsi } from "./template-literal.ts";

/** Text of an html block; `offset` is the index of its first character. */
export interface TeksHtmlMentah {
  tipe: "teks";
  nilai: string;
  offset: number;
}

/** The text between "{{" and "}}" as written; `offset` is the index of its first character. */
export interface InterpolasiMentah {
  tipe: "ekspresi";
  sumber: string;
  offset: number;
}

export type BagianHtmlMentah = TeksHtmlMentah | InterpolasiMentah;

/** `indentasi` counts the blanks taken from the front of each line. */
export interface IsiHtmlRapi {
  bagian: BagianHtmlMentah[];
  indentasi: number;
}

export interface HasilBlokHtml {
  /** The index of the closing brace. */
  akhir: number;
  bagian: BagianHtmlMentah[];
  /** The whole body as written. */
  isiMentah: string;
}

/** What stands in markup in place of these statements. */
export const PERNYATAAN_DI_HTML: ReadonlyMap<string, string> = new Map([
  ["jika", "Di dalam html pilihan ditulis {{ a ? b : c }}"],
  [
    "untuk",
    "Di dalam html daftar ditulis dengan petakan, mis. {{ daftar.petakan(x => html { <li>{{ x }}</li> }) }}",
  ],
]);

/** Behind the "}" of `{{ nama }}}`: the tag, text or attribute goes on, so the block has not ended. */
const LANJUTAN_HTML = /^(?:[\w"']|\s*(?:<\/?\w|\{\{))/;

/** In UTF-16 units, from the beginning of an interpolation to the tag in it. */
const JANGKAUAN_TAG = 500;

const TAB = 9;
const LF = 10;
const SPASI = 32;
const KUTIP_GANDA = 34;
const KUTIP_TUNGGAL = 39;
const GARIS_MIRING = 47;
const GARIS_MIRING_BALIK = 92;
const BACKTICK = 96;
const HURUF_H = 104;
const KURAWAL_BUKA = 123;
const KURAWAL_TUTUP = 125;

/** The index after the "{" of an html block that starts at an index, or -1 when none starts there. */
export function cariKurungBukaHtml(teks: string, i: number): number {
  if (!teks.startsWith("html", i)) return -1;
  if (i > 0 && apakahKodeNama(teks.charCodeAt(i - 1))) return -1;
  const isi = awalIsiHtml(teks, i);
  if (isi < 0) return -1;
  let sebelum = i - 1;
  while (sebelum >= 0 && apakahKodeSpasi(teks.charCodeAt(sebelum))) sebelum--;
  return teks.charAt(sebelum) === "." ? -1 : isi;
}

/** The index after the "{" that follows the word "html" at an index on the same line, or -1. */
export function awalIsiHtml(teks: string, html: number): number {
  const kurawal = lewatiBlank(teks, html + "html".length);
  return teks.startsWith("{", kurawal) ? kurawal + 1 : -1;
}

/** The index of the first character from `i` on that is neither a blank nor a tab. */
function lewatiBlank(teks: string, i: number): number {
  let j = i;
  while (j < teks.length && apakahBlank(teks.charCodeAt(j))) j++;
  return j;
}

/**
 * Cuts an html block into text and interpolations, from the index after its "{", without making tokens;
 * null when it is not closed. `kedalaman` counts the blocks and templates around it.
 */
export function pindaiBlokHtml(
  teks: string,
  mulai: number,
  kedalaman: number,
  isi: PemindaiIsi,
): HasilBlokHtml | null {
  if (kedalaman > BATAS_HTML_BERSARANG) {
    throw new KesalahanTemplate(
      `Blok html bersarang terlalu dalam (batas ${BATAS_HTML_BERSARANG} tingkat). Pindahkan bagian dalam ke komponen atau variabel perantara`,
      mulai,
    );
  }
  const bagian: BagianHtmlMentah[] = [];
  let awalTeks = mulai;
  let kurawal = 0;
  let i = mulai;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    if (kode === KURAWAL_BUKA) {
      if (i + 1 < teks.length && teks.charCodeAt(i + 1) === KURAWAL_BUKA) {
        tambahTeks(bagian, teks, awalTeks, i);
        const akhir = akhirInterpolasi(teks, i + 2, kedalaman, isi);
        bagian.push({ tipe: "ekspresi", sumber: teks.slice(i + 2, akhir), offset: i + 2 });
        i = akhir + 2;
        awalTeks = i;
        continue;
      }
      kurawal++;
    } else if (kode === KURAWAL_TUTUP) {
      if (kurawal === 0) {
        if (i === awalTeks && i > mulai && LANJUTAN_HTML.test(teks.slice(i + 1, i + 40))) {
          throw new KesalahanTemplate(
            'Tanda "}" ini berlebih: nilai di dalam html diakhiri dua kurung kurawal',
            i,
            { awal: i, akhir: i + 1, teks: "" },
          );
        }
        const setengah = kurawalKurang(teks, mulai, i);
        if (setengah) throw setengah;
        tambahTeks(bagian, teks, awalTeks, i);
        return { akhir: i, bagian, isiMentah: teks.slice(mulai, i) };
      }
      kurawal--;
    }
    i++;
  }
  return null;
}

/**
 * The index of the "}}" that closes an interpolation of an html block. Comments are not recognised:
 * the quotes and braces in them count.
 */
function akhirInterpolasi(teks: string, awal: number, kedalaman: number, isi: PemindaiIsi): number {
  let kurawal = 0;
  let i = awal;
  while (i < teks.length) {
    const kode = teks.charCodeAt(i);
    switch (kode) {
      case HURUF_H: {
        const akhir = isi.akhirBlokHtml(i, kedalaman + 1);
        if (akhir === null) i = teks.length;
        else if (akhir >= 0) i = akhir;
        break;
      }
      case BACKTICK:
        i = isi.akhirTemplate(i, kedalaman + 1);
        break;
      case KUTIP_GANDA:
      case KUTIP_TUNGGAL:
        i++;
        while (i < teks.length && teks.charCodeAt(i) !== kode) {
          i += teks.charCodeAt(i) === GARIS_MIRING_BALIK ? 2 : 1;
        }
        break;
      case GARIS_MIRING:
        i = akhirGarisMiring(teks, i, isi);
        break;
      case KURAWAL_BUKA:
        kurawal++;
        break;
      case KURAWAL_TUTUP:
        if (kurawal > 0) {
          kurawal--;
          break;
        }
        if (teks.charCodeAt(i + 1) !== KURAWAL_TUTUP) {
          // On a later line it is most likely the end of the block.
          if (teks.slice(awal, i).includes("\n")) throw interpolasiTerbuka(teks, awal);
          throw (
            pernyataanDiInterpolasi(teks, awal) ??
            tagDiInterpolasi(teks, awal, i) ??
            kurawalBerlebih(teks, awal) ??
            new KesalahanTemplate(
              'Interpolasi harus ditutup dengan "}}" (ditemukan "}" tunggal)',
              i,
              { awal: i, akhir: i, teks: "}" },
            )
          );
        }
        if (apakahKosong(teks, awal, i)) {
          throw new KesalahanTemplate('Ekspresi kosong di dalam "{{ }}"', awal - 2);
        }
        return i;
    }
    i++;
  }
  throw interpolasiTerbuka(teks, awal);
}

function interpolasiTerbuka(teks: string, awal: number): KesalahanTemplate {
  // `<h1>{{ nama </h1>`
  const nilai = /^(\s*[\w.]+)\s*(?=<\/?[a-z])/i.exec(teks.slice(awal, awal + JANGKAUAN_TAG));
  return (
    pernyataanDiInterpolasi(teks, awal) ??
    tagDiInterpolasi(teks, awal, teks.length) ??
    new KesalahanTemplate(
      'Interpolasi "{{" tidak ditutup dengan "}}"',
      awal - 2,
      nilai
        ? { awal: awal + nilai[1].length, akhir: awal + nilai[0].length, teks: " }}" }
        : undefined,
    )
  );
}

/** `<p>{ nama }}</p>`: the second "}" would end the page, on a line that did not begin it or before more of it. */
function kurawalKurang(teks: string, mulai: number, akhir: number): KesalahanTemplate | null {
  if (teks.charCodeAt(akhir - 1) !== KURAWAL_TUTUP) return null;
  const sebaris = !teks.slice(mulai, akhir).includes("\n");
  if (sebaris && !LANJUTAN_HTML.test(teks.slice(akhir + 1, akhir + 40))) return null;
  const awal = teks.lastIndexOf("{", akhir);
  const nilai = /^\{([^}\n]*)\}$/.exec(teks.slice(awal, akhir));
  if (!nilai || teks.charCodeAt(awal - 1) === KURAWAL_BUKA) return null;
  const pesan = `Nilai di dalam html harus diapit dua kurung kurawal: {{${nilai[1]}}}`;
  return new KesalahanTemplate(pesan, awal, { awal, akhir: awal, teks: "{" });
}

/** `{{{ nama }}` */
function kurawalBerlebih(teks: string, awal: number): KesalahanTemplate | null {
  if (teks.charCodeAt(awal) !== KURAWAL_BUKA) return null;
  const pesan = 'Tanda "{" ini berlebih: nilai di dalam html diawali dua kurung kurawal';
  return new KesalahanTemplate(pesan, awal, { awal, akhir: awal + 1, teks: "" });
}

/**
 * What belongs to the end of an html block that is never closed, by the layout of the lines: `);` or `;` stands
 * below its beginning, where `};` was to stand.
 */
export function penutupHtmlLain(teks: string, html: number): Gantian | null {
  const barisAwal = teks.slice(teks.lastIndexOf("\n", html) + 1, html);
  const indentasi = /^[ \t]*/.exec(barisAwal)?.[0] ?? "";
  const cocok = new RegExp(`\\n${indentasi}(?=[)\\];])`).exec(teks.slice(html));
  if (!cocok) return null;
  const awal = html + cocok.index + cocok[0].length;
  // `petakan(b => html {` has a ")" of its own to come.
  const diganti = teks.charAt(awal) !== ";" && !/[([][^()[\]]*$/.test(barisAwal);
  return { awal, akhir: awal + (diganti ? 1 : 0), teks: "}" };
}

/** `{{ daftar.petakan(d => <li>{{ d }}</li>) }}` */
function tagDiInterpolasi(teks: string, awal: number, akhir: number): KesalahanTemplate | null {
  const isi = teks.slice(awal, awal + JANGKAUAN_TAG);
  const tag = /(?:=>(?:\s*\{)?|[(?:,])\s*(<[a-zA-Z]\w*)/.exec(isi.slice(0, akhir - awal));
  if (!tag) return null;
  const letak = awal + tag.index + tag[0].length - tag[1].length;
  return new KesalahanTemplate(pesanTanpaHtml(tag[1].slice(1)), letak, dalamHtml(isi, awal));
}

/** `b => <li>…</li>`, `b => (<li>…</li>)`, `b => { <li>…</li> }` */
export function dalamHtml(isi: string, letak: number): Gantian | undefined {
  const pola = /^([^<}]*=>\s*(?:\(\s*)?)(\{\s*)?(<([a-z]\w*)\b.*?<\/\4>)/is;
  const [, depan, kurawal, markup] = pola.exec(isi) ?? [];
  if (!markup) return undefined;
  const awal = letak + depan.length;
  return kurawal
    ? { awal, akhir: awal, teks: "html " }
    : { awal, akhir: awal + markup.length, teks: `html { ${markup} }` };
}

/** Of a tag where a value stands. */
export function pesanTanpaHtml(tag: string): string {
  return `Tag HTML hanya dapat ditulis di dalam blok html: tulis html { <${tag}>…</${tag}> }`;
}

function pernyataanDiInterpolasi(teks: string, awal: number): KesalahanTemplate | null {
  const pesan = pesanPernyataan(/^\s*(\w+)\s*\(/.exec(teks.slice(awal, awal + 40))?.[1]);
  return pesan === null ? null : new KesalahanTemplate(pesan, awal - 2);
}

/** `{{ untuk (tetap x dari daftar) { <li>{{ x }}</li> } }}`: the markup in it is read as code. */
export function pesanPernyataan(kata: unknown): string | null {
  const saran = typeof kata === "string" ? PERNYATAAN_DI_HTML.get(kata) : undefined;
  return saran === undefined ? null : `Di antara "{{" dan "}}" hanya ada nilai. ${saran}`;
}

/** The index of the last character of the comment, regular expression or division at a slash. */
function akhirGarisMiring(teks: string, garis: number, isi: PemindaiIsi): number {
  if (teks.charCodeAt(garis + 1) === GARIS_MIRING) return akhirKomentarBaris(teks, garis);
  const komentar = isi.akhirKomentar(garis);
  // The tokens of the expression will say better what is wrong with a comment that never closes.
  if (komentar < 0) return garis + 1;
  return komentar > garis ? komentar - 1 : isi.akhirRegex(garis);
}

/** The markup may go on behind a line comment: "}}" ends the interpolation there too. */
function akhirKomentarBaris(teks: string, garis: number): number {
  let i = garis + 2;
  while (
    i < teks.length &&
    !apakahKodeAkhirBaris(teks.charCodeAt(i)) &&
    !teks.startsWith("}}", i)
  ) {
    i++;
  }
  return i - 1;
}

function tambahTeks(bagian: BagianHtmlMentah[], teks: string, awal: number, akhir: number): void {
  if (akhir > awal) bagian.push({ tipe: "teks", nilai: teks.slice(awal, akhir), offset: awal });
}

function apakahKosong(teks: string, awal: number, akhir: number): boolean {
  let i = awal;
  while (i < akhir && apakahKodeSpasi(teks.charCodeAt(i))) i++;
  return i === akhir;
}

/**
 * Takes the indentation that all lines of a block share, and the whitespace next to its braces, out of
 * its text. `isiMentah` is the whole body as written.
 */
export function rapikanBagianHtml(
  bagian: readonly BagianHtmlMentah[],
  isiMentah: string,
): IsiHtmlRapi {
  const indentasi = indentasiBersama(isiMentah);
  const hasil: BagianHtmlMentah[] = [];
  for (let i = 0; i < bagian.length; i++) {
    const satu = bagian[i];
    if (satu.tipe === "ekspresi") {
      hasil.push(satu);
      continue;
    }
    let { offset } = satu;
    let nilai = indentasi > 0 ? tanpaIndentasi(satu.nilai, indentasi) : satu.nilai;
    if (i === 0) {
      nilai = nilai.trimStart();
      offset += satu.nilai.length - satu.nilai.trimStart().length;
    }
    if (i === bagian.length - 1) nilai = nilai.trimEnd();
    if (nilai !== "") hasil.push({ tipe: "teks", nilai, offset });
  }
  return { bagian: hasil, indentasi };
}

function apakahBlank(kode: number): boolean {
  return kode === SPASI || kode === TAB;
}

/** The smallest indentation of the lines after the first that hold more than whitespace. */
function indentasiBersama(isi: string): number {
  let terkecil = -1;
  for (let lf = isi.indexOf("\n"); lf >= 0; lf = isi.indexOf("\n", lf + 1)) {
    const awal = lewatiBlank(isi, lf + 1);
    const lebar = awal - lf - 1;
    if ((terkecil < 0 || lebar < terkecil) && !apakahSisaBarisKosong(isi, awal)) terkecil = lebar;
  }
  return Math.max(terkecil, 0);
}

function apakahSisaBarisKosong(isi: string, awal: number): boolean {
  let i = awal;
  while (i < isi.length && isi.charCodeAt(i) !== LF) {
    if (!apakahKodeSpasi(isi.charCodeAt(i))) return false;
    i++;
  }
  return true;
}

function tanpaIndentasi(nilai: string, lebar: number): string {
  let lf = nilai.indexOf("\n");
  if (lf < 0) return nilai;
  let hasil = "";
  let awal = 0;
  while (lf >= 0) {
    hasil += nilai.slice(awal, lf + 1);
    awal = Math.min(lewatiBlank(nilai, lf + 1), lf + 1 + lebar);
    lf = nilai.indexOf("\n", awal);
  }
  return hasil + nilai.slice(awal);
}
