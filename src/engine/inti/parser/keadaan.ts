import { BATAS_FRAME_PARSER } from "../batas.ts";
import { kataJsLain } from "../kekeliruan/pencari/kelas.ts";
import type { Ekspresi, OperatorGabungan, Pernyataan, Posisi } from "../simpul.ts";
import { deskripsiTokenManusia, type TipeToken, type Token, type TokenTeks } from "../token.ts";
import { galatDi, type KesalahanParser } from "./kesalahan.ts";
import { validasiNamaBolehDipakai } from "./nama.ts";
import { PetaPasangan } from "./pasangan.ts";
import type { PencatatPeran } from "./peran.ts";

export interface LabelAktif {
  nama: string;
  /** False for the label of a `pilih`, which `lanjut` cannot name. */
  loop: boolean;
}

/** What the word `induk` may mean inside a class member. */
export interface KonteksInduk {
  /** The class has a base class. */
  turunan: boolean;
  /** The member is the constructor. */
  konstruktor: boolean;
}

export interface PemakaianPrivat extends Posisi {
  nama: string;
}

/** A class whose body is being read. */
export interface KelasTerbuka {
  /** The private names that its members declare. */
  deklarasi: Set<string>;
  /** Private names used so far; whether they are declared shows when the body ends. */
  pakai: PemakaianPrivat[];
}

/** What can be read again by itself, with a change, where reading it has failed. */
export interface Bagian {
  /** The index of its first token. */
  awal: number;
  /** The same of the statement that was finished last before it, or -1. */
  sebelum: number;
  /** A statement of the file or of a block, a member of a class, or the value in a text's "${…}". */
  jenis: "program" | "blok" | "anggota" | "sisipan";
  /** What it stands in. */
  luar: Bagian | null;
}

/** Everything that a construct switches for its inside and gives back at its end. */
export interface Konteks {
  kedalaman: number;
  dalamAsinkron: boolean;
  labelAktif: readonly LabelAktif[];
  konteksInduk: KonteksInduk | null;
  kelasTerbuka: number;
  dalamBlokStatis: boolean;
  dalamPembangkit: boolean;
  larangArguments: boolean;
  rantaiTerpanjang: number;
  bagian: Bagian;
}

const TANPA_LABEL: readonly LabelAktif[] = [];

export const PENUGASAN_LOGIS: ReadonlyMap<string, OperatorGabungan> = new Map<
  string,
  OperatorGabungan
>([
  ["atau", "||="],
  ["dan", "&&="],
  ["bila_kosong", "??="],
]);

/**
 * The state of one parse: a cursor over the tokens, the context of the code being read, and what is
 * noted for the checks of the finished tree. The modules beside this one read one construct each and
 * take this state as their first argument; they reach the constructs that stand above them through
 * the abstract operations.
 *
 * Nothing here is put back when a construct fails. Whoever catches an error and goes on takes the
 * context before the attempt (`simpanKonteks`) and puts it back afterwards, so that reading an
 * expression needs no guard of its own.
 */
export abstract class KeadaanParser {
  /** Ends in an `EOF` token. */
  readonly tokens: readonly Token[];
  /** What the tokens were read from, where the caller has all of it. */
  teks: string | undefined = undefined;
  posisi = 0;
  /** Frames of recursion, those around an interpolation included. */
  kedalaman: number;
  /** Inside the body of an asynchronous function. */
  dalamAsinkron: boolean;
  toleran = false;
  /** Reads a text that nobody wrote: where it fails counts, and not why. */
  percobaan = false;
  /** The index from which on such a text may have other mistakes than the one whose cure is tried. */
  lainDari = Number.POSITIVE_INFINITY;
  /** How many tokens may still be read again in search of a missing sign: a text can hold thousands of mistakes. */
  sisaPercobaan = 1_000_000;
  /** What is being read. */
  bagian: Bagian = { awal: 0, sebelum: -1, jenis: "sisipan", luar: null };
  /** The index of the first token of the statement that was finished last, or -1 behind a failed one. */
  pernyataanTerakhir = -1;
  galat: KesalahanParser[] = [];
  /** Labels around the current statement within its function, innermost last. */
  labelAktif: readonly LabelAktif[] = TANPA_LABEL;
  konteksInduk: KonteksInduk | null = null;
  /** Innermost last; shared with the parsers of interpolations. */
  tumpukanKelas: KelasTerbuka[] = [];
  dalamBlokStatis = false;
  dalamPembangkit = false;
  /** The word `pembangkit` in front of the member being read. */
  penandaPembangkit: Token | null = null;
  /** The statement about to be read stands directly in the program. */
  tingkatAtasBerikut = false;
  /** In field values and `statis` blocks, where JavaScript refuses the name `arguments`. */
  larangArguments = false;
  catatPeran: PencatatPeran = () => {};

