/**
 * The commands that work on files and need neither sockets nor a running program. They get their
 * printers and folder from the caller: inside the app there is no process to ask.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { periksaNamaKomponen } from "../komponen/pemanggil.ts";
import { berkasBawaan, daftarBawaan } from "../komponen/pustaka-bawaan.ts";
import { akarTanpaRute, cariAkarProyek, sebutAkar } from "../rute/akar-proyek.ts";
import { buatBerkas } from "../scaffold/berkas.ts";
import { adaTempat, periksaNamaProyek, salinTemplate } from "../scaffold/proyek.ts";
import { tambahRute } from "../scaffold/rute.ts";
import type { Bertahap } from "../util/bertahap.ts";
import type { NamaPerintah } from "./bantuan.ts";
import { type KodeKeluar, type KonteksPerintah, salahPakai } from "./jawaban.ts";
import { daftarLisensi, tulisCatatanLisensi } from "./lisensi.ts";
import { denganLaporan, type Kerja, tanpaProyek } from "./penolakan-perintah.ts";

type Pelaksana = (argumen: readonly string[], konteks: KonteksPerintah) => Kerja;

/** Of the template. */
const LEMBAR_GAYA = "gaya.css";
const POLA_NAMA_BERKAS = /^[A-Za-z0-9_][A-Za-z0-9_-]*(?:\/[A-Za-z0-9_][A-Za-z0-9_-]*)*$/;
/** Another ending or none before ".indo" shows that a different file or a folder was meant. */
const POLA_BERKAS_INDO = /(?:^|\/)[^/.]+\.indo$/;
const POLA_NAMA_KOMPONEN = /^[A-Za-z_][A-Za-z0-9_]*$/;

/** These the tool answers or begins by itself. */
type DiAlat = "run" | "build" | "preview" | "format" | "lsp" | "db" | "versi" | "bantuan";
type PerintahBerkas = Exclude<NamaPerintah, DiAlat>;

const PELAKSANA: Readonly<Record<PerintahBerkas, Pelaksana>> = {
  init(_argumen, { cwd, keluar, galat }) {
    if (existsSync(join(cwd, "rute.kwg"))) {
      galat.teks(["rute.kwg sudah ada; tidak ada yang diubah."]);
      return 1;
    }
    const dibuat = salinTemplate(cwd);
    keluar.blok(dibuat.map((rel) => `dibuat: ${rel}`));
    return 0;
  },
  "buat-proyek": denganSatuArgumen("buat-proyek", (nama, { cwd, keluar, galat }) => {
    const salah = periksaNamaProyek(nama);
    if (salah) {
      galat.teks([salah]);
      return 2;
    }
    const folder = join(cwd, nama);
    if (!adaTempat(folder)) {
      galat.teks([`${nama} sudah ada; pilih nama lain.`]);
      return 1;
    }
    const dibuat = salinTemplate(folder);
    keluar.teks([
      ...dibuat.map((rel) => `dibuat: ${nama}/${rel}`),
      `Lihat halamannya: kwg run ${nama}/halaman/beranda.indo`,
      `Buka situsnya di browser, dari terminal: cd ${nama} && kwg run`,
    ]);
    return 0;
  }),
  "buat-berkas": denganSatuArgumen("buat-berkas", (jalur, konteks) => {
    const berkas = jalur.endsWith(".indo") ? jalur : `${jalur}.indo`;
    if (!POLA_BERKAS_INDO.test(berkas)) {
      return namaSalah(jalur, "nama berkas .indo, mis. alat/hitung.indo", konteks);
    }
    buatBerkas(konteks.cwd, berkas, "");
    konteks.keluar.teks([`dibuat: ${berkas}`]);
    return 0;
  }),
  "buat-halaman": denganSatuArgumen(
    "buat-halaman",
    function* (nama, konteks): Bertahap<KodeKeluar> {
      if (!POLA_NAMA_BERKAS.test(nama)) {
        return namaSalah(
          nama,
          'huruf, angka, "_", dan "-", mis. daftar-harga atau admin/menu',
          konteks,
        );
      }
      const root = cariAkarProyek(konteks.cwd);
      if (root === null) return tanpaProyek(konteks);
      konteks.keluar.teks(sebutAkar(root, konteks.cwd));
      const berkas = `halaman/${nama}.indo`;
      const gaya = existsSync(join(root, LEMBAR_GAYA));
      const urungkan = buatBerkas(root, berkas, isiHalaman(nama, gaya));
      try {
        yield* tambahRute(root, `/${nama}`, berkas, konteks.suntingTeks);
      } catch (galat) {
        urungkan();
        throw galat;
      }
      konteks.keluar.teks([`dibuat: ${berkas}`, `rute baru: /${nama}`]);
      return 0;
    },
  ),
  "buat-komponen": denganSatuArgumen("buat-komponen", (nama, konteks) => {
    if (!POLA_NAMA_KOMPONEN.test(nama)) {
      return namaSalah(nama, 'huruf, angka, dan "_", mis. KartuMenu', konteks);
    }
    const salah = periksaNamaKomponen(nama);
    if (salah) {
      konteks.galat.teks([salah]);
      return 2;
    }
    const berkas = `komponen/${nama.toLowerCase()}.kwg`;
    buatBerkas(akarTanpaRute(konteks.cwd, konteks.ruangKerja), berkas, isiKomponen(nama));
    konteks.keluar.teks([
      `dibuat: ${berkas}`,
      `Tulis di awal halaman: pakai ${nama} dari "${berkas}";`,
    ]);
    return 0;
  }),
  "salin-pustaka": denganSatuArgumen(
    "salin-pustaka",
    (nama, { cwd, ruangKerja, keluar, galat }) => {
      const sumber = berkasBawaan(nama);
      if (sumber === null) {
        const ada = daftarBawaan().join(", ");
        galat.teks([`Pustaka bawaan "${nama}" tidak ada (tersedia: ${ada}).`]);
        return 1;
      }
      const berkas = `pustaka/${nama}.indo`;
      buatBerkas(akarTanpaRute(cwd, ruangKerja), berkas, readFileSync(sumber, "utf8"));
      keluar.teks([`dibuat: ${berkas}`]);
      return 0;
    },
  ),
  *lisensi([tindakan], konteks) {
    const root = akarTanpaRute(konteks.cwd, konteks.ruangKerja);
    if (tindakan === "periksa") {
      konteks.keluar.blok(yield* daftarLisensi(root));
      return 0;
    }
    if (tindakan !== "catatan") return salahPakai("lisensi", konteks);
    const catatan = yield* tulisCatatanLisensi(root);
    if (catatan === null) {
      konteks.galat.teks(["Belum ada dist/: jalankan kwg build dulu."]);
      return 1;
    }
    konteks.keluar.teks([`dibuat: ${catatan}`]);
    return 0;
  },
};

