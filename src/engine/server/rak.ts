/** Texts that a site remembers for its visitors, within a fixed amount of memory. */

interface Catatan {
  data: string;
  /** Milliseconds since 1970. */
  sampai: number;
}

/** So long a text is kept after it was last asked for. */
const UMUR_MS = 24 * 60 * 60_000;
/** In UTF-16 units, as the next. */
const MAKS_BERAT = 16_777_216;
/** What a record takes besides its text. */
const BERAT_CATATAN = 400;

export class Rak {
  /** By name. What was asked for last stands last. */
  private readonly isi = new Map<string, Catatan>();
  private berat = 0;

  baca(nama: string): string | null {
    const catatan = this.isi.get(nama);
    if (!catatan) return null;
    this.hapus(nama);
    if (catatan.sampai < Date.now()) return null;
    this.tulis(nama, catatan.data);
    return catatan.data;
  }

  tulis(nama: string, data: string): void {
    this.hapus(nama);
    this.isi.set(nama, { data, sampai: Date.now() + UMUR_MS });
    this.berat += BERAT_CATATAN + data.length;
    for (const [terlama, catatan] of this.isi) {
      if (this.berat <= MAKS_BERAT) return;
      // A flood of large forms must not log out the owner, who takes up next to nothing beside them.
      const rata = this.berat / this.isi.size;
      if (BERAT_CATATAN + catatan.data.length >= rata / 2) this.hapus(terlama);
    }
  }

  hapus(nama: string): void {
    const catatan = this.isi.get(nama);
    if (catatan && this.isi.delete(nama)) this.berat -= BERAT_CATATAN + catatan.data.length;
  }
}
