import type { Berlabel, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { adaTakTerbaca } from "../util/tak-terbaca.ts";

export const id = "label-tak-terpakai";
export const butuhUtuh = true;

/** A label that no `berhenti` or `lanjut` inside its statement names. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const berlabel = simpulBerjenis(ast, "Berlabel");
  const diperiksa = new Set<Berlabel>();
  const terpakai = new Set<Berlabel>();
  /** The labelled statements around the node, outermost first. */
  const pembungkus: Berlabel[] = [];
  const jelajahi = (simpul: Simpul): void => {
    if (simpul.tipe === "Berhenti" || simpul.tipe === "Lanjut") {
      for (const b of pembungkus) if (b.label === simpul.label) terpakai.add(b);
    } else if (simpul.tipe === "Berlabel") {
      diperiksa.add(simpul);
      pembungkus.push(simpul);
      jelajahi(simpul.pernyataan);
      pembungkus.pop();
    } else {
      kunjungiAnak(simpul, jelajahi);
    }
  };
  // An inner labelled statement is walked with the outermost one around it.
  for (const simpul of berlabel) if (!diperiksa.has(simpul)) jelajahi(simpul);

  return berlabel
    .filter((simpul) => !terpakai.has(simpul) && !adaTakTerbaca(simpul))
    .map(({ label, labelBaris, labelKolom }) => ({
      jenis: id,
      nama: label,
      pesan: `Label "${label}" tidak pernah dipakai oleh 'berhenti ${label};' atau 'lanjut ${label};'. Hapus labelnya atau tambahkan pemakaiannya.`,
      baris: labelBaris,
      kolom: labelKolom,
      saran: null,
    }));
}
