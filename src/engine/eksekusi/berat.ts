/**
 * Roughly how much memory a value holds. Of a large value it looks at a few parts only. The same long text
 * may stand in a list a million times and weighs once; differing ones fill the memory.
 */

/** In bytes, like all weights here. */
const BERAT_RUJUKAN = 8;
const BERAT_ENTRI = 4 * BERAT_RUJUKAN;
const BERAT_OBJEK = 2 * BERAT_RUJUKAN;
/** Whether a shorter text is there many times is not worth finding out. */
const TEKS_PANJANG = 100;
/** A text that grows is copied again and again, and its letters may take two bytes each. */
const BERAT_HURUF = 4;
/** Parts of a large value that are looked at. */
const JUMLAH_CONTOH = 10;
/** `toko.rak.isi`: objects in objects. */
const MAKS_KEDALAMAN = 3;
/** More objects in a row are too many in any case. */
const MAKS_RANTAI = 10_000_000;
/** Long texts are picked by the hundred, but only so many letters: looking joins the pieces of a text. */
const MAKS_PILIHAN = 1000;
const MIN_PILIHAN = 20;
const HURUF_PILIHAN = 10_000_000;

/** Parts of one kind, such as the elements of a list. */
interface Isi {
  jumlah: number;
  /** Beside what it holds. */
  beratSatu: number;
  contoh: readonly unknown[];
  semua: () => Iterable<unknown>;
}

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
  if (Array.isArray(nilai)) {
    const langkah = Math.max(1, Math.floor(nilai.length / JUMLAH_CONTOH));
    const contoh = Array.from({ length: JUMLAH_CONTOH }, (_, i) => nilai[i * langkah]);
    return beratIsi({
      jumlah: nilai.length,
      beratSatu: BERAT_RUJUKAN,
      contoh,
      semua: () => nilai,
    });
  }
  if (nilai instanceof Map || nilai instanceof Set) {
    const semua = () => nilai.values();
    return beratIsi({
      jumlah: nilai.size,
      beratSatu: BERAT_ENTRI,
      contoh: ambil(semua()),
      semua,
    });
  }
  if (ArrayBuffer.isView(nilai)) return nilai.byteLength;
  const kunci = Object.keys(nilai);
  if (kunci.length > 10 * JUMLAH_CONTOH) {
    const semua = () => isiObjek(nilai, kunci);
    return beratIsi({
      jumlah: kunci.length,
      beratSatu: BERAT_ENTRI,
      contoh: ambil(semua()),
      semua,
    });
  }
  if (kedalaman === MAKS_KEDALAMAN) return 0;
  let jumlah = 0;
  for (const nama of kunci) {
    const isi = bacaMilik(nilai, nama);
    jumlah += beratRantai(isi, nama, dilihat) ?? berat(isi, dilihat, kedalaman + 1);
  }
  return jumlah;
}

/** Asking for a letter joins the pieces of a text that was put together, which are far heavier. */
function beratTeks(teks: string): number {
  teks.charCodeAt(teks.length - 1);
  return teks.length * BERAT_HURUF;
}

function beratIsi(isi: Isi): number {
  const { jumlah, beratSatu, contoh } = isi;
  const rata = contoh.reduce<number>((total, satu) => total + beratContoh(satu), 0) / contoh.length;
  const panjang = contoh.some((satu) => teksDi(satu).some((teks) => teks.length > TEKS_PANJANG));
  return jumlah * (beratSatu + (rata || 0)) + (panjang ? beratTeksPanjang(isi) : 0);
}

function beratContoh(nilai: unknown): number {
  const teks = teksDi(nilai).reduce((n, satu) => n + Math.min(satu.length, TEKS_PANJANG), 0);
  if (typeof nilai === "string") return BERAT_OBJEK + teks;
  if (typeof nilai !== "object" || nilai === null) return 0;
  const banyak = Array.isArray(nilai) ? nilai.length : Object.keys(nilai).length;
  return BERAT_OBJEK + BERAT_RUJUKAN * banyak + teks;
}

