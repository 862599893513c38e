/*
 * Parses array and object destructuring patterns, nested to any depth that `masuk` permits.
 * parsePola picks the form by the opening bracket, and each element or property comes back through
 * parseTargetPola, which may enter parsePola again. The `penugasan` flag is handed down unchanged
 * the whole way and decides whether a leaf is a new name or an existing variable or member.
 * Default values are read separately, after the target.
 */
import type {
  Ekspresi,
  Identifier,
  Pola,
  PolaLarik,
  PolaNama,
  PolaObjek,
  PropertiPola,
  TargetPola,
} from "../simpul.ts";
import type { Token, TokenTeks } from "../token.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { kunciPolos } from "./kunci.ts";
import { tolakTargetTerbatasStrict, validasiNamaBolehDipakai } from "./nama.ts";

// Destructuring patterns. A pattern declares new names or, with `penugasan`,
// assigns to existing variables and members.

export function parsePola(parser: KeadaanParser, penugasan: boolean): Pola {
  // Raises the nesting depth, which is lowered again below. Whatever is not "[" is read as an
  // object pattern, so callers must first make sure with apakahAwalPola that a pattern starts
  // here.
  parser.masuk();
  const pola = parser.cek("LBRACKET")
    ? parsePolaLarik(parser, penugasan)
    : parsePolaObjek(parser, penugasan);
  parser.kedalaman--;
  return pola;
}

export function parseTargetPola(parser: KeadaanParser, penugasan: boolean): TargetPola {
  if (apakahAwalPola(parser.tokenSekarang())) return parsePola(parser, penugasan);
  // A declaration can only introduce a name, whereas an assignment may also write to `a.b` or
  // `a[0]`. That is why the second case reads a full expression and then checks what kind it
  // turned out to be. It depends on parseEkspresi stopping before "=", which parseNilaiAwalPola
  // expects to find.
  if (!penugasan) {
    return polaNama(parser.harapkanNama("Diharapkan nama variabel atau pola ([...] / { ... })"));
  }
  const awal = parser.tokenSekarang();
  const target = parser.parseEkspresi();
  if (
    target.tipe !== "Identifier" &&
    target.tipe !== "AksesAnggota" &&
    target.tipe !== "AksesIndeks"
  ) {
    throw galatDi(
      awal,
      `Target pola harus berupa variabel, akses anggota, akses indeks, atau pola bersarang, ditemukan "${target.tipe}"`,
    );
  }
  tolakTargetTerbatasStrict(target);
  return target;
}

function parsePolaLarik(parser: KeadaanParser, penugasan: boolean): PolaLarik {
  const { baris, kolom } = parser.maju();
  const elemen: PolaLarik["elemen"] = [];
  let sisa: TargetPola | null = null;
  while (!parser.cek("RBRACKET")) {
    // A comma where an element should start is a hole, kept as null so that later elements keep
    // their index. `[a, , b]` gives a, null, b. The comma after an element is consumed further
    // down, so a trailing one as in `[a, ]` adds no hole.
    if (parser.cek("KOMA")) {
      parser.maju();
      elemen.push(null);
      continue;
    }
    if (parser.cek("SPREAD")) {
      parser.maju();
      sisa = parseTargetPola(parser, penugasan);
      tolakSesudahSisa(
        parser,
        'Elemen sisa "..." harus yang TERAKHIR dalam pola larik dan tidak boleh punya nilai awal',
      );
      // Leaving the loop makes the rest element the last one; the closing bracket must follow at
      // once.
      break;
    }
    const target = parseTargetPola(parser, penugasan);
    elemen.push({ target, nilaiAwal: parseNilaiAwalPola(parser) });
    if (!parser.cek("KOMA")) break;
    parser.maju();
  }
  parser.harapkan("RBRACKET", "Diharapkan ']' untuk menutup pola larik");
  // The flag is written into the node only for assignments, so a declaring pattern has no such
  // property.
  return penugasan
    ? { tipe: "PolaLarik", elemen, sisa, penugasan, baris, kolom }
    : { tipe: "PolaLarik", elemen, sisa, baris, kolom };
}

