/*
 * Reads the members of a class body one at a time: static blocks, fields, methods, accessors and
 * the constructor. Each member goes through its `statis` word, its modifiers and its key before
 * the next token decides its kind. The `BadanKelas` passed in lives as long as the body is read
 * and gathers the declared names, which is how duplicates and a second constructor are caught.
 * Bodies and initial values are read under a context that records whether the class has a base and
 * whether this is the constructor.
 */
import type {
  AnggotaBlokStatis,
  AnggotaField,
  AnggotaKelas,
  AnggotaKonstruktor,
  AnggotaMetode,
  Ekspresi,
  KunciAnggota,
} from "../simpul.ts";
import { ganti } from "../sunting.ts";
import type { Token } from "../token.ts";
import {
  awalKunciAnggota,
  bacaPenandaAnggota,
  type PenandaAnggota,
  parseAnggotaFungsi,
} from "./anggota.ts";
import { parseBlok } from "./blok.ts";
import { apakahKata, type KeadaanParser, type KelasTerbuka, type KonteksInduk } from "./keadaan.ts";
import { galatDi } from "./kesalahan.ts";
import { kunciPolos } from "./kunci.ts";

/** What the members read so far have made of a name. */
interface NamaAnggota {
  /**
   * A getter and a setter may both be present under one name, so each has its own flag.
   */
  ambil: boolean;
  atur: boolean;
  /** A field or method has the name. */
  lain: boolean;
  /**
   * Matters for private pairs alone: the other keys of the map already tell static from instance
   * names.
   */
  statis: boolean;
  /** Line of the first declaration. */
  baris: number;
}

/** A class while its members are read. */
export interface BadanKelas extends KelasTerbuka {
  /** The class has a base class. */
  turunan: boolean;
  /**
   * Set by `parseKonstruktor` before it reads the body; a second constructor is refused.
   */
  adaKonstruktor: boolean;
  /** Keys are "p:" for private, "s:" for other static and "i:" for other names, then the name. */
  nama: Map<string, NamaAnggota>;
}

/** The member's first token, its key and the word `statis`. */
interface LetakAnggota {
  /**
   * Where the member begins: the word `statis` or a modifier if there is one, otherwise the key
   * itself.
   */
  awal: Token;
  /**
   * Null also when `statis` is the member's own name.
   */
  statis: Token | null;
  /**
   * For a computed key this is the "[".
   */
  kunci: Token;
}

/**
 * Completes the error for a constructor that carries a modifier.
 */
const BENTUK_KONSTRUKTOR: Record<PenandaAnggota, string> = {
  ambil: "getter (ambil)",
  atur: "setter (atur)",
  pembangkit: "pembangkit",
  asinkron: "asinkron",
  "asinkron-pembangkit": "asinkron pembangkit",
};

/** In a computed key outside any class member, where JavaScript refuses `super`. */
export const INDUK_TERLARANG: KonteksInduk = { turunan: false, konstruktor: false };

/** Reads one member; null for a stray ";". The end of the member is set by the class. */
export function parseAnggotaKelas(parser: KeadaanParser, kelas: BadanKelas): AnggotaKelas | null {
  const awal = parser.tokenSekarang();
  if (awal.tipe === "TITIK_KOMA") {
    parser.maju();
    return null;
  }
  let statis: Token | null = null;
  // The word has three readings. `statis {` opens a static block, `statis x` marks the member that
  // follows, and where no key can begin after it, as in `statis = 1;`, the word is left unread and
  // becomes the name of the member.
  if (apakahKata(awal, "IDENTIFIER", "statis")) {
    const berikut = parser.tokenBerikutnya();
    if (berikut?.tipe === "LBRACE") return parseBlokStatis(parser, kelas);
    if (awalKunciAnggota(berikut)) {
      statis = parser.maju();
      parser.catatPeran(statis, "kata-kunci");
    }
  }
  const penanda = bacaPenandaAnggota(parser, true);
  // Copied to a local at once, because it is state of the parser and the key is still to be read
  // before the value is used.
  const pembangkit = parser.penandaPembangkit;
  // Built before `parseKunci` moves on, since errors and positions need the key's first token.
  const letak = { awal, statis, kunci: parser.tokenSekarang() };
  const kunci = parseKunci(parser);
  tolakNamaTerlarang(kunci, letak);
  // Only a plain, non-static name makes a constructor: `statis konstruktor() {}` and
  // `#konstruktor() {}` are ordinary methods.
  if (statis === null && kunci.jenisKunci === "nama" && kunci.kunci === "konstruktor") {
    return parseKonstruktor(parser, kelas, penanda, letak);
  }
  // After a modifier the member is a method whatever follows, so `ambil x;` does not become a
  // field.
  if (penanda === null && !parser.cek("LPAREN")) return parseField(parser, kelas, kunci, letak);
  return parseMetode(parser, kelas, penanda, pembangkit, kunci, letak);
}

