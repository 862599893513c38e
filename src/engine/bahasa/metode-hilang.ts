/**
 * What a program hears that calls a method which its value does not have. The script engine would show
 * the generated expression that chooses between an Indonesian and a JavaScript name.
 */
import { terjemahkanNamaAnggota } from "./metode.ts";

/** The longest text that a message quotes whole, in UTF-16 units. */
const BATAS_KUTIPAN = 30;

const NAMA_JENIS = new Map([
  ["Array", "larik"],
  ["Date", "Tanggal"],
  ["Map", "Peta"],
  ["Set", "Himpunan"],
  ["RegExp", "regex"],
  ["Error", "galat"],
]);

/** `nama` is the method as the program writes it. */
export function tanpaMetode(nilai: unknown, nama: string): never {
  const jenis = Object.prototype.toString.call(nilai).slice("[object ".length, -1);
  if (jenis === "Promise") {
    throw new TypeError(
      `Nilai ini masih janji, belum hasilnya, maka tidak punya metode "${nama}". Tunggu dulu di dalam fungsi asinkron, mis. "tetap hasil = tunggu ambil();"`,
    );
  }
  const isi = Object(nilai);
  const anggota = isi[nama] ?? isi[terjemahkanNamaAnggota(nama)];
  if (anggota !== undefined) {
    throw new TypeError(
      `"${nama}" pada ${sebutan(nilai, jenis)} bukan metode, melainkan ${sebutan(anggota)}: tulis tanpa kurung "()"`,
    );
  }
  throw new TypeError(`Tidak ada metode "${nama}" pada ${sebutan(nilai, jenis)}`);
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
      return NAMA_JENIS.get(jenis) ?? "objek";
  }
}
