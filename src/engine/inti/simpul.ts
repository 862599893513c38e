import type { EscapeSia } from "./token.ts";

// The syntax tree. A node is a plain record whose `tipe` names its kind; nothing points back to a
// parent. Walks over the whole tree meet what a node holds in the order in which its fields stand
// here. Optional fields are absent when they do not apply, never present as false or empty.

/** Lines and columns count from 1; columns count UTF-16 units. */
export interface Posisi {
  baris: number;
  kolom: number;
}

/** The braces of a statement list, clause list or class body. `akhir` is null when it never closed. */
export interface RentangBlok {
  awal: Posisi;
  akhir: Posisi | null;
}

export interface Program {
  tipe: "Program";
  badan: Pernyataan[];
}

/** Marks of a declaration that follows the word `ekspor`. */
export interface TandaEkspor {
  ekspor?: true;
  posisiEkspor?: Posisi;
}

/** "const" for `tetap`, "let" for `ubah`. */
export type JenisIkatan = "const" | "let";

// Errors of the tolerant parse

/** Stands in for a statement that failed to parse. */
export interface Galat {
  tipe: "Galat";
  pesan: string;
  baris: number;
  kolom: number;
  barisAwal: number;
  kolomAwal: number;
  akhirBaris: number | null;
  akhirKolom: number | null;
  /** The name that the failed statement would have declared. */
  deklarasi?: DeklarasiTerselamatkan;
  deklarasiPola?: DeklarasiPolaTerselamatkan;
}

export interface DeklarasiTerselamatkan {
  nama: string;
  jenis: "tetap" | "ubah" | "fungsi";
  baris: number;
  kolom: number;
}

export interface DeklarasiPolaTerselamatkan {
  /** The Kawung word, unlike the `kind` of a declaration. */
  kind: "tetap" | "ubah";
  pola: Pola;
  baris: number;
  kolom: number;
}

// Declarations and patterns

export interface Deklarasi extends TandaEkspor {
  tipe: "Deklarasi";
  kind: JenisIkatan;
  nama: string;
  nilai: Ekspresi;
  baris: number;
  kolom: number;
  namaBaris: number;
  namaKolom: number;
  akhirBaris: number;
  akhirKolom: number;
}

export interface DeklarasiPola extends TandaEkspor {
  tipe: "DeklarasiPola";
  kind: JenisIkatan;
  pola: Pola;
  nilai: Ekspresi;
  baris: number;
  kolom: number;
  akhirBaris: number;
  akhirKolom: number;
}

/** A newly declared name inside a pattern. */
export interface PolaNama {
  tipe: "PolaNama";
  nama: string;
  baris: number;
  kolom: number;
}

export interface PolaLarik {
  tipe: "PolaLarik";
  /** null is a hole. */
  elemen: (ElemenPola | null)[];
  sisa: TargetPola | null;
  /** The targets are existing variables and members, not new names. */
  penugasan?: true;
  baris: number;
  kolom: number;
}

export interface ElemenPola {
  target: TargetPola;
  nilaiAwal: Ekspresi | null;
}

export interface PolaObjek {
  tipe: "PolaObjek";
  properti: PropertiPola[];
  sisa: TargetPola | null;
  penugasan?: true;
  baris: number;
  kolom: number;
}

export type PropertiPola =
  | {
      jenis: "singkat" | "nama" | "teks" | "angka";
      kunci: string;
      target: TargetPola;
      nilaiAwal: Ekspresi | null;
      baris: number;
      kolom: number;
    }
  | {
      jenis: "terhitung";
      kunci: Ekspresi;
      target: TargetPola;
      nilaiAwal: Ekspresi | null;
      baris: number;
      kolom: number;
    };

export type Pola = PolaLarik | PolaObjek;
/** What can stand left of an assignment. */
export type TargetPenugasan = Identifier | AksesAnggota | AksesIndeks;
export type TargetPola = PolaNama | Pola | TargetPenugasan;

// Functions

/** One entry per parameter in every list. */
export interface DaftarParameter {
  /** The name, or "{...}" and "[...]" for a pattern. */
  parameter: string[];
  nilaiAwal?: (Ekspresi | null)[];
  /** The last parameter is a rest parameter. */
  sisaParameter?: true;
  polaParameter?: (Pola | null)[];
  posisiParameter: Posisi[];
}

