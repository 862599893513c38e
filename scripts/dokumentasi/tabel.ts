/**
 * The reference tables as a document shows them: it adds the meaning of each name, and can neither forget
 * nor invent one.
 */
import type { DocBlock, DocSpan } from "../../src/screens/docs/document.ts";
import { KesalahanTulisan } from "./arti.ts";
import type { Baris, Tabel } from "./bentuk-tabel.ts";
import { TABEL } from "./tabel-engine.ts";

/** What a document writes about one name. */
export interface Uraian {
  nama: string;
  /** Takes the place of the bare name. */
  contoh?: string;
  arti?: DocSpan[];
}

/**
 * The rows that are written about, in that order; all of them where none is. Only where JavaScript's name
 * says enough is there no meaning.
 */
export function buatTabel(nama: string, uraian: readonly Uraian[]): DocBlock {
  const { kolom, baris } = cariTabel(nama);
  const dipilih = uraian.length === 0 ? baris : uraian.map((satu) => cariBaris(nama, satu));
  const arti = dipilih.map((satu, i) => uraian[i]?.arti ?? teks(satu.arti));
  const denganArti = kolom.length === 1 || arti.some((satu) => satu);
  const tanpa = dipilih.filter((_, i) => !arti[i]).map((satu) => satu.nama);
  if (denganArti && tanpa.length > 0) {
    throw new KesalahanTulisan(`Tabel "${nama}" belum menyebut arti: ${tanpa.join(", ")}`);
  }
  // On a phone two columns are in sight: the JavaScript name is the one to scroll to.
  const tempat = kolom.at(-1) === "JavaScript" ? kolom.length - 1 : kolom.length;
  const sisip = (sel: DocSpan[][], arti: DocSpan[]) => {
    return denganArti ? sel.toSpliced(tempat, 0, arti) : sel;
  };
  return {
    k: "tbl",
    h: sisip(
      kolom.map((x) => [{ t: "x", x }]),
      [{ t: "x", x: "Arti" }],
    ),
    r: dipilih.map(({ sel }, i) => {
      const [pertama, ...lain] = sel;
      return sisip(
        [uraian[i]?.contoh ?? pertama, ...lain].map((x) => (x === "" ? [] : [{ t: "c", x }])),
        arti[i] ?? [],
      );
    }),
  };
}

/** The names that the tables of a document must have between them. */
export function namaDalamTabel(nama: string): string[] {
  return cariTabel(nama).baris.map((satu) => satu.nama);
}

function cariTabel(nama: string): Tabel {
  const tabel = TABEL.get(nama);
  if (tabel) return tabel;
  throw new KesalahanTulisan(
    `Tabel "${nama}" tidak ada; yang ada: ${[...TABEL.keys()].join(", ")}`,
  );
}

function cariBaris(tabel: string, { nama, contoh }: Uraian): Baris {
  const baris = cariTabel(tabel).baris.find((satu) => satu.nama === nama);
  if (!baris) throw new KesalahanTulisan(`Tabel "${tabel}" tidak punya: ${nama}`);
  if (contoh !== undefined && !contoh.includes(nama)) {
    throw new KesalahanTulisan(`Contoh untuk "${nama}" tidak memakainya: ${contoh}`);
  }
  return baris;
}

function teks(x: string | undefined): DocSpan[] | undefined {
  return x === undefined ? undefined : [{ t: "x", x }];
}
