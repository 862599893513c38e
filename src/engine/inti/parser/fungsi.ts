/*
 * Reads functions as declarations, anonymous expressions and arrows, and lends its parameter and
 * body steps to member functions. The lookahead tells the forms apart first; the readers then step
 * over `fungsi` and "=>" unchecked, so they may be called only where those tokens are known to
 * stand. Parameters are read before the body, because the check for "use strict" in the body
 * depends on them. The `denganKonteks…` helpers of the parser switch the context for the inside of
 * a function and put it back after it.
 */
import { galatBarisTerputus } from "../kekeliruan/baris-terputus.ts";
import type {
  DaftarParameter,
  DeklarasiFungsi,
  FungsiEkspresi,
  Kembalikan,
  Pernyataan,
} from "../simpul.ts";
import type { Token } from "../token.ts";
import { parseBlok } from "./blok.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { parseDaftarParameter } from "./parameter.ts";
import { catatRentangBlok } from "./rentang.ts";

interface KepalaFungsi {
  /**
   * The first word of the head, `asinkron` if it is there, which gives the node its position.
   */
  awal: Token;
  asinkron: boolean;
  /** The word `pembangkit`, or null. */
  pembangkit: Token | null;
}

// Lookahead. Nothing here consumes a token.

export function awalPembangkit(parser: KeadaanParser, indeks: number): boolean {
  // `pembangkit` is a plain identifier, so it counts only directly in front of `fungsi`. An index
  // past the last token gives false, since `apakahKata` accepts undefined.
  return (
    apakahKata(parser.tokens[indeks], "IDENTIFIER", "pembangkit") &&
    apakahKata(parser.tokens[indeks + 1], "KATA_KUNCI", "fungsi")
  );
}

/** Whether a function declaration starts here: a function without a name is an expression. */
export function awalDeklarasiFungsi(parser: KeadaanParser): boolean {
  // For `asinkron pembangkit fungsi f()` the index moves two places to `fungsi`, and the token
  // behind it is `f`, not "(", so this is a declaration. Without the name the answer is false.
  let indeks = parser.posisi;
  if (parser.cekKataKunci("asinkron")) indeks++;
  if (awalPembangkit(parser, indeks)) indeks++;
  return (
    apakahKata(parser.tokens[indeks], "KATA_KUNCI", "fungsi") &&
    parser.tokens[indeks + 1].tipe !== "LPAREN"
  );
}

/** Whether an arrow function starts here. */
export function awalPanah(parser: KeadaanParser): boolean {
  const indeks = parser.posisi + (parser.cekKataKunci("asinkron") ? 1 : 0);
  switch (parser.tokens[indeks].tipe) {
    case "IDENTIFIER":
      return apakahKata(parser.tokens[indeks + 1], "OPERATOR", "=>");
    case "LPAREN": {
      // Jumps to the closing bracket instead of reading the parameters: in `(a, b) => a` the "("
      // is token 0, its partner token 4, and "=>" token 5. A bracket that is never closed gives -1
      // and so no arrow.
      const penutup = parser.pasanganKurung(indeks);
      return penutup !== -1 && apakahKata(parser.tokens[penutup + 1], "OPERATOR", "=>");
    }
    default:
      return false;
  }
}

// The three forms of function

export function parseFungsi(parser: KeadaanParser): DeklarasiFungsi {
  parser.masuk();
  // With null for the context, `induk` of a surrounding class member does not reach into the
  // function, and the ban on `arguments` is lifted.
  const simpul = parser.denganKonteksInduk(null, () => parseFungsiAsli(parser));
  // Pairs with `masuk` above. An error skips this line; whoever catches it has to reset the depth
  // with `pulihkanKonteks`.
  parser.kedalaman--;
  return simpul;
}

function parseFungsiAsli(parser: KeadaanParser): DeklarasiFungsi {
  const kepala = parseKepalaFungsi(parser);
  const {
    nilai: nama,
    baris: namaBaris,
    kolom: namaKolom,
  } = parser.harapkanNama("Diharapkan nama fungsi");
  const daftar = parseParameter(parser, "Diharapkan '(' setelah nama fungsi");
  const badan = parseBadanFungsi(parser, daftar, kepala.asinkron, kepala.pembangkit !== null);
  const { baris, kolom } = kepala.awal;
  const { parameter, posisiParameter } = daftar;
  const simpul: DeklarasiFungsi = apakahPolos(daftar)
    ? {
        tipe: "DeklarasiFungsi",
        nama,
        parameter,
        posisiParameter,
        badan,
        baris,
        kolom,
        namaBaris,
        namaKolom,
      }
    : { tipe: "DeklarasiFungsi", nama, ...daftar, badan, baris, kolom, namaBaris, namaKolom };
  tandaiFungsi(simpul, kepala);
  return simpul;
}