export interface DeklarasiFungsi extends DaftarParameter, TandaEkspor {
  tipe: "DeklarasiFungsi";
  nama: string;
  asinkron?: true;
  pembangkit?: true;
  pembangkitBaris?: number;
  pembangkitKolom?: number;
  badan: Pernyataan[];
  baris: number;
  kolom: number;
  namaBaris: number;
  namaKolom: number;
}

/** A function expression, an arrow function (`panah`) or a member function (`metode`). */
export interface FungsiEkspresi extends DaftarParameter {
  tipe: "FungsiEkspresi";
  panah?: true;
  metode?: true;
  /** A method of an object literal. */
  metodeObjek?: true;
  asinkron?: true;
  pembangkit?: true;
  pembangkitBaris?: number;
  pembangkitKolom?: number;
  badan: Pernyataan[];
  /** An arrow function without braces: `badan` holds one implicit `Kembalikan`. */
  badanEkspresi?: true;
  baris: number;
  kolom: number;
}

// Statements

export interface Jika {
  tipe: "Jika";
  kondisi: Ekspresi;
  badanJika: Pernyataan[];
  /** A nested `Jika` for `atau_jika`, a `Blok` for `melainkan`. */
  cabangLain: Jika | Blok | null;
  baris: number;
  kolom: number;
}

/** The body of a `melainkan` branch; it has no position of its own. */
export interface Blok {
  tipe: "Blok";
  badan: Pernyataan[];
}

export interface Kembalikan {
  tipe: "Kembalikan";
  nilai: Ekspresi | null;
  /** The expression body of an arrow function. */
  implisit?: true;
  baris: number;
  kolom: number;
}

export interface Lempar {
  tipe: "Lempar";
  nilai: Ekspresi;
  baris: number;
  kolom: number;
}

export interface Coba {
  tipe: "Coba";
  badan: Pernyataan[];
  tangkap: KlausaTangkap | null;
  akhirnya: KlausaAkhirnya | null;
  baris: number;
  kolom: number;
}

export interface KlausaTangkap {
  parameter: ParameterTangkap | null;
  pola?: Pola;
  badan: Pernyataan[];
  baris: number;
  kolom: number;
}

export interface ParameterTangkap {
  nama: string;
  baris: number;
  kolom: number;
}

export interface KlausaAkhirnya {
  badan: Pernyataan[];
  baris: number;
  kolom: number;
}

export interface Untuk {
  tipe: "Untuk";
  inisialisasi: Deklarasi | DeklarasiPola;
  kondisi: Ekspresi;
  langkah: LangkahUntuk;
  badan: Pernyataan[];
  baris: number;
  kolom: number;
}

/**
 * The step of a counting loop. It shares its `tipe` with the assignment statement;
 * `"target" in simpul` tells the two apart.
 */
export interface LangkahUntuk {
  tipe: "Assignment";
  nama: string;
  nilai: Ekspresi;
  pembaruan?: "++" | "--";
  baris: number;
  kolom: number;
  namaBaris: number;
  namaKolom: number;
}

/** Common to both iteration loops: either a plain name with its position or a pattern. */
interface UntukIterasi {
  kind: JenisIkatan;
  nama?: string;
  namaBaris?: number;
  namaKolom?: number;
  pola?: Pola;
  sumber: Ekspresi;
  badan: Pernyataan[];
  tunggu?: true;
  /** The word `dari` or `dalam`. */
  kataBaris: number;
  kataKolom: number;
  baris: number;
  kolom: number;
}

export interface UntukDari extends UntukIterasi {
  tipe: "UntukDari";
}

export interface UntukDalam extends UntukIterasi {
  tipe: "UntukDalam";
}

export interface Selama {
  tipe: "Selama";
  kondisi: Ekspresi;
  badan: Pernyataan[];
  baris: number;
  kolom: number;
}

export interface LakukanSelama {
  tipe: "LakukanSelama";
  badan: Pernyataan[];
  kondisi: Ekspresi;
  baris: number;
  kolom: number;
  akhirBaris: number;
  akhirKolom: number;
}

export interface Pilih {
  tipe: "Pilih";
  diskriminan: Ekspresi;
  klausa: KlausaPilih[];
  baris: number;
  kolom: number;
  akhirBaris: number;
  akhirKolom: number;
}

