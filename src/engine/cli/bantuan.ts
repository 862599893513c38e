/** The commands of `kwg` and what the tool says about them. */

export interface Perintah {
  nama: string;
  ringkas: string;
  pemakaian: string;
  /** One line each. */
  rincian: readonly string[];
  /** What a project from a stranger may not do before its user has read it. */
  menjalankanKode: boolean;
  /** The words that may follow it. */
  tindakan?: readonly string[];
  /** More words are refused. */
  maksArgumen?: number;
}

const DAFTAR = [
  {
    nama: "run",
    menjalankanKode: true,
    ringkas: "menjalankan situs selama ditulis, atau satu berkas saja",
    pemakaian: "kwg run [berkas.indo] [opsi]",
    rincian: [
      "Tanpa berkas: situs di rute.kwg, dibuka di browser dan dimuat ulang tiap kali disimpan.",
      "--port N           nomor lain dari 3000",
      "--host ALAMAT      alamat lain dari 127.0.0.1; 0.0.0.0 membukanya untuk seluruh jaringan",
      "--ketat            peringatan menggagalkan program",
      "--batas-waktu MS   batas satu bagian jalannya program (0: tanpa batas)",
      "--batas-total MS   batas seluruhnya, waktu menunggu termasuk (0: tanpa batas)",
      "jaringan.izin menyebut host yang boleh dihubungi program, satu per baris.",
    ],
  },
  {
    nama: "build",
    menjalankanKode: true,
    maksArgumen: 0,
    ringkas: "membangun situs di dist/, siap dipindah ke server mana pun",
    pemakaian: "kwg build",
    rincian: [
      "Di server cukup Node.js: node server.js. PORT dan HOST memilih alamatnya.",
      ".env.local dan data/ tidak ikut; yang ada di dist/ tetap di sana saat dibangun lagi.",
    ],
  },
  {
    nama: "preview",
    menjalankanKode: true,
    ringkas: "menjalankan dist/ seperti yang akan dilihat pengunjung",
    pemakaian: "kwg preview [--port N] [--host ALAMAT]",
    rincian: ["Basis data dan .env.local diambil dari proyek ini."],
  },
  {
    nama: "format",
    menjalankanKode: false,
    ringkas: "merapikan tata letak berkas .indo",
    pemakaian: "kwg format <berkas|folder>… [--cek] | kwg format --stdin",
    rincian: [
      "--cek     hanya menyebut berkas yang belum rapi (kode keluar 1 bila ada)",
      "--stdin   merapikan masukan standar ke keluaran standar",
    ],
  },
  {
    nama: "init",
    menjalankanKode: false,
    maksArgumen: 0,
    ringkas: "menjadikan folder ini proyek Kawung",
    pemakaian: "kwg init",
    rincian: ["Berkas yang sudah ada tidak diubah."],
  },
  {
    nama: "buat-proyek",
    menjalankanKode: false,
    ringkas: "membuat folder proyek baru",
    pemakaian: "kwg buat-proyek <nama>",
    rincian: ["Isinya satu halaman, rutenya, dan lembar gaya."],
  },
  {
    nama: "buat-berkas",
    menjalankanKode: false,
    ringkas: "membuat berkas .indo kosong",
    pemakaian: "kwg buat-berkas <jalur>",
    rincian: ["Folder yang belum ada ikut dibuat."],
  },
  {
    nama: "buat-halaman",
    menjalankanKode: false,
    ringkas: "membuat halaman beserta rutenya",
    pemakaian: "kwg buat-halaman <nama>",
    rincian: ["Menulis halaman/<nama>.indo dan menambahkan rutenya di rute.kwg."],
  },
  {
    nama: "buat-komponen",
    menjalankanKode: false,
    ringkas: "membuat komponen",
    pemakaian: "kwg buat-komponen <Nama>",
    rincian: ["Menulis komponen/<nama>.kwg."],
  },
  {
    nama: "salin-pustaka",
    menjalankanKode: false,
    ringkas: "menyalin pustaka bawaan ke proyek agar dapat diubah",
    pemakaian: "kwg salin-pustaka <nama>",
    rincian: ["Menulis pustaka/<nama>.indo."],
  },
  {
    nama: "lsp",
    menjalankanKode: false,
    ringkas: "server bahasa untuk editor",
    pemakaian: "kwg lsp [--stdio] [--ketat]",
    rincian: ["--ketat   peringatan dilaporkan sebagai kesalahan"],
  },
  {
    nama: "db",
    menjalankanKode: true,
    tindakan: ["buat", "status", "migrasi"],
    ringkas: "basis data SQLite proyek",
    pemakaian: "kwg db buat <nama>|status|migrasi",
    rincian: [
      "buat <nama>   membuat berkas SQL baru di migrasi/",
      "status        menyebut migrasi yang sudah, yang belum, dan yang diubah sesudah diterapkan",
      "migrasi       menerapkan yang belum, masing-masing utuh atau tidak sama sekali",
    ],
  },
  {
    nama: "lisensi",
    menjalankanKode: false,
    tindakan: ["periksa", "catatan", "pilih"],
    maksArgumen: 1,
    ringkas: "memeriksa lisensi proyek dan paketnya",
    pemakaian: "kwg lisensi periksa|catatan",
    rincian: [
      "periksa   menyebut lisensi proyek dan paket di node_modules",
      "catatan   menulis daftar itu ke dist/CATATAN-LISENSI.txt",
    ],
  },
  {
    nama: "versi",
    menjalankanKode: false,
    maksArgumen: 0,
    ringkas: "versi Kawung",
    pemakaian: "kwg versi",
    rincian: [],
  },
  {
    nama: "bantuan",
    menjalankanKode: false,
    maksArgumen: 1,
    ringkas: "daftar ini, atau bantuan satu perintah",
    pemakaian: "kwg bantuan [perintah]",
    rincian: [],
  },
] as const satisfies readonly Perintah[];

