import type { Pernyataan } from "../../inti/simpul.ts";
import { sisipSebelum } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "belum-dipanggil";
export const bolehDiabaikan = false;

/** What they read is only there once they are called. */
const PEMBACA: ReadonlySet<string> = new Set(["form", "formDaftar", "json", "teks", "bita"]);

/** `tetap isian = permintaan.form;`, and a page that answers with a function */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast } = konteks;
  return [...pembaca(konteks), ...ast.badan.flatMap((satu) => jawaban(satu, konteks))];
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
function temuan(nama: string, akhir: { baris: number; kolom: number }, kosong: boolean): Temuan {
  const pesan = `"${nama}" baru dijalankan bila diikuti tanda kurung: ${nama}()`;
  const letak = { ...akhir, kolom: akhir.kolom - (nama.split(".").at(-1) ?? nama).length };
  const perbaikan = kosong ? [sisipSebelum(akhir, "()")] : undefined;
  return { jenis: id, nama, pesan, ...letak, saran: null, perbaikan };
}