/** For a call that `jawabLangsung` has left: `argumen` begins with the command's name. */
export function jalankanPerintah(
  [nama, ...sisa]: readonly [PerintahBerkas, ...string[]],
  konteks: KonteksPerintah,
): Bertahap<KodeKeluar> {
  return denganLaporan(() => PELAKSANA[nama](sisa, konteks), konteks);
}

function denganSatuArgumen(
  nama: string,
  kerja: (argumen: string, konteks: KonteksPerintah) => Kerja,
): Pelaksana {
  return (argumen, konteks) => {
    if (argumen.length === 1) return kerja(argumen[0], konteks);
    const berspasi = argumen.length > 1 && nama.startsWith("buat-");
    return berspasi ? namaBerspasi(nama, argumen, konteks) : salahPakai(nama, konteks);
  };
}

/** `kwg buat-halaman Daftar Harga` */
function namaBerspasi(
  perintah: string,
  kata: readonly string[],
  { galat }: KonteksPerintah,
): KodeKeluar {
  const kapital = kata.map((satu) => satu.charAt(0).toUpperCase() + satu.slice(1));
  const nama = perintah === "buat-komponen" ? kapital.join("") : kata.join("-").toLowerCase();
  const contoh = nama.replace(/[^\w./-]/g, "");
  galat.teks([`Nama ditulis tanpa spasi, mis. kwg ${perintah} ${contoh}`]);
  return 2;
}

function namaSalah(nama: string, bentuk: string, { galat }: KonteksPerintah): KodeKeluar {
  galat.teks([`Nama "${nama}" tidak sah: pakai ${bentuk}.`]);
  return 2;
}

/** The path to the style sheet is right for the page's address and for its file alike. */
function isiHalaman(nama: string, gaya: boolean): string {
  const keAkar = "../".repeat(nama.split("/").length);
  const tautan = gaya ? `\n      <link rel="stylesheet" href="${keAkar}${LEMBAR_GAYA}">` : "";
  return `kembalikan html {
  <!doctype html>
  <html lang="id">
    <head>
      <meta charset="utf-8">
      <meta name="viewport" content="width=device-width">
      <title>${nama}</title>${tautan}
    </head>
    <body>
      <h1>${nama}</h1>
    </body>
  </html>
};
`;
}

function isiKomponen(nama: string): string {
  return `komponen ${nama}(judul):
<section><h2>{{ judul }}</h2><slot /></section>
`;
}
