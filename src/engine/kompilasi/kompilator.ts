/**
 * The whole way from the text of a program or library to JavaScript with a line map. Every stage
 * runs under the stack guard, so that a hostile text ends in an error that names the stage.
 */
import { basename, dirname, relative } from "node:path";
import { analisisBertahap, jadikanError, type Temuan } from "../analisis/index.ts";
import { GLOBAL_HOST_DEV_SERVER } from "../bahasa/global-host.ts";
import { GLOBAL_DIIZINKAN } from "../bahasa/global-program.ts";
import { lindungiLangkah, lindungiTumpukan } from "../inti/batas.ts";
import { generateBertahap } from "../inti/generator.ts";
import { parseBertahap } from "../inti/parser.ts";
import { petaBarisBertahap } from "../inti/peta-baris.ts";
import { tabelSimbolBertahap } from "../inti/simbol.ts";
import type { Program } from "../inti/simpul.ts";
import { tolakKonflik } from "../inti/tanda-konflik.ts";
import { tokenisasiBertahap } from "../inti/tokenizer.ts";
import { sisipUlangJsAsli } from "../komponen/js-asli.ts";
import type { BlokKlien } from "../komponen/klien.ts";
import type { ImporKomponen } from "../komponen/pemanggil.ts";
import { KesalahanPemanggilKomponen } from "../komponen/perender.ts";
import {
  BATAS_UKURAN_PUSTAKA,
  type ImporPustaka,
  KesalahanPustaka,
  mengandungEkspor,
  namaDideklarasikan,
  namaReekspor,
  periksaImporTingkatAtas,
  susunEkspor,
} from "../komponen/pustaka.ts";
import { mengimporProyek } from "../komponen/pustaka-bawaan.ts";
import { pencariPustaka } from "../komponen/pustaka-proyek.ts";
import { tolakSisaBaris } from "../komponen/sisa-baris.ts";
import { sisipanAsingImpor } from "../komponen/sisipan-asing.ts";
import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";
import { sisipkanDetak } from "./detak.ts";
import { type BlokKlienTerkompilasi, kompilasiBlokKlien } from "./klien.ts";
import { type PanggilanKomponen, panggilanKomponen } from "./panggilan-komponen.ts";
import { periksaJsAsli } from "./periksa-js-asli.ts";
import { praProsesBertahap, type SumberPraProses } from "./pra-proses.ts";
import { bundelBlokKlien } from "./pustaka-klien.ts";
import { temuanKlien, temuanServer } from "./temuan-halaman.ts";

/** "berkas" takes a text for what it is: a library when it exports something, else a program. */
export type Peran = "program" | "pustaka" | "berkas";

export interface OpsiKompilasi {
  peran?: Peran;
  /** Findings become an error. */
  ketat?: boolean;
  /** For a site that is built: findings that keep it from being built become an error. */
  terbit?: boolean;
  /** Puts the tick by which a run is stopped into every loop and function. */
  detak?: boolean;
  /** The same for client blocks, for a page whose host knows what to do with their ticks. */
  detakKlien?: boolean;
  onPeringatan?: (temuan: Temuan) => void;
  /**
   * Where the file finds what it imports. Without it client blocks are compiled, but not linked with
   * their libraries, and no component is looked at.
   */
  proyek?: { root: string; berkas: string };
}

export interface HasilKompilasi {
  /** The body of a function; a library's ends with the return of its exports. */
  badanJs: string;
  /** The source line (from 1) of each line of `badanJs`. */
  peta: number[];
  /** Those of the server code, then those of the client blocks and of the imported components. */
  peringatan: Temuan[];
  klien: BlokKlienTerkompilasi[];
  daftarImport: ImporKomponen[];
  panggilanKomponen: PanggilanKomponen[];
  /** Without those of client blocks. */
  daftarPustaka: ImporPustaka[];
  eksporNama: string[];
}

/** Without a root the program may lie anywhere, and its own folder counts as one. */
export function kompilasiProgram(
  berkas: string,
  root: string | null,
  opsi: Omit<OpsiKompilasi, "proyek"> = {},
): Bertahap<HasilKompilasi> {
  const akar = root ?? dirname(berkas);
  const { isi } = bacaFileAmanDalamRoot(akar, berkas, { untuk: "File target" });
  const proyek = { root: akar, berkas: relative(akar, berkas) || basename(berkas) };
  return kompilasiBertahap(isi, { detak: true, ...opsi, proyek });
}

export function kompilasiTeks(sumber: string, opsi?: OpsiKompilasi): HasilKompilasi {
  return sekaligus(kompilasiBertahap(sumber, opsi));
}

