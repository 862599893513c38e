// Indonesian names for the members of ordinary values. The type of a receiver is unknown when the
// code is compiled, so each name only gives the JavaScript names to try on it at run time.

import type { Identifier, Simpul } from "../inti/simpul.ts";
import type { Lingkungan } from "./registri.ts";

/** Indonesian member → JavaScript member, on the server and in client blocks. */
export const ALIAS_ANGGOTA: ReadonlyMap<string, string> = new Map([
  // Texts and arrays
  ["panjang", "length"],
  ["potong", "slice"],
  ["termasuk", "includes"],
  ["cari_indeks", "indexOf"],
  ["sambung", "concat"],
  // Texts
  ["huruf_besar", "toUpperCase"],
  ["huruf_kecil", "toLowerCase"],
  ["pangkas", "trim"],
  ["bagi", "split"],
  ["ganti", "replace"],
  ["ganti_semua", "replaceAll"],
  ["ulang", "repeat"],
  ["mulai_dengan", "startsWith"],
  ["akhir_dengan", "endsWith"],
  ["karakter_ke", "charAt"],
  ["isi_awal", "padStart"],
  ["isi_akhir", "padEnd"],
  ["pangkas_awal", "trimStart"],
  ["pangkas_akhir", "trimEnd"],
  ["normalisasi", "normalize"],
  // Numbers
  ["ke_desimal", "toFixed"],
  ["ke_presisi", "toPrecision"],
  // Errors
  ["pesan", "message"],
  ["jejak", "stack"],
  // Sets and maps
  ["masukkan", "add"],
  ["punya", "has"],
  ["ukuran", "size"],
  // Regular expressions and matching
  ["uji", "test"],
  ["eksekusi", "exec"],
  ["cocok", "match"],
  ["cocok_semua", "matchAll"],
  ["cari_posisi", "search"],
  ["bendera", "flags"],
  ["sumber", "source"],
  ["indeks_terakhir", "lastIndex"],
  // Dates, read in local time
  ["tahun", "getFullYear"],
  ["bulan", "getMonth"],
  ["tanggal", "getDate"],
  ["hari", "getDay"],
  ["jam", "getHours"],
  ["menit", "getMinutes"],
  ["detik", "getSeconds"],
  ["milidetik", "getMilliseconds"],
  ["waktu", "getTime"],
  ["selisih_zona", "getTimezoneOffset"],
  // Dates, read in UTC
  ["tahun_utc", "getUTCFullYear"],
  ["bulan_utc", "getUTCMonth"],
  ["tanggal_utc", "getUTCDate"],
  ["hari_utc", "getUTCDay"],
  ["jam_utc", "getUTCHours"],
  ["menit_utc", "getUTCMinutes"],
  ["detik_utc", "getUTCSeconds"],
  ["milidetik_utc", "getUTCMilliseconds"],
  // Dates, set in local time
  ["atur_tahun", "setFullYear"],
  ["atur_bulan", "setMonth"],
  ["atur_tanggal", "setDate"],
  ["atur_jam", "setHours"],
  ["atur_menit", "setMinutes"],
  ["atur_detik", "setSeconds"],
  ["atur_milidetik", "setMilliseconds"],
  ["atur_waktu", "setTime"],
  // Dates, set in UTC
  ["atur_tahun_utc", "setUTCFullYear"],
  ["atur_bulan_utc", "setUTCMonth"],
  ["atur_tanggal_utc", "setUTCDate"],
  ["atur_jam_utc", "setUTCHours"],
  ["atur_menit_utc", "setUTCMinutes"],
  ["atur_detik_utc", "setUTCSeconds"],
  ["atur_milidetik_utc", "setUTCMilliseconds"],
  // Dates, conversion to text
  ["ke_iso", "toISOString"],
  ["ke_json", "toJSON"],
  ["ke_teks_tanggal", "toDateString"],
  ["ke_teks_waktu", "toTimeString"],
  ["ke_teks_utc", "toUTCString"],
  ["ke_teks_lokal", "toLocaleString"],
  ["ke_teks_tanggal_lokal", "toLocaleDateString"],
  ["ke_teks_waktu_lokal", "toLocaleTimeString"],
  // Arrays
  ["tambah", "push"],
  ["buang_akhir", "pop"],
  ["buang_awal", "shift"],
  ["sisip_awal", "unshift"],
  ["gabung", "join"],
  ["balik", "reverse"],
  ["urutkan", "sort"],
  ["petakan", "map"],
  ["saring", "filter"],
  ["untuk_setiap", "forEach"],
  ["kurangi", "reduce"],
  ["temukan", "find"],
  ["temukan_indeks", "findIndex"],
  ["ada_yang_cocok", "some"],
  ["semua_cocok", "every"],
  ["ratakan", "flat"],
  // Promises
  ["akhirnya", "finally"],
  // Events and keyboard events
  ["cegah_bawaan", "preventDefault"],
  ["hentikan_rambatan", "stopPropagation"],
  ["hentikan_segera", "stopImmediatePropagation"],
  ["jalur", "composedPath"],
  ["sasaran", "target"],
  ["sasaran_saat_ini", "currentTarget"],
  ["jenis_peristiwa", "type"],
  ["fase", "eventPhase"],
  ["menggelembung", "bubbles"],
  ["bisa_dibatalkan", "cancelable"],
  ["sudah_dicegah", "defaultPrevented"],
  ["kunci", "key"],
  ["kode", "code"],
  // Responses of a fetch
  ["teks", "text"],
  ["status_teks", "statusText"],
  ["header", "headers"],
  ["dialihkan", "redirected"],
]);

