import type { Ekspresi } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { kemungkinanStringStatis } from "../util/nilai-statis.ts";

export const id = "kode-dinamis";

const NAMA_GLOBAL = new Set(["eval", "Function"]);
const NAMA_ANGGOTA = new Set(["constructor", "__proto__"]);

const PESAN: ReadonlyMap<string, string> = new Map([
  [
    "eval",
    '"eval" menjalankan teks sebagai kode. Bila teksnya berasal dari data luar (mis. permintaan.params) ini membuka eksekusi kode jarak jauh (RCE). Hindari; pakai fungsi/struktur data biasa.',
  ],
  [
    "Function",
    '"Function" membuat fungsi dari teks (setara eval). Bila teksnya berasal dari data luar ini membuka eksekusi kode jarak jauh (RCE). Hindari; pakai fungsi biasa.',
  ],
  [
    "constructor",
    'Akses ".constructor" adalah jalur klasik menuju Function (eksekusi teks sebagai kode) dan prototype pollution. Hampir tidak pernah dibutuhkan di kode aplikasi.',
  ],
  [
    "__proto__",
    'Akses "__proto__" memodifikasi/membaca prototype dan rentan prototype pollution. Hindari; salin data dengan aman.',
  ],
]);

/** Code made from text, and the members that lead to it or to a shared prototype. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  const laporkan = (nama: string, { baris, kolom }: Ekspresi): void => {
    const pesan = PESAN.get(nama);
    if (pesan === undefined) return;
    temuan.push({
      jenis: id,
      nama,
      pesan,
      baris,
      kolom,
      saran: null,
    });
  };
  const periksaKunci = (kunci: Ekspresi): void => {
    for (const nilai of kemungkinanStringStatis(kunci, tabel) ?? []) laporkan(nilai, kunci);
  };

  for (const [simpul, { asal }] of tabel.resolusi) {
    if (asal === "tidak-terdefinisi" && NAMA_GLOBAL.has(simpul.nama)) laporkan(simpul.nama, simpul);
  }
  for (const simpul of simpulBerjenis(ast, "AksesAnggota")) {
    if (NAMA_ANGGOTA.has(simpul.properti)) laporkan(simpul.properti, simpul);
  }
  for (const { indeks } of simpulBerjenis(ast, "AksesIndeks")) periksaKunci(indeks);
  for (const { properti } of simpulBerjenis(ast, "Objek")) {
    for (const p of properti) {
      // Only a computed key is an expression.
      if ("kunci" in p && typeof p.kunci === "object") periksaKunci(p.kunci);
    }
  }
  return temuan;
}
