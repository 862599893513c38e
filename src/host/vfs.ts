/**
 * The in-memory file system on which the engine works inside the app. Everything below the
 * backend's root goes to the device before a changing call returns, and is read from there on
 * first use. There are no symbolic links and no permissions.
 *
 * Folders such as "node_modules" stay folded there: memory holds nothing of what is in them, and every
 * question about it goes to the device.
 */
import { FOLDER_BESAR } from "../engine/util/folder-besar.ts";
import type { ReadText, TreeChild } from "../platform/device-protocol.ts";
import { dirname, join, resolve } from "./shims/path.ts";

export type KodeGalat = "ENOENT" | "EISDIR" | "ENOTDIR" | "EEXIST" | "ENOTEMPTY" | "EROFS";

/** Relative path → text. */
export type IsiMount = Record<string, string>;

/** Where the files below `root` really are. Paths are relative to `root`; "." is all of it. */
export interface Backend {
  root: string;
  /** Gives the size and time under which the next listing will show the file. */
  write(jalur: string, teks: string): StatusDisk;
  mkdir(jalur: string): void;
  remove(jalur: string): void;
  rename(dari: string, ke: string): void;
  /** One file of any content, to a place where nothing is yet. */
  copy(dari: string, ke: string): StatusDisk;
  /** One unit per byte when the file is no text; null when it is gone. */
  read(jalur: string): string | null;
  readBytes(jalur: string): Uint8Array | null;
  /** All that is really in one folder; null when it is gone. */
  list(jalur: string): readonly TreeChild[] | null;
  /** Many files in one request, for which nobody has to wait. */
  texts(jalur: readonly string[]): Promise<readonly ReadText[]>;
}

export interface StatusDisk {
  /** In bytes. */
  size: number;
  mtime: number;
}

export interface EntriMalas extends StatusDisk {
  path: string;
}

/** Hears the file whose text was replaced, or null when files or folders may have come or gone. */
export type PendengarVfs = (jalur: string | null) => void;

export interface StatusBerkas {
  size: number;
  mtimeMs: number;
  mode: number;
  isFile(): boolean;
  isDirectory(): boolean;
  isSymbolicLink(): boolean;
}

export interface EntriFolder {
  name: string;
  /** In bytes; 0 for all but files. */
  readonly size: number;
  isFile(): boolean;
  isDirectory(): boolean;
  isSymbolicLink(): boolean;
}

export type OpsiTulis = string | { encoding?: string; flag?: string; mode?: number };

interface Berkas {
  jenis: "berkas";
  /** null until a lazily listed file is read. */
  teks: string | null;
  /** The text came from the backend, so the bytes must come from there too. */
  dariBackend: boolean;
  /** In bytes; null when it has to be counted from the text. */
  ukuran: number | null;
  mtimeMs: number;
}

interface Folder {
  jenis: "folder";
  anak: Map<string, Simpul>;
  mtimeMs: number;
  /** Only the device knows what is in it. */
  terlipat: boolean;
}

type Simpul = Berkas | Folder;

const MODE_BERKAS = 0o644;
const PESAN: Record<KodeGalat, string> = {
  ENOENT: "berkas atau folder tidak ada",
  EISDIR: "ini folder, bukan berkas",
  ENOTDIR: "ini berkas, bukan folder",
  EEXIST: "sudah ada",
  ENOTEMPTY: "folder tidak kosong",
  EROFS: "hanya-baca (milik engine)",
};

export class KesalahanVfs extends Error {
  readonly code: KodeGalat;
  readonly path: string;
  constructor(kode: KodeGalat, jalur: string) {
    super(`${kode}: ${PESAN[kode]}, "${jalur}"`);
    this.name = "KesalahanVfs";
    this.code = kode;
    this.path = jalur;
  }
}

export class Vfs {
  readonly fs: FasadVfs;
  private readonly akar: Folder = folderBaru();
  private readonly titikMount = new Set<string>();
  private readonly pendengar = new Set<PendengarVfs>();
  private backend: Backend | null = null;

