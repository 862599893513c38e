// Finds names that look like a word without comparing the word with each of them. Two texts that are
// at most two edits apart become equal when up to two units are taken out of each: so every name is
// filed under all its shortened forms, and a word is looked up under its own.

/** Longer names are not filed: a name of n units has about n²/2 shortened forms. */
const PANJANG_TERINDEKS = 32;
/** No name that was left out is within two edits of a word up to this length. */
export const PANJANG_TERLAYANI = PANJANG_TERINDEKS - 2;

/**
 * A form is known by the sum of its units, each times the power that belongs to its place. Before the
 * first power stand two zeros, for the units that would move off the front.
 */
const PANGKAT = new Int32Array(PANJANG_TERINDEKS + 2);
for (let i = 2, pangkat = 1; i < PANGKAT.length; i++) {
  PANGKAT[i] = pangkat;
  pangkat = Math.imul(pangkat, 0x01000193);
}

// Work space for one text at a time, since an index reads millions of forms: the forms, and the sums
// from each place to the end when the text there moves one or two places to the left.
const ekor1 = new Int32Array(PANJANG_TERINDEKS + 1);
const ekor2 = new Int32Array(PANJANG_TERINDEKS + 1);
const bentuk = new Int32Array(1 + PANJANG_TERINDEKS + (PANJANG_TERINDEKS * PANJANG_TERINDEKS) / 2);

export class IndeksEjaan {
  /** Drawer d holds the entries from `awal[d]` up to `awal[d + 1]`, by ascending name number. */
  private readonly awal: Int32Array;
  private readonly bentukIsi: Int32Array;
  private readonly nomorIsi: Int32Array;
  private readonly geserLaci: number;

  constructor(nama: readonly string[]) {
    const terindeks = nama.map((n) => (n.length > PANJANG_TERINDEKS ? "" : n));
    const jumlah = terindeks.reduce((total, n) => total + jumlahBentuk(n.length), 0);
    const bit = Math.max(1, Math.ceil(Math.log2(jumlah + 1)) - 2);
    this.geserLaci = 32 - bit;
    this.awal = new Int32Array(2 ** bit + 1);
    this.bentukIsi = new Int32Array(jumlah);
    this.nomorIsi = new Int32Array(jumlah);

    // First where each drawer ends; filling the drawers from behind then leaves where it begins.
    const { awal, bentukIsi, nomorIsi } = this;
    for (const n of terindeks) {
      for (let k = pendekkan(n, 2) - 1; k >= 0; k--) awal[this.laci(bentuk[k] ?? 0)]++;
    }
    for (let d = 1; d < awal.length; d++) awal[d] += awal[d - 1] ?? 0;
    for (let nomor = nama.length - 1; nomor >= 0; nomor--) {
      for (let k = pendekkan(terindeks[nomor] ?? "", 2) - 1; k >= 0; k--) {
        const b = bentuk[k] ?? 0;
        const tempat = --awal[this.laci(b)];
        bentukIsi[tempat] = b;
        nomorIsi[tempat] = nomor;
      }
    }
  }

  /**
   * The lowest number of a name that `cocok` accepts, among those that may be up to `jarak` (1 or 2)
   * edits away from the word, or -1.
   */
  cari(kata: string, jarak: number, cocok: (nomor: number) => boolean): number {
    let terendah = Number.POSITIVE_INFINITY;
    for (let k = pendekkan(kata, jarak) - 1; k >= 0; k--) {
      const b = bentuk[k] ?? 0;
      const laci = this.laci(b);
      const akhir = this.awal[laci + 1] ?? 0;
      for (let tempat = this.awal[laci] ?? 0; tempat < akhir; tempat++) {
        const nomor = this.nomorIsi[tempat] ?? 0;
        if (nomor >= terendah) break;
        if (this.bentukIsi[tempat] === b && cocok(nomor)) terendah = nomor;
      }
    }
    return terendah === Number.POSITIVE_INFINITY ? -1 : terendah;
  }

  private laci(b: number): number {
    return Math.imul(b, 0x9e3779b1) >>> this.geserLaci;
  }
}

function jumlahBentuk(panjang: number): number {
  return 1 + panjang + (panjang * (panjang - 1)) / 2;
}

/** Writes all forms from which at most `hapus` (1 or 2) units were taken; returns their number. */
function pendekkan(teks: string, hapus: number): number {
  const n = teks.length;
  ekor1[n] = 0;
  ekor2[n] = 0;
  for (let i = n - 1; i >= 0; i--) {
    const unit = teks.charCodeAt(i);
    ekor1[i] = (ekor1[i + 1] ?? 0) + Math.imul(unit, PANGKAT[i + 1] ?? 0);
    ekor2[i] = (ekor2[i + 1] ?? 0) + Math.imul(unit, PANGKAT[i] ?? 0);
  }
  let jumlah = 0;
  let awalan = 0;
  for (let i = 0; i < n; i++) {
    const tanpaI = (awalan + (ekor1[i + 1] ?? 0)) | 0;
    bentuk[jumlah++] = tanpaI;
    for (let j = i + 1; j < n && hapus === 2; j++) {
      bentuk[jumlah++] = tanpaI - (ekor1[j] ?? 0) + (ekor2[j + 1] ?? 0);
    }
    awalan = (awalan + Math.imul(teks.charCodeAt(i), PANGKAT[i + 2] ?? 0)) | 0;
  }
  bentuk[jumlah++] = awalan;
  return jumlah;
}