/**
 * Consumes only the word `statis`; the braces are left to `parseBlok`. The block is not async even
 * when the class stands in an async function.
 */
function parseBlokStatis(parser: KeadaanParser, kelas: BadanKelas): AnggotaBlokStatis {
  const { baris, kolom } = parser.maju();
  const badan = parser.denganKonteksInduk(konteksAnggota(kelas, false), () =>
    parser.denganKonteksAsinkron(false, () => {
      parser.dalamBlokStatis = true;
      parser.larangArguments = true;
      return parseBlok(parser);
    }),
  );
  return { jenis: "blokStatis", badan, baris, kolom, akhirBaris: baris, akhirKolom: kolom };
}

function parseKunci(parser: KeadaanParser): KunciAnggota {
  const token = parser.tokenSekarang();
  if (token.tipe === "LBRACKET") {
    parser.maju();
    const kunci = parseKunciTerhitung(parser);
    parser.harapkan("RBRACKET", "Diharapkan ']' untuk menutup kunci terhitung");
    return { jenisKunci: "terhitung", kunci };
  }
  if (token.tipe === "PRIVAT") {
    if (token.nilai === "#constructor") {
      throw galatDi(
        token,
        '"#constructor" tidak boleh dipakai sebagai nama privat (dilarang oleh JavaScript)',
      );
    }
    parser.maju();
    return { jenisKunci: "privat", kunci: token.nilai };
  }
  // Null means that the token cannot be a key at all, so the error lists everything that could
  // stand here.
  const polos = kunciPolos(token);
  if (polos === null) {
    throw parser.galatDitemukan(
      "Diharapkan anggota kelas (field, metode, 'statis', ambil/atur) atau '}'",
    );
  }
  parser.maju();
  return { jenisKunci: polos.jenis, kunci: polos.kunci };
}

/** JavaScript evaluates a computed key where the class stands, so `induk` means what it means there. */
function parseKunciTerhitung(parser: KeadaanParser): Ekspresi {
  const luar = parser.konteksInduk;
  // A class inside a method keeps that method's context for its computed keys. With no member
  // around it, the context would be null, and the forbidding one takes its place.
  parser.konteksInduk = luar ?? INDUK_TERLARANG;
  const kunci = parser.parseEkspresi();
  parser.konteksInduk = luar;
  return kunci;
}

function tolakNamaTerlarang({ jenisKunci, kunci }: KunciAnggota, letak: LetakAnggota): void {
  // A computed key has no known value yet, and `#constructor` was already refused in `parseKunci`.
  if (jenisKunci === "terhitung" || jenisKunci === "privat") return;
  if (kunci === "constructor") {
    throw galatDi(
      letak.kunci,
      'Nama "constructor" dicadangkan JavaScript untuk konstruktor kelas. Tulis "konstruktor(...) { ... }" untuk konstruktor, atau pakai nama lain',
      [ganti(letak.kunci, "konstruktor")],
    );
  }
  // Only the static side is affected: an instance member may be called `prototype`.
  if (letak.statis !== null && kunci === "prototype") {
    throw galatDi(letak.kunci, 'Anggota statis bernama "prototype" dilarang JavaScript');
  }
}

function parseField(
  parser: KeadaanParser,
  kelas: BadanKelas,
  kunci: KunciAnggota,
  letak: LetakAnggota,
): AnggotaField {
  // Stays null for a field without an initial value, such as `x;`.
  let nilai: AnggotaField["nilai"] = null;
  if (apakahKata(parser.tokenSekarang(), "OPERATOR", "=")) {
    parser.maju();
    // The initial value is read like a member of its own: outside any async context, with
    // `arguments` refused and with the class's context for `super`.
    nilai = parser.denganKonteksInduk(konteksAnggota(kelas, false), () =>
      parser.denganKonteksAsinkron(false, () => {
        parser.larangArguments = true;
        return parser.parseEkspresi();
      }),
    );
  } else if (!parser.cek("TITIK_KOMA")) {
    throw parser.galatDitemukan(
      "Diharapkan '(' (metode), '=' (nilai awal field) atau ';' setelah nama anggota kelas",
    );
  }
  parser.harapkan("TITIK_KOMA", "Diharapkan ';' setelah field kelas");
  // Entered only once the field is complete, so a broken field leaves no name behind.
  // `parseMetode` registers its name before the body instead.
  daftarkanNama(kelas, kunci, letak, "lain");
  return { jenis: "field", ...kunci, nilai, ...posisiAnggota(letak) };
}

