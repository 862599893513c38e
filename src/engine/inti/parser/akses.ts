/*
 * Reads what can follow a primary expression (member access, index, call, optional link) and the
 * lists that share its element syntax: arguments, array literals and the `baru` expression.
 * `parsePostfix` loops over the links and wraps the tree so far in a new node each time, while
 * subexpressions go back through `parser.parseEkspresi`. Along the way it records on the parser
 * which private names are used and which plain names are called with named arguments, for checks
 * that run later.
 */
import type {
  AksesAnggota,
  AksesIndeks,
  ArgumenBernama,
  Ekspresi,
  Identifier,
  LiteralArray,
  Panggilan,
  Posisi,
  Sebar,
} from "../simpul.ts";
import { apakahTokenKata, type Token, type TokenTeks } from "../token.ts";
import { tambah } from "./daftar.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";

/**
 * Reads the member accesses, indexes and calls that follow a primary expression; `awal` is the first
 * token of that expression.
 */
export function parsePostfix(parser: KeadaanParser, simpul: Ekspresi, awal: Token): Ekspresi {
  // Each link takes the tree so far as its object, so the last link in the source is the outermost
  // node: `a.b(1)[0]` becomes an index whose object is a call whose callee is the member access.
  let hasil = simpul;
  let adaOpsional = false;
  for (;;) {
    const token = parser.tokenSekarang();
    switch (token.tipe) {
      case "TITIK":
        parser.maju();
        hasil = parseAnggota(parser, hasil);
        break;
      case "LPAREN":
        hasil = parsePanggilan(parser, hasil, awal);
        break;
      case "LBRACKET":
        hasil = parseIndeks(parser, hasil);
        break;
      case "TANYA_TITIK":
        parser.maju();
        hasil = parseTautanOpsional(parser, hasil, awal);
        adaOpsional = true;
        break;
      case "TEMPLATE":
        throw galatDi(
          token,
          "Template literal bertag (mis. f`...`) tidak didukung. Panggil fungsinya biasa: f(`...`)",
        );
      default:
        // One wrapper encloses the whole chain, not just the optional link. For `a?.b.c` the
        // access to `b` is marked `opsional`, the access to `c` is not, and `RantaiOpsional` holds
        // both, which shows how far the short circuit reaches.
        if (!adaOpsional) return hasil;
        return { tipe: "RantaiOpsional", ekspresi: hasil, baris: hasil.baris, kolom: hasil.kolom };
    }
    // A chain deepens the tree by one level per link although this loop does not recurse, so its
    // links are counted separately.
    parser.rantaiTerpanjang++;
  }
}

/**
 * Called with "?." already consumed. The form is chosen by the next token: `a?.[0]`, `a?.(1)` or
 * `a?.b`.
 */
function parseTautanOpsional(parser: KeadaanParser, objek: Ekspresi, awal: Token): Ekspresi {
  const token = parser.tokenSekarang();
  if (token.tipe === "TEMPLATE") {
    throw galatDi(token, "Template literal bertag (mis. f?.`...`) tidak didukung");
  }
  const tautan =
    token.tipe === "LBRACKET"
      ? parseIndeks(parser, objek)
      : token.tipe === "LPAREN"
        ? parsePanggilan(parser, objek, awal)
        : parseAnggota(parser, objek);
  tautan.opsional = true;
  return tautan;
}

/**
 * The node's position is that of the property name, not of the object or the dot.
 */
function parseAnggota(parser: KeadaanParser, objek: Ekspresi): AksesAnggota {
  const { nilai: properti, baris, kolom } = harapkanNamaProperti(parser);
  return { tipe: "AksesAnggota", objek, properti, baris, kolom };
}

/**
 * Takes its position from the closing bracket: `a[0]` at the start of a line is placed at column
 * 4.
 */
function parseIndeks(parser: KeadaanParser, objek: Ekspresi): AksesIndeks {
  parser.maju();
  const indeks = parser.parseEkspresi();
  const { baris, kolom } = parser.harapkan("RBRACKET", "Diharapkan ']' setelah indeks");
  return { tipe: "AksesIndeks", objek, indeks, baris, kolom };
}

/**
 * The position is that of the closing parenthesis. Named arguments are noted only for a plain
 * name: `f(x: 1)` records "f", `a.f(x: 1)` records nothing.
 */
function parsePanggilan(parser: KeadaanParser, pemanggil: Ekspresi, awal: Token): Panggilan {
  const { argumen, argumenBernama, tokenPenutup } = parseArgumenPanggilan(parser, awal);
  if (argumenBernama.length > 0 && pemanggil.tipe === "Identifier") {
    parser.dipanggilBernama.push(pemanggil.nama);
  }
  const { baris, kolom } = tokenPenutup;
  return { tipe: "Panggilan", pemanggil, argumen, argumenBernama, baris, kolom };
}

/** Reads the name after "." or "?.". Every word is a name here; a private one needs a class around it. */
function harapkanNamaProperti(parser: KeadaanParser): TokenTeks {
  const token = parser.tokenSekarang();
  if (token.tipe === "PRIVAT") catatPemakaianPrivat(parser, token);
  else if (!apakahTokenKata(token)) {
    throw parser.galatDitemukan("Diharapkan nama properti setelah '.'");
  }
  parser.maju();
  return token;
}

/** Notes the use of a private name with the innermost class, which checks it when its body ends. */
export function catatPemakaianPrivat(parser: KeadaanParser, token: TokenTeks): void {
  const { nilai: nama, baris, kolom } = token;
  const kelas = parser.tumpukanKelas.at(-1);
  if (kelas === undefined) {
    throw galatDi(
      token,
      `Nama privat "${nama}" hanya boleh dipakai di dalam badan kelas yang mendeklarasikannya`,
    );
  }
  // Only noted, not looked up, because the declaration may come later in the body: a method may
  // use `#x` above the field that declares it. The position is kept for an error at the place of
  // use.
  kelas.pakai.push({ nama, baris, kolom });
}

