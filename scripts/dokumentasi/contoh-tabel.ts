/** Runs the examples of a reference table, each for itself, and writes what they print beside them. */
import type { DocBlock } from "../../src/docs/document.ts";
import { type Arti, KesalahanTulisan, tulisArti } from "./arti.ts";
import { Proyek } from "./proyek.ts";

const PROGRAM = "tabel.indo";
const PEMISAH = "\u241e";

/** `tetap menu = "Kopi";` in a sentence: until the next such sentence the examples use that name. */
export function deklarasiDalam(blok: DocBlock): string[] | null {
  if (blok.k !== "p") return null;
  const deklarasi = blok.s
    .filter(({ t, x }) => t === "c" && /^(tetap|ubah|pakai) .*;$/.test(x))
    .map(({ x }) => x);
  return deklarasi.length > 0 ? deklarasi : null;
}

/** The lines of the table with their present results. */
export async function isiTabel(
  arti: readonly Arti[],
  deklarasi: readonly string[],
): Promise<string> {
  const berhasil = arti.filter(({ hasil }) => hasil !== undefined);
  const hasil = await jalankan(
    berhasil.map(({ contoh }) => contoh),
    deklarasi,
  );
  return arti
    .map((satu) => {
      const i = berhasil.indexOf(satu);
      return tulisArti(i < 0 ? satu : { ...satu, hasil: hasil[i] });
    })
    .join("\n");
}

async function jalankan(
  contoh: readonly (string | undefined)[],
  deklarasi: readonly string[],
): Promise<string[]> {
  const impor = deklarasi.filter((satu) => satu.startsWith("pakai "));
  const nilai = deklarasi.filter((satu) => !impor.includes(satu)).join(" ");
  const program = [
    ...impor,
    ...contoh.map(
      (satu, i) => `asinkron fungsi contoh${i}() { ${nilai} konsol.catat(${satu}, "${PEMISAH}"); }`,
    ),
    "asinkron fungsi semua() {",
    ...contoh.map((_, i) => `  tunggu contoh${i}();`),
    "}",
    "semua();",
  ].join("\n");
  const { teks, dilaporkan } = await new Proyek({ [PROGRAM]: program }).ketik(`kwg run ${PROGRAM}`);
  if (dilaporkan) throw new KesalahanTulisan(`Contoh di tabel ini mendapat laporan:\n${teks}`);
  const hasil = teks.split(` ${PEMISAH}`).slice(0, -1);
  return hasil.map((satu) => satu.replace(/^\n/, ""));
}
