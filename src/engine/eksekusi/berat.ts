/** Roughly how much memory a value holds. Of a large value it looks at a few parts only. */

/** In bytes, like all weights here. */
const BERAT_RUJUKAN = 8;
const BERAT_ENTRI = 4 * BERAT_RUJUKAN;
const BERAT_OBJEK = 2 * BERAT_RUJUKAN;
/** A text that grows is copied again and again, and its letters may take two bytes each. */
const BERAT_HURUF = 4;
/** A text in a list counts no more: it may be the same one a million times, which takes memory once. */
const MAKS_TEKS_ISI = 100;
/** Parts of a large value that are looked at. */
const JUMLAH_CONTOH = 10;
/** An object with more keys is a list of its own kind, such as the prices of all goods by their names. */
const KUNCI_TERBANYAK = 100;
/** `toko.rak.isi`: objects in objects. */
const MAKS_KEDALAMAN = 3;

/** Of the variables that a tick gives: values, and functions that give further ones. */
export function beratVariabel(nilai: readonly unknown[], lain: readonly (() => unknown)[]): number {
  const dilihat = new Set<unknown>();
  let jumlah = 0;
  for (const baca of [...nilai.map((satu) => () => satu), ...lain]) {
    try {
      jumlah += berat(baca(), dilihat);
    } catch {
      // A variable that has no value yet, or an object that lets nobody look at it.
    }
  }
  return jumlah;
}

/** Reads no property that the program computes. `dilihat` are the objects that were counted before. */
export function berat(nilai: unknown, dilihat = new Set<unknown>(), kedalaman = 0): number {
  if (typeof nilai === "string") return beratTeks(nilai);
  if (typeof nilai !== "object" || nilai === null || dilihat.has(nilai)) return 0;
  dilihat.add(nilai);
  if (ArrayBuffer.isView(nilai)) return nilai.byteLength;
  if (Array.isArray(nilai)) {
    const langkah = Math.max(1, Math.floor(nilai.length / JUMLAH_CONTOH));
    const contoh = Array.from({ length: JUMLAH_CONTOH }, (_, i) => nilai[i * langkah]);
    return nilai.length * (BERAT_RUJUKAN + rataRata(contoh));
  }
  if (nilai instanceof Map || nilai instanceof Set) {
    const isi = nilai.values();
    const contoh = Array.from({ length: JUMLAH_CONTOH }, () => isi.next().value);
    return nilai.size * (BERAT_ENTRI + rataRata(contoh));
  }
  const kunci = Object.keys(nilai);
  const baca = (nama: string) => Object.getOwnPropertyDescriptor(nilai, nama)?.value;
  if (kunci.length > KUNCI_TERBANYAK) {
    return kunci.length * (BERAT_ENTRI + rataRata(kunci.slice(0, JUMLAH_CONTOH).map(baca)));
  }
  if (kedalaman === MAKS_KEDALAMAN) return 0;
  return kunci.reduce((jumlah, nama) => jumlah + berat(baca(nama), dilihat, kedalaman + 1), 0);
}

/** Asking for a letter joins the pieces of a text that was put together, which are far heavier. */
function beratTeks(teks: string): number {
  teks.charCodeAt(teks.length - 1);
  return teks.length * BERAT_HURUF;
}

function rataRata(contoh: readonly unknown[]): number {
  return contoh.reduce<number>((jumlah, isi) => jumlah + beratIsi(isi), 0) / contoh.length;
}

/** What a value weighs in a list. */
function beratIsi(nilai: unknown): number {
  if (typeof nilai === "string") return BERAT_OBJEK + Math.min(nilai.length, MAKS_TEKS_ISI);
  if (typeof nilai !== "object" || nilai === null) return 0;
  const banyak = Array.isArray(nilai) ? nilai.length : Object.keys(nilai).length;
  return BERAT_OBJEK + BERAT_RUJUKAN * banyak;
}
