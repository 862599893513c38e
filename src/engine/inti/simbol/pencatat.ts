// The state of one build of a symbol table, and the steps that write into the table: opening scopes,
// registering names, resolving references, refusing. The modules beside this one walk one kind of node
// each and take this state as their first argument.

import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { ALIAS_ANGGOTA } from "../../bahasa/metode.ts";
import type {
  Ekspresi,
  Identifier,
  Pernyataan,
  Posisi,
  Program,
  Sebar,
  TargetPenugasan,
} from "../simpul.ts";
import { gantiSepanjang } from "../sunting.ts";
import { type Ikatan, JangkauanNama } from "./jangkauan.ts";
import {
  type InfoDeklarasi,
  type InfoLabel,
  type JenisDeklarasi,
  type JenisScope,
  type Kemunculan,
  KesalahanSimbol,
  type Resolusi,
  Scope,
  TabelSimbol,
} from "./tabel.ts";

/** Names of the temporaries in generated code. */
const AWALAN_GENERATOR = "__kwg_";

/** The walks that patterns and expressions need of the modules above them. */
export interface Penelusur {
  ekspresi(pencatat: PencatatSimbol, node: Ekspresi | Sebar, scope: Scope): void;
  daftar(pencatat: PencatatSimbol, daftar: Pernyataan[], scope: Scope, awal?: Posisi): void;
}

interface AksesBawaan {
  anggota: string;
  dipanggil: boolean;
  /** The editor's record of the object's name. */
  kemunculan: Kemunculan | null;
}

export class PencatatSimbol {
  readonly tabel: TabelSimbol;
  readonly jangkauan: JangkauanNama;
  /** The editor's list of occurrences; null in strict mode, which keeps none. */
  readonly kemunculan: Kemunculan[] | null;
  /** The classes whose members are being walked. In there a class's name cannot be assigned. */
  readonly kelasTerbuka = new Set<InfoDeklarasi>();
  /** By the object of an access such as `angka.urai_bulat`, which a built-in has. */
  readonly aksesBawaan = new Map<Identifier, AksesBawaan>();
  /** Editor mode: the labels around the statement being walked, innermost last. */
  readonly label: InfoLabel[] = [];
  /**
   * Expressions still to be walked, the next one last. A chain of operators or calls can be far
   * longer than the stack is deep, so only functions, classes and object literals recurse.
   */
  readonly tertunda: (Ekspresi | Sebar)[] = [];
  private readonly penelusur: Penelusur;
  private readonly galat: KesalahanSimbol[] | null;
  private urutan = 0;

  constructor(ast: Program, editor: boolean, penelusur: Penelusur) {
    this.penelusur = penelusur;
    this.tabel = new TabelSimbol(new Scope("global"), ast);
    this.jangkauan = new JangkauanNama(this.tabel.scopeGlobal);
    this.kemunculan = editor ? [] : null;
    this.galat = editor ? [] : null;
    if (this.kemunculan) this.tabel.kemunculan = this.kemunculan;
    if (this.galat) this.tabel.galat = this.galat;
  }

  telusuriEkspresi(node: Ekspresi | Sebar, scope: Scope): void {
    this.penelusur.ekspresi(this, node, scope);
  }

  /** Walks a statement list in a scope that begins at `awal`, or at the list itself. */
  telusuriDaftar(daftar: Pernyataan[], scope: Scope, awal?: Posisi): void {
    this.penelusur.daftar(this, daftar, scope, awal);
  }

  /** One counter for declarations and references, so that comparing two numbers tells which came first. */
  nomorUrut(): number {
    return ++this.urutan;
  }

  /** The last number that was given. */
  get urutanTerakhir(): number {
    return this.urutan;
  }

  /** To be told of names whose value is walked next, or was walked after the number `sebelum`. */
  catatNilai(semua: Iterable<InfoDeklarasi | null>, sebelum = this.urutan): void {
    for (const info of semua) {
      if (info && OBJEK_BAWAAN.has(info.nama)) info.sebelumNilai = sebelum;
    }
  }

  /** Strict mode ends the build with the first refusal; the editor collects them all. */
  lapor(galat: KesalahanSimbol): void {
    if (!this.galat) throw galat;
    this.galat.push(galat);
  }

