import type { Biner, Ekspresi } from "../../inti/simpul.ts";
import { gantiSepanjang, sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { tulisanPendek } from "../util/tulisan.ts";

export const id = "syarat-keliru";
export const bolehDiabaikan = false;

const URUTAN = new Set(["<", ">", "<=", ">="]);
const KATA_BANDING = new Map([
  ["===", "sama_dengan"],
  ["!==", "beda_dengan"],
  ...Array.from(URUTAN, (tanda): [string, string] => [tanda, tanda]),
]);
/** An arrow function up to its arrow. */
const POLA_PANAH = /^(\(?\s*\w+\s*\)?\s*)=>/;

/** A condition that is written as one would say it, and that is always true. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast } = konteks;
  const syarat = (["Jika", "Selama", "LakukanSelama", "Untuk", "Kondisional"] as const).flatMap(
    (jenis) => simpulBerjenis(ast, jenis).map(({ kondisi }) => kondisi),
  );
  return [
    ...syarat.flatMap((kondisi) => periksaSyarat(kondisi, konteks)),
    ...simpulBerjenis(ast, "Biner").flatMap(rantaiUrutan),
  ];
}

function periksaSyarat(kondisi: Ekspresi, konteks: KonteksAnalisis): Temuan[] {
  if (kondisi.tipe === "FungsiEkspresi") return panah(kondisi, konteks);
  if (kondisi.tipe !== "Biner" || !["&&", "||"].includes(kondisi.operator)) return [];
  const { kiri, kanan, operator } = kondisi;
  const lain = [...periksaSyarat(kiri, konteks), ...periksaSyarat(kanan, konteks)];
  const banding = pembandingTerakhir(kiri);
  const nilai = nilaiBenar(kanan);
  const yangDibandingkan = banding && tulisanPendek(banding.kiri);
  if (!banding || nilai === null || yangDibandingkan === null) return lain;
  // Behind `dan` a value that counts as true changes nothing, unless it was to be excluded as well.
  if (operator === "&&" && banding.operator !== "!==") return lain;
  const awalan = `${yangDibandingkan} ${KATA_BANDING.get(banding.operator)} `;
  // `beda_dengan 1 atau beda_dengan 2` would always hold.
  const kata = operator === "&&" || banding.operator === "!==" ? "dan" : "atau";
  const pesan = `Di sini ${nilai} tidak dibandingkan dengan apa pun, dan selalu dianggap benar. Tulis lengkap: ${kata} ${awalan}${nilai}`;
  const { baris, kolom } = kanan;
  const pasti = banding.operator === "===" && operator === "||";
  const perbaikan = pasti ? [sisipSebelum(kanan, awalan)] : undefined;
  return [...lain, { jenis: id, nama: kata, pesan, baris, kolom, saran: null, perbaikan }];
}

/** `jika (a => 5)` */
function panah(fungsi: Ekspresi, konteks: KonteksAnalisis): Temuan[] {
  const cocok = POLA_PANAH.exec(konteks.sisaBaris(fungsi));
  const letak = { baris: fungsi.baris, kolom: fungsi.kolom + (cocok?.[1].length ?? 0) };
  const pesan =
    '"=>" membuat fungsi, dan fungsi selalu dianggap benar. Lebih dari atau sama dengan ditulis ">="';
  const perbaikan = cocok ? [gantiSepanjang(letak, 2, ">=")] : undefined;
  return [{ jenis: id, nama: "=>", pesan, ...letak, saran: null, perbaikan }];
}

/** `a sama_dengan 1 atau 2`: the comparison that stands right before. */
function pembandingTerakhir(simpul: Ekspresi): Biner | null {
  if (simpul.tipe !== "Biner") return null;
  if (simpul.operator === "||" || simpul.operator === "&&") return pembandingTerakhir(simpul.kanan);
  return KATA_BANDING.has(simpul.operator) ? simpul : null;
}

/** A literal that counts as true, as it is written. */
function nilaiBenar(simpul: Ekspresi): string | null {
  const sah = simpul.tipe === "String" ? simpul.nilai !== "" : simpul.tipe === "Angka";
  return sah && !(simpul.tipe === "Angka" && Number(simpul.nilai) === 0)
    ? tulisanPendek(simpul)
    : null;
}

/** `1 < a < 5` compares a boolean with 5. */
function rantaiUrutan({ operator, kiri, kanan, baris, kolom }: Biner): Temuan[] {
  if (!URUTAN.has(operator) || kiri.tipe !== "Biner" || !URUTAN.has(kiri.operator)) return [];
  const tengah = tulisanPendek(kiri.kanan);
  const akhir = tulisanPendek(kanan) ?? "…";
  const pesan = `Dua perbandingan tidak dapat dirangkai. Hubungkan dengan "dan": ${tulisanPendek(kiri.kiri) ?? "…"} ${kiri.operator} ${tengah ?? "…"} dan ${tengah ?? "…"} ${operator} ${akhir}`;
  const perbaikan = tengah ? [sisipSebelum({ baris, kolom }, `dan ${tengah} `)] : undefined;
  return [{ jenis: id, nama: operator, pesan, baris, kolom, saran: null, perbaikan }];
}