/** Members of DOM elements: further names to try in client blocks, in this order. */
export const ALIAS_ANGGOTA_KLIEN: ReadonlyMap<string, readonly string[]> = new Map([
  ["tambah", ["append", "add"]],
  ["teks", ["textContent"]],
  ["hapus", ["remove"]],
  ["berisi", ["contains", "includes"]],
  ["alihkan", ["toggle"]],
  ["hapus_anak", ["removeChild"]],
  ["atur_atribut", ["setAttribute"]],
  ["ambil_atribut", ["getAttribute"]],
  ["punya_atribut", ["hasAttribute"]],
  ["hapus_atribut", ["removeAttribute"]],
  ["isi_html", ["innerHTML"]],
  ["gaya", ["style"]],
  ["data", ["dataset"]],
  ["nilai", ["value"]],
  ["dicentang", ["checked"]],
  ["daftar_kelas", ["classList"]],
  ["cari", ["querySelector"]],
  ["cari_semua", ["querySelectorAll"]],
  ["fokus", ["focus"]],
  ["klik", ["click"]],
]);

/** Members that every element has, and nothing else under their JavaScript name. */
export const SIFAT_ELEMEN: ReadonlySet<string> = new Set([
  "teks",
  "isi_html",
  "gaya",
  "data",
  "daftar_kelas",
]);

/** By the letters of the Indonesian and the JavaScript name alone. */
const EJAAN: ReadonlyMap<string, string> = new Map(
  [...ALIAS_ANGGOTA].flatMap(([nama, js]) => [
    [samakanEjaan(js), nama],
    [samakanEjaan(nama), nama],
  ]),
);

const TANPA_KANDIDAT: readonly string[] = Object.freeze([]);
// Every member access of a program asks for its candidates, so both answers are ready made.
const KANDIDAT_SERVER = new Map([...ALIAS_ANGGOTA].map(([nama, js]) => [nama, [js]]));
const KANDIDAT_KLIEN = gabungKandidat();
const KANDIDAT_ISI_TEKS: readonly string[] = Object.freeze(["textContent", "text"]);

/** The JavaScript member names to try for an Indonesian one, in order; empty when it has none. */
export function kandidatAnggota(nama: string, lingkungan: Lingkungan): readonly string[] {
  const kandidat = lingkungan === "klien" ? KANDIDAT_KLIEN : KANDIDAT_SERVER;
  return kandidat.get(nama) ?? TANPA_KANDIDAT;
}

/**
 * The same for a member that is read or written, not called. Only a method's `text` comes first there:
 * the property of that name is a colour on the page's body.
 */
export function kandidatSifat(nama: string, lingkungan: Lingkungan): readonly string[] {
  return lingkungan === "klien" && nama === "teks"
    ? KANDIDAT_ISI_TEKS
    : kandidatAnggota(nama, lingkungan);
}

/** For tests, and for programs that load the engine's modules. */
export function terjemahkanNamaAnggota(nama: string): string {
  return ALIAS_ANGGOTA.get(nama) ?? nama;
}

/**
 * The Indonesian method that a name means which is only written another way: `hurufBesar` or
 * `toUppercase` for `huruf_besar`. Null for every other name, also for one that is right.
 */
export function ejaanMetode(nama: string): string | null {
  if (ALIAS_ANGGOTA.has(nama)) return null;
  const saran = EJAAN.get(samakanEjaan(nama));
  return saran === undefined || ALIAS_ANGGOTA.get(saran) === nama ? null : saran;
}

/**
 * Whether the node is `permintaan.params`, whose members the user named in the route file and which
 * therefore keep their names. `rujukBawaan` tells whether a name means the host's variable.
 */
export function apakahPenampungDataDinamis(
  node: Simpul,
  rujukBawaan: (nama: Identifier) => boolean,
): boolean {
  return (
    node.tipe === "AksesAnggota" &&
    node.properti === "params" &&
    node.objek.tipe === "Identifier" &&
    node.objek.nama === "permintaan" &&
    rujukBawaan(node.objek)
  );
}

function samakanEjaan(nama: string): string {
  // Pages carry this module too, and old browsers have no `replaceAll`.
  return nama.replace(/_/g, "").toLowerCase();
}

function gabungKandidat(): Map<string, readonly string[]> {
  const gabungan = new Map<string, readonly string[]>(KANDIDAT_SERVER);
  for (const [nama, klien] of ALIAS_ANGGOTA_KLIEN) {
    gabungan.set(nama, [...new Set([...(KANDIDAT_SERVER.get(nama) ?? []), ...klien])]);
  }
  return gabungan;
}
