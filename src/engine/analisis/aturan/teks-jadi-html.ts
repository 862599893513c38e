import type { TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Simpul } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { berakhirPasti } from "../util/akhir-alur.ts";
import { nilaiNama } from "../util/nilai-nama.ts";
import { jawabanHalaman, PelacakTeks, teksDicocokkan } from "../util/teks-asing.ts";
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
    if (!asal || (!dirangkai && apakahKumpulan(asal, tabel))) return [];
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
 * other way round. `lewat` is what an answer is put together by: that checks nothing.
 */
function pelacakMenurutTempat(
  tabel: TabelSimbol,
  lewat: ReadonlySet<Simpul>,
): (tempat: Ekspresi) => PelacakTeks {
  /** What is unknown in the branches, though it is looked up somewhere. */
  const takDikenal = new Map<Simpul, ReadonlySet<string>>();
  const diCabangSaja = new Set(lewat);
  const masukkan = (di: Simpul, badan: readonly Simpul[], syarat: Ekspresi, menolak: boolean) => {
    const dicari = sebutan(syarat, tabel);
    const luar = [...(takDikenal.get(di) ?? [])];
    const milik = new Set(
      menolak ? [...luar, ...dicari] : luar.filter((satu) => !dicari.has(satu)),
    );
    telusuri(badan, (simpul) => void takDikenal.set(simpul, milik));
  };
  for (const jika of simpulBerjenis(tabel.ast, "Jika")) {
    const { kondisi, badanJika } = jika;
    // `tetap ada = menu.temukan(…); jika (ada) { … }`
    const syarat = tabel.deklarasiDari(kondisi)?.nodeNilai ?? kondisi;
    const menolak = apakahMenolak(syarat);
    masukkan(jika, badanJika, syarat, menolak);
    // What a function of the program's own tells is not known.
    const sendiri = syarat.tipe === "Panggilan" && syarat.pemanggil.tipe === "Identifier";
    if (menolak || sendiri || !berakhirPasti(badanJika)) continue;
    diCabangSaja.add(syarat);
    if (syarat.tipe === "Panggilan") {
      telusuri(syarat.argumen, (simpul) => void diCabangSaja.add(simpul));
    }
  }
  for (const pilih of simpulBerjenis(tabel.ast, "Pilih")) {
    for (const { jenis, badan } of pilih.klausa) {
      masukkan(pilih, badan, pilih.diskriminan, jenis === "bawaan");
    }
    diCabangSaja.add(pilih);
  }
  const diberi = nilaiNama(tabel);
  const semua = [...teksDicocokkan(tabel.ast, lewat)];
  const diLuarCabang = new PelacakTeks(tabel, diberi, teksDicocokkan(tabel.ast, diCabangSaja));
  return (tempat) => {
    const asing = takDikenal.get(tempat);
    if (!asing) return diLuarCabang;
    return new PelacakTeks(tabel, diberi, new Set(semua.filter((satu) => !asing.has(satu))));
  };
}

/** The names and members in an expression, and in what its names were given. */
function sebutan(
  nilai: Ekspresi,
  tabel: TabelSimbol,
  hasil = new Set<string>(),
): ReadonlySet<string> {
  telusuri(nilai, (simpul) => {
    if (simpul.tipe !== "Identifier" && simpul.tipe !== "AksesAnggota") return;
    const tulisan = tulisanPendek(simpul);
    if (tulisan === null || hasil.has(tulisan)) return;
    hasil.add(tulisan);
    const awal = tabel.deklarasiDari(simpul)?.nodeNilai;
    if (awal) sebutan(awal, tabel, hasil);
  });
  return hasil;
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

/** `permintaan.query` or a form as a whole, also by its name: they are objects, and answered as JSON. */
function apakahKumpulan(asal: Ekspresi, tabel: TabelSimbol): boolean {
  const nilai = tabel.deklarasiDari(asal)?.nodeNilai ?? asal;
  const dibaca = nilai.tipe === "Unary" ? nilai.operand : nilai;
  const akses = dibaca.tipe === "Panggilan" ? dibaca.pemanggil : dibaca;
  if (akses.tipe !== "AksesAnggota" || akses.properti === "teks") return false;
  return tulisanPendek(akses.objek) === "permintaan";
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
