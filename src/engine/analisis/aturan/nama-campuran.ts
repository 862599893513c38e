import { OBJEK_BAWAAN } from "../../bahasa/bawaan.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "nama-campuran";
export const bolehDiabaikan = false;

/** `console.catat` → `konsol.catat`; the JavaScript object only has its own names. */
const MILIK_KAWUNG: ReadonlyMap<string, string> = new Map(
  [...OBJEK_BAWAAN].flatMap(([objek, anggota]) =>
    [...anggota].flatMap(([nama, js]): [string, string][] => {
      const [global, asli] = js.split(".");
      return asli === undefined || asli === nama ? [] : [[`${global}.${nama}`, objek]];
    }),
  ),
);

/** An Indonesian member behind the JavaScript name of its object. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  return simpulBerjenis(ast, "AksesAnggota").flatMap(({ objek, properti }): Temuan[] => {
    if (objek.tipe !== "Identifier" || tabel.resolusi.get(objek)?.asal !== "tidak-terdefinisi") {
      return [];
    }
    const kawung = MILIK_KAWUNG.get(`${objek.nama}.${properti}`);
    if (!kawung) return [];
    const { baris, kolom, nama } = objek;
    const pesan = `"${nama}" adalah nama JavaScript dan tidak mengenal "${properti}". Tulis ${kawung}.${properti}.`;
    const perbaikan = [gantiSepanjang(objek, nama.length, kawung)];
    return [{ jenis: id, nama, pesan, baris, kolom, saran: null, perbaikan }];
  });
}
