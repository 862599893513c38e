// Walks over the syntax tree. Every walk is pre-order: a node comes before everything inside it, and
// the contents of its fields follow in the order in which the record was built.

import type {
  AnggotaKelas,
  Ekspresi,
  KunciAnggota,
  Program,
  Properti,
  PropertiPola,
  Sebar,
  Simpul,
  TipeSimpul,
} from "../../inti/simpul.ts";

export type Kunjungan = (simpul: Simpul) => void;

/** All nodes of a program. A node's place is its index in `semua`. */
export interface Pohon {
  /** In visiting order, the program first. */
  semua: readonly Simpul[];
  /** For each node the place after the last node inside it. */
  akhir: readonly number[];
  /** The places of each kind, ascending. */
  tempatJenis: ReadonlyMap<string, readonly number[]>;
}

/** Lives as long as the tree: every rule of every analysis reads the same list. */
const pohonProgram = new WeakMap<Program, Pohon>();

/**
 * Calls `kunjungi` for every node that can be reached from `node`, which may be a node, a list or any
 * other value. A program is walked as it was when it was first walked.
 */
export function telusuri(node: unknown, kunjungi: Kunjungan): void {
  if (typeof node !== "object" || node === null) return;
  if (!apakahSimpul(node)) {
    for (const isi of Object.values(node)) telusuri(isi, kunjungi);
    return;
  }
  if (node.tipe === "Program") {
    for (const simpul of pohonDari(node).semua) kunjungi(simpul);
    return;
  }
  kunjungi(node);
  kunjungiAnak(node, (anak) => telusuri(anak, kunjungi));
}

/** The nodes of the program in one list; built on the first call. */
export function pohonDari(program: Program): Pohon {
  let pohon = pohonProgram.get(program);
  if (!pohon) {
    pohon = ratakan(program);
    pohonProgram.set(program, pohon);
  }
  return pohon;
}

/** The nodes of the given kinds, in visiting order. Costs no more than their number. */
export function simpulBerjenis<J extends TipeSimpul>(
  program: Program,
  ...jenis: J[]
): Extract<Simpul, { tipe: J }>[] {
  const pohon = pohonDari(program);
  return tempatBerjenis(pohon, ...jenis).map(
    (tempat) => pohon.semua[tempat] as Extract<Simpul, { tipe: J }>,
  );
}

/** The places of the nodes of the given kinds, ascending. */
export function tempatBerjenis(pohon: Pohon, ...jenis: TipeSimpul[]): readonly number[] {
  const daftar = jenis.map((j) => pohon.tempatJenis.get(j) ?? []);
  return daftar.length === 1 ? (daftar[0] ?? []) : daftar.flat().sort((a, b) => a - b);
}