  // Evidence for the checks of the finished tree: without it, a check need not walk the tree.

  /** The most frames reached. */
  puncakKedalaman = 0;
  /**
   * The most links (operators, member accesses, calls) on a path through what was read. A chain of
   * links nests as deep as it is long, although reading it takes no recursion. Together with
   * `puncakKedalaman` this bounds the depth of the tree from above.
   */
  rantaiTerpanjang = 0;
  /** Private names read as an operand and not yet taken by a `dalam`. */
  namaPrivatLepas = 0;
  /** Plain names that were called with named arguments; shared with the parsers of interpolations. */
  dipanggilBernama: string[] = [];

  petaPasangan: PetaPasangan | null = null;
  petaPasanganUmum: PetaPasangan | null = null;

  constructor(tokens: readonly Token[], kedalaman = 0, dalamAsinkron = false) {
    this.tokens = tokens;
    this.kedalaman = kedalaman;
    this.dalamAsinkron = dalamAsinkron;
  }

  abstract parseEkspresi(): Ekspresi;
  abstract parsePrimary(): Ekspresi;
  abstract parseStatement(): Pernyataan;
  /** As `parseStatement`; the tolerant parse turns a failure into a `Galat` node. */
  abstract parseStatementPulih(): Pernyataan;
  /**
   * The error that the current token is not what must stand here. `kurang` is the kind of token that is
   * missing, if only one kind would do.
   */
  abstract galatDitemukan(pesan: string, kurang?: TokenTeks["tipe"]): KesalahanParser;
  /** A strict parser over the same tokens, in no context. Why it fails is not looked for. */
  abstract parserBaru(): KeadaanParser;
  /** A strict parser for the tokens of an interpolation, which stand in the context reached here. */
  abstract parserSisipan(tokens: readonly Token[]): KeadaanParser;
  /** A strict parser for other tokens in the context reached here, which leaves no trace in it. */
  abstract parserPercobaan(tokens: readonly Token[]): KeadaanParser;

  /** Whether reading goes on behind a statement or class member that begins here and fails. */
  get bolehGagal(): boolean {
    return this.toleran || this.posisi >= this.lainDari;
  }

  // The cursor

  tokenSekarang(): Token {
    return this.tokens[this.posisi];
  }

  tokenBerikutnya(): Token | undefined {
    return this.tokens[this.posisi + 1];
  }

  apakahSelesai(): boolean {
    return this.tokens[this.posisi].tipe === "EOF";
  }

  /** Gives the current token and steps past it. The `EOF` token is never passed. */
  maju(): Token {
    const token = this.tokens[this.posisi];
    if (token.tipe !== "EOF") this.posisi++;
    return token;
  }

  cek(tipe: TipeToken): boolean {
    return this.tokens[this.posisi].tipe === tipe;
  }

  cekKataKunci(kata: string): boolean {
    return apakahKata(this.tokens[this.posisi], "KATA_KUNCI", kata);
  }

  /** Whether the current token is the plain word `kata`, which has meaning only by its place. */
  cekNama(kata: string): boolean {
    return apakahKata(this.tokens[this.posisi], "IDENTIFIER", kata);
  }

