// Walks over the syntax tree. Every walk is pre-order: a node comes before everything inside it, and
// the contents of its fields follow in the order in which the record was built.

import { type Bertahap, sekaligus } from "../util/bertahap.ts";
import type { Ekspresi, Program, Sebar, Simpul, TipeSimpul } from "./simpul.ts";

export type Kunjungan = (simpul: Simpul) => void;

/** All nodes of a program, in visiting order. */
interface DaftarSimpul {
  semua: Simpul[];
  perJenis: Map<string, Simpul[]>;
}

/** Lives as long as the tree: every rule of every analysis reads the same lists. */
const daftarProgram = new WeakMap<Program, DaftarSimpul>();

/**
 * Calls `kunjungi` for every node that can be reached from `node`, which may be a node, a list or any
 * other value. A program is walked as it was when it was first walked.
 */
export function telusuri(node: unknown, kunjungi: Kunjungan): void {
  if (typeof node !== "object" || node === null) return;
  if (!apakahSimpul(node)) {
    kunjungiIsi(node, (simpul) => telusuri(simpul, kunjungi));
  } else if (node.tipe === "Program") {
    for (const simpul of daftarDari(node).semua) kunjungi(simpul);
  } else {
    kunjungi(node);
    kunjungiAnak(node, (anak) => telusuri(anak, kunjungi));
  }
}

/** The nodes of one kind, in visiting order. Costs nothing once the program was walked. */
export function simpulBerjenis<J extends TipeSimpul>(
  program: Program,
  jenis: J,
): readonly Extract<Simpul, { tipe: J }>[] {
  const sejenis = daftarDari(program).perJenis.get(jenis) ?? [];
  return sejenis as Extract<Simpul, { tipe: J }>[];
}

/** The positional argument at a place, or null: after a spread the places are unknown. */
export function argumenKe(
  panggilan: { argumen?: readonly (Ekspresi | Sebar)[] },
  indeks: number,
): Ekspresi | null {
  const argumen = panggilan.argumen ?? [];
  for (let i = 0; i < indeks; i++) if (argumen[i]?.tipe === "Sebar") return null;
  const hasil = argumen[indeks];
  return !hasil || hasil.tipe === "Sebar" ? null : hasil;
}

/**
 * Calls `kunjungi` for the nodes directly inside a node. The kinds that fill most programs have a
 * branch of their own, which is several times faster than asking a record for its fields.
 */
