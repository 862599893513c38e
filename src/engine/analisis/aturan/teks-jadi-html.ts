import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Sebar, TemplateTeks } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";
import { PenelusurHalaman } from "../util/teks-asing.ts";
import { awalTulisan, tulisanPendek } from "../util/tulisan.ts";

export const id = "teks-jadi-html";

/** In UTF-16 units: a longer example would fill the message. */
const CONTOH_TERPANJANG = 100;
/** `html { … }` reads braces otherwise, and takes no values in styles and scripts. */
const TERLARANG = /[{}]|<script|\b(?:style|on\w+)\s*=/i;

/** `kembalikan "Halo, " + permintaan.query.nama;`: whoever gives somebody a link runs his scripts there. */
export function periksa({ ast, tabel, opsi }: KonteksAnalisis): Temuan[] {
  if (opsi.profil === "klien") return [];
  if (!simpulBerjenis(ast, "Identifier").some(({ nama }) => nama === "permintaan")) return [];
  return [...new PenelusurHalaman(tabel).dikirim()].map(([nilai, asal]): Temuan => {
    const isian = asal.map(tulisan);
    const [nama = "isian"] = isian;
    const contoh = sebagaiHtml(nilai, isian, tabel) ?? `html { <p>{{ ${nama} }}</p> }`;
    const pesan = `Siapa pun dapat menulis skrip di ${nama}, dan browser pengunjung menjalankannya: teks ini dikirim sebagai HTML. Di dalam html { … } setiap nilai aman. Tulis: ${contoh}`;
    const { baris, kolom } = awalTulisan(nilai);
    return { jenis: id, nama, pesan, baris, kolom, saran: null, menolakBuild: true };
  });
}

/**
 * `"Halo, " + nama` → `html { Halo, {{ nama }} }`. Only numbers and visitors' texts go into it, since the page's own tags
 * would show: `isi + "<li>"` becomes `isi + html { <li> …`, and all others null.
 */
function sebagaiHtml(nilai: Ekspresi, isian: readonly string[], tabel: TabelSimbol): string | null {
  const bagian = rangkaian(nilai, tabel);
  const [awal] = bagian;
  const potongan = bagian.map((satu) => {
    if (satu.tipe === "String" || satu.tipe === "TemplateTeks") {
      return TERLARANG.test(satu.nilai) ? null : satu.nilai;
    }
    const isi = hitungan(satu, tabel) ?? isian.find((teks) => teks === tulisan(satu));
    return isi ? `{{ ${isi.replace(/^\((.*)\)$/, "$1")} }}` : null;
  });
  const milik = potongan[0] === null && awal?.tipe === "Identifier" ? awal.nama : null;
  if (milik) potongan.shift();
  const html = potongan.join("").trim();
  const contoh = `${milik ? `${milik} + ` : ""}html { ${html} }`;
  // Of a page that is put together piece by piece, this is only one.
  const utuh = html.match(/<\w/g)?.length === html.match(/<\//g)?.length;
  const muat = contoh.length <= CONTOH_TERPANJANG && !contoh.includes("\n");
  return utuh && muat && !potongan.includes(null) ? contoh : null;
}

/** What is put together, piece by piece. `harga + ongkos` is one: `{{ harga }}{{ ongkos }}` would show both. */
function rangkaian(nilai: Ekspresi, tabel: TabelSimbol): (Ekspresi | TemplateTeks)[] {
  if (nilai.tipe === "TemplateLiteral") {
    return nilai.bagian.flatMap((s) => ("ekspresi" in s ? rangkaian(s.ekspresi, tabel) : [s]));
  }
  if (nilai.tipe !== "Biner" || nilai.operator !== "+" || hitungan(nilai, tabel)) return [nilai];
  return [...rangkaian(nilai.kiri, tabel), ...rangkaian(nilai.kanan, tabel)];
}

/** `harga`, `(harga + ongkos)`; null for what may be no number. */
function hitungan(nilai: Ekspresi, tabel: TabelSimbol): string | null {
  if (nilai.tipe !== "Biner") {
    return jenisNilai(nilai, tabel) === "angka" ? tulisanPendek(nilai) : null;
  }
  const [kiri, kanan] = [hitungan(nilai.kiri, tabel), hitungan(nilai.kanan, tabel)];
  const utuh = kiri && kanan && /^[-+*/%]+$/.test(nilai.operator);
  return utuh ? `(${kiri} ${nilai.operator} ${kanan})` : null;
}

function tulisan(nilai: Ekspresi | Sebar): string {
  if (nilai.tipe === "Panggilan") {
    return `${tulisan(nilai.pemanggil)}(${nilai.argumen.map(tulisan).join(", ")})`;
  }
  if (nilai.tipe === "AksesIndeks") return `${tulisan(nilai.objek)}[${tulisan(nilai.indeks)}]`;
  return (nilai.tipe !== "Sebar" && tulisanPendek(nilai)) || "isian";
}
