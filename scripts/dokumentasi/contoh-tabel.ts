/** Runs the examples of a reference table, each for itself, and writes what they print beside them. */
import type { DocBlock } from "../../src/screens/docs/document.ts";
import { type Arti, KesalahanTulisan, tulisArti } from "./arti.ts";
import { Proyek } from "./proyek.ts";

const PROGRAM = "tabel.indo";
const AWALAN_BAWAAN = "bawaan:";
const PEMISAH = "\u241e";

/** `tetap menu = "Kopi";` in a sentence: until the next such sentence the examples use that name. */
export function deklarasiDalam(blok: DocBlock): string[] | null {
  if (blok.k !== "p") return null;
  const deklarasi = blok.s
    .filter(({ t, x }) => t === "c" && /^(tetap|ubah) .*;$/.test(x))
    .map(({ x }) => x);
  return deklarasi.length > 0 ? deklarasi : null;
}

/** The lines of the table with their present results. */
export async function isiTabel(
  tabel: string,
  arti: readonly Arti[],
  deklarasi: readonly string[],
): Promise<string> {
  const berhasil = arti.filter(({ hasil }) => hasil !== undefined);
  // The functions of a library are used as their own table names them.
  const impor = tabel.startsWith(AWALAN_BAWAAN)
    ? `pakai { ${arti.map(({ nama }) => nama).join(", ")} } dari "${tabel}";`
    : "";
  const program = [
    impor,
    ...berhasil.map(
      ({ contoh }, i) =>
        `asinkron fungsi contoh${i}() { ${deklarasi.join(" ")} konsol.catat(${contoh}, "${PEMISAH}"); }`,
    ),
    "asinkron fungsi semua() {",
    ...berhasil.map((_, i) => `  tunggu contoh${i}();`),
    "}",
    "semua();",
  ].join("\n");
  const { teks, dilaporkan } = await new Proyek({ [PROGRAM]: program }).ketik(`kwg run ${PROGRAM}`);
  if (dilaporkan) throw new KesalahanTulisan(`Contoh di tabel ini mendapat laporan:\n${teks}`);
  const hasil = teks.split(` ${PEMISAH}`).map((satu) => satu.replace(/^\n/, ""));
  return arti
    .map((satu) => {
      const i = berhasil.indexOf(satu);
      return tulisArti(i < 0 ? satu : { ...satu, hasil: hasil[i] });
    })
    .join("\n");
}
