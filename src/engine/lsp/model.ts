/**
 * The editor's analysis of one script. A model belongs to one text and never changes; every request
 * on that text reads the same one. What not every request needs is worked out when first asked for.
 */
import type { KesalahanParser } from "../inti/parser.ts";
import {
  type JenisDeklarasi,
  type Scope,
  type TabelSimbol,
  tabelSimbolBertahap,
} from "../inti/simbol.ts";
import type { Posisi, Program } from "../inti/simpul.ts";
import { telusuriDahulu } from "../inti/telusur.ts";
import { apakahTitikAkses, type Token } from "../inti/token.ts";
import { type Uraian, uraikanBertahap } from "../kompilasi/urai.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import type { Dokumen } from "./dokumen.ts";
import { apakahKarakterKata } from "./kata.ts";
import { type Entri, type InfoNama, susunKemunculan, urutkan } from "./model/kemunculan.ts";
import { IndeksLingkup, kedalaman, tampak } from "./model/lingkup.ts";
import { type CatatanPohon, catatPohon } from "./model/pohon.ts";
import { banding, jumlahSampai, kunciPosisi } from "./model/posisi.ts";
import { type SumberSiap, siapkanBertahap } from "./sumber.ts";

export type { Entri, InfoNama } from "./model/kemunculan.ts";
export { dalamRentang, kedalaman } from "./model/lingkup.ts";
export type { WilayahGalat } from "./model/pohon.ts";
export { kunciPosisi } from "./model/posisi.ts";

export interface ImporKomponenDokumen extends Posisi {
  /** The position is that of the name. */
  nama: string;
  path: string;
}

export interface NamaTerlihat {
  info: InfoNama;
  jenis: JenisDeklarasi | "label";
  /** How many scopes enclose the declaring one. */
  tingkat: number;
}

export interface PandanganLingkup {
  terlihat: Map<string, NamaTerlihat>;
  dalamAsinkron: boolean;
  /** How many scopes enclose the innermost one. */
  tingkatMaks: number;
  dalamPilih: boolean;
}

/** What takes long of a model, and is done before there is one. */
interface Bacaan {
  siap: SumberSiap | null;
  uraian: Uraian;
  komponen: readonly ImporKomponenDokumen[];
  tabel: TabelSimbol | null;
}

const KOSONG: Uraian = {
  tokens: [],
  sumber: "",
  galatToken: [],
  program: { tipe: "Program", badan: [] },
  galatParser: [],
  terlaluDalam: false,
};

const POLA_PAKAI = /^\s*pakai\s+/;

export class ModelDokumen {
  readonly teks: string;
  /** Null when the text cannot be prepared; the model is then empty. */
  readonly siap: SumberSiap | null;
  readonly tokens: readonly Token[];
  /** How the text reads; the fields below are taken from it. */
  readonly uraian: Uraian;
  /** What the tokens were read from. */
  readonly sumberBersih: string;
  /** Whether that lacks something of the prepared source. */
  readonly terpotong: boolean;
  readonly program: Program;
  readonly galatSintaks: readonly KesalahanParser[];
  readonly tabel: TabelSimbol | null;
  readonly komponen: readonly ImporKomponenDokumen[];

  private baris: string[] | null = null;
  private lingkup: IndeksLingkup | null = null;
  private pohon: CatatanPohon | null = null;
  private entri: Entri[] | null = null;
  private perBaris: Map<number, Entri[]> | null = null;
  private tokenRata: readonly Token[] | null = null;

  constructor(teks: string, bacaan: Bacaan = sekaligus(baca(teks))) {
    const { siap, uraian, komponen, tabel } = bacaan;
    const { tokens, sumber, program, galatParser, terlaluDalam } = uraian;
    this.teks = teks;
    this.siap = siap;
    this.uraian = uraian;
    this.komponen = komponen;
    this.tabel = tabel;
    this.tokens = tokens;
    this.sumberBersih = sumber;
    this.terpotong = siap !== null && sumber !== siap.bersih;
    this.galatSintaks = galatParser;
    // Every later walk uses recursion.
    this.program = terlaluDalam ? KOSONG.program : program;
  }

  /** Works out in steps what colours ask of every word, which is else done when it is first asked for. */
  *siapkanKata(): Bertahap<void> {
    yield* telusuriDahulu(this.program);
    void this.catatan;
    yield;
    void this.indeksBaris;
    yield;
  }

