import type { Ekspresi, Pilih } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "kasus-ganda";

/** A `kasus` that can never be reached, because an earlier one has the same value. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Pilih").flatMap(periksaPilih);
}

function periksaPilih({ klausa }: Pilih): Temuan[] {
  const barisPertama = new Map<string, number>();
  const temuan: Temuan[] = [];
  for (const kini of klausa) {
    const kunci = kini.jenis === "kasus" ? kunciLiteral(kini.nilai) : null;
    if (kunci === null) continue;
    const pertama = barisPertama.get(kunci);
    if (pertama === undefined) {
      barisPertama.set(kunci, kini.baris);
      continue;
    }
    temuan.push({
      jenis: id,
      nama: "kasus",
      pesan: `'kasus' ini bernilai sama dengan 'kasus' di baris ${pertama}: klausa pertama yang cocok selalu menang, jadi yang ini tak pernah dicapai.`,
      baris: kini.baris,
      kolom: kini.kolom,
      saran: null,
    });
  }
  return temuan;
}

/** Equal for equal values only; null for what is no plain literal. */
function kunciLiteral(nilai: Ekspresi): string | null {
  switch (nilai.tipe) {
    case "Angka":
      return `Angka:${Number(nilai.nilai)}`;
    case "AngkaBesar":
    case "String":
    case "Boolean":
      return `${nilai.tipe}:${nilai.nilai}`;
    default:
      return null;
  }
}