  deskripsiToken(token: Token): string {
    return deskripsiTokenManusia(token);
  }

  harapkan(tipe: TokenTeks["tipe"], pesan: string): TokenTeks {
    const token = this.tokens[this.posisi];
    if (!apakahTeks(token, tipe)) throw this.galatDitemukan(pesan, tipe);
    this.posisi++;
    return token;
  }

  /** Reads a name that is being declared. */
  harapkanNama(pesan: string): TokenTeks {
    const token = this.harapkan("IDENTIFIER", pesan);
    validasiNamaBolehDipakai(token);
    return token;
  }

  /** Checks a name that is read as a value where it stands. */
  validasiNamaNilai(token: TokenTeks): void {
    try {
      validasiNamaBolehDipakai(token, true);
    } catch (galat) {
      const keliru = kataJsLain(this.tokens, this.posisi);
      throw keliru ? galatDi(keliru.letak, keliru.pesan, keliru.perbaikan) : galat;
    }
    if (this.larangArguments && token.nilai === "arguments") {
      throw galatDi(
        token,
        '"arguments" tidak boleh dipakai di nilai awal field atau blok \'statis { }\' (JavaScript menolaknya). Pakai parameter sisa "..." pada sebuah metode.',
      );
    }
  }

  /** Keeps an error that the tolerant parse goes on after. Of those at the end of the text, one will do. */
  catatGalat(galat: KesalahanParser): void {
    // One sign can be the reason why reading fails here and again further down.
    const terakhir = this.galat.at(-1);
    if (terakhir?.baris === galat.baris && terakhir.kolom === galat.kolom) return;
    if (this.apakahSelesai()) {
      if (this.adaGalatAkhir()) return;
      galat.diAkhir = true;
    }
    this.galat.push(galat);
  }

  adaGalatAkhir(): boolean {
    return this.galat.at(-1)?.diAkhir === true;
  }

  /**
   * The JavaScript operator of a logical assignment (`atau=`, `dan=`, `bila_kosong=`) that stands
   * here, or null. The "=" must follow its word directly.
   */
  penugasanLogisDi(): OperatorGabungan | null {
    const kata = this.tokenSekarang();
    if (kata.tipe !== "OPERATOR_KATA") return null;
    const operator = PENUGASAN_LOGIS.get(kata.nilai);
    if (operator === undefined) return null;
    const sama = this.tokens[this.posisi + 1];
    return apakahKata(sama, "OPERATOR", "=") &&
      sama.baris === kata.baris &&
      sama.kolom === kata.kolom + kata.nilai.length
      ? operator
      : null;
  }

  // Brackets, by token index

  /** Index of the ")" that closes the "(" at `pembuka`, whatever stands between; -1 without one. */
  pasanganKurung(pembuka: number): number {
    this.petaPasangan ??= new PetaPasangan(this.tokens, true);
    return this.petaPasangan.penutup(pembuka);
  }

  /** Index of the bracket that closes the one at `pembuka`, with brackets of all kinds nested properly. */
  pasanganUmum(pembuka: number): number {
    this.petaPasanganUmum ??= new PetaPasangan(this.tokens, false);
    return this.petaPasanganUmum.penutup(pembuka);
  }

  // The context

  /** Enters one frame of recursion; the caller takes it off `kedalaman` again when it is done. */
  masuk(bobot = 1): void {
    if (this.kedalaman >= BATAS_FRAME_PARSER) {
      throw galatDi(
        this.tokenSekarang(),
        `Bersarang terlalu dalam: melebihi batas kedalaman parser (${BATAS_FRAME_PARSER} frame, sekitar ${Math.floor(BATAS_FRAME_PARSER / 3)} tingkat kurung/larik/fungsi). Pecah menjadi beberapa langkah dengan variabel perantara`,
      );
    }
    this.kedalaman += bobot;
    if (this.kedalaman > this.puncakKedalaman) this.puncakKedalaman = this.kedalaman;
  }

