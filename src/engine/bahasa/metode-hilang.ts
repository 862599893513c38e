/**
 * What a program hears that calls a method which its value does not have. The script engine would show
 * the generated expression that chooses between an Indonesian and a JavaScript name.
 */
import { kandidatAnggota } from "./metode.ts";
import type { Lingkungan } from "./registri.ts";

/** The longest text that a message quotes whole, in UTF-16 units. */
const BATAS_KUTIPAN = 30;

const ELEMEN = "elemen";
const DAFTAR_ELEMEN = "daftar elemen";
/** They get the element as their first argument. */
const FUNGSI_ELEMEN = ["dengarkan", "delegasi", "picu", "tunggu_peristiwa"];

const NAMA_JENIS = new Map([
  ["Array", "larik"],
  ["Date", "Tanggal"],
  ["Map", "Peta"],
  ["Set", "Himpunan"],
  ["RegExp", "regex"],
  ["Error", "galat"],
  ["NodeList", DAFTAR_ELEMEN],
  ["HTMLCollection", DAFTAR_ELEMEN],
]);

/** `nama` is the method as the program writes it. */
export function tanpaMetode(nilai: unknown, nama: string): never {
  return tolak(nilai, nama, "server");
}

/** The same for client blocks, which know the members of elements too. */
export function tanpaMetodeKlien(nilai: unknown, nama: string): never {
  return tolak(nilai, nama, "klien");
}

function tolak(nilai: unknown, nama: string, lingkungan: Lingkungan): never {
  const jenis = Object.prototype.toString.call(nilai).slice("[object ".length, -1);
  if (jenis === "Promise") {
    throw new TypeError(
      `Nilai ini masih janji, belum hasilnya, maka tidak punya metode "${nama}". Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ambil();"`,
    );
  }
  const isi = Object(nilai);
  const kandidat = kandidatAnggota(nama, lingkungan);
  const anggota = [nama, ...kandidat]
    .map((satu) => isi[satu])
    .find((satu) => satu !== undefined && satu !== null);
  if (anggota !== undefined) {
    throw new TypeError(
      `"${nama}" pada ${sebutan(nilai, jenis)} bukan metode, melainkan ${sebutan(anggota)}: tulis tanpa kurung "()"`,
    );
  }
  const penerima = sebutan(nilai, jenis);
  throw new TypeError(
    `Tidak ada metode "${nama}" pada ${penerima}${saranElemen(penerima, nama, kandidat)}`,
  );
}

function saranElemen(penerima: string, nama: string, kandidat: readonly string[]): string {
  if (penerima === ELEMEN && FUNGSI_ELEMEN.includes(nama)) return `. Tulis ${nama}(elemen, ...)`;
  return penerima === DAFTAR_ELEMEN && kandidat.some((satu) => satu in Array.prototype)
    ? ". Ambil elemennya dengan pilih_semua(...): hasilnya larik, yang punya metode itu"
    : "";
}

function sebutan(nilai: unknown, jenis = ""): string {
  switch (typeof nilai) {
    case "string":
      return `teks "${nilai.length > BATAS_KUTIPAN ? `${nilai.slice(0, BATAS_KUTIPAN)}…` : nilai}"`;
    case "number":
    case "bigint":
      return `angka ${nilai}`;
    case "boolean":
      return `nilai ${nilai ? "benar" : "salah"}`;
    case "function":
      return "fungsi";
    default:
      return NAMA_JENIS.get(jenis) ?? (/^HTML\w*Element$/.test(jenis) ? ELEMEN : "objek");
  }
}
