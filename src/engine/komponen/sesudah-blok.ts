/** The closing brace of a client block or of raw JavaScript stands alone on its line. */

import type { Posisi } from "../inti/simpul.ts";
import { gantiSepanjang } from "../inti/sunting.ts";
import type { RincianKesalahan } from "../kesalahan.ts";

/** The editor writes the end of what is opened: whoever types that again has it twice. */
const POLA_PENUTUP = /^[)}\];\s]+$/;

/** `sisa` is what stands behind the brace on its line, at `letak`; null when that is nothing. */
export function galatSesudahBlok(
  blok: "klien" | "js_asli",
  sisa: string,
  { baris, kolom }: Posisi,
): { pesan: string; rincian: RincianKesalahan } | null {
  const isi = sisa.trim();
  if (isi === "") return null;
  const pesan = `Tidak boleh ada teks lain sesudah penutup "}" blok ${blok} pada baris yang sama`;
  if (!POLA_PENUTUP.test(isi)) {
    return { pesan: `${pesan}. Pindahkan ke baris berikutnya`, rincian: {} };
  }
  const letak = { baris, kolom: kolom + sisa.indexOf(isi) };
  const sebab = isi === ";" ? 'Di sini tidak ada ";"' : `Tanda "${isi}" ini tidak punya pembuka`;
  const perbaikan = [gantiSepanjang(letak, isi.length, "")];
  return { pesan: `${pesan}. ${sebab}`, rincian: { kolom: letak.kolom, perbaikan } };
}