  constructor() {
    this.fs = buatFasad(() => this);
  }

  subscribe(fungsi: PendengarVfs): () => void {
    this.pendengar.add(fungsi);
    return () => {
      this.pendengar.delete(fungsi);
    };
  }

  setBackend(backend: Backend): void {
    this.backend = { ...backend, root: resolve(backend.root) };
  }

  /** The engine's texts, in place of those that it had there. Nobody else can change them. */
  mount(titik: string, isi: IsiMount): void {
    const tujuan = resolve(titik);
    this.titikMount.add(tujuan);
    this.folderDenganInduk(tujuan).anak.clear();
    for (const [rel, teks] of Object.entries(isi)) {
      const jalur = resolve(tujuan, rel);
      this.folderDenganInduk(dirname(jalur)).anak.set(namaAkhir(jalur), berkasBaru(teks));
    }
  }

  // Whole trees.

  listFiles(root: string): string[] {
    return this.daftar(root, "berkas");
  }

  listDirs(root: string): string[] {
    return this.daftar(root, "folder");
  }

  snapshotTree(root: string): { files: IsiMount; dirs: string[] } {
    const files: IsiMount = {};
    for (const rel of this.listFiles(root)) files[rel] = this.readText(join(resolve(root), rel));
    return { files, dirs: this.listDirs(root) };
  }

  /**
   * Takes the tree as the device lists it. A text that was read or written before stays only while
   * the device shows its file with the same size and time.
   */
  replaceTreeLazy(root: string, entri: readonly EntriMalas[], folder: readonly string[]): void {
    const tujuan = resolve(root);
    const akar = this.folderDenganInduk(tujuan);
    const lama: Folder = { ...akar };
    akar.anak = new Map();
    for (const rel of folder) this.folderDenganInduk(resolve(tujuan, rel));
    for (const satu of entri) {
      const { path, size, mtime } = satu;
      const dulu = cariDari(lama, path.split("/"));
      const sama = dulu?.jenis === "berkas" && dulu.ukuran === size && dulu.mtimeMs === mtime;
      this.simpan(resolve(tujuan, path), sama ? dulu : berkasMalas(satu));
    }
    this.beriTahu();
  }

  // Single files and folders.

  exists(jalur: string): boolean {
    return this.simpulDi(resolve(jalur)) !== null;
  }

  readText(jalur: string): string {
    const mutlak = resolve(jalur);
    return this.teksDari(this.berkasDi(mutlak), mutlak);
  }

  /** The text when it is in memory; null when it would have to be read first, or without a file. */
  loadedText(jalur: string): string | null {
    const simpul = this.cari(resolve(jalur));
    return simpul?.jenis === "berkas" ? simpul.teks : null;
  }

  readBytes(jalur: string): Uint8Array {
    const mutlak = resolve(jalur);
    const berkas = this.berkasDi(mutlak);
    const rel = this.relBackend(mutlak);
    if (!berkas.dariBackend || rel === null) return new TextEncoder().encode(berkas.teks ?? "");
    const byte = this.backend?.readBytes(rel);
    if (!byte) throw new KesalahanVfs("ENOENT", mutlak);
    return byte;
  }

  /**
   * Texts of many files in the given order. Memory keeps none of them, and nothing but the caller
   * waits.
   */
  async texts(jalur: readonly string[]): Promise<ReadText[]> {
    const hasil = jalur.map((satu) => this.teksDiMemori(resolve(satu)));
    const diPerangkat = hasil.flatMap((satu, i) =>
      satu === null ? (this.relBackend(resolve(jalur[i])) ?? []) : [],
    );
    const dibaca = diPerangkat.length > 0 ? await this.backend?.texts(diPerangkat) : [];
    const antrean = (dibaca ?? [])[Symbol.iterator]();
    return hasil.map((satu) => satu ?? antrean.next().value ?? { error: "tidak ada jawaban" });
  }

