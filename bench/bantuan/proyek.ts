/** A project of many files, the same one each time. */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

const KATA =
  "jika maka selama fungsi kembalikan variabel teks angka daftar kunci nilai halaman berkas pengguna pesanan barang harga jumlah total cetak simpan muat cari ganti".split(
    " ",
  );
const UKURAN_BERKAS = 10_240;

/** Stands once in some 400 lines. */
export const KATA_LANGKA = "kelapaMuda";

/**
 * A path depends on its index alone, and the index in the file's name keeps all of them distinct.
 * With 24 words, index 41 gives "modul1/ganti/jumlah41.indo".
 */
export function jalurProyek(jumlah: number): string[] {
  return Array.from(
    { length: jumlah },
    (_, i) => `modul${i % 40}/${KATA[(i * 7) % KATA.length]}/${KATA[i % KATA.length]}${i}.indo`,
  );
}

export function tulisProyek(folder: string, jumlah: number): void {
  // One generator runs through all files, so a larger `jumlah` adds files without changing the
  // earlier ones.
  const acak = pengacak(42);
  for (const jalur of jalurProyek(jumlah)) {
    const berkas = join(folder, jalur);
    mkdirSync(dirname(berkas), { recursive: true });
    writeFileSync(berkas, teksBerkas(acak));
  }
}

function teksBerkas(acak: (batas: number) => number): string {
  let teks = "";
  // Checked between lines, so a file ends with a whole line, slightly past the limit.
  while (teks.length < UKURAN_BERKAS) {
    const kata = Array.from({ length: 3 + acak(9) }, () => KATA[acak(KATA.length)]);
    if (acak(400) === 0) kata.push(KATA_LANGKA);
    teks += `${"  ".repeat(acak(4))}${kata.join(" ")}\n`;
  }
  return teks;
}

/** Numbers below a bound, in the same order each time. */
function pengacak(benih: number): (batas: number) => number {
  let keadaan = benih;
  return (batas) => {
    // `Math.imul` keeps the low 32 bits exact, where a plain product would be rounded; the mask
    // keeps the state from going negative.
    keadaan = (Math.imul(keadaan, 1103515245) + 12345) & 0x7fffffff;
    // The lowest bits repeat after very few steps, so they are dropped.
    return (keadaan >>> 8) % batas;
  };
}
