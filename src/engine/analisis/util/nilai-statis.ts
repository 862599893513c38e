// The texts that an expression can have, as far as they can be read from the source: literals, sums,
// templates, conditionals and `tetap` constants.

import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol/tabel.ts";
import type { Simpul } from "../../inti/simpul.ts";

/** Deepest level that is folded; the expression itself is level 0. */
export const BATAS_KEDALAMAN = 200;
/** Longest joined text, in UTF-16 units. */
export const BATAS_PANJANG = 4096;
/** Most texts that one expression may have. */
export const BATAS_KEMUNGKINAN = 64;

/** Possible texts, with repetitions; null when they are not known. */
type Lipatan = readonly string[] | null;
type Tabel = Pick<TabelSimbol, "resolusi"> | null | undefined;

/**
 * What a constant folded to, by the level at which it was met. Without this memory a chain of
 * constants that each use the one before twice would cost twice as much with every link.
 */
const lipatanKonstanta = new WeakMap<InfoDeklarasi, Map<number, Lipatan>>();

/** The distinct texts that the expression can have, or null when that is not known. */
export function kemungkinanStringStatis(
  node: Simpul | null | undefined,
  tabel?: Tabel,
): string[] | null {
  const hasil = new Pelipat(tabel).lipat(node, 0);
  return hasil && [...new Set(hasil)];
}

/** The text of the expression when it can have only one. */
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

  lipat(node: Simpul | null | undefined, kedalaman: number): Lipatan {
    if (!node || kedalaman > BATAS_KEDALAMAN) return null;
    switch (node.tipe) {
      case "String":
      case "Angka":
        return [node.nilai];
      case "Biner": {
        if (node.operator !== "+") return null;
        // A sum of numbers, not a text.
        if (node.kiri.tipe === "Angka" && node.kanan.tipe === "Angka") return null;
        const kiri = this.lipat(node.kiri, kedalaman + 1);
        return kiri && sambung(kiri, this.lipat(node.kanan, kedalaman + 1));
      }
      case "TemplateLiteral": {
        let hasil: Lipatan = [""];
        for (const bagian of node.bagian) {
          const teks: Lipatan =
            bagian.tipe === "TemplateTeks"
              ? [bagian.nilai]
              : this.lipat(bagian.ekspresi, kedalaman + 1);
          hasil = sambung(hasil, teks);
          if (!hasil) return null;
        }
        return hasil;
      }
      case "Kondisional": {
        const benar = this.lipat(node.jikaBenar, kedalaman + 1);
        const salah = this.lipat(node.jikaSalah, kedalaman + 1);
        const hasil = benar && salah ? [...benar, ...salah] : (benar ?? salah);
        return hasil && hasil.length <= BATAS_KEMUNGKINAN ? hasil : null;
      }
      case "Identifier": {
        const resolusi = this.tabel?.resolusi.get(node);
        return resolusi?.asal === "user" && resolusi.info.jenis === "tetap"
          ? this.lipatKonstanta(resolusi.info, kedalaman)
          : null;
      }
      default:
        return null;
    }
  }

  private lipatKonstanta(info: InfoDeklarasi, kedalaman: number): Lipatan {
    if (!info.nilaiAwal) return null;
    if (this.jalur.has(info)) {
      this.siklus++;
      return null;
    }
    const ingatan = lipatanKonstanta.get(info) ?? new Map<number, Lipatan>();
    const diingat = ingatan.get(kedalaman);
    if (diingat !== undefined) return diingat;

    const siklusSebelum = this.siklus;
    this.jalur.add(info);
    const hasil = this.lipat(info.nilaiAwal, kedalaman + 1);
    this.jalur.delete(info);
    // On a cycle the result depends on where the path began, so it holds for this path only.
    if (this.siklus === siklusSebelum) {
      ingatan.set(kedalaman, hasil);
      lipatanKonstanta.set(info, ingatan);
    }
    return hasil;
  }
}

/** Every left text followed by every right text; null when that exceeds a limit. */
function sambung(kiri: readonly string[], kanan: Lipatan): Lipatan {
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