/**
 * What long texts weigh beyond their beginning. Whether the same ones are there again and again is told as
 * with birthdays: the fewer kinds there are, the more often two picks are the same.
 */
function beratTeksPanjang({ jumlah, contoh, semua }: Isi): number {
  const rata = contoh.flatMap(teksDi).reduce((n, { length }) => n + length, 0) / contoh.length;
  const pilihan = Math.min(MAKS_PILIHAN, Math.max(MIN_PILIHAN, HURUF_PILIHAN / rata));
  const langkah = Math.ceil(jumlah / pilihan);
  const dikenal = new Set<string>();
  let dipilih = 0;
  let byte = 0;
  let urutan = 0;
  for (const isi of semua()) {
    if (urutan++ % langkah !== 0) continue;
    for (const teks of teksDi(isi)) {
      if (teks.length <= TEKS_PANJANG) continue;
      const ciri = ciriTeks(teks);
      dikenal.add(ciri);
      dipilih++;
      byte += (teks.length - TEKS_PANJANG) * (/[^\0-\xff]/.test(ciri) ? 2 : 1);
    }
  }
  if (dipilih === 0) return 0;
  const macam = dipilih ** 2 / (2 * (dipilih - dikenal.size));
  return (byte / dipilih) * Math.min(dipilih * langkah, macam);
}

/** A text itself, or those that an object or a short list holds. */
function teksDi(nilai: unknown): string[] {
  if (typeof nilai === "string") return [nilai];
  if (typeof nilai !== "object" || nilai === null) return [];
  const kunci = Object.keys(nilai);
  if (kunci.length > JUMLAH_CONTOH) return [];
  return [...isiObjek(nilai, kunci)].filter((isi) => typeof isi === "string");
}

/** Tells texts apart by a few places, since comparing them whole would take as long as they are. */
function ciriTeks(teks: string): string {
  const langkah = Math.floor(teks.length / 4);
  const potongan = [0, 1, 2, 3].map((i) => teks.slice(i * langkah, i * langkah + 12));
  return `${teks.length} ${potongan.join("")}${teks.slice(-12)}`;
}

/**
 * Objects of which each holds the next one under the same name, as in a linked list. Null when there
 * are none.
 */
function beratRantai(awal: unknown, nama: string, dilihat: Set<unknown>): number | null {
  if (typeof bacaMilik(awal, nama) !== "object" || bacaMilik(awal, nama) === null) return null;
  if (dilihat.has(awal)) return 0;
  let jumlah = 0;
  let akhir: unknown;
  for (akhir of rantai(awal, nama)) jumlah++;
  // The same chain may also be found from its end.
  dilihat.add(awal).add(akhir);
  const semua = () => rantai(awal, nama);
  return beratIsi({ jumlah, beratSatu: 0, contoh: ambil(semua()), semua });
}

/** Ends where a circle closes: the hare has then come upon the place where it last waited. */
function* rantai(awal: unknown, nama: string): Generator<object> {
  let tunggu: unknown = null;
  let langkah = 0;
  let tungguLagi = 1;
  for (let satu = awal; typeof satu === "object" && satu !== null; ) {
    if (satu === tunggu || langkah === MAKS_RANTAI) return;
    if (++langkah === tungguLagi) {
      tunggu = satu;
      tungguLagi *= 2;
    }
    yield satu;
    // The first one holds the next as plain data, so the others do as well. Asking each takes ten times as long.
    satu = Reflect.get(satu, nama);
  }
}

function ambil(semua: Iterable<unknown>): unknown[] {
  const hasil: unknown[] = [];
  for (const isi of semua) if (hasil.push(isi) === JUMLAH_CONTOH) break;
  return hasil;
}

function* isiObjek(nilai: object, kunci: readonly string[]): Generator<unknown> {
  for (const nama of kunci) yield bacaMilik(nilai, nama);
}

function bacaMilik(nilai: unknown, nama: string): unknown {
  if (typeof nilai !== "object" || nilai === null) return undefined;
  return Object.getOwnPropertyDescriptor(nilai, nama)?.value;
}