  /** Creates or replaces a file, with the folders above it. */
  writeText(jalur: string, teks: string): void {
    const mutlak = resolve(jalur);
    this.tolakHanyaBaca(mutlak);
    this.periksaInduk(mutlak, true);
    this.tulis(mutlak, teks);
  }

  remove(jalur: string): void {
    this.hapus(jalur, { recursive: true });
  }

  /** @internal for the facade: like `writeText`, but the parent must be there. */
  tulisBerkas(jalur: string, teks: string, eksklusif: boolean): void {
    const mutlak = resolve(jalur);
    if (eksklusif && this.simpulDi(mutlak)) throw new KesalahanVfs("EEXIST", mutlak);
    this.tolakHanyaBaca(mutlak);
    this.periksaInduk(mutlak, false);
    this.tulis(mutlak, teks);
  }

  buatFolder(jalur: string, denganInduk: boolean): void {
    const mutlak = resolve(jalur);
    const ada = this.simpulDi(mutlak);
    if (ada && (!denganInduk || ada.jenis === "berkas")) throw new KesalahanVfs("EEXIST", mutlak);
    if (ada) return;
    this.tolakHanyaBaca(mutlak);
    this.periksaInduk(mutlak, denganInduk);
    const rel = this.relBackend(mutlak);
    if (rel !== null) this.backend?.mkdir(rel);
    this.folderDenganInduk(mutlak);
    this.beriTahuTentang(mutlak);
  }

  hapus(jalur: string, opsi: { recursive?: boolean; force?: boolean }): void {
    const mutlak = resolve(jalur);
    const simpul = this.simpulDi(mutlak);
    if (!simpul) {
      if (opsi.force) return;
      throw new KesalahanVfs("ENOENT", mutlak);
    }
    if (simpul.jenis === "folder" && !opsi.recursive) throw new KesalahanVfs("EISDIR", mutlak);
    this.tolakHanyaBaca(mutlak, true);
    if (this.backend && berisi(mutlak, this.backend.root)) {
      this.backend.remove(".");
    } else {
      const rel = this.relBackend(mutlak);
      if (rel !== null) this.backend?.remove(rel);
    }
    // The workspace root itself stays: emptying it is what removing it means.
    if (simpul.jenis === "folder" && (mutlak === "/" || mutlak === this.backend?.root)) {
      simpul.anak.clear();
    } else {
      this.folderInduk(mutlak)?.anak.delete(namaAkhir(mutlak));
    }
    this.beriTahuTentang(mutlak);
  }

  gantiNama(dari: string, ke: string): void {
    const asal = resolve(dari);
    const tujuan = resolve(ke);
    const simpul = this.simpulDi(asal);
    if (!simpul) throw new KesalahanVfs("ENOENT", asal);
    if (asal === tujuan) return;
    this.tolakHanyaBaca(asal, true);
    this.tolakHanyaBaca(tujuan, true);
    if (berisi(asal, tujuan)) {
      throw new Error(`Folder "${asal}" tidak dapat dipindahkan ke dalam dirinya sendiri.`);
    }
    this.periksaInduk(tujuan, false);
    const sasaran = this.simpulDi(tujuan);
    if (sasaran?.jenis === "folder") {
      if (simpul.jenis === "berkas") throw new KesalahanVfs("EISDIR", tujuan);
      if (this.isiFolder(tujuan).length > 0) throw new KesalahanVfs("ENOTEMPTY", tujuan);
    } else if (sasaran && simpul.jenis === "folder") {
      throw new KesalahanVfs("ENOTDIR", tujuan);
    }
    this.gantiNamaDiBackend(asal, tujuan);
    this.folderInduk(asal)?.anak.delete(namaAkhir(asal));
    const melipat = simpul.jenis === "folder" && this.dilipat(tujuan);
    this.simpan(tujuan, melipat ? folderBaru(true) : simpul);
    this.beriTahu();
  }

