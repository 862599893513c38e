/** Source Map revision 3 for a generated module, made from the line map of its code. */

export type PetaSumberV3 = {
  version: 3;
  file: string;
  sources: string[];
  names: string[];
  mappings: string;
  sourcesContent?: string[];
};

export type BahanPetaSumber = {
  /** Name of the generated file. */
  berkas: string;
  /** Name of the Kawung source. */
  sumber: string;
  /** Kawung line (from 1) of each generated line, in `sumber` or another source; null for none. */
  peta: readonly (number | { berkas: string; baris: number } | null)[];
  /** Generated lines that stand before the mapped code. */
  barisAwal: number;
  isiSumber?: string;
};

const ABJAD = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

/** A number as Base64 VLQ: the sign in the lowest bit, then five bits a digit, the lowest first. */
export function vlq(n: number): string {
  if (!Number.isSafeInteger(n)) {
    throw new RangeError(`VLQ memerlukan bilangan bulat aman, dapat ${n}`);
  }
  const besar = Math.abs(n);
  let digit = (besar % 16) * 2 + (n < 0 ? 1 : 0);
  let sisa = Math.floor(besar / 16);
  let hasil = "";
  while (sisa > 0) {
    hasil += ABJAD.charAt(digit + 32);
    digit = sisa % 32;
    sisa = Math.floor(sisa / 32);
  }
  return hasil + ABJAD.charAt(digit);
}

/** Maps the start of every generated line to the start of its Kawung line. */
export function buatPetaSumberV3(bahan: BahanPetaSumber): PetaSumberV3 {
  const { berkas, sumber, peta, barisAwal, isiSumber } = bahan;
  if (!Array.isArray(peta)) throw new TypeError("peta harus larik");
  if (!Number.isInteger(barisAwal) || barisAwal < 0) {
    throw new RangeError("barisAwal harus bilangan bulat >= 0");
  }
  const kelompok: string[] = new Array(barisAwal).fill("");
  const semuaSumber = [sumber];
  let sebelumnya = { sumber: 0, baris: 1 };
  for (const asal of peta) {
    if (asal === null) {
      kelompok.push("A");
      continue;
    }
    const { berkas: lain, baris } =
      typeof asal === "number" ? { berkas: sumber, baris: asal } : asal;
    if (!Number.isInteger(baris) || baris < 1) {
      throw new RangeError(`baris .indo tidak sah di peta: ${baris}`);
    }
    if (!semuaSumber.includes(lain)) semuaSumber.push(lain);
    const kini = { sumber: semuaSumber.indexOf(lain), baris };
    kelompok.push(`A${vlq(kini.sumber - sebelumnya.sumber)}${vlq(kini.baris - sebelumnya.baris)}A`);
    sebelumnya = kini;
  }
  // The line after the code closes the module's page function and belongs to no Kawung line.
  if (peta.length > 0) kelompok.push("A", "");
  return {
    version: 3,
    file: berkas,
    sources: semuaSumber,
    names: [],
    mappings: kelompok.join(";"),
    ...(typeof isiSumber === "string" ? { sourcesContent: [isiSumber] } : {}),
  };
}

export function komentarPetaSumber(petaSumber: PetaSumberV3): string {
  const byte = new TextEncoder().encode(JSON.stringify(petaSumber));
  // Not by the app's module for base64: the engine imports nothing of the app.
  const isi = btoa(Array.from(byte, (satu) => String.fromCharCode(satu)).join(""));
  return `//# sourceMappingURL=data:application/json;base64,${isi}`;
}
