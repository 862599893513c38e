import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "operator-terbalik";
export const bolehDiabaikan = false;

/** Both signs stand together, apart from the value. */
const POLA = /^=([+-])\s/;

/** `total =+ 5` gives `total` the value 5. */
export function periksa({ ast, sisaBaris }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Assignment").flatMap((simpul): Temuan[] => {
    if (!("target" in simpul) || simpul.nilai.tipe !== "Unary") return [];
    const { baris, kolom } = simpul;
    const tanda = POLA.exec(sisaBaris({ baris, kolom }))?.[1];
    if (!tanda) return [];
    const pesan = `"=${tanda}" mengganti nilainya. Untuk menambah atau mengurangi tulis "${tanda}=".`;
    const perbaikan = [gantiSepanjang({ baris, kolom }, 2, `${tanda}=`)];
    return [{ jenis: id, nama: `=${tanda}`, pesan, baris, kolom, saran: null, perbaikan }];
  });
}