  /** One file, in place of the one that is there. What lies on the device does not pass through memory. */
  salin(dari: string, ke: string): void {
    const asal = resolve(dari);
    const tujuan = resolve(ke);
    const berkas = this.berkasDi(asal);
    const relAsal = this.relBackend(asal);
    const relTujuan = this.relBackend(tujuan);
    if (!this.backend || relAsal === null || relTujuan === null) {
      this.tulisBerkas(tujuan, this.teksDari(berkas, asal), false);
      return;
    }
    if (asal === tujuan) return;
    const lama = this.simpulDi(tujuan);
    if (lama?.jenis === "folder") throw new KesalahanVfs("EISDIR", tujuan);
    this.periksaInduk(tujuan, false);
    if (lama) this.backend.remove(relTujuan);
    this.simpan(tujuan, berkasMalas(this.backend.copy(relAsal, relTujuan)));
    this.beriTahuTentang(tujuan);
  }

  status(jalur: string): StatusBerkas | null {
    const mutlak = resolve(jalur);
    const simpul = this.simpulDi(mutlak);
    if (!simpul) return null;
    const folder = simpul.jenis === "folder";
    return {
      size: folder ? 0 : this.ukuran(simpul, mutlak),
      mtimeMs: simpul.mtimeMs,
      mode: MODE_BERKAS,
      isFile: () => !folder,
      isDirectory: () => folder,
      isSymbolicLink: () => false,
    };
  }

  isiFolder(jalur: string): EntriFolder[] {
    const mutlak = resolve(jalur);
    const simpul = this.simpulDi(mutlak);
    if (!simpul) throw new KesalahanVfs("ENOENT", mutlak);
    if (simpul.jenis === "berkas") throw new KesalahanVfs("ENOTDIR", mutlak);
    if (simpul.terlipat) return this.isiNyata(mutlak);
    const ukuran = (name: string, anak: Simpul) =>
      anak.jenis === "berkas" ? this.ukuran(anak, join(mutlak, name)) : 0;
    return urut(simpul).map(([name, anak]) => ({
      name,
      get size() {
        return ukuran(name, anak);
      },
      isFile: () => anak.jenis === "berkas",
      isDirectory: () => anak.jenis === "folder",
      isSymbolicLink: () => false,
    }));
  }

  /** Like `isiFolder`, with all that a listing of the project leaves out: links, names like twins. */
  isiNyata(jalur: string): EntriFolder[] {
    const mutlak = resolve(jalur);
    if (!this.backend || !berisi(this.backend.root, mutlak)) return this.isiFolder(mutlak);
    const isi = this.backend.list(this.relBackend(mutlak) ?? ".");
    if (!isi) throw new KesalahanVfs("ENOENT", mutlak);
    return isi
      .map(({ name, kind, size }) => ({
        name,
        size,
        isFile: () => kind === "file",
        isDirectory: () => kind === "dir",
        isSymbolicLink: () => kind !== "file" && kind !== "dir",
      }))
      .sort((a, b) => (a.name < b.name ? -1 : 1));
  }

  // Backend first, memory second: a write that fails changes nothing.

  private tulis(mutlak: string, teks: string): void {
    const lama = this.cari(mutlak);
    if (lama?.jenis === "folder") throw new KesalahanVfs("EISDIR", mutlak);
    const rel = this.relBackend(mutlak);
    const status = rel === null ? undefined : this.backend?.write(rel, teks);
    this.simpan(mutlak, berkasBaru(teks, status));
    this.beriTahuTentang(mutlak, lama ? mutlak : null);
  }