// Arguments and elements

export interface ArgumenPanggilan {
  /**
   * At most one of the two lists has entries; both are empty for `f()`.
   */
  argumen: (Ekspresi | Sebar)[];
  argumenBernama: ArgumenBernama[];
  /**
   * The ")" of the call, from which `parsePanggilan` takes its position.
   */
  tokenPenutup: Posisi;
}

/** Reads "( … )" with either positional or named arguments; `awal` is where a mixture is reported. */
export function parseArgumenPanggilan(parser: KeadaanParser, awal: Token): ArgumenPanggilan {
  let argumen: ArgumenPanggilan["argumen"] = [];
  const argumenBernama: ArgumenBernama[] = [];
  parser.maju();
  if (!parser.cek("RPAREN")) {
    for (;;) {
      const token = parser.tokenSekarang();
      // Two tokens settle the matter: a name directly followed by ":" is a named argument,
      // anything else starts a positional expression or a spread.
      if (token.tipe === "IDENTIFIER" && parser.tokenBerikutnya()?.tipe === "TITIK_DUA") {
        argumenBernama.push(parseArgumenBernama(parser, token));
      } else {
        argumen = tambah(argumen, parseElemenSebar(parser));
      }
      // A comma commits to another argument, since nothing looks for ")" after it.
      // `parseArrayLiteral` tests for its closing bracket on every turn instead.
      if (!parser.cek("KOMA")) break;
      parser.maju();
    }
  }
  // Checked after the whole list, so the order does not matter: `f(1, x: 2)` and `f(x: 2, 1)` both
  // fail.
  if (argumen.length > 0 && argumenBernama.length > 0) {
    throw galatDi(
      awal,
      "Tidak boleh mencampur argumen posisional dan argumen bernama dalam satu pemanggilan",
    );
  }
  const tokenPenutup = parser.harapkan("RPAREN", "Diharapkan ')' setelah argumen");
  return { argumen, argumenBernama, tokenPenutup };
}

function parseArgumenBernama(parser: KeadaanParser, token: TokenTeks): ArgumenBernama {
  const { nilai: nama, baris, kolom } = token;
  if (nama === "__proto__") {
    throw galatDi(
      token,
      '"__proto__" tidak boleh menjadi nama argumen: argumen bernama dikirim sebagai satu objek, dan di JavaScript kunci itu mengubah prototype objeknya. Pakai nama lain.',
    );
  }
  // Skips the name and then the ":", both already seen by the caller.
  parser.maju();
  parser.maju();
  return { nama, nilai: parser.parseEkspresi(), baris, kolom };
}

function parseElemenSebar(parser: KeadaanParser): Ekspresi | Sebar {
  if (!parser.cek("SPREAD")) return parser.parseEkspresi();
  const { baris, kolom } = parser.maju();
  return { tipe: "Sebar", nilai: parser.parseEkspresi(), baris, kolom };
}

/**
 * The loop condition accepts an empty array and a trailing comma: in `[1, 2,]` the last comma is
 * consumed, then "]" ends the loop with two elements. The position is that of the opening bracket.
 */
export function parseArrayLiteral(parser: KeadaanParser): LiteralArray {
  const { baris, kolom } = parser.maju();
  let elemen: LiteralArray["elemen"] = [];
  while (!parser.cek("RBRACKET")) {
    elemen = tambah(elemen, parseElemenSebar(parser));
    if (!parser.cek("KOMA")) break;
    parser.maju();
  }
  parser.harapkan("RBRACKET", "Diharapkan ']' untuk menutup array literal");
  return { tipe: "Array", elemen, baris, kolom };
}

/** Reads `baru`, whose constructor is a name or a dotted chain of names. */
export function parseBaru(parser: KeadaanParser): Ekspresi {
  const kata = parser.maju();
  const nama = parser.harapkanNama("Diharapkan nama konstruktor setelah 'baru'");
  let pemanggil: Identifier | AksesAnggota = identifierDari(nama);
  // Only dots extend the constructor, and the first "(" belongs to `baru`. In `baru a.b(1).c()`
  // the constructor is `a.b` with argument 1, and `.c()` is read afterwards as a postfix on the
  // new object.
  while (parser.cek("TITIK")) {
    parser.maju();
    pemanggil = parseAnggota(parser, pemanggil);
    parser.rantaiTerpanjang++;
  }
  // The parentheses are required even without arguments.
  if (!parser.cek("LPAREN")) {
    const pesan = `Diharapkan '(' setelah nama konstruktor pada 'baru' (mis. "baru ${nama.nilai}()")`;
    throw parser.galatDitemukan(pesan, "LPAREN");
  }
  const { argumen, argumenBernama } = parseArgumenPanggilan(parser, kata);
  if (argumenBernama.length > 0) {
    throw galatDi(
      argumenBernama[0],
      "Argumen bernama tidak didukung pada 'baru': konstruktor menerima argumen posisional",
    );
  }
  const { baris, kolom } = kata;
  // The keyword is passed on as the first token, so mixed arguments in a later call of the chain
  // are reported at `baru`.
  return parsePostfix(parser, { tipe: "Baru", pemanggil, argumen, baris, kolom }, kata);
}

export function identifierDari({ nilai, baris, kolom }: TokenTeks): Identifier {
  return { tipe: "Identifier", nama: nilai, baris, kolom };
}
