/**
 * The route file: `rute.halaman("/kopi/:id", "halaman/kopi.indo");` answers a visit,
 * `rute.kirim(…)` a sent form. Nothing else may stand there, so that a page's address never
 * depends on code that runs.
 */
import { parse } from "../inti/parser.ts";
import type { Ekspresi, Pernyataan, Sebar } from "../inti/simpul.ts";
import { tolakKonflik } from "../inti/tanda-konflik.ts";
import { tokenisasi } from "../inti/tokenizer.ts";
import { KesalahanKawung } from "../kesalahan.ts";
import { kosongkanBom } from "../util/jalur-aman.ts";

export interface Rute {
  metode: "GET" | "POST";
  /** Begins with "/"; a segment ":nama" stands for any text. */
  path: string;
  /** The page's file, from the route file's folder. */
  target: string;
  /**
   * Where the word `rute` of the call stands, not the path or the target.
   */
  baris: number;
  kolom: number;
}

export class KesalahanRute extends KesalahanKawung {
  override readonly name = "KesalahanRute";
  constructor(pesan: string, { baris, kolom }: { baris: number; kolom: number }) {
    super(pesan, { baris, kolom });
  }
}

/**
 * A Map and not an object, so that a property like `constructor` finds no method.
 */
const METODE = new Map<string, Rute["metode"]>([
  ["halaman", "GET"],
  ["kirim", "POST"],
]);
const POLA_PARAMETER = /^:[A-Za-z_][A-Za-z0-9_]*$/;

/**
 * Gives the routes in file order and throws at the first statement that is not a valid one. Two
 * routes with the same address pass here; PencocokRute refuses them.
 */
export function parseRuteDariSource(teks: string): Rute[] {
  tolakKonflik(teks);
  return parse(tokenisasi(kosongkanBom(teks))).badan.map(bacaRute);
}

/**
 * Each step narrows the statement or falls to null, so that one check below covers every wrong
 * shape.
 */
function bacaRute(pernyataan: Pernyataan): Rute {
  const panggilan = pernyataan.tipe === "EkspresiStatement" ? pernyataan.ekspresi : null;
  const fungsi = panggilan?.tipe === "Panggilan" ? panggilan.pemanggil : null;
  const objek =
    fungsi?.tipe === "AksesAnggota" && fungsi.objek.tipe === "Identifier" ? fungsi.objek : null;
  const metode =
    fungsi?.tipe === "AksesAnggota" && objek?.nama === "rute"
      ? METODE.get(fungsi.properti)
      : undefined;
  // `rute.hapus("/")` is reported at `rute`; a statement without such an object, at its own start.
  if (panggilan?.tipe !== "Panggilan" || !objek || !metode) {
    throw new KesalahanRute(
      "Hanya rute.halaman(...) dan rute.kirim(...) yang boleh ada di rute.kwg",
      objek ?? pernyataan,
    );
  }
  // A missing argument leaves undefined here, not null, so the length has to be checked too.
  const [path, target] = panggilan.argumen.map(teksPolos);
  if (panggilan.argumen.length !== 2 || path === null || target === null) {
    throw new KesalahanRute(
      'Rute membutuhkan tepat dua teks: alamat dan berkas halaman, mis. rute.halaman("/", "halaman/beranda.indo");',
      objek,
    );
  }
  const salah = periksaPath(path);
  if (salah) throw new KesalahanRute(salah, objek);
  return { metode, path, target, baris: objek.baris, kolom: objek.kolom };
}

/**
 * Null for a spread and for every expression that is not itself a string.
 */
function teksPolos(argumen: Ekspresi | Sebar): string | null {
  return argumen.tipe === "String" ? argumen.nilai : null;
}

/**
 * Gives the message for the first rule that is broken, or null.
 */
function periksaPath(path: string): string | null {
  if (!path.startsWith("/")) return `Alamat rute "${path}" harus dimulai dengan "/"`;
  if (/[?#]/.test(path)) return `Alamat rute "${path}" tidak boleh memuat "?" atau "#"`;
  // The colon must open the segment: "/kopi:id" has no parameter.
  const parameter = path.split("/").filter((segmen) => segmen.startsWith(":"));
  const salah = parameter.find((nama) => !POLA_PARAMETER.test(nama));
  if (salah) return `Nama parameter rute "${salah}" tidak sah (huruf, angka, dan "_")`;
  // In "/:a/b/:a" the second ":a" has index 1 but is first found at 0. Let through, its value
  // would replace the first one's in `params`.
  const ganda = parameter.find((nama, i) => parameter.indexOf(nama) < i);
  return ganda ? `Parameter "${ganda}" ditulis lebih dari sekali dalam "${path}"` : null;
}
