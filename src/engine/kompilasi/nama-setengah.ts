/**
 * Names that are not declared yet because their declaration is only half-typed. The lines below that use
 * them are sound, and must not be accused of an unknown name after every letter.
 */
import type { Program } from "../inti/simpul.ts";
import { simpulBerjenis } from "../inti/telusur.ts";

/** Also those of JavaScript, which the parser refuses. */
const KATA_DEKLARASI =
  "tetap ubah fungsi kelas asinkron pembangkit ekspor pakai const let var function class".split(
    " ",
  );
/** What may stand in front of the word that declares. */
const KATA_DEPAN = [undefined, "asinkron", "pembangkit", "ekspor"];
/** How much of a declaration is read: the rest of its line may be very long. */
const JANGKAUAN = 500;
/** `ubah = 20;` */
const TANPA_NAMA = new RegExp(`^(?:${KATA_DEKLARASI.join("|")})\\s*[=(]`);
const POLA_KATA = /[\p{L}\p{N}_$]+/gu;

/** Tells of a name whether one of the broken statements may be about to declare it. */
export function namaSetengahJadi(program: Program, sumber: string): (nama: string) => boolean {
  const rusak = simpulBerjenis(program, "Galat");
  if (rusak.length === 0) return () => false;
  const baris = sumber.split("\n");
  const awalan = new Set<string>();
  for (const { barisAwal, kolomAwal } of rusak) {
    const awal = kolomAwal - 1;
    const isi = baris[barisAwal - 1]?.slice(awal, awal + JANGKAUAN) ?? "";
    const kata: string[] = isi.match(POLA_KATA) ?? [];
    const nama = kata.findIndex((satu) => !KATA_DEKLARASI.includes(satu.toLowerCase()));
    const setengahKata =
      KATA_DEPAN.includes(kata[nama - 1]) &&
      KATA_DEKLARASI.some((satu) => satu.startsWith(kata[nama]));
    // Without its name, or before its keywords are complete, a declaration may be one of anything.
    if (nama === -1 || setengahKata || TANPA_NAMA.test(isi)) awalan.add("");
    else if (nama > 0) for (const satu of kata.slice(nama)) awalan.add(satu);
  }
  // `fungsi sapanama)` was to declare `sapa`.
  return (nama) => [...awalan].some((satu) => nama.startsWith(satu) || satu.startsWith(nama));
}