  private gantiNamaDiBackend(asal: string, tujuan: string): void {
    if (!this.backend) return;
    const { root } = this.backend;
    if (berisi(asal, root) || berisi(tujuan, root)) {
      throw new Error("Folder workspace tidak dapat dipindahkan atau ditimpa.");
    }
    const dari = this.relBackend(asal);
    const ke = this.relBackend(tujuan);
    if ((dari === null) !== (ke === null)) {
      throw new Error("Berkas tidak dapat dipindahkan ke luar atau ke dalam folder workspace.");
    }
    if (dari !== null && ke !== null) this.backend.rename(dari, ke);
  }

  private teksDari(berkas: Berkas, mutlak: string): string {
    if (berkas.teks !== null) return berkas.teks;
    const rel = this.relBackend(mutlak);
    const teks = rel === null ? null : (this.backend?.read(rel) ?? null);
    if (teks === null) throw new KesalahanVfs("ENOENT", mutlak);
    berkas.teks = teks;
    return teks;
  }

  /** Null for what the device has to tell. */
  private teksDiMemori(mutlak: string): ReadText | null {
    const simpul = this.cari(mutlak);
    if (simpul?.jenis === "berkas" && simpul.teks !== null && !simpul.dariBackend) {
      return simpul.teks.includes("\0") ? { binary: true } : { text: simpul.teks };
    }
    return this.relBackend(mutlak) === null
      ? { error: new KesalahanVfs("ENOENT", mutlak).message }
      : null;
  }

  private ukuran(berkas: Berkas, mutlak: string): number {
    berkas.ukuran ??= panjangUtf8(this.teksDari(berkas, mutlak));
    return berkas.ukuran;
  }

  private berkasDi(mutlak: string): Berkas {
    const simpul = this.simpulDi(mutlak);
    if (!simpul) throw new KesalahanVfs("ENOENT", mutlak);
    if (simpul.jenis === "folder") throw new KesalahanVfs("EISDIR", mutlak);
    return simpul;
  }

  private simpulDi(mutlak: string): Simpul | null {
    return this.cari(mutlak) ?? this.cariDalamLipatan(mutlak);
  }

  private cari(mutlak: string): Simpul | null {
    return cariDari(this.akar, segmen(mutlak));
  }

  private cariDalamLipatan(mutlak: string): Simpul | null {
    if (!this.dalamLipatan(mutlak)) return null;
    const isi = this.backend?.list(this.relBackend(dirname(mutlak)) ?? ".");
    const entri = isi?.find(({ name }) => name === namaAkhir(mutlak));
    if (entri?.kind === "dir" || entri?.kind === "symlink") return folderBaru(true);
    return entri?.kind === "file" ? berkasMalas(entri) : null;
  }

  private dalamLipatan(mutlak: string): boolean {
    let simpul: Simpul | undefined = this.akar;
    for (const nama of segmen(dirname(mutlak))) {
      if (simpul?.jenis !== "folder") return false;
      if (simpul.terlipat) return true;
      simpul = simpul.anak.get(nama);
    }
    return simpul?.jenis === "folder" && simpul.terlipat;
  }

  private folderInduk(mutlak: string): Folder | null {
    const induk = this.cari(dirname(mutlak));
    return induk?.jenis === "folder" ? induk : null;
  }

  /** Stops at a folded folder, which holds nothing. */
  private folderDenganInduk(mutlak: string): Folder {
    let folder = this.akar;
    let jalur = "";
    for (const nama of segmen(mutlak)) {
      if (folder.terlipat) break;
      jalur += `/${nama}`;
      let anak = folder.anak.get(nama);
      if (!anak) {
        anak = folderBaru(this.dilipat(jalur));
        folder.anak.set(nama, anak);
      }
      if (anak.jenis === "berkas") throw new KesalahanVfs("ENOTDIR", mutlak);
      folder = anak;
    }
    return folder;
  }

  private simpan(mutlak: string, simpul: Simpul): void {
    const induk = this.folderDenganInduk(dirname(mutlak));
    if (!induk.terlipat) induk.anak.set(namaAkhir(mutlak), simpul);
  }