interface BadanKlausaPilih {
  badan: Pernyataan[];
  baris: number;
  kolom: number;
  titikDuaBaris: number;
  titikDuaKolom: number;
}

export interface KlausaKasus extends BadanKlausaPilih {
  jenis: "kasus";
  nilai: Ekspresi;
}

export interface KlausaBawaan extends BadanKlausaPilih {
  jenis: "bawaan";
}

export type KlausaPilih = KlausaKasus | KlausaBawaan;

export interface Berlabel {
  tipe: "Berlabel";
  label: string;
  labelBaris: number;
  labelKolom: number;
  titikDuaBaris: number;
  titikDuaKolom: number;
  pernyataan: Pernyataan;
  baris: number;
  kolom: number;
}

export interface Berhenti {
  tipe: "Berhenti";
  label?: string;
  labelBaris?: number;
  labelKolom?: number;
  baris: number;
  kolom: number;
}

export interface Lanjut {
  tipe: "Lanjut";
  label?: string;
  labelBaris?: number;
  labelKolom?: number;
  baris: number;
  kolom: number;
}

export interface Awakutu {
  tipe: "Awakutu";
  baris: number;
  kolom: number;
}

// Expression statements. Their position is that of the operator; `barisAwal` is the first line.

export interface AssignmentPola {
  tipe: "AssignmentPola";
  pola: Pola;
  nilai: Ekspresi;
  barisAwal: number;
  baris: number;
  kolom: number;
}

export interface Assignment {
  tipe: "Assignment";
  target: TargetPenugasan;
  nilai: Ekspresi;
  barisAwal: number;
  baris: number;
  kolom: number;
}

export interface Pembaruan {
  tipe: "Pembaruan";
  operator: "++" | "--";
  target: TargetPenugasan;
  barisAwal: number;
  baris: number;
  kolom: number;
}

export type OperatorGabungan = "+=" | "-=" | "*=" | "/=" | "%=" | "**=" | "||=" | "&&=" | "??=";

export interface AssignmentGabungan {
  tipe: "AssignmentGabungan";
  operator: OperatorGabungan;
  target: TargetPenugasan;
  nilai: Ekspresi;
  barisAwal: number;
  baris: number;
  kolom: number;
}

/** Carries the export marks for an anonymous function after `ekspor`. */
export interface EkspresiStatement extends TandaEkspor {
  tipe: "EkspresiStatement";
  ekspresi: Ekspresi;
  barisAwal: number;
  baris: number;
  kolom: number;
}

// Operators

export interface Kondisional {
  tipe: "Kondisional";
  kondisi: Ekspresi;
  jikaBenar: Ekspresi;
  jikaSalah: Ekspresi;
  baris: number;
  kolom: number;
}

export interface Biner {
  tipe: "Biner";
  /** JavaScript text, also for a word operator. */
  operator: string;
  kiri: Ekspresi;
  kanan: Ekspresi;
  baris: number;
  kolom: number;
}

export type OperatorUnary = "!" | "-" | "+" | "~" | "typeof" | "await" | "delete";

export interface Unary {
  tipe: "Unary";
  operator: OperatorUnary;
  operand: Ekspresi;
  baris: number;
  kolom: number;
}

export interface Hasilkan {
  tipe: "Hasilkan";
  /** `hasilkan_dari`. */
  delegasi: boolean;
  nilai: Ekspresi | null;
  baris: number;
  kolom: number;
}

// Literals and names

export interface Identifier {
  tipe: "Identifier";
  nama: string;
  baris: number;
  kolom: number;
}

export interface Angka {
  tipe: "Angka";
  nilai: string;
  baris: number;
  kolom: number;
}

export interface AngkaBesar {
  tipe: "AngkaBesar";
  /** Decimal digits without the final "n". */
  nilai: string;
  baris: number;
  kolom: number;
}

export interface LiteralString {
  tipe: "String";
  nilai: string;
  escapeSia?: EscapeSia[];
  baris: number;
  kolom: number;
}

export interface LiteralRegex {
  tipe: "LiteralRegex";
  badan: string;
  bendera: string;
  baris: number;
  kolom: number;
}

export interface LiteralBoolean {
  tipe: "Boolean";
  nilai: "true" | "false";
  baris: number;
  kolom: number;
}

export interface NilaiKosong {
  tipe: "NilaiKosong";
  nilai: "null" | "void 0";
  baris: number;
  kolom: number;
}