  /** The text split at line feeds, without carriage returns at the ends of lines. */
  get barisAsli(): readonly string[] {
    this.baris ??= pecahBaris(this.teks);
    return this.baris;
  }

  /** Every place where a name is written, in the order of the text. */
  get kemunculan(): readonly Entri[] {
    this.entri ??= urutkan([...this.indeksBaris.values()].flat());
    return this.entri;
  }

  get indeksBaris(): ReadonlyMap<number, readonly Entri[]> {
    this.perBaris ??= kelompokkan(
      susunKemunculan(this.tabel?.kemunculan ?? [], this.siap?.daftarPustaka ?? [], this.barisAsli),
    );
    return this.perBaris;
  }

  /** Completion asks for them after every key, so a sound tree is not searched for them. */
  get wilayahGalat(): CatatanPohon["wilayahGalat"] {
    return this.galatSintaks.length === 0 ? [] : this.catatan.wilayahGalat;
  }

  get posisiArgBernama(): ReadonlySet<string> {
    return this.catatan.posisiArgBernama;
  }

  get posisiKataKontekstual(): ReadonlySet<string> {
    return this.catatan.posisiKataKontekstual;
  }

  get posisiTitikDuaKlausa(): ReadonlySet<string> {
    return this.catatan.posisiTitikDuaKlausa;
  }

  get posisiKunciAnggota(): ReadonlyMap<string, "method" | "property"> {
    return this.catatan.posisiKunciAnggota;
  }

  /** The occurrence that covers a column; the one just behind a name still counts. For tests. */
  entriDi(baris: number, kolom: number): Entri | null {
    const daftar = this.indeksBaris.get(baris) ?? [];
    return (
      daftar.find((e) => e.sah && e.kolom <= kolom && kolom <= e.kolom + e.nama.length) ?? null
    );
  }

  entriMulai(baris: number, kolom: number): Entri | null {
    const daftar = this.indeksBaris.get(baris) ?? [];
    return daftar.find((e) => e.sah && e.kolom === kolom) ?? null;
  }

  tokenMulai(baris: number, kolom: number): Token | null {
    return this.semuaToken[this.indeksTokenMulai({ baris, kolom })] ?? null;
  }

  /** The index in `semuaToken` of the token that begins at a place, or -1. */
  indeksTokenMulai({ baris, kolom }: Posisi): number {
    const indeks = jumlahSampai(this.semuaToken, { baris, kolom }, (token) => token) - 1;
    const token = this.semuaToken[indeks];
    return token?.baris === baris && token.kolom === kolom ? indeks : -1;
  }

  /** Also the tokens of the expressions in templates and html blocks, in the order of the text. */
  get semuaToken(): readonly Token[] {
    this.tokenRata ??= ratakan(this.tokens);
    return this.tokenRata;
  }

  /** How many tokens begin at a position or before it. */
  jumlahTokenSampai(posisi: Posisi): number {
    return jumlahSampai(this.tokens, posisi, (token) => token);
  }

  /** The scope that holds this very record. */
  scopeDeklarasi(info: InfoNama): Scope | null {
    const scope = this.tabel?.semuaScope.find((s) => s.deklarasi.get(info.nama) === info);
    return scope ?? null;
  }

  /** The innermost scope at a position. */
  scopeDi(posisi: Posisi): Scope | null {
    if (!this.tabel) return null;
    this.lingkup ??= new IndeksLingkup(this.tabel.scopeGlobal, this.tabel.semuaScope);
    return this.lingkup.di(posisi);
  }

  /** The names that may be used at a position. */
  terlihatDi(posisi: Posisi): PandanganLingkup {
    const terlihat = new Map<string, NamaTerlihat>();
    const terdalam = this.scopeDi(posisi);
    if (!terdalam) return { terlihat, dalamAsinkron: false, tingkatMaks: 0, dalamPilih: false };
    const tingkatMaks = kedalaman(terdalam);
    let fungsi: Scope | null = null;
    let tingkat = tingkatMaks;
    for (let scope: Scope | null = terdalam; scope; scope = scope.induk, tingkat--) {
      for (const [nama, info] of scope.deklarasi) {
        if (terlihat.has(nama) || !tampak(info, posisi, fungsi !== null)) continue;
        terlihat.set(nama, { info, jenis: info.jenis, tingkat });
      }
      if (scope.jenis === "fungsi") fungsi ??= scope;
    }
    return {
      terlihat,
      dalamAsinkron: fungsi?.asinkron === true,
      tingkatMaks,
      dalamPilih: terdalam.jenis === "pilih",
    };
  }

