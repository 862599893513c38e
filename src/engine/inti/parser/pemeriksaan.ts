import { BATAS_KEDALAMAN_AST, type SimpulAst, ukurKedalamanAst } from "../batas.ts";
import type { NamaPrivat, Panggilan, Program, Simpul } from "../simpul.ts";
import type { KeadaanParser } from "./keadaan.ts";
import { galatDi, type KesalahanParser } from "./kesalahan.ts";

// What only the finished tree can show. A walk over the whole tree costs as much as a good part of the
// parse, so each check first looks at what the parser noted on its way and mostly ends there.

/** Levels that a node may have beside those of recursion and chains: the program, a leaf, a wrapper. */
const KELONGGARAN = 8;

/** The first node that lies too deep for the stages that walk the tree by recursion, or null. */
export function cariSimpulTerlaluDalam(parser: KeadaanParser, program: Program): SimpulAst | null {
  const batasAtas = parser.puncakKedalaman + parser.rantaiTerpanjang + KELONGGARAN;
  return batasAtas <= BATAS_KEDALAMAN_AST ? null : ukurKedalamanAst(program).pelanggar;
}

/** JavaScript knows a private name by itself only left of `in`. */
export function periksaNamaPrivat(parser: KeadaanParser, program: Program): KesalahanParser | null {
  if (parser.namaPrivatLepas === 0) return null;
  const salah = validasiNamaPrivat(program);
  if (salah === null) return null;
  return galatDi(
    salah,
    `Nama privat "${salah.nama}" hanya boleh menjadi operan KIRI 'dalam' ("${salah.nama} dalam objek"): JavaScript menolaknya sebagai operan operator lain atau nilai`,
  );
}

/** Goes through the tree without recursion, since its depth is not known to be safe yet. */
function validasiNamaPrivat(program: Program): NamaPrivat | null {
  const ditemukan: NamaPrivat[] = [];
  const sah = new Set<Simpul>();
  const antrean: object[] = [program];
  for (let kini = antrean.pop(); kini !== undefined; kini = antrean.pop()) {
    if (apakahSimpul(kini)) {
      if (kini.tipe === "NamaPrivat") ditemukan.push(kini);
      if (kini.tipe === "Biner" && kini.operator === "in") sah.add(kini.kiri);
    }
    for (const isi of Object.values(kini)) {
      if (typeof isi === "object" && isi !== null) antrean.push(isi);
    }
  }
  const salah = ditemukan.filter((nama) => !sah.has(nama));
  salah.sort((a, b) => a.baris - b.baris || a.kolom - b.kolom);
  return salah[0] ?? null;
}

/**
 * A function declared with `fungsi` takes positional arguments only, so a call that names them cannot
 * mean it. Scopes are not considered: a local variable of the same name counts as the function.
 */
export function validasiNamedArgsVsFungsiUser(
  parser: KeadaanParser,
  program: Program,
): KesalahanParser | null {
  if (parser.dipanggilBernama.length === 0) return null;
  const dipanggil = new Set(parser.dipanggilBernama);
  const fungsi = new Set<string>();
  for (const pernyataan of program.badan) {
    if (pernyataan.tipe === "DeklarasiFungsi" && dipanggil.has(pernyataan.nama)) {
      fungsi.add(pernyataan.nama);
    }
  }
  if (fungsi.size === 0) return null;
  const panggilan = cariPanggilanBernama(program, fungsi);
  if (panggilan === null || panggilan.pemanggil.tipe !== "Identifier") return null;
  const { nama } = panggilan.pemanggil;
  return galatDi(
    panggilan,
    `Fungsi "${nama}" dideklarasikan dengan parameter posisional biasa ("fungsi ${nama}(...)"),  tidak bisa dipanggil dengan argumen bernama. Named argument hanya didukung untuk pemanggilan ke objek/API yang memang menerima satu object (mis. komponen), bukan fungsi biasa hasil "fungsi".`,
  );
}

/** The first such call in the order of the tree. Recursion is safe once the depth has been checked. */
function cariPanggilanBernama(bagian: object, fungsi: ReadonlySet<string>): Panggilan | null {
  if (
    apakahSimpul(bagian) &&
    bagian.tipe === "Panggilan" &&
    bagian.pemanggil.tipe === "Identifier" &&
    bagian.argumenBernama.length > 0 &&
    fungsi.has(bagian.pemanggil.nama)
  ) {
    return bagian;
  }
  for (const isi of Object.values(bagian)) {
    if (typeof isi !== "object" || isi === null) continue;
    const panggilan = cariPanggilanBernama(isi, fungsi);
    if (panggilan !== null) return panggilan;
  }
  return null;
}

function apakahSimpul(nilai: object): nilai is Simpul {
  return "tipe" in nilai;
}