export function parseFungsiEkspresi(parser: KeadaanParser): FungsiEkspresi {
  return parser.denganKonteksInduk(null, () => parseFungsiEkspresiAsli(parser));
}

function parseFungsiEkspresiAsli(parser: KeadaanParser): FungsiEkspresi {
  const kepala = parseKepalaFungsi(parser);
  const nama = parser.tokenSekarang();
  if (nama.tipe === "IDENTIFIER") {
    const pesan = `Ekspresi fungsi tidak boleh diberi nama ("${nama.nilai}"). Tulis "fungsi(...) { ... }" untuk fungsi anonim, atau deklarasikan "fungsi ${nama.nilai}(...) { ... }" sebagai statement terpisah.`;
    // A name here may only be the visible end of another mistake, so `galatBarisTerputus` is asked
    // for an error first, and the plain message serves when it has none.
    throw galatBarisTerputus(parser, pesan) ?? galatDi(nama, pesan);
  }
  const daftar = parseParameter(parser, "Diharapkan '(' setelah 'fungsi'");
  const badan = parseBadanFungsi(parser, daftar, kepala.asinkron, kepala.pembangkit !== null);
  const simpul = susunFungsiEkspresi(daftar, badan, kepala.awal);
  tandaiFungsi(simpul, kepala);
  return simpul;
}

/** Reads an arrow function that `awalPanah` has recognised. `induk` keeps its meaning inside. */
export function parseFungsiPanah(parser: KeadaanParser): FungsiEkspresi {
  const awal = parser.tokenSekarang();
  const asinkron = parser.cekKataKunci("asinkron");
  if (asinkron) parser.maju();
  const daftar = parser.cek("IDENTIFIER")
    ? parseParameterTunggal(parser)
    : parseParameter(parser, "Diharapkan '(' sebelum parameter fungsi panah");
  // Steps over "=>", which `awalPanah` has already seen behind the parameters.
  parser.maju();
  // A "{" behind "=>" opens a block in every case, so an arrow that returns an object literal
  // needs brackets around it.
  const denganBlok = parser.cek("LBRACE");
  const badan = denganBlok
    ? parseBadanFungsi(parser, daftar, asinkron, false)
    : parser.denganKonteksAsinkron(asinkron, () => parseBadanEkspresi(parser));
  if (denganBlok) tolakLanjutanPanah(parser);
  const simpul = susunFungsiEkspresi(daftar, badan, awal);
  simpul.panah = true;
  if (asinkron) simpul.asinkron = true;
  if (!denganBlok) simpul.badanEkspresi = true;
  return simpul;
}

// Their parts

function parseKepalaFungsi(parser: KeadaanParser): KepalaFungsi {
  const awal = parser.tokenSekarang();
  const asinkron = parser.cekKataKunci("asinkron");
  if (asinkron) parser.maju();
  // `pembangkit` is taken only when `fungsi` follows; the last `maju` then consumes `fungsi`
  // itself without a check.
  const pembangkit = awalPembangkit(parser, parser.posisi) ? parser.maju() : null;
  if (pembangkit !== null) parser.catatPeran(pembangkit, "kata-kunci");
  parser.maju();
  return { awal, asinkron, pembangkit };
}

/** Default values see neither the asynchronous context nor the generator around the function. */
export function parseParameter(parser: KeadaanParser, pesanKurung: string): DaftarParameter {
  return parser.denganKonteksAsinkron(false, () => parseDaftarParameter(parser, pesanKurung));
}

function parseParameterTunggal(parser: KeadaanParser): DaftarParameter {
  const { nilai, baris, kolom } = parser.harapkanNama("Diharapkan nama parameter");
  return { parameter: [nilai], posisiParameter: [{ baris, kolom }] };
}

export function parseBadanFungsi(
  parser: KeadaanParser,
  daftar: DaftarParameter,
  asinkron: boolean,
  pembangkit: boolean,
): Pernyataan[] {
  const badan = parser.denganKonteksAsinkron(asinkron, () => {
    // Must be set inside the step: `denganKonteksAsinkron` clears the flag before running it and
    // restores the outer value afterwards.
    parser.dalamPembangkit = pembangkit;
    return parseBlok(parser);
  });
  if (!apakahPolos(daftar)) tolakUseStrict(badan);
  return badan;
}

