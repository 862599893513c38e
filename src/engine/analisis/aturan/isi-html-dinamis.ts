import type { JenisNilai } from "../../bahasa/anggota-nilai.ts";
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { AksesAnggota, Ekspresi, Panggilan, Sebar, Simpul } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis, telusuri } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";

export const id = "isi-html-dinamis";

const PROPERTI_HTML = new Set(["isi_html", "innerHTML", "outerHTML"]);
const NAMA_DOKUMEN = new Set(["document", "dokumen"]);
/** What stands beside them can come through. All others give a number, or yes or no. */
const PENERUS = new Set(["+", "&&", "||", "??"]);

const TANPA_MARKUP: ReadonlySet<JenisNilai | null> = new Set(["angka", "tanggal"]);

/** A dynamic value that is parsed as HTML runs whatever script it holds. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const apakahAman = pemeriksaAman(tabel);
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

/**
 * Tells whether nobody else can write into a value: it is put together from numbers and texts of the source, also by way
 * of names, or cleaned by a member named `sanitize`.
 */
function pemeriksaAman(tabel: TabelSimbol) {
  let diberi: ReturnType<typeof nilaiDiberikan> | undefined;
  /** `dilihat` are the names on the way: `n = n + 1` leads back to itself. */
  return function apakahAman(nilai: Ekspresi | Sebar, dilihat = new Set<InfoDeklarasi>()): boolean {
    if (nilai.tipe === "Sebar") return false;
    if (TANPA_MARKUP.has(jenisNilai(nilai, tabel))) return true;
    const semua = (...daftar: (Ekspresi | Sebar)[]) =>
      daftar.every((satu) => apakahAman(satu, dilihat));
    switch (nilai.tipe) {
      case "String":
      case "Boolean":
        return true;
      case "TemplateLiteral":
        return nilai.bagian.every((satu) => !("ekspresi" in satu) || semua(satu.ekspresi));
      case "Biner":
        return !PENERUS.has(nilai.operator) || semua(nilai.kiri, nilai.kanan);
      case "Unary":
        return nilai.operator !== "await";
      case "Kondisional":
        return semua(nilai.jikaBenar, nilai.jikaSalah);
      case "AksesAnggota":
        return nilai.properti === "panjang" && jenisNilai(nilai.objek, tabel) !== null;
      case "Panggilan": {
        const { pemanggil, argumen } = nilai;
        if (pemanggil.tipe !== "AksesAnggota") return false;
        return pemanggil.properti === "sanitize" || semua(pemanggil.objek, ...argumen);
      }
      case "Identifier": {
        const info = tabel.deklarasiDari(nilai);
        if (info?.jenis === "penghitung-untuk") return true;
        if (!info?.nodeNilai) return false;
        if (dilihat.has(info)) return true;
        dilihat.add(info);
        diberi ??= nilaiDiberikan(tabel);
        return semua(info.nodeNilai, ...(diberi.get(info) ?? []));
      }
      default:
        return false;
    }
  };
}

/** What names get behind their declaration. */
function nilaiDiberikan(tabel: TabelSimbol): ReadonlyMap<InfoDeklarasi, readonly Ekspresi[]> {
  const { ast } = tabel;
  const hasil = new Map<InfoDeklarasi, Ekspresi[]>();
  const catat = (target: Simpul, nilai: Ekspresi): void => {
    const info = target.tipe === "Identifier" ? tabel.deklarasiDari(target) : null;
    if (info) hasil.set(info, [...(hasil.get(info) ?? []), nilai]);
  };
  for (const satu of simpulBerjenis(ast, "Assignment")) {
    if ("target" in satu) catat(satu.target, satu.nilai);
  }
  for (const { operator, target, nilai } of simpulBerjenis(ast, "AssignmentGabungan")) {
    // `n -= isian` leaves a number, whatever is taken away.
    if (PENERUS.has(operator.slice(0, -1))) catat(target, nilai);
  }
  for (const { pola, nilai } of simpulBerjenis(ast, "AssignmentPola")) {
    telusuri(pola, (satu) => catat(satu, nilai));
  }
  return hasil;
}

function buatTemuan(tindakan: string, nama: string, { baris, kolom }: Ekspresi): Temuan {
  const pesan = `${tindakan} ${nama} dari nilai dinamis mengurai HTML: bila nilainya memuat data pengguna (parameter URL, formulir, respons API, penyimpanan lokal) skrip penyerang berjalan di origin Anda (XSS). Pakai elemen.teks = nilai (textContent, tanpa penguraian HTML), atau bangun elemen dengan dokumen.buat(...) dan atur_atribut/tambah; bila HTML-nya dibersihkan (mis. DOMPurify.sanitize) atau terpercaya,`;
  return { jenis: id, nama, pesan, baris, kolom, saran: null };
}
