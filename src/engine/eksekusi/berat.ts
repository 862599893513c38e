/**
 * Roughly how much memory a value holds. It looks at a few parts of a large value only, and takes none
 * of them for heavier than it must be: the same text or object may stand in a list a million times.
 */

/** In bytes, like all weights here. */
const BERAT_RUJUKAN = 8;
const BERAT_ENTRI = 4 * BERAT_RUJUKAN;
const BERAT_OBJEK = 2 * BERAT_RUJUKAN;
/** A text in a list counts no more, since it may be there many times. */
const MAKS_TEKS_ISI = 100;
/** A text that grows is copied again and again, and its letters may take two bytes each. */
const BERAT_HURUF = 4;
/** Parts of a large value that are looked at. */
const JUMLAH_CONTOH = 10;
/** `toko.rak.isi`: objects in objects. */
const MAKS_KEDALAMAN = 3;

/** Reads no property that the program computes. `dilihat` are the objects that were counted before. */
export function berat(nilai: unknown, dilihat = new Set<unknown>(), kedalaman = 0): number {
  if (typeof nilai === "string") return beratTeks(nilai);
  if (typeof nilai !== "object" || nilai === null || dilihat.has(nilai)) return 0;
  dilihat.add(nilai);
  if (Array.isArray(nilai)) {
    const langkah = Math.max(1, Math.floor(nilai.length / JUMLAH_CONTOH));
    const contoh = Array.from({ length: JUMLAH_CONTOH }, (_, i) => nilai[i * langkah]);
    return nilai.length * (BERAT_RUJUKAN + rataIsi(contoh));
  }
  if (nilai instanceof Map || nilai instanceof Set) {
    const contoh: unknown[] = [];
    for (const isi of nilai.values()) if (contoh.push(isi) === JUMLAH_CONTOH) break;
    return nilai.size * (BERAT_ENTRI + rataIsi(contoh));
  }
  if (ArrayBuffer.isView(nilai)) return nilai.byteLength;
  const kunci = Object.keys(nilai);
  const isi = kunci
    .slice(0, 10 * JUMLAH_CONTOH)
    .map((nama) => Object.getOwnPropertyDescriptor(nilai, nama)?.value);
  if (isi.length < kunci.length) return kunci.length * (BERAT_ENTRI + rataIsi(isi));
  if (kedalaman === MAKS_KEDALAMAN) return 0;
  return isi.reduce<number>((jumlah, satu) => jumlah + berat(satu, dilihat, kedalaman + 1), 0);
}

/** Asking for a letter joins the pieces of a text that was put together, which are far heavier. */
function beratTeks(teks: string): number {
  teks.charCodeAt(teks.length - 1);
  return teks.length * BERAT_HURUF;
}

function rataIsi(contoh: readonly unknown[]): number {
  return contoh.reduce<number>((jumlah, isi) => jumlah + beratIsi(isi), 0) / contoh.length;
}

function beratIsi(nilai: unknown): number {
  if (typeof nilai === "string") return BERAT_OBJEK + Math.min(nilai.length, MAKS_TEKS_ISI);
  if (typeof nilai !== "object" || nilai === null) return 0;
  const banyak = Array.isArray(nilai) ? nilai.length : Object.keys(nilai).length;
  return BERAT_OBJEK + BERAT_RUJUKAN * banyak;
}
