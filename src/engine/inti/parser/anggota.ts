import type { FungsiEkspresi } from "../simpul.ts";
import type { Token } from "../token.ts";
import { parseBadanFungsi, parseParameter, susunFungsiEkspresi } from "./fungsi.ts";
import { apakahKata, type KeadaanParser } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { kunciPolos } from "./kunci.ts";

// What the methods of object literals and the members of classes have in common.

/** The words in front of a member's key. */
export type PenandaAnggota = "asinkron-pembangkit" | "asinkron" | "ambil" | "atur" | "pembangkit";

/** Whether a member's key can start with this token. */
export function awalKunciAnggota(token: Token | undefined): boolean {
  return token?.tipe === "PRIVAT" || awalKunciProperti(token);
}

function awalKunciProperti(token: Token | undefined): boolean {
  return token !== undefined && (token.tipe === "LBRACKET" || kunciPolos(token) !== null);
}

/**
 * Reads the modifiers in front of a key. A modifier word that no key follows is itself the key:
 * `ambil() { }` is a method of that name.
 */
export function bacaPenandaAnggota(
  parser: KeadaanParser,
  bolehPrivat: boolean,
): PenandaAnggota | null {
  parser.penandaPembangkit = null;
  const kata = parser.tokenSekarang();
  const awalKunci = bolehPrivat ? awalKunciAnggota : awalKunciProperti;
  const berikut = parser.tokenBerikutnya();
  if (!awalKunci(berikut)) return null;
  if (
    apakahKata(kata, "KATA_KUNCI", "asinkron") &&
    apakahKata(berikut, "IDENTIFIER", "pembangkit") &&
    awalKunci(parser.tokens[parser.posisi + 2])
  ) {
    parser.maju();
    parser.penandaPembangkit = parser.maju();
    parser.catatPeran(parser.penandaPembangkit, "kata-kunci");
    return "asinkron-pembangkit";
  }
  if (apakahKata(kata, "KATA_KUNCI", "asinkron")) {
    parser.maju();
    return "asinkron";
  }
  if (kata.tipe !== "IDENTIFIER") return null;
  switch (kata.nilai) {
    case "pembangkit":
      parser.penandaPembangkit = kata;
      parser.catatPeran(kata, "kata-kunci");
      parser.maju();
      return kata.nilai;
    case "ambil":
    case "atur":
      parser.maju();
      return kata.nilai;
    default:
      return null;
  }
}

export interface AnggotaFungsi {
  jenis: "metode" | "ambil" | "atur";
  nilai: FungsiEkspresi;
}

/** Reads the parameters and body of a member function; `kunci` is the first token of its key. */
export function parseAnggotaFungsi(
  parser: KeadaanParser,
  penanda: PenandaAnggota | null,
  kunci: Token,
): AnggotaFungsi {
  tolakPenandaGabungan(parser, penanda, kunci);
  parser.catatPeran(kunci, "kunci-metode");
  const jenis = penanda === "ambil" || penanda === "atur" ? penanda : "metode";
  const daftar = parseParameter(parser, "Diharapkan '(' setelah nama anggota");
  if (jenis === "ambil" && daftar.parameter.length > 0) {
    throw galatDi(kunci, "Getter (ambil) tidak boleh punya parameter");
  }
  if (jenis === "atur" && (daftar.parameter.length !== 1 || daftar.sisaParameter)) {
    throw galatDi(kunci, "Setter (atur) harus punya tepat SATU parameter (bukan parameter sisa)");
  }
  const asinkron = penanda === "asinkron" || penanda === "asinkron-pembangkit";
  const pembangkit = penanda === "pembangkit" || penanda === "asinkron-pembangkit";
  const badan = parseBadanFungsi(parser, daftar, asinkron, pembangkit);
  const nilai = susunFungsiEkspresi(daftar, badan, kunci);
  nilai.metode = true;
  if (asinkron) nilai.asinkron = true;
  if (pembangkit) nilai.pembangkit = true;
  return { jenis, nilai };
}

/** `asinkron ambil x() { }` would otherwise fail at "x" with a message that explains nothing. */
function tolakPenandaGabungan(
  parser: KeadaanParser,
  penanda: PenandaAnggota | null,
  kunci: Token,
): void {
  if (penanda === null || penanda === "ambil" || penanda === "atur" || parser.cek("LPAREN")) return;
  if (kunci.tipe === "IDENTIFIER" && (kunci.nilai === "ambil" || kunci.nilai === "atur")) {
    throw galatDi(
      kunci,
      `Getter/setter (${kunci.nilai}) tidak bisa digabung dengan '${penanda.replace("-", " ")}'; metode bernama "${kunci.nilai}" ditulis "${kunci.nilai}(...) { ... }"`,
    );
  }
}
