import { ejaanMetode } from "../../bahasa/metode.ts";
import type { Program } from "../../inti/simpul.ts";
import { gantiSepanjang } from "../../inti/sunting.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "metode-salah-eja";

/** A built-in method whose name is written another way, such as `nama.hurufBesar()`. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  const temuan: Temuan[] = [];
  let milikProgram: ReadonlySet<string> | undefined;
  for (const { pemanggil } of simpulBerjenis(ast, "Panggilan")) {
    if (pemanggil.tipe !== "AksesAnggota") continue;
    const { properti, baris, kolom } = pemanggil;
    const saran = ejaanMetode(properti);
    if (saran === null) continue;
    milikProgram ??= anggotaProgram(ast);
    if (milikProgram.has(properti)) continue;
    const pesan = `Metode "${properti}" tidak dikenal. Maksud Anda "${saran}"?`;
    const perbaikan = [gantiSepanjang({ baris, kolom }, properti.length, saran)];
    temuan.push({ jenis: id, nama: properti, pesan, baris, kolom, saran, perbaikan });
  }
  return temuan;
}

/** The members that the program gives its own objects. */
function anggotaProgram(ast: Program): Set<string> {
  const semua = [
    ...simpulBerjenis(ast, "Objek").flatMap(({ properti }) => properti),
    ...simpulBerjenis(ast, "DeklarasiKelas").flatMap(({ anggota }) => anggota),
    ...simpulBerjenis(ast, "KelasEkspresi").flatMap(({ anggota }) => anggota),
  ];
  const nama = new Set(semua.map((satu) => String("kunci" in satu && satu.kunci)));
  for (const simpul of simpulBerjenis(ast, "Assignment")) {
    if ("target" in simpul && simpul.target.tipe === "AksesAnggota")
      nama.add(simpul.target.properti);
  }
  return nama;
}
