/**
 * Reads an engine from a ZIP archive. All names, sizes and the structure are judged before anything is
 * unpacked, and nothing of it is run here.
 */
import { type Bertahap, bergiliran } from "../engine/util/bertahap.ts";
import {
  MAX_ARCHIVED_PATH_BYTES,
  MAX_NAME_BYTES,
  MAX_WORKSPACE_DEPTH,
  pathFault,
} from "../platform/file-limits.ts";
import { formatBytes } from "../platform/numbers.ts";
import { decodeUtf8Strict, utf8ByteLength } from "../platform/utf8.ts";
import {
  bacaDirektoriZip,
  type EntriZip,
  ekstrakBertahap,
  isiCocok,
  kunciJalur,
  masalahEkstraksi,
} from "./zip-directory.ts";

/** Path below the package's root → text. */
export type BerkasEngine = Readonly<Record<string, string>>;

export interface EnginePackageInfo {
  packageName: string;
  version: string;
  /** The archive's file name. */
  namaArsip: string;
  fileCount: number;
  /** Documentation, tests, media. */
  ignoredCount: number;
}

export type HasilBacaPaket =
  { ok: true; files: BerkasEngine; info: EnginePackageInfo } | { ok: false; message: string };

export type HasilPeriksa = { ok: true } | { ok: false; message: string };

/** Why the package is refused; the message is for the user. */
class PaketDitolak extends Error {}

interface Entri {
  jalur: string;
  adalahFolder: boolean;
  zip: EntriZip;
}

export const MAKS_ARSIP_ENGINE = 50 * 1024 * 1024;
const MAKS_BERKAS_ENGINE = 3000;
const MAKS_UKURAN_BERKAS_ENGINE = 25 * 1024 * 1024;
const MAKS_TOTAL_ENGINE = 150 * 1024 * 1024;
const MAKS_RASIO_KOMPRESI = 200;
const MAKS_NAMA_PAKET = 214;

const MANIFES = "package.json";
const ALAT = "bin/kwg.js";
const FOLDER_WAJIB = ["inti", "bahasa", "analisis", "pemformat", "pustaka-bawaan", "klien"];
const DIAMBIL = /^(?:package\.json$|(?:src|editor|template-proyek|bin)\/)/;
/** What makes the root of a package: no folder around it bears these names. */
const ISI_AKAR = ["src", "editor", MANIFES, "template-proyek"];
/** What operating systems add. */
const SAMPAH = /(?:^|\/)(?:__MACOSX\/|(?:\.DS_Store|Thumbs\.db)$)/;

const KARAKTER_KONTROL = /[\x00-\x1f\x7f-\x9f]/;
const JALUR_MUTLAK = /^(?:\/|[A-Za-z]:)/;
const VERSI = /^\d+\.\d+\.\d+(?:[-+][0-9A-Za-z.-]+)?$/;
const NAMA_BAWAAN = "Kawung Engine";
const TETAP_AKTIF = "Engine aktif sebelumnya tetap dipertahankan.";

export async function readEnginePackage(
  arsip: Uint8Array,
  namaArsip: string,
): Promise<HasilBacaPaket> {
  try {
    return { ok: true, ...(await bergiliran(baca(arsip, namaArsip))) };
  } catch (galat) {
    const message =
      galat instanceof PaketDitolak
        ? galat.message
        : `ZIP tidak dapat dibaca atau rusak. ${TETAP_AKTIF}`;
    return { ok: false, message };
  }
}

/** Checks files that may come from anywhere, also from a record that was kept for long. */
export function validasiBerkas(files: unknown): HasilPeriksa {
  try {
    periksaBerkas(files);
    return { ok: true };
  } catch (galat) {
    if (!(galat instanceof PaketDitolak)) throw galat;
    const message = `Berkas engine tidak valid: ${galat.message}. Engine sebelumnya tetap aktif.`;
    return { ok: false, message };
  }
}

export function adalahVersi(teks: unknown): teks is string {
  return typeof teks === "string" && VERSI.test(teks);
}

export function adalahNamaPaket(teks: unknown): teks is string {
  return (
    typeof teks === "string" &&
    teks.trim() !== "" &&
    teks.length <= MAKS_NAMA_PAKET &&
    !KARAKTER_KONTROL.test(teks)
  );
}

function* baca(
  arsip: Uint8Array,
  namaArsip: string,
): Bertahap<{ files: BerkasEngine; info: EnginePackageInfo }> {
  if (arsip.length === 0) throw new PaketDitolak("Arsip kosong.");
  if (arsip.length > MAKS_ARSIP_ENGINE) {
    throw new PaketDitolak(
      `Arsip terlalu besar. Batas import adalah ${formatBytes(MAKS_ARSIP_ENGINE)}.`,
    );
  }
  const direktori = bacaDirektoriZip(arsip);
  if (!direktori.ok) {
    throw new PaketDitolak(
      `ZIP tidak dapat dibaca atau rusak (${direktori.pesan}). ${TETAP_AKTIF}`,
    );
  }
  const isi = lepasPembungkus(bacaEntri(direktori.entri));
  const diambil = isi.filter(
    ({ jalur, adalahFolder, zip }) => !adalahFolder && !zip.bukanBerkasBiasa && DIAMBIL.test(jalur),
  );
  tolakFolderGanda(isi, diambil);
  periksaUkuran(diambil, arsip.length);
  periksaStruktur(diambil);
  const files: Record<string, string> = {};
  for (const satu of diambil) {
    files[satu.jalur] = yield* bacaTeks(arsip, satu);
    yield;
  }
  return {
    files,
    info: {
      ...bacaManifes(files[MANIFES]),
      namaArsip,
      fileCount: diambil.length,
      ignoredCount: isi.filter(({ adalahFolder }) => !adalahFolder).length - diambil.length,
    },
  };
}

