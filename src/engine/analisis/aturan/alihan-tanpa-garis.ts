import { sisipSebelum } from "../../inti/sunting.ts";
import { argumenKe, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "alihan-tanpa-garis";
export const bolehDiabaikan = false;

/** A page's address begins with "/". */
const POLA_JALUR = /^[\w-]+(?:\/[\w-]+)*$/;

/** `respons.alihkan("tamu")` fails when a visitor gets there. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "Panggilan").flatMap((panggilan): Temuan[] => {
    const { pemanggil } = panggilan;
    if (pemanggil.tipe !== "AksesAnggota" || pemanggil.properti !== "alihkan") return [];
    if (pemanggil.objek.tipe !== "Identifier" || pemanggil.objek.nama !== "respons") return [];
    const jalur = argumenKe(panggilan, 0);
    if (jalur?.tipe !== "String" || !POLA_JALUR.test(jalur.nilai)) return [];
    const { baris, kolom, nilai } = jalur;
    const hasil = `"/${nilai}"`;
    const pesan = `Alamat halaman selalu diawali "/": tulis ${hasil}.`;
    const perbaikan = [sisipSebelum({ baris, kolom: kolom + 1 }, "/")];
    return [{ jenis: id, nama: "alihkan", pesan, baris, kolom, saran: null, perbaikan }];
  });
}