/** Reads the expression that an arrow function returns, as a list of one implicit `kembalikan`. */
function parseBadanEkspresi(parser: KeadaanParser): Pernyataan[] {
  const awal = parser.tokenSekarang();
  const { baris, kolom } = awal;
  const nilai = parser.parseEkspresi();
  const kembalikan: Kembalikan = { tipe: "Kembalikan", nilai, implisit: true, baris, kolom };
  const badan: Pernyataan[] = [kembalikan];
  // The cursor already stands behind the expression, so the token before it is the last one of the
  // body and supplies its end.
  const { akhirBaris, akhirKolom } = parser.tokens[parser.posisi - 1];
  catatRentangBlok(badan, awal, { baris: akhirBaris, kolom: akhirKolom });
  return badan;
}

/**
 * A block body ends the arrow, so `x => { } (1)` is refused rather than read as a call. Tokens not
 * listed, such as ";", pass and are left to the caller.
 */
function tolakLanjutanPanah(parser: KeadaanParser): void {
  const token = parser.tokenSekarang();
  switch (token.tipe) {
    case "OPERATOR":
    case "OPERATOR_KATA":
    case "LPAREN":
    case "LBRACKET":
    case "TITIK":
    case "TANYA_TITIK":
    case "TANYA":
      throw galatDi(
        token,
        `Fungsi panah berbadan blok tidak dapat langsung diikuti ${parser.deskripsiToken(token)}: kurungi fungsinya, mis. "(x => { ... })(...)"`,
      );
  }
}

/**
 * JavaScript reads a text at the start of a body as a directive, and refuses "use strict" there
 * unless all parameters are plain names.
 */
function tolakUseStrict(badan: Pernyataan[]): void {
  for (const pernyataan of badan) {
    // Only the leading run of texts counts. `"a"; "use strict";` is refused at its second
    // statement, while `f(); "use strict";` ends the search at the call.
    if (pernyataan.tipe !== "EkspresiStatement" || pernyataan.ekspresi.tipe !== "String") return;
    if (pernyataan.ekspresi.nilai === "use strict") {
      throw galatDi(
        pernyataan,
        'Teks "use strict" tidak boleh mengawali badan fungsi yang parameternya memakai nilai awal, pola, atau "..." (JavaScript menolaknya). Hapus saja: program selalu berjalan di mode ketat',
      );
    }
  }
}

// Building the nodes. Walks over the tree follow the order of fields, so default values and patterns
// stand before the body; flags may come last. Most functions have only plain parameters, and for them
// a literal costs a small fraction of a spread.

/** Whether every parameter is a plain name. */
function apakahPolos(daftar: DaftarParameter): boolean {
  // The test is for undefined, so a reader of parameters has to leave these fields out when they
  // do not apply, as `parseParameterTunggal` does.
  return (
    daftar.nilaiAwal === undefined &&
    daftar.sisaParameter === undefined &&
    daftar.polaParameter === undefined
  );
}

/**
 * `awal` only sets the position: the first token of a function or arrow, but the key for a member.
 * Flags such as `asinkron` are left to the callers.
 */
export function susunFungsiEkspresi(
  daftar: DaftarParameter,
  badan: Pernyataan[],
  awal: Token,
): FungsiEkspresi {
  const { baris, kolom } = awal;
  const { parameter, posisiParameter } = daftar;
  return apakahPolos(daftar)
    ? { tipe: "FungsiEkspresi", parameter, posisiParameter, badan, baris, kolom }
    : { tipe: "FungsiEkspresi", ...daftar, badan, baris, kolom };
}

function tandaiFungsi(simpul: DeklarasiFungsi | FungsiEkspresi, kepala: KepalaFungsi): void {
  // A flag that does not apply stays absent instead of becoming false. The position of
  // `pembangkit` is kept separately, because the node itself may start at `asinkron`.
  if (kepala.asinkron) simpul.asinkron = true;
  if (kepala.pembangkit !== null) {
    simpul.pembangkit = true;
    simpul.pembangkitBaris = kepala.pembangkit.baris;
    simpul.pembangkitKolom = kepala.pembangkit.kolom;
  }
}