  /** What a name means at a position. */
  cariNama(nama: string, posisi: Posisi): InfoNama | null {
    let dalamFungsi = false;
    for (let scope = this.scopeDi(posisi); scope; scope = scope.induk) {
      const info = scope.deklarasi.get(nama);
      if (info && tampak(info, posisi, dalamFungsi)) return info;
      dalamFungsi ||= scope.jenis === "fungsi";
    }
    return null;
  }

  /** The keys of the object literal that a name begins with; null when it begins with none. */
  kunciObjek(info: InfoNama): string[] | null {
    const nilai = "nodeNilai" in info ? info.nodeNilai : undefined;
    if (nilai?.tipe !== "Objek") return null;
    const kunci = new Set<string>();
    for (const properti of nilai.properti) {
      const jenis = "jenisKunci" in properti ? properti.jenisKunci : properti.jenis;
      if ((jenis === "nama" || jenis === "teks") && "kunci" in properti) {
        kunci.add(String(properti.kunci));
      }
    }
    return [...kunci];
  }

  /** Whether the token at an index of `semuaToken` is the key of a pair "key: value". */
  adalahKunci(i: number): boolean {
    const sebelum = this.semuaToken[i - 1]?.tipe;
    return (
      this.semuaToken[i + 1]?.tipe === "TITIK_DUA" &&
      (sebelum === "LBRACE" || sebelum === "KOMA" || sebelum === "LPAREN")
    );
  }

  /** Whether a position lies in a statement with a syntax error. */
  dalamGalat(posisi: Posisi): boolean {
    const { wilayahGalat } = this;
    const wilayah = wilayahGalat[jumlahSampai(wilayahGalat, posisi, ({ awal }) => awal) - 1];
    return wilayah !== undefined && (!wilayah.akhir || banding(posisi, wilayah.akhir) < 0);
  }

  /**
   * The places where a declaration is written. They are not complete when one of them does not stand
   * in the text as the model has it.
   */
  kemunculanDari(info: InfoNama): { entri: Entri[]; lengkap: boolean } {
    const milik = this.kemunculan.filter((e) => e.info === info);
    const entri = milik.filter((e) => e.sah);
    const lengkap = entri.length === milik.length;
    if (this.wilayahGalat.length === 0) return { entri, lengkap };
    const dariToken = this.kemunculanDalamGalat(info, entri);
    return {
      entri: urutkan([...entri, ...dariToken.filter((e) => e.sah)]),
      lengkap: lengkap && dariToken.every((e) => e.sah),
    };
  }

  /** Whether raw JavaScript of the text uses a name; that of a private member begins with "#". */
  dipakaiDiJsAsli(nama: string): boolean {
    const privat = nama.startsWith("#");
    return (this.siap?.blokJs ?? []).some(({ badan }) => {
      for (let i = badan.indexOf(nama); i >= 0; i = badan.indexOf(nama, i + 1)) {
        // `o.nama` is a member, `...nama` is not.
        const anggota = badan[i - 1] === "." && !badan.endsWith("...", i);
        const terpisah = privat || i === 0 || !(anggota || apakahKarakterKata(badan, i - 1));
        if (terpisah && !apakahKarakterKata(badan, i + nama.length)) return true;
      }
      return false;
    });
  }

  /** The symbol table does not see into broken statements, so their tokens are looked at by name. */
  private kemunculanDalamGalat(info: InfoNama, dikenal: readonly Entri[]): Entri[] {
    const { nama } = info;
    const tempat = new Set(dikenal.map((e) => kunciPosisi(e.baris, e.kolom)));
    const hasil: Entri[] = [];
    for (const [i, token] of this.semuaToken.entries()) {
      if (token.tipe !== "IDENTIFIER" || token.nilai !== nama) continue;
      const { baris, kolom } = token;
      const sebelum = this.semuaToken[i - 1];
      if (tempat.has(kunciPosisi(baris, kolom))) continue;
      if (sebelum && apakahTitikAkses(sebelum.tipe)) continue;
      if (!this.dalamGalat(token) || this.cariNama(nama, token) !== info) continue;
      const sah = this.barisAsli[baris - 1]?.startsWith(nama, kolom - 1) === true;
      hasil.push({ nama, baris, kolom, peran: "rujukan", info, sah, dariToken: true });
    }
    return hasil;
  }

