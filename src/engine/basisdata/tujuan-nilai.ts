/** Finds out into which column of its table a change writes each of its values, as far as they go there as they are. */
import { nomorTempat, tokenBerarti } from "./sql.ts";

/** A column by its name, or by its place among the columns of the table. */
export type Kolom = string | number;

export interface TujuanNilai {
  tabel: string;
  /** By the number of the value, from 0. */
  kolom: ReadonlyMap<number, Kolom>;
}

/** Where the lists end that name columns or values. */
const AKHIR_DAFTAR = /^(?:FROM|WHERE|ORDER|GROUP|LIMIT|UNION|ON|RETURNING|SET|VALUES|SELECT|;)$/i;

/** Null for a statement that changes no table. */
export function tujuanNilai(sql: string): TujuanNilai | null {
  const token = tokenBerarti(sql);
  const tempat = nomorTempat(token);
  const kolom = new Map<number, Kolom>();
  const catat = (letak: number, tujuan: Kolom | undefined) => {
    const nomor = tempat.get(letak);
    if (nomor !== undefined && tujuan !== undefined) kolom.set(nomor - 1, tujuan);
  };
  const awal = cariAwal(token);
  if (awal === null) return null;
  let { letak } = awal;
  let nama: string[] | null = null;
  while (letak < token.length) {
    const kata = token[letak++].toUpperCase();
    if (kata === "(" && nama === null) {
      const daftar = bacaDaftar(token, letak);
      nama = daftar.isi.map(([satu]) => tanpaKutip(token[satu]));
      letak = daftar.akhir + 1;
    } else if (kata === "SET") {
      const daftar = bacaDaftar(token, letak);
      for (const [satu, , nilai, ...lain] of daftar.isi) {
        if (nilai !== undefined && lain.length === 0) catat(nilai, tanpaKutip(token[satu]));
      }
      letak = daftar.akhir;
    } else if (kata === "VALUES" || kata === "SELECT") {
      nama ??= [];
      do {
        const daftar = bacaDaftar(token, kata === "VALUES" ? letak + 1 : letak);
        daftar.isi.forEach(([satu, ...lain], i) => {
          if (lain.length === 0) catat(satu, nama?.length ? nama[i] : i);
        });
        letak = kata === "VALUES" ? daftar.akhir + 1 : daftar.akhir;
      } while (kata === "VALUES" && token[letak++] === ",");
    }
  }
  return { tabel: awal.tabel, kolom };
}

/** What stands before it, after "WITH", is in brackets. */
function cariAwal(token: readonly string[]): { tabel: string; letak: number } | null {
  let dalam = 0;
  for (let i = 0; i < token.length; i++) {
    if (token[i] === "(") dalam++;
    else if (token[i] === ")") dalam--;
    if (dalam > 0 || !/^(?:INSERT|REPLACE|UPDATE)$/i.test(token[i])) continue;
    let letak = i + 1;
    if (/^OR$/i.test(token[letak])) letak += 2;
    if (/^INTO$/i.test(token[letak])) letak++;
    if (token[letak + 1] === ".") letak += 2;
    return letak < token.length ? { tabel: tanpaKutip(token[letak]), letak: letak + 1 } : null;
  }
  return null;
}

/** The places of the tokens of each part, and where the list ends. */
function bacaDaftar(token: readonly string[], awal: number): { isi: number[][]; akhir: number } {
  const isi: number[][] = [[]];
  let dalam = 0;
  let i = awal;
  for (; i < token.length; i++) {
    const satu = token[i];
    if (dalam === 0 && (satu === ")" || AKHIR_DAFTAR.test(satu))) break;
    if (dalam === 0 && satu === ",") {
      isi.push([]);
      continue;
    }
    if (satu === "(") dalam++;
    else if (satu === ")") dalam--;
    isi[isi.length - 1].push(i);
  }
  return { isi, akhir: i };
}

function tanpaKutip(nama: string): string {
  return /^["'`[]/.test(nama) ? nama.slice(1, -1) : nama;
}
