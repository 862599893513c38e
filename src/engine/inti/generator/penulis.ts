// What all parts of the generator share: the state of one run, the errors, and the two operations
// by which statements and expressions reach each other. Texts are joined with `+` only, never by
// joining a list: the JavaScript engine then links the pieces and copies them once, at the end, so
// that deep nesting costs no more than flat code.

import { KesalahanProgram, type Suntingan } from "../../kesalahan.ts";
import { rentangBlok } from "../parser/rentang.ts";
import { penanda } from "../peta-baris.ts";
import type { RujukanLangkah, TabelSimbol } from "../simbol/tabel.ts";
import type {
  AksesAnggota,
  AksesIndeks,
  Ekspresi,
  Identifier,
  Panggilan,
  Pernyataan,
  Sebar,
} from "../simpul.ts";

/** A numbered temporary that stands in for a part of an optional chain. */
export interface TempSementara {
  tipe: "TempSementara";
  nama: string;
  /** What the temporary holds. */
  isi: SimpulEkspresi;
}

/** A part of an optional chain that is written already. */
export interface KodeMentah {
  tipe: "KodeMentah";
  kode: string;
}

/** A link of a chain, from the tree or put on a new base. */
export type TautanAnggota = Omit<AksesAnggota, "objek"> & { objek: SimpulEkspresi };
export type TautanIndeks = Omit<AksesIndeks, "objek"> & { objek: SimpulEkspresi };
export type TautanPanggilan = Omit<Panggilan, "pemanggil"> & { pemanggil: SimpulEkspresi };
export type Tautan = TautanAnggota | TautanIndeks | TautanPanggilan;

/** Everything that can be written as an expression. */
export type SimpulEkspresi =
  | Exclude<Ekspresi, AksesAnggota | AksesIndeks | Panggilan>
  | Tautan
  | Sebar
  | TempSementara
  | KodeMentah;

/** A place that names a variable: an identifier, or the step of a counting loop. */
export type RujukanNama = Identifier | RujukanLangkah;

/** Renames or refuses global names when a production build compiles. */
export interface ProfilNama {
  /** The name is the program's own: declared, imported or local. */
  lokal(rujukan: RujukanNama): boolean;
  /** Why the name may not be used, if it may not. `bawaan`: the name translates a built-in. */
  alasan(rujukan: RujukanNama, namaJs: string, bawaan: boolean): string | null | undefined;
  /** The name to write instead, if any. */
  target(rujukan: RujukanNama, namaJs: string, bawaan: boolean): string | null | undefined;
}

export type Lingkungan = "server" | "klien";

export interface OpsiGenerator {
  /**
   * For code that runs, and not for one that people read. Each line that comes from another Kawung line than
   * the one above it begins with a comment that names that line, and the members of `__kwg` are there.
   */
  penandaBaris?: boolean;
  lingkungan?: Lingkungan;
  /** Needs a symbol table. */
  profilNama?: ProfilNama | null;
}

/** Which temporaries the code of one function has used; `q` counts the numbered ones. */
interface KerangkaTemp {
  o: boolean;
  t: boolean;
  q: number;
}

/** Holds a member's receiver that must be evaluated once. */
export const TEMP_OBJEK = "__kwg_o";
/** Holds a member's value while it is tested. */
export const TEMP_NILAI = "__kwg_t";
const TEMP_BERNOMOR = "__kwg_q";

const LANGKAH_INDENTASI = "    ";
const INDENTASI: string[] = [""];

export class KesalahanGenerator extends KesalahanProgram {
  override readonly name = "KesalahanGenerator";

  constructor(pesan: string, baris?: number, kolom?: number, perbaikan?: readonly Suntingan[]) {
    super(pesan, { baris, kolom, perbaikan });
  }
}

export abstract class Penulis {
  levelIndentasi = 0;
  readonly tabelSimbol: TabelSimbol | null;
  readonly penandaBaris: boolean;
  readonly lingkungan: Lingkungan;
  readonly profilNama: ProfilNama | null;
  /** `undefined` as generated tests write it; a program may have declared a variable of that name. */
  readonly takTerdefinisi: "undefined" | "void 0";
  /** How many `in` operators were written so far. */
  jumlahOperatorIn = 0;
  /** How many parts of expressions were put on a line of their own so far. */
  jumlahBagian = 0;
  /** The innermost function's frame comes last. */
  private readonly kerangkaTemp: KerangkaTemp[] = [{ o: false, t: false, q: 0 }];

