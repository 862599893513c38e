import { parse } from "../../inti/parser.ts";
import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import { tokenisasi } from "../../inti/tokenizer.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai, nilaiTetap } from "../util/jenis-nilai.ts";
import { PenelusurHalaman, rangkaian } from "../util/teks-asing.ts";
import { awalTulisan, tulisanPendek } from "../util/tulisan.ts";

export const id = "teks-jadi-html";

/** Of an example, in UTF-16 units: a longer one would fill the message. */
const TERPANJANG = 160;

/** `kembalikan "Halo, " + permintaan.query.nama;`: whoever gives somebody a link runs his scripts there. */
export function periksa({ ast, tabel, opsi }: KonteksAnalisis): Temuan[] {
  if (opsi.profil === "klien") return [];
  if (!simpulBerjenis(ast, "Identifier").some(({ nama }) => nama === "permintaan")) return [];
  return [...new PenelusurHalaman(tabel).dikirim].map(([nilai, asal]): Temuan => {
    const isian = asal.map((satu) => tulisanPendek(satu) ?? "isian");
    const [nama = "isian"] = isian;
    const html = sebagaiHtml(nilai, isian, tabel);
    const cara = html ? `. Tulis: ${html}` : `, mis. html { <p>{{ ${nama} }}</p> }`;
    const pesan = `Siapa pun dapat menulis skrip di ${nama}, dan browser pengunjung menjalankannya: teks ini dikirim sebagai HTML. Di dalam html { … } setiap nilai aman${cara}`;
    const { baris, kolom } = awalTulisan(nilai);
    return { jenis: id, nama, pesan, baris, kolom, saran: null, menolakBuild: true };
  });
}

/** `"Halo " + nama` → `html { Halo {{ nama }} }`: the same page, or null. `isi + "<li>"` becomes `isi + html { <li> }`. */
function sebagaiHtml(nilai: Ekspresi, isian: string[], tabel: TabelSimbol): string | null {
  const [awal, ...lain] = rangkaian(nilai);
  const milik = awal?.tipe === "Identifier" && lain.length > 0 && !tulisanNilai(awal, isian, tabel);
  const potongan = (milik ? lain : rangkaian(nilai)).map((satu) => {
    if (satu.tipe === "String" || satu.tipe === "TemplateTeks") return satu.nilai;
    const isi = tulisanNilai(satu, isian, tabel);
    return isi && `{{ ${isi.replace(/^\((.*)\)$/, "$1")} }}`;
  });
  // At both ends html { … } leaves spaces out.
  const html = potongan.join("").replace(/^ +| +$/g, '{{ "$&" }}');
  const contoh = `${milik ? `${awal.nama} + ` : ""}html { ${html} }`;
  if (potongan.includes(null) || html.includes("\n") || html.length > TERPANJANG) return null;
  try {
    // It takes no values in scripts, for example.
    parse(tokenisasi(`${contoh};`));
    return contoh;
  } catch {
    return null;
  }
}

/** How a value is written, in brackets where it is a sum; null where the page's own tags could be in it, which would show. */
function tulisanNilai(nilai: Ekspresi, isian: string[], tabel: TabelSimbol): string | null {
  if (nilai.tipe === "Biner") {
    const [kiri, kanan] = [nilai.kiri, nilai.kanan].map((satu) => tulisanNilai(satu, isian, tabel));
    const utuh = kiri && kanan && /^[-+*/%]$/.test(nilai.operator);
    return utuh ? `(${kiri} ${nilai.operator} ${kanan})` : null;
  }
  const info = tabel.deklarasiDari(nilai);
  if (!info || jenisNilai(nilai, tabel) === "angka") return tulisanPendek(nilai);
  if (!isian.includes(info.nama)) {
    const tetap = nilaiTetap(info, tabel);
    const hitungan = tetap?.tipe === "Biner" && /^[-*/%]/.test(tetap.operator);
    const teks = tetap?.tipe === "String" && !tetap.nilai.includes("<");
    return hitungan || teks ? info.nama : null;
  }
  // `judul("<i>Warung</i>")` beside `judul(nama)`
  const diberi = simpulBerjenis(tabel.ast, "Panggilan").flatMap(({ argumen }) => argumen);
  const bertag = diberi.some((satu) => satu.tipe === "String" && satu.nilai.includes("<"));
  return bertag && info.jenis === "parameter" ? null : info.nama;
}