function bacaEntri(zip: readonly EntriZip[]): Entri[] {
  if (zip.length > MAKS_BERKAS_ENGINE) {
    throw zipDitolak(`terlalu banyak file (batas ${MAKS_BERKAS_ENGINE})`);
  }
  if (zip.length === 0) throw new PaketDitolak("ZIP tidak berisi file.");
  const semua = zip.map((satu) => {
    const nama = satu.nama.replaceAll("\\", "/");
    return { jalur: rapikanJalur(nama), adalahFolder: nama.endsWith("/"), zip: satu };
  });
  tolakNamaGanda(semua.map(({ jalur }) => jalur).filter((jalur) => jalur !== ""));
  return semua.filter(({ jalur, adalahFolder }) => {
    return jalur !== "" && !SAMPAH.test(adalahFolder ? `${jalur}/` : jalur);
  });
}

function rapikanJalur(nama: string): string {
  if (KARAKTER_KONTROL.test(nama)) throw zipDitolak("nama berkas mengandung karakter kontrol");
  if (JALUR_MUTLAK.test(nama)) throw zipDitolak("nama berkas absolut ditolak");
  const segmen = nama.split("/").filter((satu) => satu !== "" && satu !== ".");
  if (segmen.includes("..")) throw zipDitolak("path traversal '..' ditolak");
  const masalah = pathFault(segmen);
  if (masalah?.kind === "too-deep") {
    throw zipDitolak(`jalur berkas terlalu dalam (batas ${MAX_WORKSPACE_DEPTH} tingkat)`);
  }
  if (masalah?.kind === "too-long") {
    throw zipDitolak(`nama berkas terlalu panjang (batas ${MAX_NAME_BYTES} byte per segmen)`);
  }
  const jalur = segmen.join("/");
  if (utf8ByteLength(jalur) > MAX_ARCHIVED_PATH_BYTES) {
    throw zipDitolak(`jalur berkas terlalu panjang (batas ${MAX_ARCHIVED_PATH_BYTES} byte)`);
  }
  return jalur;
}

function tolakNamaGanda(jalur: readonly string[]): void {
  if (new Set(jalur).size < jalur.length) throw zipDitolak("nama file duplikat/ambigu");
  if (new Set(jalur.map(kunciJalur)).size < jalur.length) {
    throw zipDitolak("nama file yang hanya berbeda huruf besar/kecil (ambigu)");
  }
}

/** A package may have been zipped together with its folder. */
function lepasPembungkus(entri: readonly Entri[]): readonly Entri[] {
  const akar = new Set(entri.map(({ jalur }) => jalur.split("/", 1)[0]));
  const [pembungkus] = akar;
  if (akar.size !== 1 || ISI_AKAR.includes(pembungkus)) return entri;
  const awalan = `${pembungkus}/`;
  return entri
    .filter(({ jalur }) => jalur.startsWith(awalan))
    .map((satu) => ({ ...satu, jalur: satu.jalur.slice(awalan.length) }));
}

function tolakFolderGanda(isi: readonly Entri[], diambil: readonly Entri[]): void {
  const folder = new Set(isi.flatMap(({ jalur }) => folderDi(kunciJalur(jalur))));
  const ganda = diambil.find(({ jalur }) => folder.has(kunciJalur(jalur)));
  if (ganda) throw zipDitolak(`berkas ${ganda.jalur} juga dipakai sebagai folder oleh entri lain`);
}

function periksaUkuran(diambil: readonly Entri[], ukuranArsip: number): void {
  for (const { zip } of diambil) {
    const masalah = masalahEkstraksi(zip);
    if (masalah !== null) throw new PaketDitolak(`ZIP ditolak: ${masalah}. ${TETAP_AKTIF}`);
  }
  const terbesar = diambil.find(({ zip }) => zip.ukuranAsli > MAKS_UKURAN_BERKAS_ENGINE);
  if (terbesar) {
    throw new PaketDitolak(
      `Berkas ${terbesar.jalur} melewati batas ${formatBytes(MAKS_UKURAN_BERKAS_ENGINE)} per berkas.`,
    );
  }
  const total = diambil.reduce((jumlah, { zip }) => jumlah + zip.ukuranAsli, 0);
  if (total > MAKS_TOTAL_ENGINE) {
    throw new PaketDitolak(
      `Ukuran hasil ekstrak melewati batas aman ${formatBytes(MAKS_TOTAL_ENGINE)}.`,
    );
  }
  if (total > MAKS_RASIO_KOMPRESI * ukuranArsip) {
    throw new PaketDitolak("Rasio kompresi ZIP tidak wajar; arsip berpotensi decompression bomb.");
  }
}

