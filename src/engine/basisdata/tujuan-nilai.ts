/**
 * Finds out which values a change writes into which columns of its table, also from within an expression, and how to see
 * what it takes there from other rows.
 */
import { nomorTempat, tokenBerletak } from "./sql.ts";

/** A column by its name, or by its place among the columns of the table. */
export type Kolom = string | number;

export interface NilaiTertuju {
  /** The number of the value, from 0. */
  nomor: number;
  kolom: Kolom;
  /** On its way there it becomes a number, whatever the column is for. */
  dihitung: boolean;
}

/** What a change writes that stands in rows already. */
export interface Salinan {
  /** A query that gives it, still without becoming numbers. */
  sql: string;
  /** The numbers of the values that the query asks for, from 0. */
  nilai: readonly number[];
  /** Where the query's columns go; without names in the order of the table's own. */
  nama: readonly string[];
  /** The columns that are more than handed on, by their place; from the end, where that is below 0. */
  olahan: ReadonlyMap<number, Olahan>;
  /** Whether there are others, or some that a CAST makes a number. */
  langsung: boolean;
}

export interface Olahan {
  /** It becomes a number by a CAST, whatever the column is for. */
  dihitung: boolean;
  /** Nobody has prepared it to be read as one. */
  mentah: boolean;
}

export interface TujuanNilai {
  tabel: string;
  nilai: readonly NilaiTertuju[];
  salinan: Salinan | null;
}

/** Tokens from the first to the one before the second. */
type Rentang = readonly [awal: number, akhir: number];

/** Where the lists end that name columns or values. */
const AKHIR_DAFTAR = /^(?:FROM|WHERE|ORDER|GROUP|LIMIT|UNION|ON|RETURNING|SET|VALUES|SELECT|;)$/i;
/** From the one word to the other an expression only says where to look, or on what condition. */
const SYARAT = /^(?:FROM|WHERE|GROUP|ORDER|LIMIT|CASE|WHEN)$/i;
const HASIL = /^(?:SELECT|THEN|ELSE|END)$/i;
/** Before a bracket: what is in there comes out as it is, or as the number that SQLite reads in it. */
const MENERUSKAN =
  /^(?:|THEN|ELSE|SELECT|DISTINCT|COALESCE|IFNULL|NULLIF|IIF|MIN|MAX|L?TRIM|RTRIM|CAST|ABS|ROUND)$/i;
/** With the last word in the bracket. */
const MENJADI_ANGKA = /^(?:(?:ABS|ROUND) .*|CAST (?:INT|REAL|NUM).*)$/i;
const HITUNGAN = /^[-+*/%]$/;
/** Beside a value that is only looked at, or becomes part of a text. */
const BUKAN_NILAI = /^(?:[=<>!|]|AND|OR|NOT|IS|IN|LIKE|GLOB|BETWEEN)$/i;
const NAMA = '(?:[a-z_]\\w*|"[^"]*"|`[^`]*`|\\[[^\\]]*\\])';
const KOLOM = `(?!(?:NULL|TRUE|FALSE|CURRENT_\\w+)\\b)${NAMA}(?: \\. ${NAMA})*`;
/** A column as it is, or another value only where it is empty. */
const DISALIN = new RegExp(
  `^(?:${KOLOM}|(?:COALESCE|IFNULL|NULLIF|L?TRIM|RTRIM) \\( ${KOLOM}(?: , (?:\\w+|'[^']*'))* \\))(?: AS)?(?: ${NAMA})?$`,
  "i",
);
const ALIAS = new RegExp(`^(?:(?:AS )?${NAMA})?$`, "i");
/** With the word behind it. */
const PERINTAH = /^(?:INSERT|REPLACE|UPDATE) /i;
const AKHIR_SUMBER = /^(?:ON CONFLICT$|RETURNING |;)/i;
const GABUNGAN = /^(?:UNION|EXCEPT|INTERSECT)$/i;
const TIPE_ANGKA = /INT|REAL|FLOA|DOUB|NUM|DEC/i;
const MAKS_DIKENAL = 200;

