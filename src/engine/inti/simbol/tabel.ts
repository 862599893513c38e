// The symbol table of one file as its readers see it: scopes, declarations, references and, for the
// editor, every place where a name is written. It points into the tree that it was built from.

import { KesalahanProgram, type RincianKesalahan } from "../../kesalahan.ts";
import type {
  Ekspresi,
  Identifier,
  LangkahUntuk,
  Posisi,
  Program,
  RentangBlok,
} from "../simpul.ts";
import { PetaNama } from "./peta-nama.ts";

export type JenisScope = "global" | "fungsi" | "blok" | "untuk" | "selama" | "pilih";

export type JenisDeklarasi =
  "ubah" | "tetap" | "fungsi" | "kelas" | "parameter" | "penghitung-untuk" | "komponen";

/** One declared name. The fields of the second group exist in editor mode only. */
export interface InfoDeklarasi {
  nama: string;
  jenis: JenisDeklarasi;
  /** Position of the declaring construct, not of the name. */
  baris: number;
  kolom: number;
  /**
   * Order number, from the counter that also numbers the references: a reference with a lower
   * number came first. 0 until the walk reaches the name; absent where order does not matter.
   */
  urutan?: number;
  /**
   * Of a name that a built-in has, too: the last order number before the value that it is declared with.
   * `tetap json = json.ke_teks(data);` calls the built-in.
   */
  sebelumNilai?: number;
  /** Initialiser of a plain `tetap` declaration. */
  nilaiAwal?: Ekspresi;
  /** Initialiser of a plain `tetap` or `ubah` declaration. */
  nodeNilai?: Ekspresi;

  namaBaris?: number;
  namaKolom?: number;
  /** From here on the name counts as declared; null when the broken statement has no end. */
  mulaiBerlaku?: Posisi | null;
  tidakPernahBerlaku?: true;
  /** Salvaged from a statement with a syntax error. */
  rusak?: true;
  asinkron?: boolean;
  parameter?: readonly string[];
  path?: string;
}

/** A label before a loop or `pilih`. It belongs to no scope and is reached through occurrences. */
export interface InfoLabel {
  jenis: "label";
  nama: string;
  baris: number;
  kolom: number;
  namaBaris: number;
  namaKolom: number;
  urutan: undefined;
  tingkat: 0;
}

interface DasarResolusi {
  /** The scope in which the reference stands. */
  scopeReferensi: Scope;
  urutan: number;
  /** The reference is the direct operand of `jenis_dari`. */
  operandJenisDari?: true;
}

/** What a name meant when the walk reached it. Later declarations of the scope were unknown then. */
export type Resolusi = DasarResolusi &
  (
    | { asal: "user"; info: InfoDeklarasi; scope: Scope }
    | { asal: "bawaan" | "induk" | "ini" | "tidak-terdefinisi" }
  );

/** The name that the step of a counting `untuk` loop assigns; it has no node of its own. */
export interface RujukanLangkah {
  nama: string;
  baris: number;
  kolom: number;
  scopeReferensi: Scope;
}

export type PeranKemunculan = "deklarasi" | "rujukan" | "tulis";

/** One place where a name is written (editor mode). */
export interface Kemunculan {
  nama: string;
  baris: number;
  kolom: number;
  peran: PeranKemunculan;
  info: InfoDeklarasi | InfoLabel | null;
  /** Present on references: `info` is what the name means once the whole file is known. */
  scope?: Scope;
  /** Order number of the reference. */
  urutan?: number;
  /** The name is a shorthand property: key and name in one spot. */
  singkat?: true;
}

/** A component that the file imports. Its name hides the built-in of that name, as a variable does. */
export interface KomponenTerimpor {
  nama: string;
  path?: string;
  baris: number;
  /** 1 when absent. */
  kolom?: number;
}

export interface OpsiTabelSimbol {
  /** Collect refusals instead of throwing them, and record occurrences. */
  editor?: boolean;
  komponen?: readonly KomponenTerimpor[];
}

/** A refusal of the symbol table. The position is not repeated in the message. */
export class KesalahanSimbol extends KesalahanProgram {
  override readonly name = "KesalahanSimbol";
  declare readonly baris: number;
  declare readonly kolom: number;

  constructor(
    pesan: string,
    baris: number,
    kolom: number,
    rincian: Pick<RincianKesalahan, "perbaikan" | "judulPerbaikan"> = {},
  ) {
    super(pesan, { ...rincian, baris, kolom }, pesan);
  }
}

const AWALAN_RUNTIME = "__kwg";

const TANPA_DEKLARASI: ReadonlyMap<string, InfoDeklarasi> = new Map();

export class Scope {
  readonly jenis: JenisScope;
  /** Null only for the global scope. */
  readonly induk: Scope | null;
  /** Editor mode, every scope but the global one: the scope of an `asinkron` function. */
  asinkron?: boolean;
  /** The scope of an arrow function, which has no `ini` of its own. */
  panah?: true;
  /** The scope of a method, getter or setter of an object literal. */
  metodeObjek?: true;
  /** Editor mode; `akhir` is null when the block was never closed. */
  rentang?: RentangBlok;

  /**
   * The scope of a function whose parameter list holds expressions: the last order number in that
   * list. A reference up to this number stands there and cannot see what the body declares.
   */
  akhirParameter?: number;

