/** Tells a user what is wrong with a program: the kind of error, the place, the message. */
import { KesalahanAnalisis, type Temuan } from "../analisis/index.ts";
import { terjemahkanPesan } from "../bahasa/terjemah-galat.ts";
import { inspeksi } from "../eksekusi/pemformat-nilai.ts";

const LABEL = new Map([
  ["KesalahanTokenizer", "Kesalahan tokenizer"],
  ["KesalahanParser", "Kesalahan parser"],
  ["KesalahanGenerator", "Kesalahan generator"],
  ["KesalahanSimbol", "Kesalahan simbol"],
  ["KesalahanAnalisis", "Kesalahan analisis"],
  ["KesalahanBatasSumber", "Kesalahan batas sumber"],
  ["KesalahanPemanggilKomponen", "Kesalahan komponen"],
  ["KesalahanKomponen", "Kesalahan komponen"],
  ["KesalahanLoader", "Kesalahan komponen"],
  ["KesalahanJsAsli", "Kesalahan js_asli"],
  ["KesalahanKlien", "Kesalahan blok klien"],
  ["KesalahanPustaka", "Kesalahan pustaka"],
  ["KesalahanRute", "Kesalahan rute"],
  ["KesalahanEnv", "Kesalahan lingkungan"],
  ["KesalahanEksekusi", "Kesalahan eksekusi"],
]);

/** What the file system says by a code, in words. */
const PESAN_SISTEM = new Map<unknown, string>([
  ["ENOENT", "Berkas ini tidak ada. Periksa jalur dan ejaannya."],
  ["EACCES", "Berkas ini tidak boleh dibaca."],
  ["EISDIR", "Ini folder, bukan berkas."],
  ["BUKAN_BERKAS", "Ini folder atau perangkat, bukan berkas biasa."],
]);

/** The place that most messages repeat at their end. */
const POLA_LETAK = / \((?:berkas [^()]*, )?baris \d+(?:, kolom \d+)?\)$/;

/** `berkas` is the program's; an error that belongs to another file names that itself. */
export function laporanGalat(galat: unknown, berkas: string): string[] {
  const luar = galat instanceof Error ? galat : new Error(inspeksi(galat));
  // What a component or library is refused for says more than that the run failed.
  const dalam = luar.cause instanceof Error && LABEL.has(luar.cause.name) ? luar.cause : luar;
  const pemilikLetak = (Reflect.get(dalam, "baris") ?? Reflect.get(dalam, "berkas")) ? dalam : luar;
  const sifat = (nama: string): unknown => Reflect.get(pemilikLetak, nama);
  const pesan =
    PESAN_SISTEM.get(Reflect.get(dalam, "code")) ??
    // A program may have put anything there.
    inspeksi(dalam.message).replace(POLA_LETAK, "");
  const arti = terjemahkanPesan(pesan.replace(/^\w*Error: /, ""));
  const file = String(sifat("berkas") || berkas);
  // Strict mode stops at the first finding; the others are mended in the same go.
  const temuanLain = dalam instanceof KesalahanAnalisis ? dalam.temuan.slice(1) : [];
  return [
    `✖ ${LABEL.get(dalam.name) ?? "Kesalahan"}`,
    `File : ${file}`,
    ...posisi(sifat("baris"), sifat("kolom")),
    ...`Pesan: ${pesan}`.split(/\r?\n/),
    ...(arti === null ? [] : [`Arti : ${arti}`]),
    ...temuanLain.flatMap((temuan) => laporanPeringatan(temuan, file)),
  ];
}

export function laporanPeringatan(
  { jenis, baris, kolom, pesan }: Temuan,
  berkas: string,
): string[] {
  return [
    "",
    `⚠ Peringatan: ${jenis}`,
    `File : ${berkas}`,
    ...posisi(baris, kolom),
    `Pesan: ${pesan}`,
    "",
  ];
}

function posisi(baris: unknown, kolom: unknown): string[] {
  if (typeof baris !== "number") return [];
  return [`Posisi: baris ${baris}${typeof kolom === "number" ? `, kolom ${kolom}` : ""}`];
}