  private get catatan(): CatatanPohon {
    if (this.pohon) return this.pohon;
    const pohon = catatPohon(this.program);
    for (const [{ baris, kolom }, { asal }] of this.tabel?.resolusi ?? []) {
      if (asal === "induk" && baris) pohon.posisiKataKontekstual.add(kunciPosisi(baris, kolom));
    }
    this.pohon = pohon;
    return pohon;
  }
}

const MODEL = new WeakMap<Dokumen, ModelDokumen>();

/** A model that is being made. */
interface Pembuatan {
  teks: string;
  kerja: Bertahap<Bacaan>;
}
const PEMBUATAN = new WeakMap<Dokumen, Pembuatan>();

/** The model of a document's present text. It goes with its document. */
export function modelDari(dokumen: Dokumen): ModelDokumen {
  return sekaligus(modelBertahap(dokumen));
}

/**
 * The same in steps. Whoever asks for a model that another has begun goes on with it, and one of a text
 * that has changed is given up.
 */
export function* modelBertahap(dokumen: Dokumen): Bertahap<ModelDokumen> {
  for (;;) {
    const { teks } = dokumen;
    const lama = MODEL.get(dokumen);
    if (lama?.teks === teks) return lama;
    let pembuatan = PEMBUATAN.get(dokumen);
    if (pembuatan?.teks !== teks) {
      pembuatan = { teks, kerja: baca(teks) };
      PEMBUATAN.set(dokumen, pembuatan);
    }
    const bacaan = langkahBerikut(dokumen, pembuatan);
    if (bacaan) MODEL.set(dokumen, new ModelDokumen(teks, bacaan));
    else yield;
  }
}

/** Null while there is more to do. */
function langkahBerikut(dokumen: Dokumen, { kerja }: Pembuatan): Bacaan | null {
  let selesai = true;
  try {
    const { done, value } = kerja.next();
    selesai = done === true;
    return done ? value : null;
  } finally {
    if (selesai) PEMBUATAN.delete(dokumen);
  }
}

/** A model of a text that no document holds. */
export function* modelTeksBertahap(teks: string): Bertahap<ModelDokumen> {
  return new ModelDokumen(teks, yield* baca(teks));
}

function* baca(teks: string): Bertahap<Bacaan> {
  const siap = yield* siapkanBertahap(teks);
  if (!siap) return { siap, uraian: KOSONG, komponen: [], tabel: null };
  const uraian = yield* uraikanBertahap(siap.bersih);
  const komponen = siap.impor.length > 0 ? letakKomponen(siap, pecahBaris(teks)) : [];
  const tabel = uraian.terlaluDalam
    ? null
    : yield* tabelSimbolBertahap(uraian.program, { editor: true, komponen });
  return { siap, uraian, komponen, tabel };
}

/** Without carriage returns at the ends of lines. */
function pecahBaris(teks: string): string[] {
  return teks.split("\n").map((isi) => (isi.endsWith("\r") ? isi.slice(0, -1) : isi));
}

function ratakan(tokens: readonly Token[]): readonly Token[] {
  const berisi = (token: Token) => token.tipe === "TEMPLATE" || token.tipe === "HTML_BLOK";
  if (!tokens.some(berisi)) return tokens;
  return tokens.flatMap((token) => {
    if (token.tipe !== "TEMPLATE" && token.tipe !== "HTML_BLOK") return [token];
    const dalam = token.nilai.flatMap((bagian) =>
      bagian.tipe === "ekspresi" ? ratakan(bagian.tokens.slice(0, -1)) : [],
    );
    return [token, ...dalam];
  });
}

function letakKomponen(siap: SumberSiap, baris: readonly string[]): ImporKomponenDokumen[] {
  return siap.daftarImport.map(({ nama, path, baris: nomor }) => {
    const awalan = POLA_PAKAI.exec(baris[nomor - 1] ?? "")?.[0] ?? "";
    return { nama, path, baris: nomor, kolom: awalan.length + 1 };
  });
}

function kelompokkan(entri: readonly Entri[]): Map<number, Entri[]> {
  const hasil = new Map<number, Entri[]>();
  for (const satu of entri) {
    const sebaris = hasil.get(satu.baris);
    if (sebaris) sebaris.push(satu);
    else hasil.set(satu.baris, [satu]);
  }
  return hasil;
}
