import type { Identifier } from "../simpul.ts";

/** Names written in the same 256 lines share a hash table. */
const BIT_BAGIAN = 8;

/**
 * A map from written names, by the identity of their nodes, to something about each. One hash table for a whole
 * long file would be copied again and again as it grows, in the end into memory that the system has to fetch and
 * clear. Small ones take the same time for every line.
 */
export class PetaNama<Nilai extends object> implements ReadonlyMap<Identifier, Nilai> {
  private readonly urutan: Identifier[] = [];
  /** By line number. */
  private readonly bagian: Map<Identifier, Nilai>[] = [];

  get size(): number {
    return this.urutan.length;
  }

  get(nama: Identifier): Nilai | undefined {
    return this.bagian[nama.baris >> BIT_BAGIAN]?.get(nama);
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
    const sebelumnya = bagian.size;
    bagian.set(nama, nilai);
    if (bagian.size > sebelumnya) this.urutan.push(nama);
    return this;
  }

  forEach(kerja: (nilai: Nilai, nama: Identifier, peta: this) => void): void {
    for (const [nama, nilai] of this) kerja(nilai, nama, this);
  }

  keys(): ArrayIterator<Identifier> {
    return this.urutan.values();
  }

  *values(): Generator<Nilai, undefined> {
    for (const [, nilai] of this) yield nilai;
  }

  entries(): Generator<[Identifier, Nilai], undefined> {
    return this[Symbol.iterator]();
  }

  *[Symbol.iterator](): Generator<[Identifier, Nilai], undefined> {
    for (const nama of this.urutan) {
      const nilai = this.get(nama);
      if (nilai) yield [nama, nilai];
    }
  }
}
