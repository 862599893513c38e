import type { AksesAnggota, Ekspresi, Panggilan } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { PelacakTeks } from "../util/teks-asing.ts";

export const id = "isi-html-dinamis";
export const bolehDiabaikan = "tertulis";

const PROPERTI_HTML = new Set(["isi_html", "innerHTML", "outerHTML"]);
const NAMA_DOKUMEN = new Set(["document", "dokumen"]);

/** A text of somebody else's that is parsed as HTML runs whatever script it holds. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  let pelacak: PelacakTeks | undefined;
  const laporkan = (tindakan: string, nama: string, nilai: Ekspresi): void => {
    pelacak ??= new PelacakTeks(tabel);
    const asal = pelacak.asal(nilai);
    if (!asal) return;
    const isian = asal.tipe === "AksesAnggota" ? pelacak.pemilihElemen(asal.objek) : null;
    temuan.push({ ...buatTemuan(tindakan, nama, nilai), ...(isian ? { rincian: isian } : {}) });
  };
  const penugasan = [
    ...simpulBerjenis(ast, "Assignment"),
    ...simpulBerjenis(ast, "AssignmentGabungan"),
  ];
  for (const simpul of penugasan) {
    if (!("target" in simpul) || simpul.target.tipe !== "AksesAnggota") continue;
    const { properti } = simpul.target;
    if (PROPERTI_HTML.has(properti)) laporkan("Menulis", properti, simpul.nilai);
  }
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    if (panggilan.pemanggil.tipe !== "AksesAnggota") continue;
    const argumen = argumenHtml(panggilan, panggilan.pemanggil);
    if (argumen) laporkan("Memanggil", panggilan.pemanggil.properti, argumen);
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

function buatTemuan(tindakan: string, nama: string, { baris, kolom }: Ekspresi): Temuan {
  const pesan = `${tindakan} ${nama} dari alamat halaman atau isian mengurainya sebagai HTML: skrip yang ditulis penyerang di sana berjalan di origin Anda (XSS). Pakai elemen.teks = nilai (textContent, tanpa penguraian HTML), atau bangun elemen dengan dokumen.buat(...) dan atur_atribut/tambah; bila HTML-nya dibersihkan (mis. DOMPurify.sanitize) atau terpercaya,`;
  return { jenis: id, nama, pesan, baris, kolom, saran: null };
}