export function kunjungiAnak(simpul: Simpul, kunjungi: Kunjungan): void {
  switch (simpul.tipe) {
    case "Identifier":
    case "String":
    case "Angka":
    case "Boolean":
    case "NilaiKosong":
    case "TemplateTeks":
    case "HtmlTeks":
    case "PolaNama":
    case "Berhenti":
    case "Lanjut":
      return;
    case "AksesAnggota":
      kunjungi(simpul.objek);
      return;
    case "Panggilan":
      kunjungi(simpul.pemanggil);
      kunjungiDaftar(simpul.argumen, kunjungi);
      for (const argumen of simpul.argumenBernama) kunjungi(argumen.nilai);
      return;
    case "EkspresiStatement":
    case "RantaiOpsional":
    case "TemplateEkspresi":
    case "HtmlEkspresi":
      kunjungi(simpul.ekspresi);
      return;
    case "Biner":
      kunjungi(simpul.kiri);
      kunjungi(simpul.kanan);
      return;
    case "Deklarasi":
    case "Lempar":
    case "Sebar":
      kunjungi(simpul.nilai);
      return;
    case "Kembalikan":
      if (simpul.nilai) kunjungi(simpul.nilai);
      return;
    case "Assignment":
    case "AssignmentGabungan":
      // The step of a counting loop names its variable instead of holding a target.
      if ("target" in simpul) kunjungi(simpul.target);
      kunjungi(simpul.nilai);
      return;
    case "Pembaruan":
      kunjungi(simpul.target);
      return;
    case "DeklarasiPola":
      kunjungi(simpul.pola);
      kunjungi(simpul.nilai);
      return;
    case "AksesIndeks":
      kunjungi(simpul.objek);
      kunjungi(simpul.indeks);
      return;
    case "Unary":
      kunjungi(simpul.operand);
      return;
    case "Kondisional":
      kunjungi(simpul.kondisi);
      kunjungi(simpul.jikaBenar);
      kunjungi(simpul.jikaSalah);
      return;
    case "Baru":
      kunjungi(simpul.pemanggil);
      kunjungiDaftar(simpul.argumen, kunjungi);
      return;
    case "Objek":
      for (const properti of simpul.properti) {
        // A computed key is the only key that is an expression.
        if ("kunci" in properti && typeof properti.kunci === "object") kunjungi(properti.kunci);
        kunjungi(properti.nilai);
      }
      return;
    case "Array":
      kunjungiDaftar(simpul.elemen, kunjungi);
      return;
    case "FungsiEkspresi":
    case "DeklarasiFungsi":
      if (simpul.nilaiAwal) kunjungiDaftar(simpul.nilaiAwal, kunjungi);
      if (simpul.polaParameter) kunjungiDaftar(simpul.polaParameter, kunjungi);
      kunjungiDaftar(simpul.badan, kunjungi);
      return;
    case "TemplateLiteral":
    case "HtmlTemplate":
      kunjungiDaftar(simpul.bagian, kunjungi);
      return;
    case "Jika":
      kunjungi(simpul.kondisi);
      kunjungiDaftar(simpul.badanJika, kunjungi);
      if (simpul.cabangLain) kunjungi(simpul.cabangLain);
      return;
    case "DeklarasiKelas":
    case "KelasEkspresi":
      if (simpul.turunan) kunjungi(simpul.turunan);
      for (const anggota of simpul.anggota) {
        if ("kunci" in anggota && typeof anggota.kunci === "object") kunjungi(anggota.kunci);
        if ("nilai" in anggota && anggota.nilai) kunjungi(anggota.nilai);
        if ("badan" in anggota) kunjungiDaftar(anggota.badan, kunjungi);
      }
      return;
    case "PolaObjek":
      for (const { kunci, target, nilaiAwal } of simpul.properti) {
        if (typeof kunci === "object") kunjungi(kunci);
        kunjungi(target);
        if (nilaiAwal) kunjungi(nilaiAwal);
      }
      if (simpul.sisa) kunjungi(simpul.sisa);
      return;
    default:
      kunjungiIsi(simpul, kunjungi);
  }
}

/** The same for any record or list: its nodes, and those in the lists and plain records inside it. */
function kunjungiIsi(nilai: object, kunjungi: Kunjungan): void {
  if (Array.isArray(nilai)) {
    for (const isi of nilai) kunjungiNilai(isi, kunjungi);
  } else {
    for (const medan in nilai) kunjungiNilai(nilai[medan as keyof typeof nilai], kunjungi);
  }
}

function kunjungiNilai(nilai: unknown, kunjungi: Kunjungan): void {
  if (typeof nilai !== "object" || nilai === null) return;
  if (apakahSimpul(nilai)) kunjungi(nilai);
  else kunjungiIsi(nilai, kunjungi);
}

function kunjungiDaftar(daftar: readonly (Simpul | null)[], kunjungi: Kunjungan): void {
  for (let i = 0; i < daftar.length; i++) {
    const simpul = daftar[i];
    if (simpul) kunjungi(simpul);
  }
}

/** Walks a long program one statement a step, so that the first that asks for its nodes need not. */
export function* telusuriDahulu(program: Program): Bertahap<void> {
  if (!daftarProgram.has(program)) daftarProgram.set(program, yield* ratakan(program));
}

function daftarDari(program: Program): DaftarSimpul {
  let daftar = daftarProgram.get(program);
  if (!daftar) {
    daftar = sekaligus(ratakan(program));
    daftarProgram.set(program, daftar);
  }
  return daftar;
}

function* ratakan(program: Program): Bertahap<DaftarSimpul> {
  const semua: Simpul[] = [program];
  const perJenis = new Map<string, Simpul[]>([[program.tipe, [program]]]);
  const kumpulkan = (simpul: Simpul): void => {
    semua.push(simpul);
    const sejenis = perJenis.get(simpul.tipe);
    if (sejenis) sejenis.push(simpul);
    else perJenis.set(simpul.tipe, [simpul]);
    kunjungiAnak(simpul, kumpulkan);
  };
  for (const pernyataan of program.badan) {
    kumpulkan(pernyataan);
    yield;
  }
  return { semua, perJenis };
}

function apakahSimpul(nilai: object): nilai is Simpul {
  return "tipe" in nilai && typeof nilai.tipe === "string";
}
