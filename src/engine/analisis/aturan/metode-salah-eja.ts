import { ejaanMetode } from "../../bahasa/metode.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";

export const id = "metode-salah-eja";

/** A built-in method whose name is written another way, such as `nama.hurufBesar()`. */
export function periksa(konteks: KonteksAnalisis): Temuan[] {
  const { ast, tabel } = konteks;
  const temuan = konstruktorLain(konteks);
  const asing = nilaiAsing(konteks);
  for (const { pemanggil } of simpulBerjenis(ast, "Panggilan")) {
    if (pemanggil.tipe !== "AksesAnggota") continue;
    const { objek, properti, baris, kolom } = pemanggil;
    const saran = ejaanMetode(properti);
    if (saran === null || (asing && jenisNilai(objek, tabel) === null)) continue;
    if (konteks.anggotaSendiri().has(properti)) continue;
    const pesan = `Metode "${properti}" tidak dikenal. Maksud Anda "${saran}"?`;
    const perbaikan = [gantiSepanjang({ baris, kolom }, properti.length, saran)];
    temuan.push({ jenis: id, nama: properti, pesan, baris, kolom, saran, perbaikan });
  }
  return temuan;
}

/** `Konstruktor(nama) { }`, `__init__(nama) { }`: methods that nothing calls */
function konstruktorLain({ ast }: KonteksAnalisis): Temuan[] {
  const kelas = [...simpulBerjenis(ast, "DeklarasiKelas"), ...simpulBerjenis(ast, "KelasEkspresi")];
  return kelas.flatMap(({ anggota }) => {
    if (anggota.some(({ jenis }) => jenis === "konstruktor")) return [];
    return anggota.flatMap((satu): Temuan[] => {
      if (satu.jenis !== "metode" || typeof satu.kunci !== "string") return [];
      const { kunci: nama, baris, kolom } = satu;
      if (!/^(?:konstruktor|__init__|__construct)$/i.test(nama)) return [];
      const saran = "konstruktor";
      const pesan = `"${nama}" tidak dijalankan saat objek dibuat. Tulis: ${saran}`;
      const perbaikan = [gantiSepanjang({ baris, kolom }, nama.length, saran)];
      return [{ jenis: id, nama, pesan, baris, kolom, saran, perbaikan }];
    });
  });
}

/** Whether values may come from elsewhere, whose classes have methods of any name. */
function nilaiAsing({ ast, opsi, blokJsAsli }: KonteksAnalisis): boolean {
  const mengekspor = ast.badan.some((satu) => "ekspor" in satu && satu.ekspor === true);
  return mengekspor || blokJsAsli.length > 0 || opsi.mengimpor === true;
}