function parsePolaObjek(parser: KeadaanParser, penugasan: boolean): PolaObjek {
  const { baris, kolom } = parser.maju();
  const properti: PropertiPola[] = [];
  let sisa: TargetPola | null = null;
  while (!parser.cek("RBRACE")) {
    if (parser.cek("SPREAD")) {
      parser.maju();
      // The rest of an object may not be a nested pattern, unlike the rest of an array, so this is
      // ruled out before parseTargetPola would accept it.
      if (apakahAwalPola(parser.tokenSekarang())) {
        throw galatDi(
          parser.tokenSekarang(),
          'Sisa objek "..." harus satu nama (bukan pola bersarang)',
        );
      }
      sisa = parseTargetPola(parser, penugasan);
      tolakSesudahSisa(
        parser,
        'Sisa objek "..." harus yang TERAKHIR dalam pola dan tidak boleh punya nilai awal',
      );
      break;
    }
    properti.push(parsePropertiPola(parser, penugasan));
    // Without a comma the pattern must end here. A trailing comma is fine, because the loop
    // condition then meets the "}".
    if (!parser.cek("KOMA")) break;
    parser.maju();
  }
  parser.harapkan(
    "RBRACE",
    "Diharapkan '}' untuk menutup pola objek (atau ',' sebelum elemen berikutnya)",
  );
  return penugasan
    ? { tipe: "PolaObjek", properti, sisa, penugasan, baris, kolom }
    : { tipe: "PolaObjek", properti, sisa, baris, kolom };
}

function parsePropertiPola(parser: KeadaanParser, penugasan: boolean): PropertiPola {
  const token = parser.tokenSekarang();
  const { baris, kolom } = token;
  // A computed key offers no name to bind, so a colon and a target are mandatory.
  if (token.tipe === "LBRACKET") {
    parser.maju();
    const kunci = parser.parseEkspresi();
    parser.harapkan("RBRACKET", "Diharapkan ']' untuk menutup kunci terhitung");
    parser.harapkan("TITIK_DUA", "Diharapkan ':' dan target setelah kunci terhitung");
    const target = parseTargetPola(parser, penugasan);
    const nilaiAwal = parseNilaiAwalPola(parser);
    return { jenis: "terhitung", kunci, target, nilaiAwal, baris, kolom };
  }
  // Shorthand is recognised by what follows the name: ",", "}" or "=". So `{ a = 1 }` binds `a`
  // with a default, while `{ a: b }` falls through to the plain keys below and binds `b`.
  if (token.tipe === "IDENTIFIER" && apakahPolaSingkat(parser.tokenBerikutnya())) {
    parser.maju();
    // A declared name is checked as a new name; in an assignment, targetSingkat checks it as a use
    // of an existing one instead.
    if (!penugasan) validasiNamaBolehDipakai(token);
    const target = penugasan ? targetSingkat(parser, token) : polaNama(token);
    const nilaiAwal = parseNilaiAwalPola(parser);
    return { jenis: "singkat", kunci: token.nilai, target, nilaiAwal, baris, kolom };
  }
  const polos = kunciPolos(token);
  if (polos === null) {
    throw parser.galatDitemukan("Diharapkan kunci pola (nama, teks, angka, atau [ekspresi])");
  }
  parser.maju();
  parser.harapkan(
    "TITIK_DUA",
    "Diharapkan ':' dan target setelah kunci pola (atau tulis nama saja: { nama })",
  );
  const { jenis, kunci } = polos;
  const target = parseTargetPola(parser, penugasan);
  return { jenis, kunci, target, nilaiAwal: parseNilaiAwalPola(parser), baris, kolom };
}

/** Reads the default value that may follow a target. */
export function parseNilaiAwalPola(parser: KeadaanParser): Ekspresi | null {
  // Null means that no default was written, which differs from a default that is itself an empty
  // value: that one is an expression node.
  if (!apakahKata(parser.tokenSekarang(), "OPERATOR", "=")) return null;
  parser.maju();
  return parser.parseEkspresi();
}

export function apakahAwalPola(token: Token): boolean {
  return token.tipe === "LBRACKET" || token.tipe === "LBRACE";
}

function apakahPolaSingkat(sesudah: Token | undefined): boolean {
  return (
    sesudah?.tipe === "KOMA" || sesudah?.tipe === "RBRACE" || apakahKata(sesudah, "OPERATOR", "=")
  );
}

/**
 * Called right after a rest target. A comma or "=" gets the specific message; other stray tokens
 * are left to the check for the closing bracket.
 */
export function tolakSesudahSisa(parser: KeadaanParser, pesan: string): void {
  const token = parser.tokenSekarang();
  if (token.tipe === "KOMA" || apakahKata(token, "OPERATOR", "=")) throw galatDi(token, pesan);
}

function polaNama(token: TokenTeks): PolaNama {
  return { tipe: "PolaNama", nama: token.nilai, baris: token.baris, kolom: token.kolom };
}

/**
 * Builds the same Identifier node that parseTargetPola would get from an expression, and applies
 * the same strict check on assignment targets.
 */
function targetSingkat(parser: KeadaanParser, token: TokenTeks): Identifier {
  parser.validasiNamaNilai(token);
  const { nilai: nama, baris, kolom } = token;
  const target: Identifier = { tipe: "Identifier", nama, baris, kolom };
  tolakTargetTerbatasStrict(target);
  return target;
}
