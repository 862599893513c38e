import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "sisipan-teks";

const POLA_SISIPAN = /\$\{\s*([A-Za-z_]\w*)[^{}]*\}/;
/** Methods that look for a text, which may be a placeholder of the program's own. */
const PENCARI = new Set(
  "ganti ganti_semua termasuk bagi replace replaceAll split includes".split(" "),
);

/** `"Halo ${nama}"`: values are only put into texts between backticks. */
export function periksa({ ast, dideklarasikan, sisaBaris }: KonteksAnalisis): Temuan[] {
  const bertanda = simpulBerjenis(ast, "String").filter(({ nilai }) => nilai.includes("${"));
  if (bertanda.length === 0) return [];
  const dicari = new Set(
    simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) =>
      pemanggil.tipe === "AksesAnggota" && PENCARI.has(pemanggil.properti)
        ? [pemanggil.objek, ...argumen]
        : [],
    ),
  );
  // The program fills in such texts itself.
  const pengisi =
    simpulBerjenis(ast, "LiteralRegex").some(({ badan }) => /\{/.test(badan) && /\$/.test(badan)) ||
    bertanda.some((teks) => dicari.has(teks));
  if (pengisi) return [];
  return bertanda.flatMap((teks): Temuan[] => {
    const cocok = POLA_SISIPAN.exec(teks.nilai);
    if (!cocok || dicari.has(teks)) return [];
    if (!dideklarasikan(cocok[1])) return [];
    const { baris, kolom } = teks;
    const pesan = `${cocok[0]} hanya diganti dengan nilainya di dalam tanda \`…\`, bukan di dalam tanda kutip.`;
    const panjang = teks.nilai.length + 2;
    const tulisan = sisaBaris(teks).slice(0, panjang);
    // With an escape or a backtick in it, more than the quotes would have to change.
    const polos = tulisan.slice(1, -1) === teks.nilai && !tulisan.includes("`");
    const kutip = [kolom, kolom + panjang - 1];
    const perbaikan = polos
      ? kutip.map((di) => gantiSepanjang({ baris, kolom: di }, 1, "`"))
      : undefined;
    return [{ jenis: id, nama: cocok[0], pesan, baris, kolom, saran: null, perbaikan }];
  });
}
