import type { Penolakan } from "./karakter-ditolak.ts";
import { apakahLanjutanKata, nilaiDigitHeksa } from "./leksikal.ts";

/** A number literal in its normal form, or why there is none; both indexes are of the whole text. */
export type HasilAngka =
  | { akhir: number; nilai: string }
  | ({ galat: string; offset: number } & Pick<Penolakan, "pengganti" | "perbaikan">);

interface Basis {
  nama: string;
  radiks: number;
}

const HEKSADESIMAL: Basis = { nama: "heksadesimal (0x)", radiks: 16 };
const BINER: Basis = { nama: "biner (0b)", radiks: 2 };
const OKTAL: Basis = { nama: "oktal (0o)", radiks: 8 };

const BASIS_AWALAN: ReadonlyMap<string, Basis> = new Map([
  ["x", HEKSADESIMAL],
  ["X", HEKSADESIMAL],
  ["b", BINER],
  ["B", BINER],
  ["o", OKTAL],
  ["O", OKTAL],
]);

/** `1.500.000`: no number has two dots. */
const POLA_RIBUAN = /\d{1,3}(?:\.\d{3}){2,}(?![\w.])/y;

/** Reads the number literal at an index, which holds a digit, or a dot before a digit. */
export function bacaAngka(teks: string, awal: number): HasilAngka {
  if (teks.charAt(awal) === "0") {
    const basis = BASIS_AWALAN.get(teks.charAt(awal + 1));
    if (basis) return bacaBerawalan(teks, awal, basis);
    let akhir = awal + 1;
    while (teks.charAt(akhir) === "_" || apakahDigit(teks, akhir, 10)) akhir++;
    if (akhir > awal + 1) {
      if (!apakahAkhiranBigInt(teks, akhir)) return bacaBerawalanNol(teks, awal, akhir);
    }
  }
  return bacaDesimal(teks, awal);
}

function bacaBerawalan(teks: string, awal: number, basis: Basis): HasilAngka {
  if (!apakahDigit(teks, awal + 2, basis.radiks)) {
    return {
      galat: `Angka ${basis.nama} butuh minimal satu digit sesudah awalan`,
      offset: awal,
    };
  }
  const digit = bacaDigit(teks, awal + 2, basis.radiks);
  if ("galat" in digit) return digit;
  const bigInt = teks.charAt(digit.akhir) === "n";
  const akhir = bigInt ? digit.akhir + 1 : digit.akhir;
  if (apakahLanjutanKata(teks, akhir)) {
    const karakter = String.fromCodePoint(teks.codePointAt(akhir) ?? 0);
    return {
      galat: `Karakter "${karakter}" tidak sah di dalam angka ${basis.nama}`,
      offset: akhir,
    };
  }
  const literal = teks.slice(awal, awal + 2) + digit.nilai;
  if (bigInt) return { akhir, nilai: `${BigInt(literal)}n` };
  const nilai = Number(literal);
  if (nilai === Infinity) {
    return {
      galat: `Angka ${basis.nama} terlalu besar untuk tipe angka biasa; pakai BigInt dengan akhiran n`,
      offset: awal,
    };
  }
  return { akhir, nilai: String(nilai) };
}

/**
 * A decimal written with a leading zero was octal in old JavaScript where its digits allowed it. It is
 * taken only where both readings agree, or where only the decimal one exists.
 */
function bacaBerawalanNol(teks: string, awal: number, akhir: number): HasilAngka {
  const angka = teks.slice(awal, akhir);
  const ekor = teks.slice(akhir, akhir + 3);
  if (angka.includes("_") || /^(?:\.[0-9]|e[+-]?[0-9])/i.test(ekor)) {
    const [jam] = /^0\d\.[0-5]\d(?![.\d])/.exec(teks.slice(awal, akhir + 4)) ?? [];
    const saran = jam ? `. Jam harus ditulis sebagai teks: "${jam}"` : "";
    return {
      galat: `Angka "${angka}" berawalan nol tidak sah. Tulis desimal tanpa nol di depan (mis. 10) atau oktal dengan awalan 0o (mis. 0o10)${saran}`,
      offset: awal,
    };
  }
  const desimal = angka.replace(/^0+(?=[0-9])/, "");
  if (/[89]/.test(desimal) || desimal.length === 1) return { akhir, nilai: desimal };
  const oktal = BigInt(`0o${desimal}`);
  return {
    galat: `Angka "${angka}" ambigu: di JS lama berarti ${oktal} (oktal), bukan ${desimal}. Tulis ${desimal} (desimal) atau 0o${angka.slice(1)} (oktal)`,
    offset: awal,
  };
}