/** A site runs the same few statements all the time. */
const dikenal = new Map<string, TujuanNilai | null>();

/** Null for a statement that changes no table. */
export function tujuanNilai(sql: string): TujuanNilai | null {
  let tujuan = dikenal.get(sql);
  if (tujuan === undefined) {
    if (dikenal.size === MAKS_DIKENAL) dikenal.clear();
    tujuan = new PembacaTujuan(sql).baca();
    dikenal.set(sql, tujuan);
  }
  return tujuan;
}

class PembacaTujuan {
  private readonly token: readonly string[];
  private readonly nomor: ReadonlyMap<number, number>;
  /** Where each bracket is closed. */
  private readonly tutup: ReadonlyMap<number, number>;
  /** Whether there is a blank or a comment before each token. */
  private readonly berjarak: readonly boolean[];
  private readonly nilai: NilaiTertuju[] = [];
  private readonly olahan = new Map<number, Olahan>();
  /** The tokens of each CAST that makes a number. */
  private readonly cast = new Set<number>();
  private readonly nilaiSalinan: number[] = [];
  private langsung = false;

  constructor(sql: string) {
    const letak = tokenBerletak(sql);
    const token = letak.map(([isi]) => isi);
    this.token = token;
    this.nomor = nomorTempat(token);
    this.tutup = pasanganKurung(token);
    this.berjarak = letak.map(
      ({ index }, i) => i > 0 && index > letak[i - 1].index + token[i - 1].length,
    );
  }

  baca(): TujuanNilai | null {
    const { token } = this;
    if (!/^(?:WITH|INSERT|REPLACE|UPDATE)$/i.test(token[0])) return null;
    const perintah = this.cariPerintah();
    const tabel = this.cariTabel(perintah);
    if (tabel >= token.length) return null;
    const menambah = !/^UPDATE$/i.test(token[perintah]);
    /** Where the rows stand that are added, or the columns that change. */
    let sumber = 0;
    let nama: string[] | null = null;
    for (let i = tabel + 1; i < token.length; i++) {
      const kata = token[i].toUpperCase();
      if (kata === "(") {
        nama ??= this.bacaNama(i + 1);
        i = this.lewati(i);
      } else if (kata === "SET") {
        for (const bagian of this.bacaDaftar(i + 1)) this.catatPengganti(bagian);
        if (!menambah) sumber = i;
      } else if (kata === "WITH") {
        nama ??= [];
        sumber = i;
      } else if (kata === "SELECT") {
        nama ??= [];
        sumber ||= i;
        const daftar = this.bacaDaftar(i + 1);
        this.catatBaris(daftar, nama);
        this.catatOlahan(daftar);
      } else if (kata === "VALUES") {
        nama ??= [];
        for (; token[i + 1] === "(" || token[i + 1] === ","; i = this.lewati(i + 1)) {
          if (token[i + 1] === "(") this.catatBaris(this.bacaDaftar(i + 2), nama);
        }
      }
    }
    let salinan: Salinan | null = null;
    if (sumber > 0) {
      salinan = menambah
        ? this.salinanBaris(perintah, sumber, nama ?? [])
        : this.salinanPengganti(perintah, tabel, sumber);
    }
    return { tabel: tanpaKutip(token[tabel]), nilai: this.nilai, salinan };
  }

  /** What stands before the change, after "WITH", is in brackets. */
  private cariPerintah(): number {
    return this.cari(0, PERINTAH);
  }

  /** Passes over what is in brackets. */
  private cari(i: number, pola: RegExp): number {
    const { token } = this;
    while (i < token.length && !pola.test(`${token[i]} ${token[i + 1] ?? ""}`)) {
      i = this.lewati(i) + 1;
    }
    return i;
  }

  private cariTabel(perintah: number): number {
    const { token } = this;
    let i = perintah + 1;
    if (/^OR$/i.test(token[i])) i += 2;
    if (/^INTO$/i.test(token[i])) i++;
    return token[i + 1] === "." ? i + 2 : i;
  }

