import type { Identifier, Program, Simpul } from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "ini-tanpa-pemilik";

/** They call what they get on the element. */
const PENDENGAR = new Set(["dengarkan", "delegasi", "addEventListener"]);

/** `ini` in a function that belongs to no object. Each function is reported once, for its first. */
export function periksa({ ast }: KonteksAnalisis): Temuan[] {
  if (!simpulBerjenis(ast, "Identifier").some((simpul) => simpul.nama === "ini")) return [];
  const bermilik = nilaiBermilik(ast);
  const namaBermilik = new Set([...bermilik].map(namaSendiri));
  for (const { nama, nilai } of simpulBerjenis(ast, "Deklarasi")) {
    if (namaBermilik.has(nama)) bermilik.add(nilai);
  }
  const fungsiBiasa = [
    ...simpulBerjenis(ast, "DeklarasiFungsi").filter(({ nama }) => !namaBermilik.has(nama)),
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

/** What is called on an object: constructors, listeners, and what is stored in an object or a class. */
function nilaiBermilik(ast: Program): Set<Simpul> {
  const kelas = [...simpulBerjenis(ast, "DeklarasiKelas"), ...simpulBerjenis(ast, "KelasEkspresi")];
  return new Set([
    ...simpulBerjenis(ast, "Baru").map(({ pemanggil }) => pemanggil),
    ...simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) => {
      const nama = pemanggil.tipe === "AksesAnggota" ? pemanggil.properti : namaSendiri(pemanggil);
      return PENDENGAR.has(nama) ? argumen : [];
    }),
    ...simpulBerjenis(ast, "Objek").flatMap(({ properti }) => properti.map(({ nilai }) => nilai)),
    ...simpulBerjenis(ast, "Assignment").flatMap((simpul) =>
      "target" in simpul && simpul.target.tipe !== "Identifier" ? [simpul.nilai] : [],
    ),
    ...kelas.flatMap(({ anggota }) =>
      anggota.flatMap((satu) => (satu.jenis === "field" && satu.nilai ? [satu.nilai] : [])),
    ),
  ]);
}

function namaSendiri(simpul: Simpul): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}