function parseMetode(
  parser: KeadaanParser,
  kelas: BadanKelas,
  penanda: PenandaAnggota | null,
  pembangkit: Token | null,
  kunci: KunciAnggota,
  letak: LetakAnggota,
): AnggotaMetode {
  // Done ahead of the body, so a duplicate is reported at its key before any error inside the
  // method. Async and generator methods count as "lain", because only accessors can share a name.
  daftarkanNama(kelas, kunci, letak, penanda === "ambil" || penanda === "atur" ? penanda : "lain");
  const { jenis, nilai } = parser.denganKonteksInduk(konteksAnggota(kelas, false), () =>
    parseAnggotaFungsi(parser, penanda, letak.kunci),
  );
  const metode: AnggotaMetode = { jenis, ...kunci, nilai, ...posisiAnggota(letak) };
  if (pembangkit !== null) {
    metode.pembangkitBaris = pembangkit.baris;
    metode.pembangkitKolom = pembangkit.kolom;
  }
  return metode;
}

function parseKonstruktor(
  parser: KeadaanParser,
  kelas: BadanKelas,
  penanda: PenandaAnggota | null,
  letak: LetakAnggota,
): AnggotaKonstruktor {
  // These tests run before the parameters are read, and in this order: a modifier, a missing "(",
  // then a second constructor.
  if (penanda !== null) {
    throw galatDi(letak.kunci, `Konstruktor tidak boleh berupa ${BENTUK_KONSTRUKTOR[penanda]}`);
  }
  if (!parser.cek("LPAREN")) {
    throw galatDi(
      letak.kunci,
      '"konstruktor" harus berupa metode: tulis "konstruktor(...) { ... }"',
    );
  }
  if (kelas.adaKonstruktor) {
    throw galatDi(letak.kunci, 'Kelas hanya boleh punya satu "konstruktor"');
  }
  kelas.adaKonstruktor = true;
  const { nilai } = parser.denganKonteksInduk(konteksAnggota(kelas, true), () =>
    parseAnggotaFungsi(parser, null, letak.kunci),
  );
  return {
    jenis: "konstruktor",
    jenisKunci: "nama",
    kunci: "konstruktor",
    nilai,
    ...posisiAnggota(letak),
    statis: false,
  };
}

/**
 * Carries over whether the class has a base; `konstruktor` is true only for the constructor
 * itself, not for other methods, fields or static blocks.
 */
function konteksAnggota(kelas: BadanKelas, konstruktor: boolean): KonteksInduk {
  return { turunan: kelas.turunan, konstruktor };
}

/** The end is that of the first token until the class knows better. */
function posisiAnggota({ awal: { baris, kolom }, statis, kunci }: LetakAnggota) {
  const posisi = {
    statis: statis !== null,
    kunciBaris: kunci.baris,
    kunciKolom: kunci.kolom,
    baris,
    kolom,
    akhirBaris: baris,
    akhirKolom: kolom,
  };
  // The position of the word is added only where it was written, so otherwise the two properties
  // are absent.
  if (statis === null) return posisi;
  return { ...posisi, statisBaris: statis.baris, statisKolom: statis.kolom };
}

/** Refuses a name that the class already has, unless the two make a pair of getter and setter. */
function daftarkanNama(
  kelas: BadanKelas,
  { jenisKunci, kunci }: KunciAnggota,
  letak: LetakAnggota,
  peran: "ambil" | "atur" | "lain",
): void {
  // The value of a computed key is known only when the program runs, so it cannot be compared
  // here.
  if (jenisKunci === "terhitung") return;
  const statis = letak.statis !== null;
  const privat = jenisKunci === "privat";
  // `x` gives "i:x" and `statis x` gives "s:x", so the two can coexist. `#x` gives "p:#x" either
  // way, because private names share one space between static and instance members.
  const catatan = `${privat ? "p" : statis ? "s" : "i"}:${kunci}`;
  const lama = kelas.nama.get(catatan);
  if (lama === undefined) {
    const baru = { ambil: false, atur: false, lain: false, statis, baris: letak.kunci.baris };
    baru[peran] = true;
    kelas.nama.set(catatan, baru);
    // Uses collected in `pakai` may refer to names in this set. The second half of a pair needs no
    // entry, as the first already made it.
    if (privat) kelas.deklarasi.add(kunci);
    return;
  }
  // After `ambil x`, an `atur x` passes because only `ambil` is set. A second `ambil x` fails on
  // `lama[peran]`, a field or method `x` fails as "lain", and an accessor after such a member
  // fails on `lama.lain`.
  if (peran === "lain" || lama.lain || lama[peran]) {
    throw galatDi(
      letak.kunci,
      `Anggota "${kunci}" sudah dideklarasikan di kelas ini (baris ${lama.baris}). Satu nama hanya boleh sekali, kecuali pasangan ambil/atur`,
    );
  }
  // Only private names can differ here, since a static and an instance name of another kind never
  // meet under one key.
  if (privat && lama.statis !== statis) {
    throw galatDi(
      letak.kunci,
      `Pasangan ambil/atur "${kunci}" (baris ${lama.baris}) harus sama-sama statis atau sama-sama tidak (JavaScript menolak campurannya)`,
    );
  }
  lama[peran] = true;
}
