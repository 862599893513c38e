/** What the command and the tests ask of the documentation's sources. */
import type { KueriBasisData } from "../../src/engine/eksekusi/basis-data.ts";
import { jalankanContoh } from "./contoh.ts";
import type { HalamanSumber } from "./halaman.ts";

export { susunDokumentasi } from "./halaman.ts";

/** The document's Markdown with its examples tidied up and with the results that they have now. */
export async function perbaruiContoh(
  teks: string,
  halaman: HalamanSumber,
  basisData: KueriBasisData,
): Promise<{ teks: string; salah: string[] }> {
  const { isi, salah } = await jalankanContoh(halaman, basisData);
  let baru = teks;
  // From the end on, so that the places before stay where they are.
  for (const [i, kode] of isi.reverse()) {
    const { pagar } = halaman.bagian[i];
    if (pagar) baru = `${baru.slice(0, pagar.awal)}${kode}\n${baru.slice(pagar.akhir)}`;
  }
  const tempat = ({ baris, pesan }: (typeof salah)[number]) =>
    `${halaman.id}.md:${baris}: ${pesan}`;
  return { teks: baru, salah: salah.map(tempat) };
}
