/** Completion in scripts: finds out what is being typed and offers what can stand there. */
import { OBJEK_BAWAAN } from "../bahasa/bawaan.ts";
import { tersediaDi } from "../bahasa/registri.ts";
import type { Posisi } from "../inti/simpul.ts";
import { type BlokJsAsli, prosesJsAsli } from "../komponen/js-asli.ts";
import { cariZonaMentah, type ZonaMentah } from "../komponen/zona-mentah.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { posisiAnggota } from "./anggota-kelas.ts";
import { itemAnggotaBaru, itemKelas, itemPrivat, itemSesudahTitik } from "./completion/anggota.ts";
import {
  ANGGOTA_BASIS_DATA,
  ANGGOTA_KONEKSI,
  ANGGOTA_LINGKUNGAN,
  ANGGOTA_PERMINTAAN,
  ANGGOTA_RESPONS,
} from "./completion/http.ts";
import { daftarImporDi, lengkapiEkspor, lengkapiJalur } from "./completion/impor.ts";
import { type ItemDalam, JENIS, tanpaPenanda, urutan } from "./completion/item.ts";
import { type Kerap, peringkatKerap } from "./completion/kerap.ts";
import { konteksKode } from "./completion/konteks.ts";
import { itemDiKepala, itemSesudahBlok } from "./completion/lanjutan.ts";
import { penerimaDi } from "./completion/penerima.ts";
import { tempatRusakDi } from "./completion/pernyataan-rusak.ts";
import { awalSisipan, kurawalTerbuka, pindaiBaris } from "./completion/pindai-baris.ts";
import { apakahSerahan } from "./completion/serahan.ts";
import {
  ITEM_OPERATOR,
  itemBawaan,
  itemGlobal,
  itemKataKunci,
  itemKunciObjek,
  itemLingkup,
  itemNilai,
  type SisiKode,
} from "./completion/sumber.ts";
import { Dokumen } from "./dokumen.ts";
import { awalKata } from "./kata.ts";
import {
  type ModelDokumen,
  modelBertahap,
  modelDari,
  modelTeksBertahap,
  type PandanganLingkup,
} from "./model.ts";
import type { DaftarLengkapi, ItemLengkapi, PosisiLsp, RentangLsp } from "./protokol.ts";
import type { OpsiProyek } from "./proyek.ts";

export interface OpsiLengkapi extends OpsiProyek {
  /** The client takes snippets. */
  snippet?: boolean;
}

