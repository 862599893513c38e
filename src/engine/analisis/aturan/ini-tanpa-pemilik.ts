import type { Identifier, Program, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "ini-tanpa-pemilik";

/** They call what they get on the element. */
const PENDENGAR = new Set(["dengarkan", "delegasi", "addEventListener"]);

/** `ini` in a function that belongs to no object. Each function is reported once, for its first. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  if (!simpulBerjenis(ast, "Identifier").some((simpul) => simpul.nama === "ini")) return [];
  const pendengar = simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) => {
    const nama = pemanggil.tipe === "AksesAnggota" ? pemanggil.properti : namaSendiri(pemanggil);
    return PENDENGAR.has(nama) ? argumen : [];
  });
  const dibuat = simpulBerjenis(ast, "Baru").map(({ pemanggil }) => pemanggil);
  const namaBermilik = new Set([...dibuat, ...pendengar].map(namaSendiri));
  const bermilik = fungsiBermilik(ast, namaBermilik, pendengar);
  const fungsiBiasa = [
    ...simpulBerjenis(ast, "DeklarasiFungsi").filter((fungsi) => !namaBermilik.has(fungsi.nama)),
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

/** Listeners, and functions that are stored in an object, in a class, or under one of the names. */
function fungsiBermilik(
  ast: Program,
  nama: ReadonlySet<string>,
  pendengar: readonly Simpul[],
): Set<Simpul> {
  const bermilik = new Set(pendengar);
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
  for (const satu of simpulBerjenis(ast, "Deklarasi")) {
    if (nama.has(satu.nama)) bermilik.add(satu.nilai);
  }
  return bermilik;
}

function namaSendiri(simpul: Simpul): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}
