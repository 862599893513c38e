import type { Identifier, Program, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "ini-tanpa-pemilik";

/** `ini` in a function that belongs to no object. Each function is reported once, for its first. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  if (!simpulBerjenis(ast, "Identifier").some((simpul) => simpul.nama === "ini")) return [];
  const dibuat = namaDibuat(ast);
  const bermilik = fungsiBermilik(ast, dibuat);
  const fungsiBiasa = [
    ...simpulBerjenis(ast, "DeklarasiFungsi").filter((fungsi) => !dibuat.has(fungsi.nama)),
    ...simpulBerjenis(ast, "FungsiEkspresi").filter(
      (fungsi) => !fungsi.panah && !fungsi.metode && !bermilik.has(fungsi),
    ),
  ];
  return fungsiBiasa.flatMap((fungsi) => {
    const ini = iniPertama(fungsi);
    if (!ini) return [];
    const pesan = `'ini' di dalam fungsi biasa bergantung pada cara fungsi dipanggil: tanpa pemilik (mis. sebagai callback atau setelah dilepas dari objek) nilainya tak terdefinisi dan program error saat dijalankan. Pakai metode kelas/objek, fungsi panah, atau lewatkan objeknya sebagai parameter.`;
    return [{ jenis: id, nama: "ini", pesan, baris: ini.baris, kolom: ini.kolom, saran: null }];
  });
}

/** The first `ini` that means the receiver of this function, not of one inside it. */
function iniPertama(fungsi: Simpul): Identifier | null {
  let pertama: Identifier | null = null;
  const cari = (simpul: Simpul): void => {
    if (pertama) return;
    switch (simpul.tipe) {
      case "Identifier":
        if (simpul.nama === "ini") pertama = simpul;
        return;
      case "DeklarasiKelas":
      case "KelasEkspresi":
      case "DeklarasiFungsi":
        return;
      case "FungsiEkspresi":
        if (simpul.panah) kunjungiAnak(simpul, cari);
        return;
      default:
        kunjungiAnak(simpul, cari);
    }
  };
  kunjungiAnak(fungsi, cari);
  return pertama;
}

/** The names that the file constructs with `baru`: their functions are constructors. */
function namaDibuat(ast: Program): Set<string> {
  const nama = new Set<string>();
  for (const { pemanggil } of simpulBerjenis(ast, "Baru")) {
    if (pemanggil.tipe === "Identifier") nama.add(pemanggil.nama);
  }
  return nama;
}

/** Functions that are stored in an object or class, or in a name that the file constructs. */
function fungsiBermilik(ast: Program, dibuat: ReadonlySet<string>): Set<Simpul> {
  const bermilik = new Set<Simpul>();
  for (const { properti } of simpulBerjenis(ast, "Objek")) {
    for (const { nilai } of properti) bermilik.add(nilai);
  }
  for (const simpul of simpulBerjenis(ast, "Assignment")) {
    const keAnggota = "target" in simpul && simpul.target.tipe !== "Identifier";
    if (keAnggota) bermilik.add(simpul.nilai);
  }
  for (const kelas of [
    ...simpulBerjenis(ast, "DeklarasiKelas"),
    ...simpulBerjenis(ast, "KelasEkspresi"),
  ]) {
    for (const anggota of kelas.anggota) {
      if (anggota.jenis === "field" && anggota.nilai) bermilik.add(anggota.nilai);
    }
  }
  for (const { nama, nilai } of simpulBerjenis(ast, "Deklarasi")) {
    if (dibuat.has(nama)) bermilik.add(nilai);
  }
  return bermilik;
}
