/**
 * Many have read about programming elsewhere before: who asks for "array" or "push" means "larik" and
 * "tambah". What the engine translates is taken from its own tables.
 */
import { PADANAN_KAWUNG } from "../../../engine/bahasa/kata-cadangan-js.ts";
import { ALIAS_ANGGOTA } from "../../../engine/bahasa/metode.ts";
import { ENTRI } from "../../../engine/bahasa/registri.ts";

/** Each line: what is typed, then what the documents call it. */
const HABITS = `
  add tambah
  android ponsel
  array larik
  audio suara
  autocomplete saran
  background latar
  backup cadangan
  bagikan kirim
  balik kembali
  barang produk
  bikin buat
  bilangan angka
  blank kosong
  bold tebal
  bool benar
  boolean benar
  bug kesalahan
  button tombol
  callback fungsi
  chat pesan whatsapp
  class kelas
  coding program
  color warna
  comment komentar
  constructor konstruktor
  copas salin
  copy salin
  crash berhenti
  customer pelanggan pengunjung
  dark gelap
  database basis data
  delete hapus
  dictionary objek
  download unduh
  duit uang
  echo cetak catat
  edit ubah
  eror kesalahan galat
  error kesalahan galat
  event peristiwa
  export ekspor
  extends turunan
  file berkas
  float angka
  font huruf
  form formulir
  galeri foto
  gambar foto
  github git
  guru sekolah
  handphone ponsel
  hilang hapus
  hp ponsel
  ilang hilang hapus
  image foto
  import impor pakai
  install pasang
  int angka
  integer angka
  italic miring
  iterasi ulang
  kapital besar
  keluar muncul
  keyboard papan
  kode program
  koding program
  kondisi syarat
  konstanta tetap
  konsumen pelanggan pengunjung
  kuota internet
  lagu suara
  library pustaka
  light terang
  link tautan
  list larik daftar
  login sesi
  loop ulang
  looping ulang
  method metode
  module modul
  murid siswa
  musik suara
  ngoding program
  number angka
  object objek
  offline internet
  onchange change
  onclick click
  ongkir ongkos
  oninput input
  onsubmit submit
  order pesan
  password sandi
  paste tempel
  pc komputer
  pelanggan pembeli pengunjung
  pembeli pelanggan pengunjung
  pencet ketuk klik
  peramban browser
  petik kutip
  photo foto
  print cetak catat
  produk barang
  project proyek
  putih kosong
  random acak
  ranking peringkat
  remove hapus
  rename nama
  run jalankan
  sandi password
  save simpan
  script program
  search cari
  session sesi
  setting setelan
  settings setelan
  share kirim
  siswa murid
  sort urut
  sound suara
  stop berhenti
  string teks
  surel email
  table tabel
  tampilkan cetak catat
  theme tema
  tipe jenis
  toko warung
  typo eja
  update ubah
  upload unggah
  url alamat
  usaha warung
  user pengguna
  variable variabel
  wa whatsapp
  warung toko
  website situs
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