/** Only as the left operand of `dalam`; `nama` includes the "#". */
export interface NamaPrivat {
  tipe: "NamaPrivat";
  nama: string;
  baris: number;
  kolom: number;
}

export interface LiteralArray {
  tipe: "Array";
  elemen: (Ekspresi | Sebar)[];
  baris: number;
  kolom: number;
}

/** Only in array literals and call arguments. */
export interface Sebar {
  tipe: "Sebar";
  nilai: Ekspresi;
  baris: number;
  kolom: number;
}

// Object literals

export interface Objek {
  tipe: "Objek";
  properti: Properti[];
  baris: number;
  kolom: number;
}

export interface PropertiSebar {
  jenis: "sebar";
  nilai: Ekspresi;
  baris: number;
  kolom: number;
}

export interface PropertiNilai {
  jenis: "nama" | "teks" | "angka";
  kunci: string;
  nilai: Ekspresi;
  baris: number;
  kolom: number;
}

export interface PropertiTerhitung {
  jenis: "terhitung";
  kunci: Ekspresi;
  nilai: Ekspresi;
  baris: number;
  kolom: number;
}

export interface PropertiSingkat {
  jenis: "singkat";
  kunci: string;
  nilai: Identifier;
  baris: number;
  kolom: number;
}

/** The key of a method or class member; "privat" occurs only in classes. */
export type KunciAnggota =
  | { jenisKunci: "nama" | "teks" | "angka" | "privat"; kunci: string }
  | { jenisKunci: "terhitung"; kunci: Ekspresi };

export type PropertiMetode = KunciAnggota & {
  jenis: "metode" | "ambil" | "atur";
  nilai: FungsiEkspresi;
  baris: number;
  kolom: number;
  /** The word `pembangkit` of a generator method. */
  pembangkitBaris?: number;
  pembangkitKolom?: number;
};

export type Properti =
  PropertiSebar | PropertiNilai | PropertiTerhitung | PropertiSingkat | PropertiMetode;

// Templates and html blocks

export interface TemplateLiteral {
  tipe: "TemplateLiteral";
  bagian: (TemplateTeks | TemplateEkspresi)[];
  baris: number;
  kolom: number;
}

export interface TemplateTeks {
  tipe: "TemplateTeks";
  nilai: string;
  escapeSia?: EscapeSia[];
}

export interface TemplateEkspresi {
  tipe: "TemplateEkspresi";
  ekspresi: Ekspresi;
  baris: number;
  kolom: number;
}

export interface HtmlTemplate {
  tipe: "HtmlTemplate";
  bagian: (HtmlTeks | HtmlEkspresi)[];
  baris: number;
  kolom: number;
}

export interface HtmlTeks {
  tipe: "HtmlTeks";
  nilai: string;
  /** Where the text begins, and how many blanks the front of its other lines lacks. */
  baris: number;
  kolom: number;
  indentasi: number;
}

export interface HtmlEkspresi {
  tipe: "HtmlEkspresi";
  ekspresi: Ekspresi;
  /** How the value is escaped where it stands. */
  konteks: "teks" | "atribut" | "ya" | "url";
  baris: number;
  kolom: number;
}

// Member access and calls. `opsional` marks the links that were written with "?.".

export interface AksesAnggota {
  tipe: "AksesAnggota";
  objek: Ekspresi;
  properti: string;
  opsional?: true;
  baris: number;
  kolom: number;
}

export interface AksesIndeks {
  tipe: "AksesIndeks";
  objek: Ekspresi;
  indeks: Ekspresi;
  opsional?: true;
  baris: number;
  kolom: number;
}

export interface Panggilan {
  tipe: "Panggilan";
  pemanggil: Ekspresi;
  argumen: (Ekspresi | Sebar)[];
  argumenBernama: ArgumenBernama[];
  opsional?: true;
  baris: number;
  kolom: number;
}

export interface ArgumenBernama {
  nama: string;
  nilai: Ekspresi;
  baris: number;
  kolom: number;
}

/** Wraps a whole postfix chain that holds at least one optional link. */
export interface RantaiOpsional {
  tipe: "RantaiOpsional";
  ekspresi: Ekspresi;
  baris: number;
  kolom: number;
}

