// The texts that an expression can have, as far as they can be read from the source: literals, sums,
// templates, conditionals and `tetap` constants.

import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { Simpul } from "../../inti/simpul.ts";

/** Deepest level that is folded; the expression itself is level 0. */
export const BATAS_KEDALAMAN = 200;
/** Longest joined text, in UTF-16 units. */
export const BATAS_PANJANG = 4096;
/** Most texts that one expression may have. */
export const BATAS_KEMUNGKINAN = 64;

type Teks = readonly string[] | null;
type Tabel = Pick<TabelSimbol, "resolusi"> | null | undefined;

/** What an expression folded to, and the levels at which it folds to the same. */
interface Lipatan {
  /** Possible texts, with repetitions; null when they are not known. */
  teks: Teks;
  dari: number;
  sampai: number;
}

const TAK_DIKENAL: Lipatan = { teks: null, dari: 0, sampai: Number.POSITIVE_INFINITY };
const TERLALU_DALAM: Lipatan = { ...TAK_DIKENAL, dari: BATAS_KEDALAMAN + 1 };

/**
 * What the values of constants folded to. Without this memory a chain of constants that each use the
 * one before twice would cost twice as much with every link.
 */
const lipatanKonstanta = new WeakMap<InfoDeklarasi, Lipatan[]>();

/** The distinct texts that the expression can have, or null when that is not known. */
export function kemungkinanStringStatis(
  node: Simpul | null | undefined,
  tabel?: Tabel,
): string[] | null {
  const { teks } = new Pelipat(tabel).lipat(node, 0);
  return teks && [...new Set(teks)];
}

/**
 * The text of the expression when it can have only one. For tests, and for programs that load the
 * engine's modules.
 */
export function nilaiStringStatis(node: Simpul | null | undefined, tabel?: Tabel): string | null {
  const hasil = kemungkinanStringStatis(node, tabel);
  return hasil?.length === 1 ? (hasil[0] ?? null) : null;
}

class Pelipat {
  private readonly tabel: Tabel;
  /** The constants that are being followed. */
  private readonly jalur = new Set<InfoDeklarasi>();
  /** How often a constant led back to itself. */
  private siklus = 0;

  constructor(tabel: Tabel) {
    this.tabel = tabel;
  }

  lipat(node: Simpul | null | undefined, tingkat: number): Lipatan {
    if (!node) return TAK_DIKENAL;
    if (tingkat > BATAS_KEDALAMAN) return TERLALU_DALAM;
    switch (node.tipe) {
      case "String":
      case "Angka":
        return susun([node.nilai]);
      case "Biner": {
        // A sum of numbers is no text.
        const angka = node.kiri.tipe === "Angka" && node.kanan.tipe === "Angka";
        if (node.operator !== "+" || angka) return TAK_DIKENAL;
        const kiri = this.lipat(node.kiri, tingkat + 1);
        if (!kiri.teks) return susun(null, kiri);
        const kanan = this.lipat(node.kanan, tingkat + 1);
        return susun(sambung(kiri.teks, kanan.teks), kiri, kanan);
      }
      case "TemplateLiteral": {
        const sisipan: Lipatan[] = [];
        let teks: Teks = [""];
        for (const bagian of node.bagian) {
          let isi: Teks;
          if (bagian.tipe === "TemplateTeks") {
            isi = [bagian.nilai];
          } else {
            const lipatan = this.lipat(bagian.ekspresi, tingkat + 1);
            sisipan.push(lipatan);
            isi = lipatan.teks;
          }
          teks = sambung(teks, isi);
          if (!teks) break;
        }
        return susun(teks, ...sisipan);
      }
      case "Kondisional": {
        const benar = this.lipat(node.jikaBenar, tingkat + 1);
        const salah = this.lipat(node.jikaSalah, tingkat + 1);
        const dikenal = benar.teks !== null || salah.teks !== null;
        const teks = [...(benar.teks ?? []), ...(salah.teks ?? [])];
        const muat = dikenal && teks.length <= BATAS_KEMUNGKINAN;
        return susun(muat ? teks : null, benar, salah);
      }
      case "Identifier": {
        const resolusi = this.tabel?.resolusi.get(node);
        return resolusi?.asal === "user" && resolusi.info.jenis === "tetap"
          ? this.lipatKonstanta(resolusi.info, tingkat)
          : TAK_DIKENAL;
      }
      default:
        return TAK_DIKENAL;
    }
  }

  private lipatKonstanta(info: InfoDeklarasi, tingkat: number): Lipatan {
    if (!info.nilaiAwal) return TAK_DIKENAL;
    if (this.jalur.has(info)) {
      this.siklus++;
      return TAK_DIKENAL;
    }
    const ingatan = lipatanKonstanta.get(info) ?? [];
    const diingat = ingatan.find(({ dari, sampai }) => dari <= tingkat && tingkat <= sampai);
    if (diingat) return diingat;

    const siklusSebelum = this.siklus;
    this.jalur.add(info);
    const nilai = this.lipat(info.nilaiAwal, tingkat + 1);
    const lipatan = susun(nilai.teks, nilai);
    this.jalur.delete(info);
    // On a cycle the result depends on where the path began, so it holds for this path only.
    if (this.siklus === siklusSebelum) lipatanKonstanta.set(info, [...ingatan, lipatan]);
    return lipatan;
  }
}

/** The result of a node, with the levels at which all the parts that it was made of stay the same. */
function susun(teks: Teks, ...bagian: Lipatan[]): Lipatan {
  let dari = 0;
  let sampai = BATAS_KEDALAMAN;
  for (const b of bagian) {
    dari = Math.max(dari, b.dari - 1);
    sampai = Math.min(sampai, b.sampai - 1);
  }
  // Unknown down to the deepest level means unknown below it too.
  if (!teks && sampai === BATAS_KEDALAMAN) sampai = Number.POSITIVE_INFINITY;
  return { teks, dari, sampai };
}

/** Every left text followed by every right text; null when that exceeds a limit. */
function sambung(kiri: readonly string[], kanan: Teks): Teks {
  if (!kanan || kiri.length * kanan.length > BATAS_KEMUNGKINAN) return null;
  const hasil: string[] = [];
  for (const awal of kiri) {
    for (const akhir of kanan) {
      if (awal.length + akhir.length > BATAS_PANJANG) return null;
      hasil.push(awal + akhir);
    }
  }
  return hasil;
}