  scopeBaru(jenis: JenisScope, induk: Scope, asinkron?: boolean): Scope {
    const scope = new Scope(jenis, induk);
    this.jangkauan.buka(scope);
    if (this.kemunculan) scope.asinkron = asinkron === true;
    this.tabel.semuaScope.push(scope);
    return scope;
  }

  /**
   * Declares a name. `di` is the declaring construct, `letakNama` the name itself. After a refusal in
   * the editor the result is the earlier declaration of that name, or null when there is none.
   */
  daftar(
    scope: Scope,
    nama: string,
    jenis: JenisDeklarasi,
    di: Posisi,
    letakNama: Posisi,
    urutan?: number,
  ): InfoDeklarasi | null {
    let info: InfoDeklarasi;
    try {
      info = scope.daftarkan(nama, jenis, di.baris, di.kolom, urutan);
    } catch (galat) {
      if (!(galat instanceof KesalahanSimbol)) throw galat;
      this.lapor(galat);
      const lama = scope.deklarasi.get(nama) ?? null;
      if (lama) this.catatKemunculan(nama, letakNama, "rujukan", lama);
      return lama;
    }
    this.jangkauan.ikat(info, scope);
    if (this.kemunculan) {
      info.namaBaris = letakNama.baris;
      info.namaKolom = letakNama.kolom;
      this.catatKemunculan(nama, letakNama, "deklarasi", info);
    }
    return info;
  }

  catatKemunculan(
    nama: string,
    { baris, kolom }: Posisi,
    peran: Kemunculan["peran"],
    info: Kemunculan["info"],
  ): void {
    this.kemunculan?.push({ nama, baris, kolom, peran, info });
  }

  /** A name used above its declaration is an occurrence of it all the same. */
  tinjauKemunculan(): void {
    for (const kemunculan of this.kemunculan ?? []) {
      const { nama, scope, urutan } = kemunculan;
      if (scope && this.jangkauan.pernahTerlambat(nama)) {
        kemunculan.info = scope.cari(nama, urutan)?.info ?? null;
      }
    }
  }

  /**
   * The name of a built-in that the program itself declares further down is one of its own names. Where that has no
   * value yet, or none with such a method, a member of the built-in stays the built-in's.
   */
  tinjauBawaan(): void {
    const terlambat = [...OBJEK_BAWAAN.keys()].filter((n) => this.jangkauan.pernahTerlambat(n));
    if (terlambat.length === 0) return;
    for (const [node, resolusi] of this.tabel.resolusi) {
      if (resolusi.asal !== "bawaan" || !terlambat.includes(node.nama)) continue;
      const milik = resolusi.scopeReferensi.cari(node.nama, resolusi.urutan);
      if (!milik) continue;
      const akses = this.aksesBawaan.get(node);
      if (akses && apakahMilikBawaan(akses, resolusi.scopeReferensi, milik)) {
        // It keeps its name when the variable gets another one.
        if (akses.kemunculan) akses.kemunculan.scope = undefined;
      } else {
        resolusi.asal = "tidak-terdefinisi";
      }
    }
  }

  /**
   * Resolves a reference against the names declared so far. `objekAkses` tells that it is the object
   * of a member or index access. Returns the editor's record of the occurrence.
   */
  rujuk(node: Identifier, scope: Scope, objekAkses = false): Kemunculan | null {
    const { nama, baris, kolom } = node;
    if (nama.startsWith(AWALAN_GENERATOR)) {
      this.lapor(
        new KesalahanSimbol(
          `"${nama}" diawali "__kwg_": awalan itu dicadangkan untuk keluaran generator Kawung.`,
          baris,
          kolom,
        ),
      );
    }
    const urutan = this.nomorUrut();
    const terjangkau = this.jangkauan.rujuk(nama, scope);
    const diNilainya = terjangkau?.info.urutan === 0 && terjangkau.info.sebelumNilai !== undefined;
    const temuan = diNilainya ? scope.cari(nama, urutan) : terjangkau;
    const resolusi: Resolusi = temuan
      ? { asal: "user", info: temuan.info, scope: temuan.scope, scopeReferensi: scope, urutan }
      : { asal: asalTanpaDeklarasi(nama, scope, objekAkses), scopeReferensi: scope, urutan };
    this.tabel.resolusi.set(node, resolusi);
    if (!this.kemunculan) return null;
    const kemunculan: Kemunculan = {
      nama,
      baris,
      kolom,
      peran: "rujukan",
      info: temuan?.info ?? null,
      scope,
      urutan,
    };
    this.kemunculan.push(kemunculan);
    return kemunculan;
  }

