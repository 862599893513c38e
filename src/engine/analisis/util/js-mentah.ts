// Raw JavaScript inside a Kawung file. It is searched with patterns, so it is first cleaned of
// everything that is no code.

/** What stood before a slash decides whether it opens a regular expression. */
const TANDA_SEBELUM_REGEX = new Set("(,=:[!&|?{};+-*%<>~^");
const KATA_SEBELUM_REGEX = new Set([
  "return",
  "typeof",
  "case",
  "delete",
  "void",
  "throw",
  "in",
  "of",
  "instanceof",
  "new",
  "do",
  "else",
  "yield",
  "await",
]);

const KATA = /[A-Za-z_$][A-Za-z0-9_$]*/g;
const BUKAN_BARIS_BARU = /[^\r\n]/g;

/**
 * The text with comments, the insides of strings and templates and the bodies of regular expressions
 * turned into spaces. Length and line breaks stay, so an offset means the same place in both.
 */
export function bersihkanJs(teks: string): string {
  const panjang = teks.length;
  const akhirRegex = pencariAkhirRegex(teks);
  const potongan: string[] = [];
  let tersalin = 0;
  let bolehRegex = true;
  /** Open braces of the innermost template expression, and those of the code around it. */
  let kurung = 0;
  const kurungLuar: number[] = [];

  const kosongkan = (awal: number, akhir: number): void => {
    if (awal >= akhir) return;
    const isi = teks.slice(awal, akhir);
    potongan.push(teks.slice(tersalin, awal), isi.replace(BUKAN_BARIS_BARU, " "));
    tersalin = akhir;
  };
  /** Blanks template text and returns the index behind its closing backquote or its next "${". */
  const lewatiTemplat = (awal: number): number => {
    let i = awal;
    while (i < panjang && teks[i] !== "`") {
      if (teks[i] === "$" && teks[i + 1] === "{") {
        kosongkan(awal, i);
        kurungLuar.push(kurung);
        kurung = 0;
        bolehRegex = true;
        return i + 2;
      }
      i += teks[i] === "\\" ? 2 : 1;
    }
    kosongkan(awal, Math.min(i, panjang));
    bolehRegex = false;
    return i + 1;
  };

  let i = 0;
  while (i < panjang) {
    const c = teks.charAt(i);
    if (apakahKarakterKata(teks.charCodeAt(i))) {
      const awal = i;
      do i++;
      while (apakahKarakterKata(teks.charCodeAt(i)));
      bolehRegex = KATA_SEBELUM_REGEX.has(teks.slice(awal, i));
    } else if (c === "/" && (teks[i + 1] === "/" || teks[i + 1] === "*")) {
      const akhir = akhirKomentar(teks, i);
      kosongkan(i, akhir);
      i = akhir;
    } else if (c === "/") {
      const akhir = bolehRegex ? akhirRegex(i + 1) : -1;
      if (akhir !== -1) {
        kosongkan(i + 1, akhir);
        i = akhir;
        while (apakahHuruf(teks.charCodeAt(i + 1))) i++;
      }
      i++;
      bolehRegex = false;
    } else if (c === '"' || c === "'") {
      const akhir = akhirString(teks, i);
      kosongkan(i + 1, akhir);
      i = teks[akhir] === c ? akhir + 1 : akhir;
      bolehRegex = false;
    } else if (c === "`") {
      i = lewatiTemplat(i + 1);
    } else if (c === "}" && kurung === 0 && kurungLuar.length > 0) {
      kurung = kurungLuar.pop() ?? 0;
      i = lewatiTemplat(i + 1);
    } else {
      if (c === "{") kurung++;
      else if (c === "}" && kurung > 0) kurung--;
      if (c.trim() !== "") bolehRegex = TANDA_SEBELUM_REGEX.has(c);
      i++;
    }
  }
  potongan.push(teks.slice(tersalin));
  return potongan.join("");
}

/** Every identifier in the text, in the order of first appearance. */
export function kataDari(teks: string): Set<string> {
  return new Set(teks.match(KATA));
}

/** `barisRelatif` counts from 0, `kolom` from 1. */
export function posisiDariOffset(
  teks: string,
  offset: number,
): { barisRelatif: number; kolom: number } {
  let barisRelatif = 0;
  let awalBaris = 0;
  for (let lf = teks.indexOf("\n"); lf !== -1 && lf < offset; lf = teks.indexOf("\n", awalBaris)) {
    barisRelatif++;
    awalBaris = lf + 1;
  }
  return { barisRelatif, kolom: offset - awalBaris + 1 };
}

function apakahHuruf(kode: number): boolean {
  return (kode >= 97 && kode <= 122) || (kode >= 65 && kode <= 90);
}

function apakahKarakterKata(kode: number): boolean {
  return apakahHuruf(kode) || (kode >= 48 && kode <= 57) || kode === 95 || kode === 36;
}

/** A line comment ends before its line break, a block comment behind its end mark. */
function akhirKomentar(teks: string, awal: number): number {
  const baris = teks[awal + 1] === "/";
  const akhir = baris ? teks.indexOf("\n", awal) : teks.indexOf("*/", awal + 2);
  if (akhir === -1) return teks.length;
  return baris ? akhir : akhir + 2;
}

/** The index of the closing quote, or of the line break or the end that cuts the string off. */
function akhirString(teks: string, awal: number): number {
  const kutip = teks[awal];
  let i = awal + 1;
  while (i < teks.length && teks[i] !== kutip && teks[i] !== "\n") i += teks[i] === "\\" ? 2 : 1;
  return Math.min(i, teks.length);
}

/**
 * Finds the slash that closes a regular expression from the start of its body, or -1. A search that
 * reaches the end of the line remembers the way it took, so that a line full of lone slashes is read
 * once and not once for each slash.
 */
function pencariAkhirRegex(teks: string): (awal: number) => number {
  /** Twice the index, plus 1 inside a character class. */
  const buntu = new Set<number>();
  return (awal) => {
    const jejak: number[] = [];
    let kelas = 0;
    let i = awal;
    while (i < teks.length && teks[i] !== "\n" && !buntu.has(2 * i + kelas)) {
      if (teks[i] === "/" && kelas === 0) return i;
      jejak.push(2 * i + kelas);
      if (teks[i] === "[") kelas = 1;
      else if (teks[i] === "]") kelas = 0;
      i += teks[i] === "\\" ? 2 : 1;
    }
    for (const langkah of jejak) buntu.add(langkah);
    return -1;
  };
}