  private lewati(i: number): number {
    return this.tutup.get(i) ?? i;
  }

  private bacaNama(awal: number): string[] {
    return this.bacaDaftar(awal).map(([satu]) => tanpaKutip(this.token[satu] ?? ""));
  }

  private bacaDaftar(awal: number): Rentang[] {
    const daftar: Rentang[] = [];
    let i = awal;
    for (; i < this.token.length; i = this.lewati(i) + 1) {
      const satu = this.token[i];
      if (satu === ")" || AKHIR_DAFTAR.test(satu)) break;
      if (satu !== ",") continue;
      daftar.push([awal, i]);
      awal = i + 1;
    }
    return [...daftar, [awal, i]];
  }

  private catatBaris(daftar: readonly Rentang[], nama: readonly string[]): void {
    for (const [i, rentang] of daftar.entries()) {
      // Stands for any number of columns: what comes behind it may go anywhere.
      if (this.token[rentang[1] - 1] === "*") return;
      this.catat(rentang, nama.length > 0 ? nama[i] : i);
    }
  }

  /** "a = 1" or "(a, b) = (1, 2)". */
  private catatPengganti([awal, akhir]: Rentang): void {
    const sama = this.lewati(awal) + 1;
    if (sama === awal + 1) this.catat([sama + 1, akhir], tanpaKutip(this.token[awal] ?? ""));
    else this.catatBaris(this.bacaDaftar(sama + 2), this.bacaNama(awal + 1));
  }

  /** The values of an expression that can be its result, or are part of a sum. */
  private catat([awal, akhir]: Rentang, kolom: Kolom | undefined, dihitung = false): void {
    if (kolom === undefined) return;
    const { token } = this;
    let hasil = true;
    for (let i = awal; i < akhir; i++) {
      if (SYARAT.test(token[i])) hasil = false;
      else if (HASIL.test(token[i])) hasil = true;
      const nomor = this.nomor.get(i);
      if (nomor === undefined && token[i] !== "(") continue;
      const fungsi =
        nomor === undefined && i > awal && /^\w/.test(token[i - 1]) ? token[i - 1] : "";
      const isi = i + 1;
      const sebelum = fungsi === "" ? i - 1 : i - 2;
      // "?" may have its number behind it.
      i = nomor === undefined ? this.lewati(i) : i + Number(/^\d/.test(token[isi] ?? ""));
      const tetangga = [sebelum >= awal ? token[sebelum] : "", i + 1 < akhir ? token[i + 1] : ""];
      if (!hasil || tetangga.some((satu) => BUKAN_NILAI.test(satu))) continue;
      const angka =
        dihitung ||
        tetangga.some((satu) => HITUNGAN.test(satu)) ||
        MENJADI_ANGKA.test(`${fungsi} ${token[i - 1]}`);
      if (nomor !== undefined) this.nilai.push({ nomor: nomor - 1, kolom, dihitung: angka });
      else if (MENERUSKAN.test(fungsi)) this.catat([isi, i], kolom, angka);
    }
  }

  private salinanBaris(perintah: number, awal: number, nama: readonly string[]): Salinan | null {
    const akhir = this.cari(awal, AKHIR_SUMBER);
    if (this.cari(awal, /^FROM /i) >= akhir) return null;
    return this.salinan(`${this.teks([0, perintah])} ${this.teks([awal, akhir])}`, nama);
  }

