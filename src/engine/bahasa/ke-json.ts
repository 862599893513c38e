/**
 * What `json.ke_teks` stands for, and who sends or remembers a program's value. JavaScript makes an empty object of a
 * map and of a set, and what it holds would be lost.
 */

type Pengganti = (kunci: string, nilai: unknown) => unknown;

/** A `pengganti` of the program's own says itself what becomes of each value. */
export function keJson(
  nilai: unknown,
  pengganti?: Pengganti | null,
  spasi?: string | number,
): string | undefined {
  const teks = JSON.stringify(nilai, pengganti ?? undefined, spasi);
  // To look at each value takes as long as all the rest.
  if (!pengganti && teks?.includes("{}")) JSON.stringify(nilai, tolakKumpulan);
  return teks;
}

function tolakKumpulan(_kunci: string, nilai: unknown): unknown {
  if (nilai instanceof Map) {
    throw new TypeError(
      "Peta tidak punya bentuk JSON, jadi isinya akan hilang. Ubah dulu menjadi objek: objek.dari_entri(peta)",
    );
  }
  if (nilai instanceof Set) {
    throw new TypeError(
      "Himpunan tidak punya bentuk JSON, jadi isinya akan hilang. Ubah dulu menjadi larik: larik.dari(himpunan)",
    );
  }
  return nilai;
}
