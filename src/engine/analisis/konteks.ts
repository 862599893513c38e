// What the analyzer gives its rules to read, and what it expects back from them.

import { OBJEK_BAWAAN } from "../bahasa/bawaan.ts";
import { GLOBAL_JS_STANDAR, semuaGlobalHost } from "../bahasa/global-host.ts";
import { semuaGlobalKlien } from "../bahasa/global-klien.ts";
import type { TabelSimbol } from "../inti/simbol.ts";
import type { Posisi, Program } from "../inti/simpul.ts";
import { simpulBerjenis } from "../inti/telusur.ts";
import type { Suntingan } from "../kesalahan.ts";
import { bersihkanJs, kataDari } from "./util/js-mentah.ts";

/** A fault that compiles. It has no severity of its own: callers warn, or refuse in strict mode. */
export interface Temuan {
  /** The id of the rule that found it. */
  jenis: string;
  /** What it is about: a name, a keyword, an escape … */
  nama: string;
  pesan: string;
  baris?: number;
  kolom?: number;
  /** A replacement that would mend it. */
  saran: string | null;
  /** The edits that would mend it, where the right text is certain. */
  perbaikan?: readonly Suntingan[];
  /** What the editor calls the change, where what it writes does not tell. */
  judulPerbaikan?: string;
  /**
   * It may be meant so: the message says how to silence it, and the editor offers to. The comment goes above
   * this line.
   */
  abaikanDi?: number;
  /**
   * Visitors would see what they must not: no site is built with it. Its message names no way to silence it, which one
   * tap in the editor would take: the cure is as short.
   */
  menolakBuild?: boolean;
  /** A finer classification that a few rules add. */
  rincian?: string;
  /** Absent when it is the file that was checked. */
  berkas?: string;
}

export interface Aturan {
  id: string;
  /** False when what it finds is never meant so. */
  bolehDiabaikan?: boolean;
  /** It finds that something is missing, which may stand where a text could not be read to its end. */
  butuhUtuh?: boolean;
  periksa(konteks: KonteksAnalisis): Temuan[];
}

/** A raw JavaScript block of the file. */
export interface BlokJsAsli {
  badan: string;
  /** The same text without comments and the insides of literals. */
  bersih: string;
  /** Line of the block's opening. */
  baris?: number;
}

export interface OpsiAnalisis {
  /** "klien" admits the browser's globals; anything else the server's. */
  profil?: string;
  globalTambahan?: Iterable<string>;
  sumberJsAsli?: readonly (string | { badan: string; baris?: number })[];
  /** The text in which silencing comments are looked for. */
  sumberMentah?: string;
  /** Indexes (from 0) of lines that hold no silencing comments. */
  barisMentah?: ReadonlySet<number>;
  /** The file takes something over from libraries of the project. */
  mengimpor?: boolean;
  /** Gives the project's library that exports a name. */
  pustakaProyek?: (nama: string) => string | null;
  /** The text goes on behind what the tree holds. */
  terpotong?: boolean;
  /** Runs these rules in place of the built-in ones. */
  aturan?: readonly Aturan[];
}

export interface KonteksAnalisis {
  tabel: TabelSimbol;
  ast: Program;
  opsi: OpsiAnalisis;
  /** Names that exist without a declaration. */
  globalSah: ReadonlySet<string>;
  blokJsAsli: readonly BlokJsAsli[];
  /** Every word of the raw JavaScript blocks: any of them may be declared there. */
  kataJsAsli: ReadonlySet<string>;
  /** Names to suggest for a misspelled one; the earlier wins a tie. */
  kandidatSaran(): ReadonlySet<string>;
  /** All names that the program declares anywhere. */
  namaProgram(): ReadonlySet<string>;
  /** Whether a name is one of them. */
  dideklarasikan(nama: string): boolean;
  /** The members that the program gives its own objects. */
  anggotaSendiri(): ReadonlySet<string>;
  /** The text of a line from a place on; empty when the source isn't known. */
  sisaBaris(letak: Posisi): string;
}

export function buatKonteks(tabel: TabelSimbol, opsi: OpsiAnalisis): KonteksAnalisis {
  const klien = opsi.profil === "klien";
  const globalSah = klien ? new Set(GLOBAL_JS_STANDAR) : semuaGlobalHost();
  if (klien) for (const nama of semuaGlobalKlien()) globalSah.add(nama);
  for (const nama of opsi.globalTambahan ?? []) globalSah.add(nama);

  const blokJsAsli = (opsi.sumberJsAsli ?? []).map((sumber): BlokJsAsli => {
    const { badan, baris } = typeof sumber === "string" ? { badan: sumber } : sumber;
    return { badan, bersih: bersihkanJs(badan), baris };
  });
  const kataJsAsli = new Set<string>();
  for (const blok of blokJsAsli) for (const kata of kataDari(blok.bersih)) kataJsAsli.add(kata);

  let kandidat: Set<string> | undefined;
  let milikProgram: Set<string> | undefined;
  let anggota: ReadonlySet<string> | undefined;
  let baris: string[] | undefined;
  const namaProgram = (): ReadonlySet<string> => {
    milikProgram ??= tambahkanNama(new Set(), tabel);
    return milikProgram;
  };
  return {
    tabel,
    ast: tabel.ast,
    opsi,
    globalSah,
    blokJsAsli,
    kataJsAsli,
    kandidatSaran() {
      kandidat ??= kumpulkanKandidat(globalSah, tabel);
      return kandidat;
    },
    namaProgram,
    dideklarasikan: (nama) => namaProgram().has(nama),
    anggotaSendiri() {
      anggota ??= anggotaProgram(tabel.ast);
      return anggota;
    },
    sisaBaris(letak) {
      baris ??= (opsi.sumberMentah ?? "").split("\n");
      return baris[letak.baris - 1]?.slice(letak.kolom - 1) ?? "";
    },
  };
}

function kumpulkanKandidat(globalSah: ReadonlySet<string>, tabel: TabelSimbol): Set<string> {
  // Of two names that are equally near, Kawung's own is meant.
  return tambahkanNama(new Set([...OBJEK_BAWAAN.keys(), ...globalSah]), tabel);
}

/** All that the program declares. */
function tambahkanNama(nama: Set<string>, { semuaScope }: TabelSimbol): Set<string> {
  for (const { deklarasi } of semuaScope) for (const satu of deklarasi.keys()) nama.add(satu);
  return nama;
}

function anggotaProgram(ast: Program): ReadonlySet<string> {
  const semua = [
    ...simpulBerjenis(ast, "Objek").flatMap(({ properti }) => properti),
    ...simpulBerjenis(ast, "DeklarasiKelas").flatMap(({ anggota }) => anggota),
    ...simpulBerjenis(ast, "KelasEkspresi").flatMap(({ anggota }) => anggota),
  ];
  const nama = new Set(semua.map((satu) => String("kunci" in satu && satu.kunci)));
  for (const simpul of simpulBerjenis(ast, "Assignment")) {
    if ("target" in simpul && simpul.target.tipe === "AksesAnggota")
      nama.add(simpul.target.properti);
  }
  return nama;
}
