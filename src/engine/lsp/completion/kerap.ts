/** What is wanted most often at a place, in this order; the rest follows in the order of its own table. */
import { urutan } from "./item.ts";

const KERAP = {
  // Statements and what stands in them
  pernyataan: `konsol tetap ubah jika untuk-dari fungsi kembalikan selama html pilih berhenti lanjut
    coba-tangkap kelas pakai klien lempar tunggu`,
  "pernyataan klien": `dengarkan pilih tetap ubah dokumen jika konsol fungsi untuk-dari penyimpanan_lokal`,
  ekspresi: "benar salah baru tunggu kosong matematika tanggal permintaan json objek",
  operator: "sama_dengan dan atau beda_dengan bila_kosong instans_dari",
  baru: "Tanggal Galat Peta Himpunan Janji",
  lempar: "Galat GalatTipe GalatRentang",
  // Members of built-in objects
  konsol: "catat tabel galat peringatan",
  matematika: "bulatkan acak maks min akar pangkat bulatkan_bawah bulatkan_atas mutlak pi",
  json: "ke_teks dari_teks",
  objek: "kunci nilai entri gabung",
  larik: "dari adalah_larik",
  angka: "urai_bulat urai_desimal adalah_bilangan",
  tanggal: "sekarang",
  Janji: "semua",
  dokumen: "cari dari_id cari_semua buat badan judul",
  jendela: "lokasi buka lebar tinggi",
  penyimpanan_lokal: "ambil simpan hapus ambil_json simpan_json",
  penyimpanan_sesi: "ambil simpan hapus ambil_json simpan_json",
  permintaan: "form query params sesi",
  respons: "alihkan html teks json",
  // Members of values
  umum: `panjang tambah huruf_besar petakan saring termasuk gabung potong bagi ganti huruf_kecil
    ke_desimal`,
  "umum klien": `teks nilai panjang atur_atribut daftar_kelas tambah gaya hapus petakan cari dicentang
    termasuk`,
  "nilai teks": `panjang huruf_besar huruf_kecil termasuk ganti bagi potong pangkas mulai_dengan
    akhir_dengan`,
  "nilai larik": `tambah panjang petakan saring urutkan gabung termasuk temukan untuk_setiap buang_akhir
    potong balik`,
  "nilai angka": "ke_desimal ke_teks_lokal",
  "nilai tanggal": `tahun bulan tanggal hari jam menit ke_teks_tanggal_lokal ke_teks_waktu_lokal`,
  "nilai peta": "punya ukuran untuk_setiap",
  "nilai himpunan": "masukkan punya ukuran untuk_setiap",
  "nilai regex": "uji eksekusi",
  "nilai galat": "pesan jejak",
  "nilai janji": "akhirnya",
  "nilai elemen": `teks nilai atur_atribut daftar_kelas gaya tambah hapus ambil_atribut dicentang data
    cari fokus klik isi_html`,
  "nilai daftar_kelas": "tambah hapus alihkan berisi",
  "nilai peristiwa":
    "cegah_bawaan sasaran kunci hentikan_rambatan sasaran_saat_ini kode jenis_peristiwa",
} as const;

export type Kerap = keyof typeof KERAP;

const PERINGKAT: ReadonlyMap<string, ReadonlyMap<string, number>> = new Map(
  Object.entries(KERAP).map(([tempat, daftar]) => [
    tempat,
    new Map(daftar.split(/\s+/).map((nama, i) => [nama, i])),
  ]),
);

/** From 0; undefined for what is not wanted often there. */
export function peringkatKerap(tempat: string, nama: string): number | undefined {
  return PERINGKAT.get(tempat)?.get(nama);
}

/** The key of a member: the frequent ones come first, then those of a lower group. */
export function urutanAnggota(tempat: string, nama: string, kelompokLain: number): string {
  const peringkat = peringkatKerap(tempat, nama);
  return peringkat === undefined ? urutan(kelompokLain, 0) : urutan(0, peringkat);
}
