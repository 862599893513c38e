import { PERNYATAAN_DI_HTML } from "../../inti/blok-html.ts";
import type { HtmlTemplate } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "sisipan-html";

/** `{ nama }` and `${nama}`; a rule of a style sheet has a colon. */
const POLA_NILAI = /\$?\{\s*([A-Za-z_]\w*)((?:\.\w+)*)\s*\}/g;
/** With the brace of its body: in a sentence a bracket may follow these words too. */
const POLA_PERNYATAAN = /(?:^|[\n>])[ \t]*(jika|untuk)\s*\([^\n{]*\)\s*\{/g;

/** Where a sentence would not begin with these words and a brace. */
const POLA_BLOK = /(?:^|[\n>])[ \t]*(klien|js_asli)[ \t]*\{(?!\{)/g;

/** `class=“judul”`: for a browser these quotes are part of the value. */
const POLA_KUTIP = /=\s*[“”„]([^“”„<>\n]*)[“”„]/g;
/** `<Kartu nama="Kopi" />` */
const POLA_KOMPONEN = /<([A-Z]\w*)((?:\s+\w+="[^"<>]*")*)\s*\/?>/g;

/** Code that would be shown to the visitor as it is written. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(konteks.ast, "HtmlTemplate").flatMap((html) => periksaHtml(html, konteks));
}

function periksaHtml(html: HtmlTemplate, { dideklarasikan, sisaBaris }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  const cari = pencariTulisan(html, sisaBaris);
  for (const bagian of html.bagian) {
    if (bagian.tipe !== "HtmlTeks") continue;
    for (const [tulisan, nama, anggota] of bagian.nilai.matchAll(POLA_NILAI)) {
      if (!dideklarasikan(nama)) continue;
      const letak = cari(tulisan);
      if (!letak) continue;
      const hasil = `{{ ${nama}${anggota} }}`;
      const pesan = `Ini tampil di halaman apa adanya. Nilai ditulis di antara dua kurung kurawal: ${hasil}`;
      const perbaikan = [gantiSepanjang(letak, tulisan.length, hasil)];
      temuan.push({ jenis: id, nama, pesan, ...letak, saran: null, perbaikan });
    }
    for (const [tulisan, nilai] of bagian.nilai.matchAll(POLA_KUTIP)) {
      const letak = cari(tulisan);
      if (!letak) continue;
      const hasil = `="${nilai}"`;
      const pesan = `Nilai atribut diapit tanda kutip lurus: ${hasil}`;
      const perbaikan = [gantiSepanjang(letak, tulisan.length, hasil)];
      temuan.push({ jenis: id, nama: nilai, pesan, ...letak, saran: null, perbaikan });
    }
    for (const [tulisan, nama, atribut] of bagian.nilai.matchAll(POLA_KOMPONEN)) {
      const letak = dideklarasikan(nama) ? cari(tulisan) : null;
      if (!letak) continue;
      const isi = [...atribut.matchAll(/(\w+)=("[^"]*")/g)].map(([, kunci, n]) => `${kunci}: ${n}`);
      const hasil = `{{ ${nama}(${isi.join(", ")}) }}`;
      const pesan = `Browser tidak mengenal <${nama}>. Komponen dipanggil seperti fungsi: ${hasil}`;
      const perbaikan = tulisan.endsWith("/>")
        ? [gantiSepanjang(letak, tulisan.length, hasil)]
        : undefined;
      temuan.push({ jenis: id, nama, pesan, ...letak, saran: null, perbaikan });
    }
    for (const [, kata] of bagian.nilai.matchAll(POLA_BLOK)) {
      const letak = cari(kata);
      const pesan = `Blok ${kata} { } ini tampil di halaman sebagai tulisan. Pindahkan ke luar html { }, ke baris tersendiri di tingkat atas berkas.`;
      if (!letak) continue;
      temuan.push({ jenis: id, nama: kata, pesan, ...letak, saran: null, menolakBuild: true });
    }
    for (const [, kata] of bagian.nilai.matchAll(POLA_PERNYATAAN)) {
      const letak = cari(kata);
      const pesan = `"${kata}" tampil di halaman apa adanya. ${PERNYATAAN_DI_HTML.get(kata)}`;
      if (letak) temuan.push({ jenis: id, nama: kata, pesan, ...letak, saran: null });
    }
  }
  return temuan;
}

/** Finds texts of one line each, from the beginning of a block on and always behind the last one. */
function pencariTulisan(awal: HtmlTemplate, sisaBaris: KonteksAnalisis["sisaBaris"]) {
  let { baris, kolom } = awal;
  return (tulisan: string): { baris: number; kolom: number } | null => {
    const [semulaBaris, semulaKolom] = [baris, kolom];
    // No block is longer than its file; an empty rest may only be an empty line.
    for (let kosong = 0; kosong < BARIS_KOSONG_TERBANYAK; baris++, kolom = 1) {
      const sisa = sisaBaris({ baris, kolom });
      const di = sisa.indexOf(tulisan);
      if (di !== -1) {
        const letak = { baris, kolom: kolom + di };
        kolom = letak.kolom + tulisan.length;
        return letak;
      }
      kosong = sisa === "" ? kosong + 1 : 0;
    }
    [baris, kolom] = [semulaBaris, semulaKolom];
    return null;
  };
}

const BARIS_KOSONG_TERBANYAK = 100;
