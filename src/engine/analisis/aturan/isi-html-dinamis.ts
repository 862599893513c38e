import type { AksesAnggota, Ekspresi, Panggilan } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "isi-html-dinamis";

const PROPERTI_HTML = new Set(["isi_html", "innerHTML", "outerHTML"]);
const NAMA_DOKUMEN = new Set(["document", "dokumen"]);

/** A dynamic value that is parsed as HTML runs whatever script it holds. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  const penugasan = [
    ...simpulBerjenis(ast, "Assignment"),
    ...simpulBerjenis(ast, "AssignmentGabungan"),
  ];
  for (const simpul of penugasan) {
    if (!("target" in simpul) || simpul.target.tipe !== "AksesAnggota") continue;
    const { properti } = simpul.target;
    if (!PROPERTI_HTML.has(properti) || apakahAman(simpul.nilai)) continue;
    temuan.push(buatTemuan("Menulis", properti, simpul.nilai));
  }
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    if (panggilan.pemanggil.tipe !== "AksesAnggota") continue;
    const argumen = argumenHtml(panggilan, panggilan.pemanggil);
    if (!argumen || apakahAman(argumen)) continue;
    temuan.push(buatTemuan("Memanggil", panggilan.pemanggil.properti, argumen));
  }
  return temuan;
}

/** The argument that the called method parses as HTML, or null. */
function argumenHtml(panggilan: Panggilan, { objek, properti }: AksesAnggota): Ekspresi | null {
  switch (properti) {
    case "insertAdjacentHTML":
      return argumenKe(panggilan, 1);
    case "write":
    case "writeln": {
      const keDokumen = objek.tipe === "Identifier" && NAMA_DOKUMEN.has(objek.nama);
      return keDokumen ? argumenKe(panggilan, 0) : null;
    }
    default:
      return null;
  }
}

/** Written in the source, or cleaned by a member named `sanitize`. */
function apakahAman(nilai: Ekspresi): boolean {
  const dibersihkan =
    nilai.tipe === "Panggilan" &&
    nilai.pemanggil.tipe === "AksesAnggota" &&
    nilai.pemanggil.properti === "sanitize";
  return dibersihkan || apakahStatis(nilai);
}

function apakahStatis(nilai: Ekspresi): boolean {
  switch (nilai.tipe) {
    case "String":
      return true;
    case "TemplateLiteral":
      return nilai.bagian.every((bagian) => bagian.tipe === "TemplateTeks");
    case "Biner":
      return nilai.operator === "+" && apakahStatis(nilai.kiri) && apakahStatis(nilai.kanan);
    default:
      return false;
  }
}

function buatTemuan(tindakan: string, nama: string, { baris, kolom }: Ekspresi): Temuan {
  const pesan = `${tindakan} ${nama} dari nilai dinamis mengurai HTML: bila nilainya memuat data pengguna (parameter URL, formulir, respons API, penyimpanan lokal) skrip penyerang berjalan di origin Anda (XSS). Pakai elemen.teks = nilai (textContent, tanpa penguraian HTML), atau bangun elemen dengan dokumen.buat(...) dan atur_atribut/tambah; bila HTML-nya dibersihkan (mis. DOMPurify.sanitize) atau terpercaya,`;
  return { jenis: id, nama, pesan, baris, kolom, saran: null };
}
