import type { Identifier } from "../simpul.ts";

/** Names written in the same 256 lines share a hash table. */
const BIT_BAGIAN = 8;

/**
 * A map from written names, by the identity of their nodes, to something about each. One hash table for a whole
 * long file would be copied again and again as it grows, in the end into memory that the system has to fetch and
 * clear. Small ones take the same time for every line.
 */
export class PetaNama<Nilai extends object> implements ReadonlyMap<Identifier, Nilai> {
  /** In the order in which they came: rules go through all of them, again and again. */
  private readonly isi: [Identifier, Nilai][] = [];
  /** By line number. */
  private readonly bagian: Map<Identifier, [Identifier, Nilai]>[] = [];

  get size(): number {
    return this.isi.length;
  }

  get(nama: Identifier): Nilai | undefined {
    return this.bagian[nama.baris >> BIT_BAGIAN]?.get(nama)?.[1];
  }

  has(nama: Identifier): boolean {
    return this.get(nama) !== undefined;
  }

  set(nama: Identifier, nilai: Nilai): this {
    const nomor = nama.baris >> BIT_BAGIAN;
    let bagian = this.bagian[nomor];
    if (!bagian) {
      bagian = new Map();
      this.bagian[nomor] = bagian;
    }
    const ada = bagian.get(nama);
    if (ada) {
      ada[1] = nilai;
      return this;
    }
    const baru: [Identifier, Nilai] = [nama, nilai];
    bagian.set(nama, baru);
    this.isi.push(baru);
    return this;
  }

  forEach(kerja: (nilai: Nilai, nama: Identifier, peta: this) => void): void {
    for (const [nama, nilai] of this.isi) kerja(nilai, nama, this);
  }

  *keys(): Generator<Identifier, undefined> {
    for (const [nama] of this.isi) yield nama;
  }

  *values(): Generator<Nilai, undefined> {
    for (const [, nilai] of this.isi) yield nilai;
  }

  entries(): ArrayIterator<[Identifier, Nilai]> {
    return this.isi.values();
  }

  [Symbol.iterator](): ArrayIterator<[Identifier, Nilai]> {
    return this.isi.values();
  }
}
