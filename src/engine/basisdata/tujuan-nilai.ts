/** Finds out which values a change writes into which columns of its table, also from within an expression. */
import { nomorTempat, tokenBerarti } from "./sql.ts";

/** A column by its name, or by its place among the columns of the table. */
export type Kolom = string | number;

export interface NilaiTertuju {
  /** The number of the value, from 0. */
  nomor: number;
  kolom: Kolom;
  /** On its way there it becomes a number, whatever the column is for. */
  dihitung: boolean;
}

export interface TujuanNilai {
  tabel: string;
  nilai: readonly NilaiTertuju[];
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
const MAKS_DIKENAL = 200;

/** A site runs the same few statements all the time. */
const dikenal = new Map<string, TujuanNilai | null>();

/** Null for a statement that changes no table. */
export function tujuanNilai(sql: string): TujuanNilai | null {
  let tujuan = dikenal.get(sql);
  if (tujuan === undefined) {
    if (dikenal.size === MAKS_DIKENAL) dikenal.clear();
    tujuan = new PembacaTujuan(tokenBerarti(sql)).baca();
    dikenal.set(sql, tujuan);
  }
  return tujuan;
}

class PembacaTujuan {
  private readonly token: readonly string[];
  private readonly nomor: ReadonlyMap<number, number>;
  /** Where each bracket is closed. */
  private readonly tutup: ReadonlyMap<number, number>;
  private readonly nilai: NilaiTertuju[] = [];

  constructor(token: readonly string[]) {
    this.token = token;
    this.nomor = nomorTempat(token);
    this.tutup = pasanganKurung(token);
  }

  baca(): TujuanNilai | null {
    const { token } = this;
    const tabel = this.cariTabel();
    if (tabel >= token.length) return null;
    let nama: string[] | null = null;
    for (let i = tabel + 1; i < token.length; i++) {
      const kata = token[i].toUpperCase();
      if (kata === "(") {
        nama ??= this.bacaNama(i + 1);
        i = this.lewati(i);
      } else if (kata === "SET") {
        for (const bagian of this.bacaDaftar(i + 1)) this.catatPengganti(bagian);
      } else if (kata === "SELECT") {
        nama ??= [];
        this.catatBaris(this.bacaDaftar(i + 1), nama);
      } else if (kata === "VALUES") {
        nama ??= [];
        for (; token[i + 1] === "(" || token[i + 1] === ","; i = this.lewati(i + 1)) {
          if (token[i + 1] === "(") this.catatBaris(this.bacaDaftar(i + 2), nama);
        }
      }
    }
    return { tabel: tanpaKutip(token[tabel]), nilai: this.nilai };
  }

  /** What stands before the change, after "WITH", is in brackets. */
  private cariTabel(): number {
    const { token } = this;
    let i = 0;
    while (i < token.length && !/^(?:INSERT|REPLACE|UPDATE)$/i.test(token[i])) {
      i = this.lewati(i) + 1;
    }
    i++;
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