export interface Baru {
  tipe: "Baru";
  pemanggil: Identifier | AksesAnggota;
  argumen: (Ekspresi | Sebar)[];
  baris: number;
  kolom: number;
}

// Classes

/** What a class declaration and a class expression have in common. */
export interface Kelas {
  turunan: Ekspresi | null;
  turunanBaris?: number;
  turunanKolom?: number;
  anggota: AnggotaKelas[];
  baris: number;
  kolom: number;
  namaBaris?: number;
  namaKolom?: number;
  akhirBaris: number;
  akhirKolom: number;
}

export interface DeklarasiKelas extends Kelas, TandaEkspor {
  tipe: "DeklarasiKelas";
  nama: string;
}

export interface KelasEkspresi extends Kelas {
  tipe: "KelasEkspresi";
  nama: string | null;
}

/** From the member's first token to its last. */
interface LetakAnggota {
  baris: number;
  kolom: number;
  akhirBaris: number;
  akhirKolom: number;
}

interface LetakKunci {
  statisBaris?: number;
  statisKolom?: number;
  kunciBaris: number;
  kunciKolom: number;
}

export type AnggotaField = KunciAnggota &
  LetakAnggota &
  LetakKunci & {
    jenis: "field";
    statis: boolean;
    nilai: Ekspresi | null;
  };

export type AnggotaMetode = KunciAnggota &
  LetakAnggota &
  LetakKunci & {
    jenis: "metode" | "ambil" | "atur";
    nilai: FungsiEkspresi;
    pembangkitBaris?: number;
    pembangkitKolom?: number;
    statis: boolean;
  };

export interface AnggotaKonstruktor extends LetakAnggota {
  jenis: "konstruktor";
  jenisKunci: "nama";
  kunci: "konstruktor";
  nilai: FungsiEkspresi;
  statis: false;
  kunciBaris: number;
  kunciKolom: number;
}

export interface AnggotaBlokStatis extends LetakAnggota {
  jenis: "blokStatis";
  badan: Pernyataan[];
}

/** Stands in for a member that failed to parse, with its key when one could be found. */
export interface AnggotaGalat extends LetakAnggota {
  jenis: "galat";
  pesan: string;
  kunci?: string;
  jenisKunci?: "nama" | "privat";
  kunciBaris?: number;
  kunciKolom?: number;
  /** A "(" follows the key. */
  mungkinMetode?: boolean;
}

export type AnggotaKelas =
  AnggotaField | AnggotaMetode | AnggotaKonstruktor | AnggotaBlokStatis | AnggotaGalat;

/** The receiver of `induk.nama`. */
export interface Induk {
  tipe: "Induk";
  baris: number;
  kolom: number;
}

export interface PanggilanInduk {
  tipe: "PanggilanInduk";
  argumen: (Ekspresi | Sebar)[];
  baris: number;
  kolom: number;
}

// Unions

export type Ekspresi =
  | Kondisional
  | Biner
  | Unary
  | Hasilkan
  | Identifier
  | Angka
  | AngkaBesar
  | LiteralString
  | LiteralRegex
  | LiteralBoolean
  | NilaiKosong
  | NamaPrivat
  | LiteralArray
  | Objek
  | TemplateLiteral
  | HtmlTemplate
  | AksesAnggota
  | AksesIndeks
  | Panggilan
  | RantaiOpsional
  | Baru
  | FungsiEkspresi
  | KelasEkspresi
  | Induk
  | PanggilanInduk;

export type Pernyataan =
  | Deklarasi
  | DeklarasiPola
  | DeklarasiFungsi
  | DeklarasiKelas
  | Jika
  | Kembalikan
  | Lempar
  | Coba
  | Untuk
  | UntukDari
  | UntukDalam
  | Selama
  | LakukanSelama
  | Pilih
  | Berlabel
  | Berhenti
  | Lanjut
  | Awakutu
  | AssignmentPola
  | Assignment
  | Pembaruan
  | AssignmentGabungan
  | EkspresiStatement
  | Galat;

/** Every record that has a `tipe`. */
export type Simpul =
  | Program
  | Pernyataan
  | Blok
  | LangkahUntuk
  | Ekspresi
  | Sebar
  | PolaNama
  | Pola
  | TemplateTeks
  | TemplateEkspresi
  | HtmlTeks
  | HtmlEkspresi;

export type TipeSimpul = Simpul["tipe"];
