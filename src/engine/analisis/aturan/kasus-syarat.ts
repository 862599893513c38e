import type { Ekspresi, Pilih } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { tulisanPendek } from "../util/tulisan.ts";

export const id = "kasus-syarat";
export const bolehDiabaikan = false;

const PEMBANDING: ReadonlyMap<string, string> = new Map([
  ["===", "sama_dengan"],
  ["!==", "beda_dengan"],
  ...["<", ">", "<=", ">="].map((tanda): [string, string] => [tanda, tanda]),
]);

/** `kasus "Sabtu" atau "Minggu":` and `kasus n > 70:`, which are compared with what is chosen by. */
export function periksa({ ast, sisaBaris }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Pilih").flatMap((pilih) => periksaPilih(pilih, sisaBaris));
}

function periksaPilih(
  { diskriminan, klausa }: Pilih,
  sisaBaris: KonteksAnalisis["sisaBaris"],
): Temuan[] {
  const dipilih = tulisanPendek(diskriminan);
  return klausa.flatMap((satu): Temuan[] => {
    if (satu.jenis !== "kasus" || satu.nilai.tipe !== "Biner") return [];
    const { operator, kiri, kanan, baris, kolom } = satu.nilai;
    const dasar = { jenis: id, nama: "kasus", baris, kolom, saran: null };
    // Of two variables the second may well stand in for a missing first one.
    if (operator === "||" && semuaPilihan(kiri).every(apakahLiteral)) {
      const pilihan = semuaPilihan(satu.nilai);
      const tulisan = pilihan.map((nilai) => `kasus ${tulisanPendek(nilai) ?? "…"}:`).join(" ");
      const pesan = `Di sini hanya nilai pertama yang dibandingkan. Setiap nilai punya kasusnya sendiri: ${tulisan}`;
      const sebelum = { baris, kolom: kolom - 1 };
      const tunggal = pilihan.length === 2 && sisaBaris(sebelum).startsWith(" atau ");
      const perbaikan = tunggal ? [gantiSepanjang(sebelum, " atau".length, ": kasus")] : undefined;
      return [{ ...dasar, pesan, perbaikan }];
    }
    const tanda = PEMBANDING.get(operator);
    // `pilih (benar)` chooses the first condition that holds, and so may any value that is true or not.
    if (tanda === undefined || dipilih === null || tulisanPendek(kiri) !== dipilih) return [];
    const syarat = `${tulisanPendek(kiri) ?? "…"} ${tanda} ${tulisanPendek(kanan) ?? "…"}`;
    const pesan = `"kasus" mencari nilai yang sama, dan tidak memeriksa syarat. Tulis: jika (${syarat}) { … }`;
    return [{ ...dasar, pesan }];
  });
}

function apakahLiteral({ tipe }: Ekspresi): boolean {
  return tipe === "String" || tipe === "Angka";
}

function semuaPilihan(nilai: Ekspresi): Ekspresi[] {
  if (nilai.tipe !== "Biner" || nilai.operator !== "||") return [nilai];
  return [...semuaPilihan(nilai.kiri), ...semuaPilihan(nilai.kanan)];
}