  /** An UPDATE as the SELECT that gives the new values. */
  private salinanPengganti(perintah: number, tabel: number, set: number): Salinan | null {
    const { token } = this;
    const daftar = this.bacaDaftar(set + 1);
    const [, batas] = daftar[daftar.length - 1];
    const satuan = daftar.filter(([awal]) => token[awal + 1] === "=");
    if (satuan.length === 0) return null;
    const isi = satuan.map(([awal, akhir]): Rentang => [awal + 2, akhir]);
    this.catatOlahan(isi);
    const awalTabel = token[tabel - 1] === "." ? tabel - 2 : tabel;
    const akhir = this.cari(batas, AKHIR_SUMBER);
    const dariLain = /^FROM$/i.test(token[batas] ?? "");
    const sql = [
      this.teks([0, perintah]),
      "SELECT",
      isi.map((satu) => this.teks(satu)).join(", "),
      "FROM",
      this.teks([awalTabel, set]),
      dariLain ? "," : "",
      this.teks([dariLain ? batas + 1 : batas, akhir]),
    ];
    const nama = satuan.map(([awal]) => tanpaKutip(token[awal]));
    return this.salinan(sql.join(" "), nama);
  }

  private salinan(sql: string, nama: readonly string[]): Salinan {
    const { nilaiSalinan: nilai, olahan, langsung } = this;
    return { sql, nilai, nama, olahan, langsung };
  }

  private catatOlahan(daftar: readonly Rentang[]): void {
    const { token } = this;
    const berbintang = daftar.map(([, akhir]) => token[akhir - 1] === "*");
    const bintang = berbintang.indexOf(true);
    for (const [i, [awal, akhir]] of daftar.entries()) {
      const letak = bintang === -1 || i < bintang ? i : i - daftar.length;
      const mentah = this.bacaCast(awal, akhir);
      if (mentah !== null) this.olahan.set(letak, { dihitung: true, mentah });
      else if (!berbintang[i] && !DISALIN.test(token.slice(awal, akhir).join(" "))) {
        this.olahan.set(letak, { dihitung: false, mentah: false });
        continue;
      }
      this.langsung = true;
    }
  }

  /**
   * Null unless the whole expression is made a number, and else whether that takes a column for whole numbers as it is:
   * who asks for a fraction means the point. Where the number also decides which rows there are, it has to stay.
   */
  private bacaCast(awal: number, akhir: number): boolean | null {
    const { token } = this;
    // A value of the program's own is looked at without asking for rows.
    if (!/^CAST$/i.test(token[awal] ?? "") || token[awal + 2] === "?") return null;
    const tutup = this.lewati(awal + 1);
    let as = tutup;
    while (as > awal && !/^AS$/i.test(token[as])) as--;
    const tipe = token[as + 1] ?? "";
    const alias = token.slice(tutup + 1, akhir);
    if (!TIPE_ANGKA.test(tipe) || !ALIAS.test(alias.join(" "))) return null;
    if (token.some((satu) => GABUNGAN.test(satu))) return null;
    if (alias.length > 0 && token.includes(alias[alias.length - 1], akhir)) return null;
    this.cast.add(awal);
    for (let i = as; i < tutup; i++) this.cast.add(i);
    return /INT/i.test(tipe) && DISALIN.test(token.slice(awal + 2, as).join(" "));
  }

  /** Without each CAST that makes a number, and with the values in the order in which they are asked for. */
  private teks([awal, akhir]: Rentang): string {
    const { token } = this;
    let teks = "";
    for (let i = awal; i < akhir; i++) {
      if (this.cast.has(i)) continue;
      const nomor = this.nomor.get(i);
      if (this.berjarak[i]) teks += " ";
      teks += token[i];
      if (nomor === undefined) continue;
      this.nilaiSalinan.push(nomor - 1);
      // "?" may have its number behind it.
      if (/^\d/.test(token[i + 1] ?? "")) i++;
    }
    return teks;
  }
}

function pasanganKurung(token: readonly string[]): Map<number, number> {
  const pasangan = new Map<number, number>();
  const terbuka: number[] = [];
  token.forEach((satu, i) => {
    if (satu === "(") terbuka.push(i);
    const awal = satu === ")" ? terbuka.pop() : undefined;
    if (awal !== undefined) pasangan.set(awal, i);
  });
  return pasangan;
}

function tanpaKutip(nama: string): string {
  return /^["'`[]/.test(nama) ? nama.slice(1, -1) : nama;
}
