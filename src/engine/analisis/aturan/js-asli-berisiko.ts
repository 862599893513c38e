import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { cariDiBlok } from "../util/js-mentah.ts";

export const id = "js-asli-berisiko";

interface PolaBerisiko {
  nama: string;
  pola: RegExp;
  pesan: string;
}

const POLA_BERISIKO: readonly PolaBerisiko[] = [
  {
    nama: "eval",
    pola: /\beval\b/g,
    pesan:
      '"eval" menjalankan teks sebagai kode; bila teksnya berasal dari data luar ini membuka eksekusi kode jarak jauh (RCE).',
  },
  {
    nama: "Function",
    pola: /\bnew\s+Function\b|\bFunction\s*\(/g,
    pesan:
      '"Function(...)" membuat fungsi dari teks (setara eval) dan membuka eksekusi kode jarak jauh bila teksnya dari data luar.',
  },
  {
    nama: "innerHTML",
    pola: /\.\s*(?:innerHTML|outerHTML)\s*(?:\+|-)?=(?!=)/g,
    pesan:
      "Menetapkan innerHTML/outerHTML memasukkan teks sebagai HTML mentah (XSS bila mengandung data yang tidak di-escape). Pakai textContent atau escape datanya.",
  },
  {
    nama: "insertAdjacentHTML",
    pola: /\.\s*insertAdjacentHTML\s*\(/g,
    pesan:
      "insertAdjacentHTML memasukkan teks sebagai HTML mentah (XSS bila mengandung data yang tidak di-escape).",
  },
  {
    nama: "document.write",
    pola: /\bdocument\s*\.\s*write(?:ln)?\s*\(/g,
    pesan:
      "document.write memasukkan teks sebagai HTML mentah (XSS) dan memblokir parsing halaman. Pakai manipulasi DOM.",
  },
  {
    nama: "setTimeout-teks",
    pola: /\b(?:setTimeout|setInterval)\s*\(\s*["'`]/g,
    pesan:
      "setTimeout/setInterval dengan argumen TEKS berperilaku seperti eval. Kirim fungsi, bukan teks.",
  },
];

/** Risky constructs in raw JavaScript, which no other rule can read. */
export function periksa({ blokJsAsli }: KonteksAnalisis): Temuan[] {
  return blokJsAsli.flatMap((blok) =>
    POLA_BERISIKO.flatMap(({ nama, pola, pesan }) =>
      cariDiBlok(blok, pola).map(({ letak }) => ({
        jenis: id,
        nama,
        pesan,
        ...letak,
        saran: null,
      })),
    ),
  );
}
