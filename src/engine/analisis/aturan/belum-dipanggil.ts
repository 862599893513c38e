import { apakahMetode } from "../../bahasa/anggota-nilai.ts";
import type { Ekspresi, Pernyataan } from "../../inti/simpul.ts";
import { sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";

export const id = "belum-dipanggil";
export const bolehDiabaikan = false;

/** What they read is only there once they are called. */
const PEMBACA: ReadonlySet<string> = new Set(["form", "formDaftar", "json", "teks", "bita"]);

/** Methods that need nothing between their brackets, and whose names no data has: a row may well have a `tanggal`. */
const TANPA_ISI: ReadonlySet<string> = new Set(
  "huruf_besar huruf_kecil pangkas balik urutkan".split(" "),
);

/** `tetap isian = permintaan.form;`, `"Halo " + nama.huruf_besar`, and a page that answers with a function */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast } = konteks;
  return [
    ...pembaca(konteks),
    ...metode(konteks),
    ...ast.badan.flatMap((satu) => jawaban(satu, konteks)),
  ];
}

/** A method where its result is meant: what is printed, joined to a text, or shown on a page. */
function metode({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const dicetak = simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) =>
    pemanggil.tipe === "AksesAnggota" && namaObjek(pemanggil.objek) === "konsol" ? argumen : [],
  );
  const disambung = simpulBerjenis(ast, "Biner").flatMap(({ operator, kiri, kanan }) =>
    operator === "+" ? [kiri, kanan] : [],
  );
  const ditampilkan = simpulBerjenis(ast, "HtmlEkspresi").map(({ ekspresi }) => ekspresi);
  const milikSendiri = new Set(
    simpulBerjenis(ast, "Objek").flatMap(({ properti }) =>
      properti.map((satu) => ("kunci" in satu ? satu.kunci : null)),
    ),
  );
  return [...dicetak, ...disambung, ...ditampilkan].flatMap((nilai): Temuan[] => {
    if (nilai.tipe !== "AksesAnggota" || milikSendiri.has(nilai.properti)) return [];
    const { objek, properti, baris, kolom } = nilai;
    const jenis = jenisNilai(objek, tabel);
    if (jenis ? !apakahMetode(jenis, properti) : !TANPA_ISI.has(properti)) return [];
    const nama = [namaObjek(objek), properti].filter(Boolean).join(".");
    const akhir = { baris, kolom: kolom + properti.length };
    return [temuan(nama, akhir, TANPA_ISI.has(properti), TANPA_ISI.has(properti) ? "" : "…")];
  });
}

function namaObjek(simpul: Ekspresi): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}

function pembaca({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const dipanggil = new Set(simpulBerjenis(ast, "Panggilan").map(({ pemanggil }) => pemanggil));
  return simpulBerjenis(ast, "AksesAnggota").flatMap((akses): Temuan[] => {
    const { objek, properti, baris, kolom } = akses;
    if (dipanggil.has(akses) || !PEMBACA.has(properti)) return [];
    if (objek.tipe !== "Identifier" || objek.nama !== "permintaan") return [];
    if (tabel.deklarasiDari(objek)) return [];
    return [temuan(`permintaan.${properti}`, { baris, kolom: kolom + properti.length }, true)];
  });
}

/** `kembalikan terima;` outside of every function */
function jawaban(pernyataan: Pernyataan, { tabel }: KonteksAnalisis): Temuan[] {
  if (pernyataan.tipe !== "Kembalikan" || pernyataan.nilai?.tipe !== "Identifier") return [];
  const { nilai } = pernyataan;
  if (tabel.deklarasiDari(nilai)?.jenis !== "fungsi") return [];
  const { nama, baris, kolom } = nilai;
  return [temuan(nama, { baris, kolom: kolom + nama.length }, false)];
}

/** `akhir` is where the brackets are missing; what belongs into them may not be known. */
function temuan(
  nama: string,
  akhir: { baris: number; kolom: number },
  kosong: boolean,
  isi = "",
): Temuan {
  const pesan = `"${nama}" baru dijalankan bila diikuti tanda kurung: ${nama}(${isi})`;
  const letak = { ...akhir, kolom: akhir.kolom - (nama.split(".").at(-1) ?? nama).length };
  const perbaikan = kosong ? [sisipSebelum(akhir, "()")] : undefined;
  return { jenis: id, nama, pesan, ...letak, saran: null, perbaikan };
}