  private dilipat(folder: string): boolean {
    return this.relBackend(folder) !== null && FOLDER_BESAR.has(namaAkhir(folder));
  }

  /** The nearest thing above the path must be a folder, and the parent itself unless `longgar`. */
  private periksaInduk(mutlak: string, longgar: boolean): void {
    let induk = dirname(mutlak);
    let simpul = this.simpulDi(induk);
    if (!simpul && !longgar) throw new KesalahanVfs("ENOENT", mutlak);
    while (!simpul) {
      induk = dirname(induk);
      simpul = this.simpulDi(induk);
    }
    if (simpul.jenis === "berkas") throw new KesalahanVfs("ENOTDIR", mutlak);
  }

  private tolakHanyaBaca(mutlak: string, beserta = false): void {
    for (const titik of this.titikMount) {
      if (berisi(titik, mutlak) || (beserta && berisi(mutlak, titik))) {
        throw new KesalahanVfs("EROFS", mutlak);
      }
    }
  }

  /** The path below the backend's root, or null outside it and for the root itself. */
  private relBackend(mutlak: string): string | null {
    if (!this.backend || !mutlak.startsWith(`${this.backend.root}/`)) return null;
    return mutlak.slice(this.backend.root.length + 1);
  }

  private daftar(root: string, jenis: Simpul["jenis"]): string[] {
    const folder = this.cari(resolve(root));
    const hasil: string[] = [];
    if (folder?.jenis !== "folder") return hasil;
    jelajahi(folder, "", (rel, simpul) => {
      if (simpul.jenis === jenis) hasil.push(rel);
    });
    return hasil.sort();
  }

  /** Of what is in a folded folder nobody has a list that could have become wrong. */
  private beriTahuTentang(mutlak: string, jalur: string | null = null): void {
    if (!this.dalamLipatan(mutlak)) this.beriTahu(jalur);
  }

  private beriTahu(jalur: string | null = null): void {
    for (const fungsi of [...this.pendengar]) fungsi(jalur);
  }
}

export type FasadVfs = ReturnType<typeof buatFasad>;

/** The part of Node's synchronous `fs` that the engine uses, over the instance that `vfs` gives. */
function buatFasad(vfs: () => Vfs) {
  function readFileSync(jalur: string): Uint8Array;
  function readFileSync(jalur: string, opsi: string | { encoding: string }): string;
  function readFileSync(jalur: string, opsi?: string | { encoding: string }): string | Uint8Array {
    return opsi === undefined ? vfs().readBytes(jalur) : vfs().readText(jalur);
  }
  function readdirSync(jalur: string): string[];
  function readdirSync(jalur: string, opsi: { withFileTypes: true }): EntriFolder[];
  function readdirSync(jalur: string, opsi?: { withFileTypes: true }): string[] | EntriFolder[] {
    const isi = vfs().isiFolder(jalur);
    return opsi?.withFileTypes ? isi : isi.map((entri) => entri.name);
  }
  function statSync(jalur: string, opsi?: { throwIfNoEntry?: true }): StatusBerkas;
  function statSync(jalur: string, opsi: { throwIfNoEntry: boolean }): StatusBerkas | undefined;
  function statSync(jalur: string, opsi?: { throwIfNoEntry?: boolean }): StatusBerkas | undefined {
    const status = vfs().status(jalur);
    if (!status && opsi?.throwIfNoEntry !== false) throw new KesalahanVfs("ENOENT", jalur);
    return status ?? undefined;
  }
  function jalurNyata(jalur: string): string {
    if (!vfs().exists(jalur)) throw new KesalahanVfs("ENOENT", jalur);
    return resolve(jalur);
  }
  return {
    existsSync: (jalur: string) => vfs().exists(jalur),
    statSync,
    lstatSync: statSync,
    readFileSync,
    readdirSync,
    writeFileSync: (jalur: string, teks: string, opsi?: OpsiTulis) =>
      vfs().tulisBerkas(jalur, teks, typeof opsi === "object" && opsi.flag === "wx"),
    copyFileSync: (dari: string, ke: string) => vfs().salin(dari, ke),
    mkdirSync: (jalur: string, opsi?: { recursive?: boolean }) =>
      vfs().buatFolder(jalur, opsi?.recursive === true),
    rmSync: (jalur: string, opsi: { recursive?: boolean; force?: boolean } = {}) =>
      vfs().hapus(jalur, opsi),
    unlinkSync: (jalur: string) => vfs().hapus(jalur, {}),
    renameSync: (dari: string, ke: string) => vfs().gantiNama(dari, ke),
    /** There are no permissions to change, or to lack. */
    chmodSync: (_jalur: string, _mode: number) => undefined,
    accessSync: (_jalur: string, _mode: number) => undefined,
    realpathSync: Object.assign(jalurNyata, { native: jalurNyata }),
  };
}