function periksaStruktur(diambil: readonly Entri[]): void {
  const kurang = (apa: string) =>
    new PaketDitolak(`Struktur minimum tidak lengkap: ${apa} wajib ada.`);
  for (const nama of FOLDER_WAJIB) {
    const folder = `src/${nama}/`;
    if (!diambil.some(({ jalur }) => jalur.startsWith(folder))) throw kurang(`folder ${folder}`);
  }
  for (const berkas of [MANIFES, "src/info.js", ALAT]) {
    if (!diambil.some(({ jalur }) => jalur === berkas)) throw kurang(berkas);
  }
}

function* bacaTeks(arsip: Uint8Array, { jalur, zip }: Entri): Bertahap<string> {
  const isi = yield* ekstrakBertahap(arsip, zip);
  if (isi === null) throw new PaketDitolak(`${jalur} tidak dapat dibaca dari arsip.`);
  if (!isiCocok(zip, isi)) {
    throw new PaketDitolak(
      `ZIP rusak: isi ${jalur} tidak cocok dengan CRC/ukuran di direktori ZIP. ${TETAP_AKTIF}`,
    );
  }
  const teks = decodeUtf8Strict(isi);
  if (teks === null) throw new PaketDitolak(`${jalur} bukan teks UTF-8 yang valid.`);
  return teks;
}

function bacaManifes(teks: string): Pick<EnginePackageInfo, "packageName" | "version"> {
  const manifes = uraikanManifes(teks);
  if (manifes === undefined) {
    throw new PaketDitolak("package.json tidak dapat dibaca sebagai JSON.");
  }
  if (!adalahObjek(manifes)) throw new PaketDitolak("package.json bukan objek JSON.");
  const { name, version } = manifes;
  if (!adalahVersi(version)) {
    throw new PaketDitolak("package.json memiliki version yang tidak valid (semver).");
  }
  return { packageName: adalahNamaPaket(name) ? name.trim() : NAMA_BAWAAN, version };
}

/** Undefined when the text is no JSON. */
function uraikanManifes(teks: string): unknown {
  try {
    return JSON.parse(teks.replace(/^\ufeff/, ""));
  } catch {
    return undefined;
  }
}

function periksaBerkas(files: unknown): void {
  if (!adalahObjek(files)) throw new PaketDitolak("bukan objek berkas");
  const semua = Object.entries(files);
  if (semua.length === 0) throw new PaketDitolak("kosong");
  if (semua.length > MAKS_BERKAS_ENGINE) {
    throw new PaketDitolak(`terlalu banyak berkas (batas ${MAKS_BERKAS_ENGINE})`);
  }
  const dikenal = new Set<string>();
  let total = 0;
  for (const [jalur, teks] of semua) {
    if (typeof teks !== "string") throw new PaketDitolak(`${jalur} bukan teks`);
    total += teks.length;
    if (teks.length > MAKS_UKURAN_BERKAS_ENGINE || total > MAKS_TOTAL_ENGINE) {
      throw new PaketDitolak("ukuran berkas engine melewati batas aman");
    }
    if (!adalahJalurAman(jalur)) throw new PaketDitolak(`jalur ${jalur} tidak aman`);
    const kunci = kunciJalur(jalur);
    if (dikenal.has(kunci)) throw new PaketDitolak(`nama berkas ambigu ${jalur}`);
    dikenal.add(kunci);
  }
  const folder = new Set([...dikenal].flatMap(folderDi));
  const ganda = semua.find(([jalur]) => folder.has(kunciJalur(jalur)));
  if (ganda) {
    throw new PaketDitolak(`berkas ${ganda[0]} juga dipakai sebagai folder oleh berkas lain`);
  }
  for (const wajib of [MANIFES, ALAT]) {
    if (!Object.hasOwn(files, wajib)) throw new PaketDitolak(`${wajib} wajib ada`);
  }
  const manifes = uraikanManifes(String(files[MANIFES]));
  if (manifes === undefined) throw new PaketDitolak("package.json bukan JSON yang valid");
  if (!adalahObjek(manifes)) throw new PaketDitolak("package.json bukan objek");
}

/** Exactly as an archive's path reads once it has been tidied. */
function adalahJalurAman(jalur: string): boolean {
  try {
    return jalur !== "" && !jalur.includes("\\") && rapikanJalur(jalur) === jalur;
  } catch {
    return false;
  }
}

/** All folders above the path. */
function folderDi(jalur: string): string[] {
  const segmen = jalur.split("/");
  return segmen.slice(1).map((_, i) => segmen.slice(0, i + 1).join("/"));
}

export function adalahObjek(nilai: unknown): nilai is Readonly<Record<string, unknown>> {
  return typeof nilai === "object" && nilai !== null && !Array.isArray(nilai);
}

function zipDitolak(alasan: string): PaketDitolak {
  return new PaketDitolak(`ZIP ditolak: ${alasan}.`);
}
