import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "escape-tak-perlu";

/** A backslash that changes nothing. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return [...simpulBerjenis(ast, "String"), ...simpulBerjenis(ast, "TemplateTeks")]
    .flatMap((simpul) => simpul.escapeSia ?? [])
    .map(({ baris, kolom, karakter }) => ({
      jenis: id,
      nama: `\\${karakter}`,
      pesan: `Escape "\\${karakter}" tidak perlu: hasilnya sama dengan "${karakter}" tanpa backslash. Hapus backslash-nya (yang bermakna: \\n \\r \\t \\b \\f \\v \\0 \\xHH \\uHHHH \\\\).`,
      baris,
      kolom,
      saran: null,
      perbaikan: [gantiSepanjang({ baris, kolom }, 1, "")],
      judulPerbaikan: "Hapus backslash yang tidak perlu",
    }));
}
