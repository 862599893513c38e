import type {
  DeklarasiFungsi,
  Ekspresi,
  FungsiEkspresi,
  Identifier,
  Posisi,
  Sebar,
  Simpul,
} from "../../inti/simpul.ts";
import { kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";
import { jenisNilai } from "../util/jenis-nilai.ts";

export const id = "ini-tanpa-pemilik";

type Fungsi = DeklarasiFungsi | FungsiEkspresi;

/** Methods of lists that call what they get without an owner. */
const PEMANGGIL: ReadonlySet<string> = new Set(
  "petakan saring untuk_setiap temukan temukan_indeks kurangi urutkan map filter forEach find".split(
    " ",
  ),
);

/**
 * `ini` in a function that is called by its bare name, or by a list: it belongs to no object there. Any other
 * function may be stored in one. Each is reported once, for its first `ini`.
 */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  if (!simpulBerjenis(ast, "Identifier").some((simpul) => simpul.nama === "ini")) return [];
  const bernama = new Map(
    simpulBerjenis(ast, "DeklarasiFungsi").map((fungsi) => [kunci(fungsi), fungsi]),
  );
  /** The function that a value is, as far as the text shows it. */
  const fungsiDari = (nilai: Ekspresi | Sebar | undefined): Fungsi | null => {
    if (nilai?.tipe === "FungsiEkspresi") return nilai.panah ? null : nilai;
    const resolusi = nilai?.tipe === "Identifier" ? tabel.resolusi.get(nilai) : undefined;
    if (resolusi?.asal !== "user") return null;
    const { nilaiAwal } = resolusi.info;
    if (nilaiAwal?.tipe === "FungsiEkspresi") return fungsiDari(nilaiAwal);
    return bernama.get(kunci(resolusi.info)) ?? null;
  };
  const dibuat = new Set(simpulBerjenis(ast, "Baru").map(({ pemanggil }) => fungsiDari(pemanggil)));
  const tanpaPemilik = new Set(
    simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) => {
      if (pemanggil.tipe !== "AksesAnggota") return [fungsiDari(pemanggil)];
      const olehLarik = argumen.length === 1 && PEMANGGIL.has(pemanggil.properti);
      return olehLarik && jenisNilai(pemanggil.objek, tabel) === "larik"
        ? [fungsiDari(argumen[0])]
        : [];
    }),
  );
  return [...tanpaPemilik].flatMap((fungsi) => {
    const ini = fungsi && !dibuat.has(fungsi) ? iniPertama(fungsi) : null;
    if (!ini) return [];
    const pesan = `'ini' di dalam fungsi biasa bergantung pada cara fungsi dipanggil: fungsi ini dipanggil tanpa pemilik, sehingga nilainya tak terdefinisi dan program error saat dijalankan. Pakai metode kelas/objek, fungsi panah, atau lewatkan objeknya sebagai parameter.`;
    return [{ jenis: id, nama: "ini", pesan, baris: ini.baris, kolom: ini.kolom, saran: null }];
  });
}

function kunci({ nama, baris, kolom }: Posisi & { nama: string }): string {
  return `${nama}:${baris}:${kolom}`;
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
