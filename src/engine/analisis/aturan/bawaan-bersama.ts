import { kelasNilai } from "../../bahasa/anggota-nilai.ts";
import { KELAS_BAWAAN, OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { GLOBAL_DIIZINKAN } from "../../bahasa/global-program.ts";
import { PENUGASAN_JS } from "../../inti/pindai-js.ts";
import type { AksesAnggota, AksesIndeks, Ekspresi, Posisi } from "../../inti/simpul.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { BlokJsAsli, KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";
import { cariDiBlok } from "../util/js-mentah.ts";
import { nilaiStringStatis } from "../util/nilai-statis.ts";

export const id = "bawaan-bersama";
/** A published site refuses it in any case. */
export const bolehDiabaikan = false;

/** What a program sees of the language itself, also under Kawung's names. */
const BAWAAN: ReadonlySet<string> = new Set([
  ...GLOBAL_DIIZINKAN,
  ...[...KELAS_BAWAAN].flatMap(([nama, js]) => (GLOBAL_DIIZINKAN.includes(js) ? [nama] : [])),
  ...[...OBJEK_BAWAAN].flatMap(([nama, anggota]) => {
    const [js = ""] = anggota.values();
    return GLOBAL_DIIZINKAN.includes(js.split(".")[0]) ? [nama] : [];
  }),
]);

/** Functions that change their first argument. */
const PENGUBAH: Readonly<Record<string, readonly string[]>> = {
  Object: ["assign", "defineProperties", "defineProperty", "setPrototypeOf"],
  Reflect: ["defineProperty", "deleteProperty", "set", "setPrototypeOf"],
  objek: ["gabung"],
};

/** Members in which the class remembers the last search, whoever has made it. */
const PENCARIAN_TERAKHIR =
  /^(?:RegExp|Regex)\.(?:\$[\d&+_`']|input|last(?:Match|Paren)|(?:left|right)Context)$/;

/** Any value leads to what all of its kind share. */
const JALAN_KE_KELAS: ReadonlySet<string | null> = new Set(["__proto__", "constructor"]);

/** A constant may be another name for a constant, and so on. */
const RANTAI_TERPANJANG = 20;

const AWAL_JS = String.raw`(?<![\w$.])`;
const TARGET_JS = String.raw`(${GLOBAL_DIIZINKAN.join("|")})((?:\s*\.\s*[\w$]+|\s*\[[^\]\n]*\])*)`;
const UBAHAN_JS: readonly RegExp[] = [
  `${TARGET_JS}${PENUGASAN_JS.source}`,
  String.raw`delete\s+${TARGET_JS}`,
  ...["Object", "Reflect"].map((objek) => {
    const fungsi = PENGUBAH[objek].join("|");
    return String.raw`${objek}\s*\.\s*(?:${fungsi})\s*\(\s*${TARGET_JS}\s*,`;
  }),
].map((pola) => new RegExp(AWAL_JS + pola, "g"));
const AKSES_JS = new RegExp(String.raw`${AWAL_JS}(RegExp)(\s*\.\s*[\w$]+)`, "g");

/**
 * Code that changes the language itself, such as `String.prototype.kapital = …`, or counts on what it
 * remembers: the visitors of a site share it.
 */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast, opsi, blokJsAsli } = konteks;
  // In a browser each page has the language to itself.
  if (opsi.profil === "klien") return [];
  const temuan: Temuan[] = [];
  for (const sasaran of sasaranUbahan(konteks)) {
    const akses = sasaran.tipe === "AksesAnggota" || sasaran.tipe === "AksesIndeks";
    const objek = akses ? sebutanBawaan(sasaran.objek, konteks) : null;
    if (!akses || objek === null) continue;
    const nama = namaAnggota(sasaran, konteks);
    temuan.push(temuanUbahan(objek, nama, awalEkspresi(sasaran)));
  }
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe !== "AksesAnggota" || pemanggil.objek.tipe !== "Identifier") continue;
    if (!PENGUBAH[pemanggil.objek.nama]?.includes(pemanggil.properti)) continue;
    const sasaran = argumenKe(panggilan, 0);
    const objek = sasaran && sebutanBawaan(sasaran, konteks);
    if (objek) temuan.push(temuanUbahan(objek, null, awalEkspresi(sasaran)));
  }
  for (const jenis of ["AksesAnggota", "AksesIndeks"] as const) {
    for (const akses of simpulBerjenis(ast, jenis)) {
      const nama = sebutanBawaan(akses, konteks);
      if (nama !== null) temuan.push(...temuanPencarian(nama, awalEkspresi(akses)));
    }
  }
  return [...temuan, ...blokJsAsli.flatMap(periksaJs)];
}

/** What gets a value, or is deleted. */
function sasaranUbahan({ ast }: KonteksAnalisis): Ekspresi[] {
  return [
    ...simpulBerjenis(ast, "Assignment").flatMap((s) => ("target" in s ? [s.target] : [])),
    ...simpulBerjenis(ast, "AssignmentGabungan").map(({ target }) => target),
    ...simpulBerjenis(ast, "Pembaruan").map(({ target }) => target),
    ...simpulBerjenis(ast, "Unary").flatMap((s) => (s.operator === "delete" ? [s.operand] : [])),
  ];
}

function periksaJs(blok: BlokJsAsli): Temuan[] {
  const ubahan = UBAHAN_JS.flatMap((pola) => cariDiBlok(blok, pola)).flatMap(({ cocok, letak }) => {
    const [teks, objek, anggota] = cocok;
    // A name alone only gets another value in this block.
    if (anggota === "" && !teks.endsWith(",")) return [];
    const milikBlok = new RegExp(String.raw`\b(?:const|let|var|function|class)\s+${objek}\b`);
    if (milikBlok.test(blok.bersih)) return [];
    const sasaran = (objek + anggota).replace(/\s+/g, "");
    const titik = teks.endsWith(",") ? -1 : (/\.[\w$]+$/.exec(sasaran)?.index ?? -1);
    return titik === -1
      ? [temuanUbahan(sasaran, null, letak)]
      : [temuanUbahan(sasaran.slice(0, titik), sasaran.slice(titik + 1), letak)];
  });
  const pencarian = cariDiBlok(blok, AKSES_JS).flatMap(({ cocok: [, objek, anggota], letak }) =>
    temuanPencarian((objek + anggota).replace(/\s+/g, ""), letak),
  );
  return [...ubahan, ...pencarian];
}

/** `anggota` is null when it is not known, or when there are several. */
function temuanUbahan(objek: string, anggota: string | null, letak: Partial<Posisi>): Temuan {
  const nama = anggota === null ? objek : `${objek}.${anggota}`;
  const contoh = /^[A-Za-z_]\w*$/.test(anggota ?? "")
    ? `, mis. fungsi ${anggota}(nilai) { … }, lalu panggil ${anggota}(nilai)`
    : ", lalu panggil itu";
  const pesan = `"${nama}" milik bahasa, yang dipakai bersama oleh semua halaman. Situs yang terbit tidak dapat mengubahnya: tulis fungsi sendiri${contoh}.`;
  return { jenis: id, nama, pesan, ...letak, saran: null, menolakBuild: true };
}

function temuanPencarian(nama: string, letak: Partial<Posisi>): Temuan[] {
  if (!PENCARIAN_TERAKHIR.test(nama)) return [];
  const pesan = `"${nama}" mengingat pencarian terakhir dari siapa pun, maka tidak ada di situs yang terbit. Pakai hasil pencarian itu sendiri, mis. tetap hasil = teks.cocok(pola), lalu hasil[1].`;
  return [{ jenis: id, nama, pesan, ...letak, saran: null, menolakBuild: true }];
}

/** How the program names something of the language, or null when it is none. */
function sebutanBawaan(
  simpul: Ekspresi,
  konteks: KonteksAnalisis,
  sisa = RANTAI_TERPANJANG,
): string | null {
  if (sisa === 0) return null;
  if (simpul.tipe === "AksesAnggota" || simpul.tipe === "AksesIndeks") {
    const nama = namaAnggota(simpul, konteks);
    const jenis = JALAN_KE_KELAS.has(nama) ? jenisNilai(simpul.objek, konteks.tabel) : null;
    if (jenis) return kelasNilai(jenis) + (nama === "constructor" ? "" : ".prototype");
    const objek = nama === null ? null : sebutanBawaan(simpul.objek, konteks, sisa - 1);
    return objek === null ? null : `${objek}.${nama}`;
  }
  if (simpul.tipe !== "Identifier") return null;
  const resolusi = konteks.tabel.resolusi.get(simpul);
  if (resolusi?.asal === "user") {
    const { jenis, nilaiAwal } = resolusi.info;
    return jenis === "tetap" && nilaiAwal ? sebutanBawaan(nilaiAwal, konteks, sisa - 1) : null;
  }
  return BAWAAN.has(simpul.nama) && !konteks.dideklarasikan(simpul.nama) ? simpul.nama : null;
}

function namaAnggota(simpul: AksesAnggota | AksesIndeks, { tabel }: KonteksAnalisis) {
  return simpul.tipe === "AksesAnggota" ? simpul.properti : nilaiStringStatis(simpul.indeks, tabel);
}

function awalEkspresi(simpul: Ekspresi): Posisi {
  const akses = simpul.tipe === "AksesAnggota" || simpul.tipe === "AksesIndeks";
  return akses ? awalEkspresi(simpul.objek) : { baris: simpul.baris, kolom: simpul.kolom };
}