  /** Begins to measure the chains of one expression; gives what `akhiriRantai` needs. */
  mulaiRantai(): number {
    const luar = this.rantaiTerpanjang;
    this.rantaiTerpanjang = 0;
    return luar;
  }

  /** Ends the measure of an expression whose own operators add `tautan` levels above its operands. */
  akhiriRantai(luar: number, tautan: number): void {
    this.rantaiTerpanjang = Math.max(luar, this.rantaiTerpanjang + tautan);
  }

  /** Takes over what the parser of an interpolation noted for the checks of the finished tree. */
  gabungkanTemuan(sisipan: KeadaanParser): void {
    this.puncakKedalaman = Math.max(this.puncakKedalaman, sisipan.puncakKedalaman);
    this.rantaiTerpanjang = Math.max(this.rantaiTerpanjang, sisipan.rantaiTerpanjang);
    this.namaPrivatLepas += sisipan.namaPrivatLepas;
  }

  simpanKonteks(): Konteks {
    return {
      kedalaman: this.kedalaman,
      dalamAsinkron: this.dalamAsinkron,
      labelAktif: this.labelAktif,
      konteksInduk: this.konteksInduk,
      kelasTerbuka: this.tumpukanKelas.length,
      dalamBlokStatis: this.dalamBlokStatis,
      dalamPembangkit: this.dalamPembangkit,
      larangArguments: this.larangArguments,
      rantaiTerpanjang: this.rantaiTerpanjang,
      bagian: this.bagian,
    };
  }

  pulihkanKonteks(konteks: Konteks): void {
    this.kedalaman = konteks.kedalaman;
    this.dalamAsinkron = konteks.dalamAsinkron;
    this.labelAktif = konteks.labelAktif;
    this.konteksInduk = konteks.konteksInduk;
    this.tumpukanKelas.length = konteks.kelasTerbuka;
    this.dalamBlokStatis = konteks.dalamBlokStatis;
    this.dalamPembangkit = konteks.dalamPembangkit;
    this.larangArguments = konteks.larangArguments;
    this.bagian = konteks.bagian;
    this.pernyataanTerakhir = -1;
    // The failed attempt may have begun a measure that it never ended.
    this.akhiriRantai(konteks.rantaiTerpanjang, 0);
  }

  /** Runs a step beyond a function boundary: labels and the generator around it do not reach inside. */
  denganKonteksAsinkron<T>(asinkron: boolean, langkah: () => T): T {
    const { dalamAsinkron, labelAktif, dalamBlokStatis, dalamPembangkit } = this;
    this.dalamAsinkron = asinkron;
    this.labelAktif = TANPA_LABEL;
    this.dalamBlokStatis = false;
    this.dalamPembangkit = false;
    const hasil = langkah();
    this.dalamAsinkron = dalamAsinkron;
    this.labelAktif = labelAktif;
    this.dalamBlokStatis = dalamBlokStatis;
    this.dalamPembangkit = dalamPembangkit;
    return hasil;
  }

  /** Runs a step inside a function with a receiver of its own, which every function but an arrow is. */
  denganKonteksInduk<T>(konteks: KonteksInduk | null, langkah: () => T): T {
    const luar = this.konteksInduk;
    const larangan = this.larangArguments;
    this.konteksInduk = konteks;
    this.larangArguments = false;
    const hasil = langkah();
    this.konteksInduk = luar;
    this.larangArguments = larangan;
    return hasil;
  }
}

/** Whether a token is of this kind and spells `nilai`. */
export function apakahKata(
  token: Token | undefined,
  tipe: "KATA_KUNCI" | "IDENTIFIER" | "OPERATOR",
  nilai: string,
): boolean {
  return token !== undefined && token.tipe === tipe && token.nilai === nilai;
}

function apakahTeks(token: Token, tipe: TokenTeks["tipe"]): token is TokenTeks {
  return token.tipe === tipe;
}