function* kompilasiBertahap(sumber: string, opsi: OpsiKompilasi = {}): Bertahap<HasilKompilasi> {
  const { peran = "program", proyek, detakKlien = false } = opsi;
  tolakKonflik(sumber);
  const pra = yield* praProsesBertahap(sumber);
  if (peran === "pustaka") periksaBentukPustaka(sumber, pra);
  tolakSisaBaris(pra.bersih, pra.zona.barisMentah);
  const klien = kompilasiKlien(pra.daftarBlokKlien, proyek, detakKlien);
  yield;
  const token = yield* lindungiLangkah("parser", tokenisasiBertahap(pra.bersih));
  const tree = yield* lindungiLangkah("parser", parseBertahap(token, { teks: pra.bersih }));
  yield;
  const { pustaka, eksporNama, entriEkspor } = bacaEkspor(sumber, pra, tree, peran);

  const tabel = yield* lindungiLangkah(
    "tabel simbol",
    tabelSimbolBertahap(tree, { komponen: komponenTampak(pra, tree) }),
  );
  const temuan = yield* lindungiLangkah(
    "analyzer",
    analisisBertahap(tabel, {
      globalTambahan: globalProgram(pra),
      sumberJsAsli: pra.daftarBlokJs,
      sumberMentah: sumber,
      barisMentah: pra.zona.barisMentah,
      mengimpor: mengimporProyek(pra.daftarPustaka),
      pustakaProyek: proyek && pencariPustaka(proyek.root),
    }),
  );
  const peringatan = [
    ...temuanServer(temuan, klien),
    ...temuanKlien(klien, tabel),
    ...(proyek ? sisipanAsingImpor(pra.daftarImport, proyek.root) : []),
  ];
  if (opsi.ketat) jadikanError(peringatan);
  if (opsi.terbit)
    jadikanError(
      peringatan.filter(({ menolakBuild }) => menolakBuild),
      "",
    );
  for (const satu of peringatan) opsi.onPeringatan?.({ ...satu });

  const panggilan = pra.daftarImport.length > 0 ? panggilanKomponen(tree, tabel) : [];
  if (opsi.detak) yield* sisipkanDetak(tree, tabel);
  yield;
  const js = yield* lindungiLangkah(
    "generator",
    generateBertahap(tree, tabel, { penandaBaris: true }),
  );
  yield;
  const lengkap = lindungiTumpukan("generator", () => {
    periksaJsAsli(js, pra.daftarBlokJs);
    return sisipUlangJsAsli(js, pra.daftarBlokJs, { penandaBaris: true });
  });
  yield;
  const { kode, peta } = yield* petaBarisBertahap(lengkap);
  if (pustaka) peta.push(peta[peta.length - 1] ?? 1);
  return {
    badanJs: peran === "pustaka" ? `${kode}\nreturn { ${entriEkspor.join(", ")} };` : kode,
    peta,
    peringatan,
    klien,
    daftarImport: pra.daftarImport,
    panggilanKomponen: panggilan,
    daftarPustaka: pra.daftarPustaka,
    eksporNama,
  };
}

/** One error for each component that would hide the request or another name that the server gives. */
export function galatNamaKomponen({
  daftarImport,
}: Pick<SumberPraProses, "daftarImport">): KesalahanPemanggilKomponen[] {
  return daftarImport
    .filter(({ nama }) => GLOBAL_HOST_DEV_SERVER.includes(nama))
    .map(({ nama, baris }) => {
      const pesan = `Komponen "${nama}" menimpa nama bawaan server: beri nama lain pada baris "pakai"`;
      return new KesalahanPemanggilKomponen(pesan, baris);
    });
}

/** The imported components without those whose names the program itself declares: its own win. */
export function komponenTampak(
  { daftarImport }: SumberPraProses,
  { badan }: Program,
): ImporKomponen[] {
  if (daftarImport.length === 0) return [];
  const milikProgram = new Set(badan.flatMap(namaDideklarasikan));
  return daftarImport.filter(({ nama }) => !milikProgram.has(nama));
}

/** What a program sees besides its own names and the standard ones: its components, `URL` and the like. */
export function globalProgram({ daftarImport }: SumberPraProses): string[] {
  return [...daftarImport.map(({ nama }) => nama), ...GLOBAL_DIIZINKAN];
}

function kompilasiKlien(
  daftar: readonly BlokKlien[],
  tautan: OpsiKompilasi["proyek"],
  detak: boolean,
): BlokKlienTerkompilasi[] {
  const blok = daftar.map((satu) => kompilasiBlokKlien(satu, detak));
  return tautan && blok.some((b) => b.pustaka.length > 0)
    ? blok.map((b) => bundelBlokKlien(b, { ...tautan, detak }))
    : blok;
}

/** What a file exports; throws when it may not do so in its role. */
export function bacaEkspor(
  sumber: string,
  pra: SumberPraProses,
  tree: Program,
  peran: Peran,
): { pustaka: boolean; eksporNama: string[]; entriEkspor: string[] } {
  periksaImporTingkatAtas(tree, pra.daftarPustaka);
  const mengekspor = mengandungEkspor(tree) || namaReekspor(pra.daftarPustaka).length > 0;
  if (peran === "program" && mengekspor) throw galatBukanProgram(tree);
  if (peran === "berkas" && mengekspor) periksaBentukPustaka(sumber, pra);
  return { pustaka: peran === "pustaka" || mengekspor, ...susunEkspor(tree, pra.daftarPustaka) };
}

/** Checked before a library is parsed, since its text may be of any size. */
function periksaBentukPustaka(sumber: string, { daftarBlokKlien }: SumberPraProses): void {
  if (sumber.length > BATAS_UKURAN_PUSTAKA) {
    throw new KesalahanPustaka(
      `Berkas pustaka terlalu besar (${sumber.length} karakter; maksimum ${BATAS_UKURAN_PUSTAKA})`,
    );
  }
  if (daftarBlokKlien.length > 0) {
    throw new KesalahanPustaka(
      "Berkas pustaka tidak boleh berisi blok klien { } (pustaka hanya berisi deklarasi yang dibagikan ke kode server)",
      daftarBlokKlien[0].baris,
    );
  }
}

function galatBukanProgram(tree: Program): KesalahanPustaka {
  const pertama = tree.badan.find((p) => "ekspor" in p && p.ekspor === true);
  const posisi = pertama && "posisiEkspor" in pertama ? pertama.posisiEkspor : undefined;
  return new KesalahanPustaka(
    "Berkas ini berisi 'ekspor' sehingga merupakan PUSTAKA: impor lewat pakai { nama } dari \"jalur.indo\"; dari berkas lain. Pustaka tidak dapat dijalankan langsung",
    posisi?.baris,
    posisi?.kolom,
  );
}