  /** Null until the first declaration: most scopes have none. */
  private milik: Map<string, InfoDeklarasi> | null = null;

  constructor(jenis: JenisScope, induk: Scope | null = null) {
    this.jenis = jenis;
    this.induk = induk;
  }

  /** In the order of registration. */
  get deklarasi(): ReadonlyMap<string, InfoDeklarasi> {
    return this.milik ?? TANPA_DEKLARASI;
  }

  /** Declares a name here, or throws when the name is reserved or already taken. */
  daftarkan(
    nama: string,
    jenis: JenisDeklarasi,
    baris: number,
    kolom: number,
    urutan?: number,
  ): InfoDeklarasi {
    if (nama.startsWith(AWALAN_RUNTIME)) {
      throw new KesalahanSimbol(
        `"${nama}" diawali "__kwg": awalan itu dicadangkan untuk runtime Kawung. Pakai nama lain.`,
        baris,
        kolom,
      );
    }
    const lama = this.milik?.get(nama);
    if (lama) {
      const tempat = lama.baris ? ` (pertama kali di baris ${lama.baris})` : "";
      // The declaration begins with its word, which an assignment does without.
      const ulang = lama.jenis === "ubah" && (jenis === "ubah" || jenis === "tetap");
      const saran = ulang ? ` Untuk memberi nilai baru tulis ${nama} = …; tanpa "${jenis}".` : "";
      throw new KesalahanSimbol(
        `"${nama}" sudah dideklarasikan sebelumnya di scope yang sama${tempat}. Pakai nama lain, atau hapus salah satu deklarasinya.${saran}`,
        baris,
        kolom,
      );
    }
    const info: InfoDeklarasi =
      urutan === undefined ? { nama, jenis, baris, kolom } : { nama, jenis, baris, kolom, urutan };
    this.milik ??= new Map();
    this.milik.set(nama, info);
    return info;
  }

  punyaLangsung(nama: string): boolean {
    return this.milik?.has(nama) ?? false;
  }

  /** This scope's own declaration of the name, if a reference with that order number can see it. */
  terlihat(nama: string, urutan: number): InfoDeklarasi | undefined {
    const info = this.milik?.get(nama);
    const diParameter = this.akhirParameter !== undefined && urutan <= this.akhirParameter;
    return diParameter && info?.jenis !== "parameter" ? undefined : info;
  }

  /**
   * The nearest declaration of the name, from this scope outward, as a reference there sees it. Null where
   * the name still means the built-in.
   */
  cari(
    nama: string,
    urutan = Number.POSITIVE_INFINITY,
  ): { info: InfoDeklarasi; scope: Scope } | null {
    let diNilainya: { info: InfoDeklarasi; scope: Scope } | null = null;
    let diFungsi = false;
    for (let scope: Scope | null = this; scope; scope = scope.induk) {
      const info = scope.terlihat(nama, urutan);
      if (info) {
        // A variable around it hides the built-in already.
        if (diNilainya) return diNilainya;
        // What stands in a function may run when the name has its value.
        if (diFungsi || !apakahDiNilainya(info, urutan)) return { info, scope };
        diNilainya = { info, scope };
      }
      diFungsi ||= scope.jenis === "fungsi";
    }
    return null;
  }
}

function apakahDiNilainya({ urutan = 0, sebelumNilai }: InfoDeklarasi, rujukan: number): boolean {
  if (sebelumNilai === undefined || rujukan <= sebelumNilai) return false;
  return urutan === 0 || rujukan < urutan;
}

export class TabelSimbol {
  readonly scopeGlobal: Scope;
  /** Keyed by node identity, in walk order. */
  readonly resolusi = new PetaNama<Resolusi>();
  readonly rujukanLangkahUntuk = new WeakMap<LangkahUntuk, RujukanLangkah>();
  /** In the order of creation, the global scope first. */
  readonly semuaScope: Scope[];
  readonly ast: Program;
  /** Editor mode: the refusals in walk order. */
  galat?: KesalahanSimbol[];
  /** Editor mode: in the order in which the walk met them, not sorted by position. */
  kemunculan?: Kemunculan[];

  constructor(scopeGlobal: Scope, ast: Program) {
    this.scopeGlobal = scopeGlobal;
    this.semuaScope = [scopeGlobal];
    this.ast = ast;
  }

  resolusiUntuk(node: Identifier): Resolusi | undefined {
    return this.resolusi.get(node);
  }

  /** The program's own declaration that a value names; null for any other value. */
  deklarasiDari(nilai: Ekspresi): InfoDeklarasi | null {
    const resolusi = nilai.tipe === "Identifier" ? this.resolusi.get(nilai) : undefined;
    return resolusi?.asal === "user" ? resolusi.info : null;
  }

  /**
   * The user declaration that hides a JavaScript global where `node` stands, or null. Generated code
   * that reads `JSON` there for a built-in would reach the user's `JSON`, declared above or below.
   */
  penutupGlobal(node: Identifier, namaJs: string): InfoDeklarasi | null {
    const resolusi = this.resolusi.get(node);
    return resolusi?.scopeReferensi.cari(namaJs, resolusi.urutan)?.info ?? null;
  }
}
