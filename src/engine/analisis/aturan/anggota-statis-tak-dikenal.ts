import {
  apakahKelasBawaan,
  apakahStatisKelasSah,
  daftarAnggotaBawaan,
  daftarStatisKelas,
} from "../../bahasa/bawaan.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import { cariSaran } from "../../util/jarak-edit.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "anggota-statis-tak-dikenal";

/** From this length on a name that begins like another one counts as a cut-off spelling of it. */
const PANJANG_AWALAN = 4;

/** A static member that a built-in class does not have, such as `Tanggal.sekarang`. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  for (const { objek, properti, baris, kolom } of simpulBerjenis(ast, "AksesAnggota")) {
    if (objek.tipe !== "Identifier" || !apakahKelasBawaan(objek.nama)) continue;
    if (tabel.resolusi.get(objek)?.asal !== "bawaan") continue;
    if (apakahStatisKelasSah(objek.nama, properti) !== false) continue;

    const kelas = objek.nama;
    const statis = daftarStatisKelas(kelas);
    // `Tanggal` is the class, `tanggal` the object with its functions under Indonesian names.
    const pendamping = kelas.charAt(0).toLowerCase() + kelas.slice(1);
    const anggota = daftarAnggotaBawaan(pendamping);
    const saran = cariAnggota(properti, kelas, statis, pendamping, anggota);
    const pesan = [
      `"${kelas}.${properti}" bukan anggota statis yang dikenal dan akan gagal saat dijalankan ("is not a function").`,
      saran === null ? "" : ` Maksud Anda "${saran}"?`,
      ` Anggota statis ${kelas}: ${statis.join(", ")}.`,
      anggota.length === 0 ? "" : ` Objek "${pendamping}" memuat: ${anggota.join(", ")}.`,
    ].join("");
    temuan.push({ jenis: id, nama: `${kelas}.${properti}`, pesan, baris, kolom, saran });
  }
  return temuan;
}

function cariAnggota(
  properti: string,
  kelas: string,
  statis: readonly string[],
  pendamping: string,
  anggota: readonly string[],
): string | null {
  if (anggota.includes(properti)) return `${pendamping}.${properti}`;
  const dariStatis = cariMirip(properti, statis);
  if (dariStatis !== null) return `${kelas}.${dariStatis}`;
  const dariAnggota = cariMirip(properti, anggota);
  return dariAnggota === null ? null : `${pendamping}.${dariAnggota}`;
}

function cariMirip(properti: string, daftar: readonly string[]): string | null {
  const seawal =
    properti.length >= PANJANG_AWALAN
      ? daftar.find(
          (nama) =>
            nama !== properti &&
            (nama.startsWith(properti) ||
              (nama.length >= PANJANG_AWALAN && properti.startsWith(nama))),
        )
      : undefined;
  return seawal ?? cariSaran(properti, daftar);
}
