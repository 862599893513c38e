/**
 * Which of the Indonesian members each kind of value has: those whose JavaScript member a value of that
 * kind has.
 */
import { ALIAS_ANGGOTA } from "./metode.ts";

export type JenisNilai =
  "teks" | "angka" | "larik" | "tanggal" | "peta" | "himpunan" | "regex" | "galat" | "janji";

const CONTOH: Readonly<Record<JenisNilai, object>> = {
  teks: Object(""),
  angka: Object(0),
  larik: [],
  tanggal: new Date(0),
  peta: new Map(),
  himpunan: new Set(),
  regex: /a/,
  galat: new Error("a"),
  janji: Promise.resolve(),
};

const ANGGOTA: ReadonlyMap<JenisNilai, ReadonlySet<string>> = new Map(
  (Object.keys(CONTOH) as JenisNilai[]).map((jenis) => [
    jenis,
    new Set([...ALIAS_ANGGOTA].filter(([, js]) => js in CONTOH[jenis]).map(([nama]) => nama)),
  ]),
);

/** What the members give, where that is always a value of one kind. */
const HASIL: ReadonlyMap<string, JenisNilai> = new Map([
  ...kata("teks", "huruf_besar huruf_kecil pangkas pangkas_awal pangkas_akhir ganti ganti_semua"),
  ...kata("teks", "ulang karakter_ke isi_awal isi_akhir normalisasi gabung ke_desimal ke_presisi"),
  ...kata("teks", "ke_iso ke_teks_tanggal ke_teks_waktu ke_teks_lokal ke_teks_tanggal_lokal"),
  ...kata("larik", "bagi petakan saring urutkan balik ratakan"),
  ...kata("angka", "panjang ukuran cari_indeks temukan_indeks tahun bulan tanggal hari jam menit"),
]);
/** These give the same kind as what they belong to. */
const HASIL_SEJENIS: ReadonlySet<string> = new Set(["potong", "sambung"]);

/** In the order of the language's own table. */
export function anggotaNilai(jenis: JenisNilai): ReadonlySet<string> {
  return ANGGOTA.get(jenis) ?? new Set();
}

/** Whether values of a kind have a member, by its Indonesian or its JavaScript name. */
export function punyaAnggota(jenis: JenisNilai, nama: string): boolean {
  return anggotaNilai(jenis).has(nama) || nama in CONTOH[jenis];
}

/** Whether the member is called, and not only read. */
export function apakahMetode(jenis: JenisNilai, nama: string): boolean {
  const js = ALIAS_ANGGOTA.get(nama) ?? nama;
  return typeof Reflect.get(CONTOH[jenis], js) === "function";
}

/** Whether a name is that of a method, whatever value it belongs to. */
export function selaluMetode(nama: string): boolean {
  const pemilik = [...ANGGOTA].filter(([, anggota]) => anggota.has(nama));
  return pemilik.length > 0 && pemilik.every(([jenis]) => apakahMetode(jenis, nama));
}

/** Whether some value has a method of this name. */
export function pernahMetode(nama: string): boolean {
  return [...ANGGOTA].some(([jenis, anggota]) => anggota.has(nama) && apakahMetode(jenis, nama));
}

export function hasilAnggota(jenis: JenisNilai, nama: string): JenisNilai | null {
  return HASIL_SEJENIS.has(nama) ? jenis : (HASIL.get(nama) ?? null);
}

function kata(jenis: JenisNilai, daftar: string): [string, JenisNilai][] {
  return daftar.split(" ").map((nama) => [nama, jenis]);
}