function tolakRibuan(teks: string, awal: number): HasilAngka | null {
  POLA_RIBUAN.lastIndex = awal;
  const tulisan = POLA_RIBUAN.exec(teks)?.[0];
  if (tulisan === undefined) return null;
  const angka = tulisan.replaceAll(".", "");
  return {
    galat: `Titik di dalam angka berarti desimal. Tanpa pemisah ribuan: ${angka}`,
    offset: awal,
    pengganti: angka.padEnd(tulisan.length),
    perbaikan: [...tulisan.matchAll(/\./g)].map(({ index }) => ({
      awal: awal + index,
      akhir: awal + index + 1,
      teks: "",
    })),
  };
}

function bacaDesimal(teks: string, awal: number): HasilAngka {
  const ribuan = tolakRibuan(teks, awal);
  if (ribuan) return ribuan;
  let akhir = awal;
  let nilai = "";
  let bulat = true;
  if (teks.charAt(awal) !== ".") {
    const digit = bacaDigit(teks, awal, 10);
    if ("galat" in digit) return digit;
    ({ akhir, nilai } = digit);
  }
  if (teks.charAt(akhir) === "." && apakahDigit(teks, akhir + 1, 10)) {
    const pecahan = bacaDigit(teks, akhir + 1, 10);
    if ("galat" in pecahan) return pecahan;
    nilai += `.${pecahan.nilai}`;
    akhir = pecahan.akhir;
    bulat = false;
  }
  const tanda = /^e[+-]?(?=[0-9])/i.exec(teks.slice(akhir, akhir + 3));
  if (tanda) {
    const eksponen = bacaDigit(teks, akhir + tanda[0].length, 10);
    if ("galat" in eksponen) return eksponen;
    nilai += tanda[0] + eksponen.nilai;
    akhir = eksponen.akhir;
    bulat = false;
  }
  if (!apakahAkhiranBigInt(teks, akhir)) return { akhir, nilai };
  if (!bulat) {
    return {
      galat: "BigInt (akhiran n) hanya untuk bilangan bulat: tanpa pecahan atau eksponen",
      offset: awal,
    };
  }
  if (nilai.length > 1 && nilai.startsWith("0")) {
    return {
      galat: 'BigInt tidak boleh diawali angka 0 (selain "0n" itu sendiri)',
      offset: awal,
    };
  }
  return { akhir: akhir + 1, nilai: `${nilai}n` };
}

/** Whether the "n" of a BigInt stands at an index, and not the first letter of a word. */
function apakahAkhiranBigInt(teks: string, i: number): boolean {
  return teks.charAt(i) === "n" && !apakahLanjutanKata(teks, i + 1);
}

function apakahDigit(teks: string, i: number, radiks: number): boolean {
  const nilai = i < teks.length ? nilaiDigitHeksa(teks.charCodeAt(i)) : -1;
  return nilai >= 0 && nilai < radiks;
}

/** Reads a run of digits, of which the first is known to be one, without its separators. */
function bacaDigit(teks: string, awal: number, radiks: number): HasilAngka {
  let nilai = "";
  let tersalin = awal;
  let i = awal + 1;
  for (;;) {
    if (teks.charAt(i) === "_") {
      if (!apakahDigit(teks, i + 1, radiks)) {
        return {
          galat: 'Pemisah angka "_" hanya boleh di antara dua digit (mis. 1_000)',
          offset: i,
        };
      }
      nilai += teks.slice(tersalin, i);
      tersalin = i + 1;
    } else if (!apakahDigit(teks, i, radiks)) {
      return { akhir: i, nilai: nilai + teks.slice(tersalin, i) };
    }
    i++;
  }
}
