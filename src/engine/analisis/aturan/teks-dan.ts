import type { Biner, Ekspresi } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "teks-dan";
export const bolehDiabaikan = false;

const HITUNGAN: ReadonlySet<string> = new Set("+ - * / % **".split(" "));

/** `"Halo " dan nama` joins as one would say it, and gives the name alone. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const semua = simpulBerjenis(ast, "Biner");
  const disambungLagi = new Set<Ekspresi>(semua.filter(apakahDan).map(({ kiri }) => kiri));
  return semua.flatMap((simpul): Temuan[] => {
    if (!apakahDan(simpul) || disambungLagi.has(simpul)) return [];
    const rangkaian = rangkaianDan(simpul);
    const nilai = [rangkaian[0].kiri, ...rangkaian.map(({ kanan }) => kanan)];
    // `buka dan "Buka"` is sound: only the last value can be a text that is meant.
    if (!nilai.slice(0, -1).some(apakahTeks) || nilai.some(apakahSyarat)) return [];
    const [{ baris, kolom }] = rangkaian;
    const pesan = 'Teks disambung dengan "+", bukan dengan "dan".';
    const perbaikan = rangkaian.map((dan) => gantiSepanjang(dan, "dan".length, "+"));
    return [{ jenis: id, nama: "dan", pesan, baris, kolom, saran: null, perbaikan }];
  });
}

function apakahDan({ operator }: Biner): boolean {
  return operator === "&&";
}

/** The first "dan" of several comes first. */
function rangkaianDan(simpul: Biner): Biner[] {
  const { kiri } = simpul;
  return [...(kiri.tipe === "Biner" && apakahDan(kiri) ? rangkaianDan(kiri) : []), simpul];
}

/** A text, also one that something was joined to. */
function apakahTeks(nilai: Ekspresi): boolean {
  if (nilai.tipe !== "Biner") return nilai.tipe === "String";
  return nilai.operator === "+" && (apakahTeks(nilai.kiri) || apakahTeks(nilai.kanan));
}

function apakahSyarat(nilai: Ekspresi): boolean {
  return nilai.tipe === "Biner" && !HITUNGAN.has(nilai.operator);
}