let aktif: Vfs | null = null;

/** The facade over whichever instance is active at the time of a call. */
export const fsProxy: FasadVfs = buatFasad(getActiveVfs);

export function setActiveVfs(vfs: Vfs): void {
  aktif = vfs;
}

export function getActiveVfs(): Vfs {
  aktif ??= new Vfs();
  return aktif;
}

function folderBaru(terlipat = false): Folder {
  return { jenis: "folder", anak: new Map(), mtimeMs: Date.now(), terlipat };
}

function berkasMalas({ size, mtime }: StatusDisk): Berkas {
  return { jenis: "berkas", teks: null, dariBackend: true, ukuran: size, mtimeMs: mtime };
}

function berkasBaru(teks: string, status?: StatusDisk): Berkas {
  return {
    jenis: "berkas",
    teks,
    dariBackend: false,
    ukuran: status?.size ?? null,
    mtimeMs: status?.mtime ?? Date.now(),
  };
}

function cariDari(akar: Folder, nama: readonly string[]): Simpul | null {
  let simpul: Simpul = akar;
  for (const satu of nama) {
    const anak: Simpul | undefined = simpul.jenis === "folder" ? simpul.anak.get(satu) : undefined;
    if (!anak) return null;
    simpul = anak;
  }
  return simpul;
}

function segmen(mutlak: string): string[] {
  return mutlak === "/" ? [] : mutlak.slice(1).split("/");
}

function namaAkhir(mutlak: string): string {
  return mutlak.slice(mutlak.lastIndexOf("/") + 1);
}

/** Whether `jalur` is `folder` or lies below it. */
function berisi(folder: string, jalur: string): boolean {
  return folder === "/" || jalur === folder || jalur.startsWith(`${folder}/`);
}

/** Children by code unit, the order in which the device lists them too. */
function urut(folder: Folder): [string, Simpul][] {
  return [...folder.anak].sort(([a], [b]) => (a < b ? -1 : a > b ? 1 : 0));
}

function jelajahi(folder: Folder, awalan: string, kunjungi: (rel: string, s: Simpul) => void) {
  for (const [nama, simpul] of urut(folder)) {
    kunjungi(awalan + nama, simpul);
    if (simpul.jenis === "folder") jelajahi(simpul, `${awalan}${nama}/`, kunjungi);
  }
}

/** The length in bytes, counted without making the bytes. A lone surrogate becomes U+FFFD. */
function panjangUtf8(teks: string): number {
  let n = 0;
  for (let i = 0; i < teks.length; i++) {
    const kode = teks.charCodeAt(i);
    if (kode < 0x80) n += 1;
    else if (kode < 0x800) n += 2;
    else {
      n += 3;
      const berikut = kode >= 0xd800 && kode < 0xdc00 ? teks.charCodeAt(i + 1) : 0;
      if (berikut >= 0xdc00 && berikut < 0xe000) {
        n += 1;
        i++;
      }
    }
  }
  return n;
}