  /** Refuses a target that was walked already and that no assignment may change. */
  validasiTargetAssignment(target: TargetPenugasan): void {
    if (target.tipe !== "Identifier") return;
    const resolusi = this.tabel.resolusiUntuk(target);
    if (resolusi?.asal === "user") {
      this.tolakTargetTetap(resolusi, target);
    } else if (resolusi?.asal === "ini") {
      this.lapor(
        new KesalahanSimbol(
          `"ini" tidak dapat diberi nilai: ia merujuk objek pemanggil fungsi. Untuk mengubah properti, tulis "ini.nama = nilai".`,
          target.baris,
          target.kolom,
        ),
      );
    }
  }

  /** Refuses the assignment at `letak` when the name that it writes keeps its value. */
  tolakTargetTetap(
    { info, scope }: Pick<Ikatan, "info" | "scope">,
    { baris, kolom }: Posisi,
  ): void {
    const pesan = this.pesanTargetTetap(info);
    if (!pesan) return;
    // The declaration of a loop begins with another word.
    const diganti = info.jenis === "tetap" && scope.jenis !== "untuk";
    this.lapor(
      new KesalahanSimbol(pesan, baris, kolom, {
        perbaikan: diganti ? [gantiSepanjang(info, "tetap".length, "ubah")] : undefined,
        judulPerbaikan: `Ubah deklarasi "${info.nama}" menjadi "ubah" (agar dapat diisi ulang)`,
      }),
    );
  }

  private pesanTargetTetap(info: InfoDeklarasi): string | null {
    const { nama, jenis, baris } = info;
    const tempat = baris ? ` (dideklarasikan di baris ${baris})` : "";
    if (jenis === "tetap") {
      return `"${nama}" dideklarasikan dengan "tetap"${tempat} sehingga nilainya tidak bisa diubah lagi. Deklarasikan dengan "ubah" bila memang perlu diubah.`;
    }
    if (jenis === "fungsi") {
      return `"${nama}" adalah nama fungsi${tempat} dan tidak bisa ditimpa dengan assignment.`;
    }
    if (this.kelasTerbuka.has(info)) {
      return `"${nama}" adalah nama kelas${tempat} dan tidak bisa ditimpa dengan assignment di dalam kelas itu sendiri.`;
    }
    return null;
  }
}

/**
 * Above the variable itself nothing has its value yet. A function there may run later: then only a method that the
 * value can't have is the built-in's, as far as the text shows it.
 */
function apakahMilikBawaan(
  { anggota, dipanggil }: AksesBawaan,
  dari: Scope,
  { info, scope }: { info: InfoDeklarasi; scope: Scope },
): boolean {
  if (!apakahDiFungsi(dari, scope)) return true;
  if (!dipanggil || info.nodeNilai?.tipe === "Baru") return false;
  return info.nodeNilai?.tipe === "Objek"
    ? !info.nodeNilai.properti.some((satu) => "kunci" in satu && satu.kunci === anggota)
    : !ALIAS_ANGGOTA.has(anggota);
}

function apakahDiFungsi(dalam: Scope, luar: Scope): boolean {
  for (let scope: Scope | null = dalam; scope && scope !== luar; scope = scope.induk) {
    if (scope.jenis === "fungsi") return true;
  }
  return false;
}

function asalTanpaDeklarasi(
  nama: string,
  scope: Scope,
  objekAkses: boolean,
): "bawaan" | "induk" | "ini" | "tidak-terdefinisi" {
  if (OBJEK_BAWAAN.has(nama)) return "bawaan";
  if (nama === "induk" && objekAkses && scopePenerima(scope)?.metodeObjek) return "induk";
  if (nama === "ini" && scopePenerima(scope)) return "ini";
  return "tidak-terdefinisi";
}

/** The scope of the function whose receiver `ini` means: arrow functions have none of their own. */
function scopePenerima(mulai: Scope): Scope | null {
  let scope: Scope | null = mulai;
  while (scope && (scope.jenis !== "fungsi" || scope.panah)) scope = scope.induk;
  return scope;
}