  constructor(tabelSimbol: TabelSimbol | null = null, opsi: OpsiGenerator = {}) {
    this.tabelSimbol = tabelSimbol;
    this.penandaBaris = Boolean(opsi.penandaBaris);
    this.lingkungan = opsi.lingkungan === "klien" ? "klien" : "server";
    this.profilNama = opsi.profilNama ?? null;
    const tertutup = tabelSimbol?.semuaScope.some((scope) => scope.punyaLangsung("undefined"));
    this.takTerdefinisi = tertutup ? "void 0" : "undefined";
  }

  abstract generateEkspresi(node: SimpulEkspresi): string;
  /** The statements, one below the other, at the current indentation. */
  abstract generateDaftar(badan: readonly Pernyataan[]): string;

  indentasi(): string {
    return indentasiTingkat(this.levelIndentasi);
  }

  indentasiBadan(): string {
    return indentasiTingkat(this.levelIndentasi + 1);
  }

  /** The indentation of a line that begins with code from the Kawung line `baris`. */
  awalBaris(baris: number | undefined): string {
    return this.penandaBaris && baris ? penanda(baris) + this.indentasi() : this.indentasi();
  }

  /**
   * What goes before a part of an expression that begins on the Kawung line `baris`, behind code that
   * stands on the line `sebelum` (undefined: on any).
   */
  awalBagian(baris: number | undefined, sebelum: number | undefined): string {
    if (baris === sebelum || baris === undefined || !this.penandaBaris) return "";
    this.jumlahBagian++;
    return `\n${penanda(baris)}`;
  }

  /**
   * The statements between braces, one level deeper. `barisTutup` is the Kawung line of code that
   * follows the closing brace: an error there would else be blamed on the block's last statement.
   */
  generateBlok(badan: readonly Pernyataan[], barisTutup?: number): string {
    this.levelIndentasi++;
    const isi = this.generateDaftar(badan);
    this.levelIndentasi--;
    return `{\n${isi}\n${this.awalBaris(barisTutup)}}`;
  }

  /** The same for the body of a function, which declares the temporaries that its code uses. */
  generateBadanFungsi(badan: readonly Pernyataan[]): string {
    this.levelIndentasi++;
    const isi = this.denganKerangkaTemp(() => this.generateDaftar(badan));
    this.levelIndentasi--;
    return `{\n${isi}\n${this.awalBaris(rentangBlok(badan)?.akhir?.baris)}}`;
  }

  /** Writes code in a frame of its own, below the declaration of the temporaries it used. */
  denganKerangkaTemp(tulis: () => string): string {
    this.bukaKerangka();
    return this.tutupKerangka(tulis());
  }

  /** Writes code in a frame of its own and lists the temporaries it used ("" for none). */
  kerangkaDenganDaftar(tulis: () => string): { kode: string; nama: string } {
    this.bukaKerangka();
    const kode = tulis();
    return { kode, nama: this.akhiriKerangka() };
  }

  bukaKerangka(): void {
    this.kerangkaTemp.push({ o: false, t: false, q: 0 });
  }

  /** Gives the frame's code below the declaration of the temporaries it used. */
  tutupKerangka(kode: string): string {
    const nama = this.akhiriKerangka();
    return nama ? `${this.indentasi()}let ${nama};\n${kode}` : kode;
  }

  pakaiTemp(temp: "o" | "t"): void {
    this.kerangkaTerdalam()[temp] = true;
  }

  buatTempQ(): string {
    return TEMP_BERNOMOR + ++this.kerangkaTerdalam().q;
  }

  /** The temporaries of the innermost frame, which ends here. */
  private akhiriKerangka(): string {
    const nama = daftarTemp(this.kerangkaTerdalam());
    this.kerangkaTemp.pop();
    return nama;
  }

  private kerangkaTerdalam(): KerangkaTemp {
    const kerangka = this.kerangkaTemp.at(-1);
    if (!kerangka) throw new Error("tidak ada kerangka sementara");
    return kerangka;
  }
}

function daftarTemp({ o, t, q }: KerangkaTemp): string {
  if (!o && !t && q === 0) return "";
  const nama: string[] = [];
  if (o) nama.push(TEMP_OBJEK);
  if (t) nama.push(TEMP_NILAI);
  for (let n = 1; n <= q; n++) nama.push(TEMP_BERNOMOR + n);
  return nama.join(", ");
}

function indentasiTingkat(tingkat: number): string {
  for (let n = INDENTASI.length; n <= tingkat; n++) INDENTASI.push(LANGKAH_INDENTASI.repeat(n));
  return INDENTASI[tingkat] ?? "";
}