const POLA_DIPANGGIL = /^[\p{L}\p{N}_$]*\(/u;

/** The line of the cursor, cut where the cursor and the word before it stand. */
interface BarisKursor {
  line: number;
  /** Up to the cursor. */
  awalan: string;
  /** Where the part begins that is code: 0, or just behind an insertion's start or a literal's end. */
  awalKode: number;
  /** The place is in an insertion, where no statement can stand. */
  mentah: boolean;
  /** Where the word begins that the cursor ends. */
  awalKata: number;
}

interface Lingkup extends PandanganLingkup {
  model: ModelDokumen;
  posisi: Posisi;
  sisi: SisiKode;
}

export function lengkapi(dokumen: Dokumen, posisi: PosisiLsp, opsi?: OpsiLengkapi): DaftarLengkapi {
  return sekaligus(lengkapiBertahap(dokumen, posisi, opsi));
}

/** The same in steps: a long text may have to be read more than once. */
export function* lengkapiBertahap(
  dokumen: Dokumen,
  posisi: PosisiLsp,
  opsi: OpsiLengkapi = {},
): Bertahap<DaftarLengkapi> {
  return { isIncomplete: false, items: yield* susunItem(dokumen, posisi, opsi, "server") };
}

function* susunItem(
  dokumen: Dokumen,
  posisi: PosisiLsp,
  opsi: OpsiLengkapi,
  sisi: SisiKode,
): Bertahap<ItemLengkapi[]> {
  const offset = dokumen.offsetDari(posisi.line, posisi.character);
  const { line } = dokumen.posisiDari(offset);
  const { siap } = yield* modelBertahap(dokumen);
  const zona = siap?.zona ?? zonaDari(dokumen.teks);
  if (!zona) return [];
  const blokJs = siap?.blokJs ?? blokJsDari(dokumen.teks, zona);
  if (blokJs.some(({ baris, akhir }) => baris <= line && line <= akhir)) return [];
  const klien = zona.blokKlien.find(
    ({ baris, akhir }) => baris < line && (akhir < 0 || line < akhir),
  );
  if (klien && sisi === "server") {
    return yield* susunItem(hanyaBaris(dokumen, klien), posisi, opsi, "klien");
  }

  const baris = bacaBaris(dokumen, line, offset, zona);
  if (!baris) return [];
  const { awalan, awalKode } = baris;
  const { mode } = pindaiBaris(awalan.slice(awalKode));
  if (mode === "string") return lengkapiJalur(dokumen, line, awalan, opsi);
  if (mode !== "kode") return [];

  const range = {
    start: { line, character: baris.awalKata },
    end: { line, character: awalan.length },
  };
  const akhiran = dokumen.teksBaris(line).slice(awalan.length);
  const impor = daftarImporDi(dokumen, line, awalan, akhiran);
  if (impor) {
    return lengkapiEkspor(dokumen, impor, awalan.slice(baris.awalKata), range, opsi);
  }
  const sebelum = awalan.slice(awalKode, baris.awalKata);
  let item = itemDiKepala(sebelum);
  // The rest of a word in which the cursor stands is not yet the call.
  let dipanggil = POLA_DIPANGGIL.test(akhiran);
  if (!item) {
    const imporKomponen = /^\s*pakai(?![\p{L}\p{N}_$])[^"']*$/u.test(awalan);
    const model = imporKomponen ? null : yield* modelKursor(dokumen, baris);
    item = model ? itemKode(model, baris, sisi) : [];
    dipanggil ||=
      model !== null && apakahSerahan(model, { baris: line + 1, kolom: baris.awalKata + 1 });
  }
  return item.map((satu) => pasang(satu, range, opsi.snippet === true, dipanggil));
}

/** Null where the text is so broken that nothing can be said about its lines. */
function zonaDari(teks: string): ZonaMentah | null {
  try {
    return cariZonaMentah(teks);
  } catch {
    return null;
  }
}

function blokJsDari(teks: string, zona: ZonaMentah): readonly Omit<BlokJsAsli, "placeholder">[] {
  try {
    return prosesJsAsli(teks, zona).daftarBlokJs;
  } catch {
    return [];
  }
}

/** The code of a client block as a document of its own, in which every line keeps its number. */
function hanyaBaris(dokumen: Dokumen, { baris, akhir }: { baris: number; akhir: number }): Dokumen {
  const teks = dokumen.teks
    .split("\n")
    .map((isi, i) => (i > baris && (akhir < 0 || i < akhir) ? isi : ""))
    .join("\n");
  return new Dokumen(dokumen.uri, dokumen.idBahasa, dokumen.versi, teks);
}

/** Null on the markup of an html block, and in comments and the text of templates of several lines. */
function bacaBaris(
  dokumen: Dokumen,
  line: number,
  offset: number,
  zona: ZonaMentah,
): BarisKursor | null {
  const { teks, awalBaris } = dokumen;
  const awal = awalBaris[line];
  let atas = line;
  while (atas > 0 && apakahLanjutan(zona, atas)) atas--;
  // Where blocks end is not known in a text that cannot be read to its end.
  const dari = modelDari(dokumen).terpotong ? 0 : awalBaris[atas];
  const sisipan = awalSisipan(teks, dari, offset);
  if (sisipan === "markup") return null;
  const awalan = teks.slice(awal, offset);
  const kursor = { line, awalan, awalKata: awalKata(awalan, awalan.length) };
  if (sisipan !== null) return { ...kursor, mentah: true, awalKode: Math.max(0, sisipan - awal) };
  if (atas === line) return { ...kursor, mentah: false, awalKode: 0 };
  const keadaan = pindaiBaris(teks.slice(dari, offset));
  if (keadaan.mode === "templat" || keadaan.mode === "komentar") return null;
  const awalKode = Math.max(0, dari + keadaan.awalKode - awal);
  return { ...kursor, mentah: keadaan.sisipan, awalKode };
}

/** Whether a line begins inside an html block, a template or a comment. */
function apakahLanjutan({ barisMentah, htmlTerbuka }: ZonaMentah, line: number): boolean {
  return barisMentah.has(line) || (htmlTerbuka !== undefined && htmlTerbuka < line);
}

function itemKode(model: ModelDokumen, baris: BarisKursor, sisi: SisiKode): readonly ItemDalam[] {
  const { line, awalan, awalKode, mentah } = baris;
  const sebelum = awalan.slice(awalKode, baris.awalKata);
  const posisi = { baris: line + 1, kolom: baris.awalKata + 1 };
  const pandangan = model.terlihatDi(posisi);

  if (sebelum.endsWith("#")) {
    // Without a dot a new private member is being named.
    return (sebelum.endsWith(".#") && itemPrivat(model, posisi)) || [];
  }
  const penerima = penerimaTitik(sebelum);
  if (penerima !== null) return itemAnggota(penerima, { ...pandangan, model, posisi, sisi });

  const { nama: rusak, sesudahKlausa, ...tempat } = tempatRusakDi(model, posisi);
  const dalamPilih = pandangan.dalamPilih || tempat.dalamPilih;
  const konteks = konteksKode(model, { sebelum, posisi, mentah, dalamPilih, sesudahKlausa });
  if (konteks === "menamai") return [];
  if (konteks === "ender") return ITEM_OPERATOR;
  const kelas = mentah ? null : posisiAnggota(model, posisi);
  if (kelas) return itemAnggotaBaru(kelas);
  const lingkup = itemLingkup(pandangan, rusak);
  const { terlihat } = pandangan;
  const pernyataan = !mentah && konteks !== "ekspresi";
  const lain = [
    ...itemGlobal(sisi).filter(({ label }) => !terlihat.has(label) && !rusak.has(label)),
    ...itemKataKunci({
      pernyataan,
      diAtas: pandangan.tingkatMaks === 0 && sisi === "server",
      dalamAsinkron: tempat.dalamAsinkron ?? pandangan.dalamAsinkron,
      sesudahNilai: konteks === "ender-barisbaru",
      dalamPilih,
    }),
  ];
  const kerap = tempatKerap(sebelum, pernyataan, sisi);
  return [
    ...(pernyataan ? itemSesudahBlok(model, posisi) : []),
    ...lingkup,
    ...lain.map((item) => utamakan(item, kerap)),
  ];
}

function tempatKerap(sebelum: string, pernyataan: boolean, sisi: SisiKode): Kerap {
  const baru = /(?<![\w$])(lempar\s+)?baru\s+$/.exec(sebelum);
  if (baru) return baru[1] ? "lempar" : "baru";
  if (!pernyataan) return "ekspresi";
  return sisi === "klien" ? "pernyataan klien" : "pernyataan";
}

/** What is wanted often comes right behind the names in reach. */
function utamakan(item: ItemDalam, tempat: Kerap): ItemDalam {
  const peringkat = peringkatKerap(tempat, item.label);
  if (peringkat === undefined) return item;
  return { ...item, sortText: urutan(0, AWAL_KERAP + peringkat) + item.label };
}

/** No scope lies as deep. */
const AWAL_KERAP = 900;

/** The last one that was made: an editor asks again at the same place. */
let diperbaiki: { teks: string; offset: number; model: ModelDokumen } | null = null;

/**
 * An insertion into html that is still empty or not closed ends what the tokenizer can read, so a name
 * and the closing braces stand in for those that are about to be typed.
 */
function* modelKursor(
  dokumen: Dokumen,
  { line, awalan, awalKode, mentah }: BarisKursor,
): Bertahap<ModelDokumen> {
  const model = yield* modelBertahap(dokumen);
  if (!mentah || !model.terpotong) return model;
  const { teks } = dokumen;
  const offset = dokumen.offsetDari(line, awalan.length);
  if (diperbaiki?.teks === teks && diperbaiki.offset === offset) return diperbaiki.model;
  const nama = awalan.slice(awalKode).trim() === "" ? "_" : "";
  // What is missing may be the name, the end of the insertion, or the end of everything around it.
  let hasil = model;
  for (const kurawal of [0, 2, kurawalTerbuka(teks, offset)]) {
    const sisipan = nama + "}".repeat(kurawal);
    if (sisipan === "") continue;
    hasil = yield* modelTeksBertahap(teks.slice(0, offset) + sisipan + teks.slice(offset));
    if (!hasil.terpotong) break;
  }
  diperbaiki = { teks, offset, model: hasil };
  return hasil;
}

/**
 * The name whose member is being typed: empty for any other value before the dot, null when there is
 * no member dot. Only a name of its own counts, not the member of something else.
 */
function penerimaTitik(sebelum: string): string | null {
  const teks = sebelum.trimEnd();
  if (!teks.endsWith(".") || teks.endsWith("..")) return null;
  const sampai = teks.endsWith("?.") ? teks.length - 2 : teks.length - 1;
  const objek = teks.slice(0, sampai).trimEnd();
  const awal = awalKata(objek, objek.length);
  const nama = objek.slice(awal);
  // The dot of a number.
  if (/^\d/.test(nama)) return null;
  const depan = objek.slice(0, awal).trimEnd();
  const anggota = depan.endsWith("#") || (depan.endsWith(".") && !depan.endsWith("..."));
  return anggota ? "" : nama;
}

function itemAnggota(nama: string, lingkup: Lingkup): readonly ItemDalam[] {
  const { model, posisi, terlihat, sisi } = lingkup;
  if (!terlihat.has(nama)) {
    const anggota = itemSesudahTitik(model, posisi, nama);
    if (anggota) return anggota;
    if (!tersediaDi(nama, sisi)) return [];
    if (OBJEK_BAWAAN.has(nama)) return itemBawaan(nama);
    if (nama === "permintaan") return ANGGOTA_PERMINTAAN;
    if (nama === "respons") return ANGGOTA_RESPONS;
    if (nama === "lingkungan") return ANGGOTA_LINGKUNGAN;
  }
  const { jenis, kunci, kelas } = penerimaDi(model, posisi, terlihat);
  if (kunci) return itemKunciObjek(kunci);
  const statis = terlihat.get(nama)?.jenis === "kelas";
  const milikKelas = statis || kelas !== null ? itemKelas(model, kelas ?? nama, statis) : null;
  if (milikKelas?.length) return milikKelas;
  if (jenis === "basis data") return ANGGOTA_BASIS_DATA;
  return jenis === "koneksi" ? ANGGOTA_KONEKSI : itemNilai(jenis, sisi);
}

/**
 * Fits an item to the word that it would replace. `dipanggil` tells that its parentheses are there, or that it is
 * to be called later.
 */
function pasang(
  item: ItemDalam,
  range: RentangLsp,
  snippet: boolean,
  dipanggil: boolean,
): ItemLengkapi {
  const { label, kind, detail, sortText, documentation, filterText, insertSnippet } = item;
  const hasil: ItemLengkapi = {
    label,
    kind,
    detail,
    sortText,
    textEdit: { range, newText: label },
  };
  if (documentation !== undefined) {
    hasil.documentation = { kind: "markdown", value: documentation };
  }
  if (filterText !== undefined) hasil.filterText = filterText;
  if (insertSnippet === undefined || (dipanggil && kind !== JENIS.snippet)) return hasil;
  if (snippet) {
    hasil.textEdit.newText = insertSnippet;
    hasil.insertTextFormat = 2;
  } else if (kind === JENIS.snippet) {
    hasil.textEdit.newText = tanpaPenanda(insertSnippet);
  }
  return hasil;
}
