import type { Identifier } from "../simpul.ts";

/** Names written in the same 256 lines share a hash table. */
const BIT_BAGIAN = 8;

/**
 * Something about each written name, by the identity of its node and in the order in which it was added. One
 * hash table for a whole long file would be copied again and again as it grows, in the end into memory that
 * the system has to fetch and clear. Small ones take the same time for every line.
 */
export class PetaNama<Nilai extends object> {
  private readonly nama: Identifier[] = [];
  /** By line number. */
  private readonly bagian: Map<Identifier, Nilai>[] = [];

  get size(): number {
    return this.nama.length;
  }

  get(nama: Identifier): Nilai | undefined {
    return this.bagian[nama.baris >> BIT_BAGIAN]?.get(nama);
  }

  /** Takes each node once. */
  tambah(nama: Identifier, nilai: Nilai): void {
    const nomor = nama.baris >> BIT_BAGIAN;
    let bagian = this.bagian[nomor];
    if (!bagian) {
      bagian = new Map();
      this.bagian[nomor] = bagian;
    }
    bagian.set(nama, nilai);
    this.nama.push(nama);
  }

  *[Symbol.iterator](): Generator<[Identifier, Nilai], void> {
    for (const nama of this.nama) {
      const nilai = this.get(nama);
      if (nilai) yield [nama, nilai];
    }
  }
}