export type NamaPerintah = (typeof DAFTAR)[number]["nama"];
export const DAFTAR_PERINTAH: readonly Perintah[] = DAFTAR;

const LEBAR_NAMA = 16;
const OPSI_BANTUAN = new Set(["--bantuan", "--help", "-h"]);
/** Behind most commands these can be names. */
const PERINTAH_BANTUAN = new Set(["bantuan", "help"]);

export function cariPerintah(nama: string): Perintah | undefined {
  return DAFTAR_PERINTAH.find((perintah) => perintah.nama === nama);
}

/** Whether the first word asks for help. */
export function adalahBantuan(kata: string): boolean {
  return OPSI_BANTUAN.has(kata) || PERINTAH_BANTUAN.has(kata);
}

/** Whether a call only asks how the command is used. */
export function mintaBantuan(nama: string | undefined, sisa: readonly string[]): boolean {
  if (nama === "db" && PERINTAH_BANTUAN.has(sisa[0])) return true;
  return sisa.some((kata) => OPSI_BANTUAN.has(kata));
}

export function menjalankanKodeProyek(nama: string | undefined): boolean {
  return nama !== undefined && cariPerintah(nama)?.menjalankanKode === true;
}

export function teksDaftar(): string[] {
  return [
    "Penggunaan: kwg <perintah>",
    "",
    ...DAFTAR_PERINTAH.map(({ nama, ringkas }) => `  ${nama.padEnd(LEBAR_NAMA)}${ringkas}`),
    "",
    "Bantuan satu perintah: kwg <perintah> --bantuan",
    "Pesan berwarna juga di luar terminal: --warna",
  ];
}

export function teksPerintah({ ringkas, pemakaian, rincian }: Perintah): string[] {
  return [
    `${ringkas[0].toUpperCase()}${ringkas.slice(1)}.`,
    "",
    `Penggunaan: ${pemakaian}`,
    ...rincian.map((baris) => `  ${baris}`),
  ];
}
