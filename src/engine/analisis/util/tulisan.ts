import type { Ekspresi, Sebar } from "../../inti/simpul.ts";

/** Where an expression begins. Operators, calls and member accesses have the place of a later sign. */
export function awalTulisan(simpul: Ekspresi): Ekspresi {
  switch (simpul.tipe) {
    case "Biner":
      return awalTulisan(simpul.kiri);
    case "Panggilan":
      return awalTulisan(simpul.pemanggil);
    case "AksesAnggota":
      return awalTulisan(simpul.objek);
    default:
      return simpul;
  }
}

/** How a short expression is written, for the example in a message; null for a longer one. */
export function tulisanPendek(simpul: Ekspresi | Sebar): string | null {
  switch (simpul.tipe) {
    case "Identifier":
      return simpul.nama;
    case "Angka":
      return simpul.nilai;
    case "String":
      return JSON.stringify(simpul.nilai);
    case "AksesAnggota": {
      const objek = tulisanPendek(simpul.objek);
      return objek && `${objek}.${simpul.properti}`;
    }
    case "AksesIndeks": {
      const [objek, indeks] = [tulisanPendek(simpul.objek), tulisanPendek(simpul.indeks)];
      return objek && indeks && `${objek}[${indeks}]`;
    }
    default:
      return null;
  }
}
