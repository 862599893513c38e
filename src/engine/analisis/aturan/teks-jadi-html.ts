import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Simpul } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { berakhirPasti } from "../util/akhir-alur.ts";
import { jawabanHalaman, PelacakTeks, pemberianNama, teksDicocokkan } from "../util/teks-asing.ts";
import { awalTulisan, tulisanPendek } from "../util/tulisan.ts";

export const id = "teks-jadi-html";

/** In UTF-16 units: a longer example would fill the message. */
const CONTOH_TERPANJANG = 100;

/** `kembalikan "Halo, " + permintaan.query.nama;`: whoever gives somebody a link runs his scripts there. */
export function periksa({ ast, tabel, opsi }: KonteksAnalisis): Temuan[] {
  if (opsi.profil === "klien") return [];
  if (!simpulBerjenis(ast, "Identifier").some(({ nama }) => nama === "permintaan")) return [];
  const dikirim = simpulBerjenis(ast, "Panggilan").flatMap((panggilan) => {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe !== "AksesAnggota" || pemanggil.properti !== "html") return [];
    const respons = pemanggil.objek.tipe === "Identifier" && pemanggil.objek.nama === "respons";
    const isi = respons ? argumenKe(panggilan, 0) : null;
    return isi ? [isi] : [];
  });
  const { jawaban, lewat } = jawabanHalaman(ast, dikirim);
  const pelacakDi = pelacakMenurutTempat(tabel, lewat);
  return [...jawaban].flatMap((nilai): Temuan[] => {
    const asal = pelacakDi(nilai).asal(nilai);
    const dirangkai = nilai.tipe === "Biner" || nilai.tipe === "TemplateLiteral";
    if (!asal || (!dirangkai && apakahKumpulan(asal))) return [];
    const nama = tulisanAsal(asal);
    const contoh =
      sebagaiHtml(nilai) ?? `html { <p>{{ ${asal.tipe === "Panggilan" ? "nilai" : nama} }}</p> }`;
    const pesan = `Siapa pun dapat menulis skrip di ${nama}, dan browser pengunjung menjalankannya: teks ini dikirim sebagai HTML. Di dalam html { … } setiap nilai aman. Tulis: ${contoh}`;
    const { baris, kolom } = awalTulisan(nilai);
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null, menolakBuild: true }];
  });
}

/**
 * Finds the texts of visitors that are unknown at a place of the program. Behind `jika (!menu[nama]) { … }` the name is one
 * that the program knows, and behind `jika (menu.termasuk(nama)) { kembalikan … }` it is none. In these branches it is the
 * other way round. `lewat` are the calls by which an answer is put together: they look nothing up.
 */
function pelacakMenurutTempat(
  tabel: TabelSimbol,
  lewat: ReadonlySet<Simpul>,
): (tempat: Ekspresi) => PelacakTeks {
  const ditolak = new Set<Simpul>();
  const diterima = new Set<Simpul>();
  const diCabangSaja = new Set(lewat);
  const masukkan = (badan: readonly Simpul[], menolak: boolean) =>
    telusuri(badan, (simpul) => void (menolak ? ditolak : diterima).add(simpul));
  for (const { kondisi, badanJika } of simpulBerjenis(tabel.ast, "Jika")) {
    // `tetap ada = menu.temukan(…); jika (ada) { … }`
    const syarat = tabel.deklarasiDari(kondisi)?.nodeNilai ?? kondisi;
    const menolak = apakahMenolak(syarat);
    masukkan(badanJika, menolak);
    // What a function of the program's own tells is not known.
    const sendiri = syarat.tipe === "Panggilan" && syarat.pemanggil.tipe === "Identifier";
    if (menolak || sendiri || !berakhirPasti(badanJika)) continue;
    diCabangSaja.add(syarat);
    if (syarat.tipe === "Panggilan") {
      telusuri(syarat.argumen, (simpul) => void diCabangSaja.add(simpul));
    }
  }
  for (const pilih of simpulBerjenis(tabel.ast, "Pilih")) {
    for (const { jenis, badan } of pilih.klausa) masukkan(badan, jenis === "bawaan");
    diCabangSaja.add(pilih);
  }
  const diberi = pemberianNama(tabel);
  const [tanpa, semua, lainnya] = [
    new Set<string>(),
    teksDicocokkan(tabel.ast, lewat),
    teksDicocokkan(tabel.ast, diCabangSaja),
  ].map((dicocokkan) => new PelacakTeks(tabel, diberi, dicocokkan));
  return (tempat) => (ditolak.has(tempat) ? tanpa : diterima.has(tempat) ? semua : lainnya);
}

/** `!menu[nama]`, `ada.panjang sama_dengan 0`, `nama beda_dengan "Kopi"`, `/[^a-z]/.uji(nama)` */
function apakahMenolak(kondisi: Ekspresi): boolean {
  switch (kondisi.tipe) {
    case "Unary":
      return kondisi.operator === "!";
    case "Biner": {
      const { operator, kanan } = kondisi;
      const kosong = "nilai" in kanan && /^(?:0|false|null|void 0|)$/.test(`${kanan.nilai}`);
      return operator === (kosong ? "===" : "!==");
    }
    case "Panggilan": {
      const { pemanggil } = kondisi;
      const pola = pemanggil.tipe === "AksesAnggota" ? pemanggil.objek : pemanggil;
      return pola.tipe === "LiteralRegex" && pola.badan.includes("[^");
    }
    default:
      return false;
  }
}

/** `permintaan.query` as a whole is an object, and no text. */
function apakahKumpulan(asal: Ekspresi): boolean {
  if (asal.tipe === "Panggilan") return true;
  return asal.tipe === "AksesAnggota" && tulisanPendek(asal.objek) === "permintaan";
}

function tulisanAsal(asal: Ekspresi): string {
  const pemanggil = asal.tipe === "Panggilan" ? tulisanPendek(asal.pemanggil) : null;
  return tulisanPendek(asal) ?? (pemanggil === null ? "isian" : `${pemanggil}()`);
}

/** `"Halo, " + nama` → `html { Halo, {{ nama }} }`; null for what is no plain chain of texts and names. */
function sebagaiHtml(nilai: Ekspresi): string | null {
  const isi = potonganHtml(nilai);
  // Of a page that is put together piece by piece, this is only one.
  const utuh = isi?.match(/<\w/g)?.length === isi?.match(/<\//g)?.length;
  const muat = isi !== null && isi.length <= CONTOH_TERPANJANG && !isi.includes("\n");
  return muat && utuh ? `html { ${isi.trim()} }` : null;
}

function potonganHtml(nilai: Ekspresi): string | null {
  const sambung = (bagian: (string | null)[]) => (bagian.includes(null) ? null : bagian.join(""));
  const teks = (isi: string) => (/[{}]/.test(isi) ? null : isi);
  switch (nilai.tipe) {
    case "String":
      return teks(nilai.nilai);
    case "TemplateLiteral":
      return sambung(
        nilai.bagian.map((satu) =>
          satu.tipe === "TemplateTeks" ? teks(satu.nilai) : potonganHtml(satu.ekspresi),
        ),
      );
    case "Biner":
      return nilai.operator === "+"
        ? sambung([potonganHtml(nilai.kiri), potonganHtml(nilai.kanan)])
        : null;
    default: {
      const dipanggil = nilai.tipe === "Panggilan" && nilai.argumen.length === 0;
      const tulisan = tulisanPendek(dipanggil ? nilai.pemanggil : nilai);
      return tulisan === null ? null : `{{ ${tulisan}${dipanggil ? "()" : ""} }}`;
    }
  }
}