/** The places of an ascending list from `awal` up to, not including, `akhir`. */
export function tempatAntara(tempat: readonly number[], awal: number, akhir: number): number[] {
  return tempat.slice(batasBawah(tempat, awal), batasBawah(tempat, akhir));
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
 * Calls `kunjungi` for the nodes directly inside a node. One branch for each kind, since reading the
 * fields by name is several times faster than asking each record which fields it has.
 */
export function kunjungiAnak(simpul: Simpul, kunjungi: Kunjungan): void {
  switch (simpul.tipe) {
    case "Identifier":
    case "String":
    case "Angka":
    case "AngkaBesar":
    case "Boolean":
    case "NilaiKosong":
    case "LiteralRegex":
    case "NamaPrivat":
    case "TemplateTeks":
    case "HtmlTeks":
    case "PolaNama":
    case "Induk":
    case "Berhenti":
    case "Lanjut":
    case "Awakutu":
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
    case "Hasilkan":
      kunjungiBila(simpul.nilai, kunjungi);
      return;
    case "Assignment":
      // The step of a counting loop names its variable instead of holding a target.
      if ("target" in simpul) kunjungi(simpul.target);
      kunjungi(simpul.nilai);
      return;
    case "AssignmentGabungan":
      kunjungi(simpul.target);
      kunjungi(simpul.nilai);
      return;
    case "Pembaruan":
      kunjungi(simpul.target);
      return;
    case "DeklarasiPola":
    case "AssignmentPola":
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
    case "Objek":
      for (const properti of simpul.properti) {
        kunjungiKunci(properti, kunjungi);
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
    case "Baru":
      kunjungi(simpul.pemanggil);
      kunjungiDaftar(simpul.argumen, kunjungi);
      return;
    case "PanggilanInduk":
      kunjungiDaftar(simpul.argumen, kunjungi);
      return;
    case "Jika":
      kunjungi(simpul.kondisi);
      kunjungiDaftar(simpul.badanJika, kunjungi);
      kunjungiBila(simpul.cabangLain, kunjungi);
      return;
    case "Program":
    case "Blok":
      kunjungiDaftar(simpul.badan, kunjungi);
      return;
    case "Coba":
      kunjungiDaftar(simpul.badan, kunjungi);
      if (simpul.tangkap) {
        kunjungiBila(simpul.tangkap.pola, kunjungi);
        kunjungiDaftar(simpul.tangkap.badan, kunjungi);
      }
      if (simpul.akhirnya) kunjungiDaftar(simpul.akhirnya.badan, kunjungi);
      return;
    case "Untuk":
      kunjungi(simpul.inisialisasi);
      kunjungi(simpul.kondisi);
      kunjungi(simpul.langkah);
      kunjungiDaftar(simpul.badan, kunjungi);
      return;
    case "UntukDari":
    case "UntukDalam":
      kunjungiBila(simpul.pola, kunjungi);
      kunjungi(simpul.sumber);
      kunjungiDaftar(simpul.badan, kunjungi);
      return;
    case "Selama":
      kunjungi(simpul.kondisi);
      kunjungiDaftar(simpul.badan, kunjungi);
      return;
    case "LakukanSelama":
      kunjungiDaftar(simpul.badan, kunjungi);
      kunjungi(simpul.kondisi);
      return;
    case "Pilih":
      kunjungi(simpul.diskriminan);
      for (const klausa of simpul.klausa) {
        if (klausa.jenis === "kasus") kunjungi(klausa.nilai);
        kunjungiDaftar(klausa.badan, kunjungi);
      }
      return;
    case "Berlabel":
      kunjungi(simpul.pernyataan);
      return;
    case "DeklarasiKelas":
    case "KelasEkspresi":
      kunjungiBila(simpul.turunan, kunjungi);
      for (const anggota of simpul.anggota) kunjungiAnggota(anggota, kunjungi);
      return;
    case "PolaLarik":
      for (const elemen of simpul.elemen) {
        if (!elemen) continue;
        kunjungi(elemen.target);
        kunjungiBila(elemen.nilaiAwal, kunjungi);
      }
      kunjungiBila(simpul.sisa, kunjungi);
      return;
    case "PolaObjek":
      for (const properti of simpul.properti) {
        kunjungiKunci(properti, kunjungi);
        kunjungi(properti.target);
        kunjungiBila(properti.nilaiAwal, kunjungi);
      }
      kunjungiBila(simpul.sisa, kunjungi);
      return;
    case "Galat":
      kunjungiBila(simpul.deklarasiPola?.pola, kunjungi);
      return;
  }
}

function ratakan(program: Program): Pohon {
  const semua: Simpul[] = [];
  const akhir: number[] = [];
  const tempatJenis = new Map<string, number[]>();
  const kumpulkan = (simpul: Simpul): void => {
    const tempat = semua.length;
    semua.push(simpul);
    akhir.push(0);
    const sejenis = tempatJenis.get(simpul.tipe);
    if (sejenis) sejenis.push(tempat);
    else tempatJenis.set(simpul.tipe, [tempat]);
    kunjungiAnak(simpul, kumpulkan);
    akhir[tempat] = semua.length;
  };
  kumpulkan(program);
  return { semua, akhir, tempatJenis };
}

function apakahSimpul(nilai: object): nilai is Simpul {
  return "tipe" in nilai && typeof nilai.tipe === "string";
}

function kunjungiBila(simpul: Simpul | null | undefined, kunjungi: Kunjungan): void {
  if (simpul) kunjungi(simpul);
}

function kunjungiDaftar(daftar: readonly (Simpul | null)[], kunjungi: Kunjungan): void {
  for (let i = 0; i < daftar.length; i++) kunjungiBila(daftar[i], kunjungi);
}

/** A computed key is the only key that is an expression. */
function kunjungiKunci(
  properti: Properti | PropertiPola | KunciAnggota,
  kunjungi: Kunjungan,
): void {
  if ("kunci" in properti && typeof properti.kunci === "object") kunjungi(properti.kunci);
}

function kunjungiAnggota(anggota: AnggotaKelas, kunjungi: Kunjungan): void {
  if (anggota.jenis === "blokStatis") {
    kunjungiDaftar(anggota.badan, kunjungi);
  } else if (anggota.jenis !== "galat") {
    kunjungiKunci(anggota, kunjungi);
    kunjungiBila(anggota.nilai, kunjungi);
  }
}

/** The first index whose place is at least `batas`. */
function batasBawah(tempat: readonly number[], batas: number): number {
  let awal = 0;
  let akhir = tempat.length;
  while (awal < akhir) {
    const tengah = (awal + akhir) >> 1;
    if ((tempat[tengah] ?? 0) < batas) awal = tengah + 1;
    else akhir = tengah;
  }
  return awal;
}
