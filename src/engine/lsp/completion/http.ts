/** The members of `permintaan`, `respons` and what else the host gives a program, as completion shows them. */
import { type ItemDalam, JENIS, urutan } from "./item.ts";
import { peringkatKerap } from "./kerap.ts";

/** Label, detail. */
type Baris = readonly [string, string];

const PERMINTAAN: readonly Baris[] = [
  ["params", "parameter rute (mis. permintaan.params.id)"],
  ["query", "parameter query, nilai pertama per kunci (mis. permintaan.query.q)"],
  ["queryDaftar", "semua nilai query per kunci, larik (mis. permintaan.queryDaftar.tag)"],
  ["header", 'header permintaan, kunci huruf kecil (mis. permintaan.header["user-agent"])'],
  ["kuki", "kuki permintaan, nilai pertama per nama"],
  ["sesi", "salinan data sesi, atau undefined jika belum ada"],
  ["csrfSah", "token CSRF cocok untuk permintaan yang mengubah keadaan"],
  ["ambilHeader", "ambilHeader(nama): header tak peka huruf, atau undefined"],
  ["metode", "metode HTTP huruf besar (GET, POST, HEAD, ...)"],
  ["jalur", "jalur permintaan (tanpa query)"],
  ["url", "jalur + query (bentuk origin, tanpa host)"],
  [
    "teks",
    "tunggu teks(): badan sebagai teks UTF-8 (415 bila charset lain, 400 bila bukan UTF-8 sah)",
  ],
  [
    "json",
    "tunggu json(): badan JSON terurai (415 bila bukan application/json, 400 bila kosong/rusak)",
  ],
  ["form", "tunggu form(): form urlencoded, nilai pertama per kunci (415 bila tipe lain)"],
  ["formDaftar", "tunggu formDaftar(): form urlencoded, semua nilai per kunci (larik)"],
  ["bita", "tunggu bita(): badan mentah sebagai Uint8Array (salinan baru tiap panggilan)"],
];
const METODE_PERMINTAAN: ReadonlySet<string> = new Set([
  "ambilHeader",
  "teks",
  "json",
  "form",
  "formDaftar",
  "bita",
]);

const RESPONS: readonly Baris[] = [
  ["json", "json(data, status)"],
  ["teks", "teks(data, status)"],
  ["html", "html(data, status)"],
  ["kosong", "kosong(status)"],
  ["alihkan", "alihkan(jalur, status)"],
  ["kuki", "kuki(nama, nilai, opsi)"],
  ["tokenCsrf", "tokenCsrf(): terbitkan token untuk sesi"],
  ["wajibCsrf", "wajibCsrf(): respons 403 atau undefined"],
  ["simpanSesi", "simpanSesi(data): ganti data sesi"],
  ["hapusSesi", "hapusSesi(): akhiri sesi"],
];

const BASIS_DATA: readonly Baris[] = [["buka", 'buka(nama): basis data di folder "data"']];
const LINGKUNGAN: readonly Baris[] = [
  ["ambil", "ambil(nama, bawaan): teks, atau nilai kedua"],
  ["angka", "angka(nama, bawaan): angka, atau nilai kedua"],
  ["wajib", "wajib(nama): teks; program berhenti bila belum diisi"],
  ["boolean", "boolean(nama, bawaan): benar atau salah"],
  ["url", "url(nama, bawaan): alamat web yang lengkap"],
  ["port", "port(nama, bawaan): nomor port"],
];
const KONEKSI: readonly Baris[] = [
  ["tanya", "tunggu tanya(sql, nilai): baris-baris sebagai daftar objek"],
  ["jalankan", "tunggu jalankan(sql, nilai): mengubah tabel atau isinya"],
];

export const ANGGOTA_PERMINTAAN = PERMINTAAN.map((baris, i) =>
  anggota("permintaan", baris, i, METODE_PERMINTAAN.has(baris[0]) ? JENIS.metode : JENIS.properti),
);
export const ANGGOTA_RESPONS = RESPONS.map((baris, i) =>
  anggota("respons", baris, i, JENIS.metode),
);
export const ANGGOTA_LINGKUNGAN = LINGKUNGAN.map((baris, i) =>
  anggota("lingkungan", baris, i, JENIS.metode),
);
export const ANGGOTA_BASIS_DATA = BASIS_DATA.map((baris, i) => anggota("", baris, i, JENIS.metode));
export const ANGGOTA_KONEKSI = KONEKSI.map((baris, i) => anggota("", baris, i, JENIS.metode));

/** In the order of their table. For tests, and for programs that load the engine's modules. */
export function daftarAnggotaPermintaan(): string[] {
  return PERMINTAAN.map(([label]) => label);
}

/** The frequent ones come first, the others in the order of their table. */
function anggota(objek: string, [label, detail]: Baris, nomor: number, kind: number): ItemDalam {
  const kerap = peringkatKerap(objek, label);
  const urut = kerap === undefined ? urutan(1, nomor) : urutan(0, kerap);
  return { label, kind, detail, sortText: urut + label };
}
