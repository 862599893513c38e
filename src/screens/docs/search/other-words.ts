/**
 * Many have read about programming elsewhere before: who asks for "array" or "push" means "larik" and
 * "tambah". What the engine translates is taken from its own tables.
 */
import { PADANAN_KAWUNG } from "../../../engine/bahasa/kata-cadangan-js.ts";
import { ALIAS_ANGGOTA } from "../../../engine/bahasa/metode.ts";
import { ENTRI } from "../../../engine/bahasa/registri.ts";

/** Each line: what is typed, then what the documents call it. */
const HABITS = `
  array larik
  background latar
  backup cadangan
  bikin buat
  bilangan angka
  bool benar
  boolean benar
  bug kesalahan
  callback fungsi
  class kelas
  comment komentar
  constructor konstruktor
  copy salin
  database basis data
  delete hapus
  dictionary objek
  echo cetak catat
  edit ubah
  eror kesalahan galat
  error kesalahan galat
  event peristiwa
  export ekspor
  extends turunan
  file berkas
  float angka
  galeri foto
  gambar foto
  hilang hapus
  hp ponsel
  import impor pakai
  install pasang
  int angka
  integer angka
  iterasi ulang
  kapital besar
  kondisi syarat
  konstanta tetap
  kuota internet
  library pustaka
  link tautan
  list larik daftar
  login sesi
  loop ulang
  looping ulang
  method metode
  module modul
  number angka
  offline internet
  object objek
  password sandi
  paste tempel
  print cetak catat
  project proyek
  random acak
  save simpan
  session sesi
  string teks
  tampilkan cetak catat
  tipe jenis
  user pengguna
  variable variabel
  wa whatsapp
`;

const OTHER_WORDS = collect();

/** What the documents may call it; empty for most words. */
export function otherWordsFor(word: string): readonly string[] {
  return OTHER_WORDS.get(word) ?? [];
}

function collect(): Map<string, string[]> {
  const words = new Map<string, string[]>();
  const add = (typed: string, meant: readonly string[]) => {
    const key = typed.toLowerCase();
    words.set(key, [...(words.get(key) ?? []), ...meant.map((word) => word.toLowerCase())]);
  };
  for (const [js, kawung] of [...PADANAN_KAWUNG]) add(js, kawung.split(" atau "));
  for (const [kawung, js] of ALIAS_ANGGOTA) add(js, [kawung]);
  for (const { js, nama } of ENTRI) if (js !== null) add(js, [nama]);
  for (const line of HABITS.trim().split("\n")) {
    const [typed, ...meant] = line.trim().split(" ");
    add(typed, meant);
  }
  return words;
}
