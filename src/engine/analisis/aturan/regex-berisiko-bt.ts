import type { Baru, LiteralRegex } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { temukanRisikoBacktrack } from "../util/pola-regex.ts";

export const id = "regex-berisiko-bt";

/** Lengths in UTF-16 units, the ellipsis included. */
const PANJANG_NAMA = 40;
const PANJANG_POLA_DI_PESAN = 60;

/** A regular expression that can take exponential time on a text that does not match. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const kandidat = [...simpulBerjenis(ast, "LiteralRegex"), ...simpulBerjenis(ast, "Baru")];
  return kandidat.flatMap((simpul) => {
    const regex = bacaRegex(simpul);
    if (!regex) return [];
    const { pola, bendera } = regex;
    return temukanRisikoBacktrack(pola, bendera).map(({ alasan }) => ({
      jenis: id,
      nama: pendekkan(pola, PANJANG_NAMA),
      pesan: `Regex /${pendekkan(pola, PANJANG_POLA_DI_PESAN)}/${bendera} berisiko backtracking katastrofik (ReDoS): ${alasan}. Pada masukan tak tepercaya, waktu pencocokan bisa eksponensial dan membekukan proses. Perbaiki dengan pola tak ambigu (beri penutup tetap antar iterasi, hindari pengulang bersarang), batasi panjang masukan sebelum mencocokkan, atau gunakan pencocokan tanpa regex.`,
      baris: simpul.baris,
      kolom: simpul.kolom,
      saran: null,
    }));
  });
}

/** The pattern of a literal, or of `baru RegExp(...)` when it is written out there. */
function bacaRegex(simpul: LiteralRegex | Baru): { pola: string; bendera: string } | null {
  if (simpul.tipe === "LiteralRegex") return { pola: simpul.badan, bendera: simpul.bendera };
  if (simpul.pemanggil.tipe !== "Identifier" || simpul.pemanggil.nama !== "RegExp") return null;
  const pola = argumenKe(simpul, 0);
  const bendera = argumenKe(simpul, 1);
  if (pola?.tipe !== "String" || (bendera && bendera.tipe !== "String")) return null;
  return { pola: pola.nilai, bendera: bendera?.nilai ?? "" };
}

function pendekkan(teks: string, panjang: number): string {
  return teks.length <= panjang ? teks : `${teks.slice(0, panjang - 1)}…`;
}
