import type {
  AksesAnggota,
  DeklarasiFungsi,
  Ekspresi,
  FungsiEkspresi,
  Panggilan,
  Program,
  Simpul,
} from "../../inti/simpul.ts";
import { argumenKe, kunjungiAnak, simpulBerjenis } from "../../inti/telusur.ts";
import type { KonteksAnalisis, Temuan } from "../konteks.ts";

export const id = "pendengar-pasif-cegah";

const METODE_CEGAH = new Set(["cegah_bawaan", "preventDefault"]);
const PERISTIWA_PASIF_BAWAAN = new Set(["touchstart", "touchmove", "wheel", "mousewheel"]);
const KUNCI_PASIF = new Set(["pasif", "passive"]);

type Fungsi = DeklarasiFungsi | FungsiEkspresi;
/** Whether the name is a global that the program does not declare. */
type ApakahGlobal = (simpul: Ekspresi, ...nama: string[]) => boolean;

interface Pendengar {
  sasaran: Ekspresi | null;
  peristiwa: Ekspresi | null;
  penangan: Ekspresi | null;
  opsi: Ekspresi | null;
}

/** The browser ignores a cancelled event when the listener is passive. */
export function periksa({ ast, tabel }: KonteksAnalisis): Temuan[] {
  const apakahGlobal: ApakahGlobal = (simpul, ...nama) =>
    simpul.tipe === "Identifier" &&
    nama.includes(simpul.nama) &&
    tabel.resolusi.get(simpul)?.asal === "tidak-terdefinisi";

  const temuan: Temuan[] = [];
  let pencari: ReturnType<typeof pencariPembatalan> | undefined;
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    const pendengar = bacaPendengar(panggilan, apakahGlobal);
    const alasan = pendengar && alasanPasif(pendengar, apakahGlobal);
    if (!alasan || !pendengar.penangan) continue;
    pencari ??= pencariPembatalan(ast);
    for (const { properti: nama, baris, kolom } of pencari(pendengar.penangan)) {
      const pesan = `${nama}() di pendengar pasif DIABAIKAN browser: ${alasan}, sehingga peristiwa tetap berjalan. Hapus opsi pasif (atau tulis pasif: salah) bila memang perlu membatalkan peristiwa.`;
      temuan.push({ jenis: id, nama, pesan, baris, kolom, saran: null });
    }
  }
  return temuan;
}

function bacaPendengar(panggilan: Panggilan, apakahGlobal: ApakahGlobal): Pendengar | null {
  const { pemanggil } = panggilan;
  const argumen = (indeks: number) => argumenKe(panggilan, indeks);
  if (pemanggil.tipe === "AksesAnggota" && pemanggil.properti === "addEventListener") {
    return {
      sasaran: pemanggil.objek,
      peristiwa: argumen(0),
      penangan: argumen(1),
      opsi: argumen(2),
    };
  }
  if (!apakahGlobal(pemanggil, "dengarkan", "delegasi")) return null;
  // `delegasi` takes a selector between the event and the handler.
  const geser = apakahGlobal(pemanggil, "delegasi") ? 1 : 0;
  return {
    sasaran: argumen(0),
    peristiwa: argumen(1),
    penangan: argumen(2 + geser),
    opsi: argumen(3 + geser),
  };
}

/** Why the listener is passive, or null when it is not. */
function alasanPasif(
  { sasaran, peristiwa, opsi }: Pendengar,
  apakahGlobal: ApakahGlobal,
): string | null {
  const tertulis = opsiPasif(opsi);
  if (tertulis !== undefined) {
    return tertulis ? "pendengar ini didaftarkan dengan opsi pasif" : null;
  }
  if (peristiwa?.tipe !== "String" || !PERISTIWA_PASIF_BAWAAN.has(peristiwa.nilai)) return null;
  const akar =
    sasaran?.tipe === "AksesAnggota" && sasaran.properti === "body" ? sasaran.objek : sasaran;
  if (!akar || !apakahGlobal(akar, "document", "window")) return null;
  return `peristiwa "${peristiwa.nilai}" pada document/window/body PASIF secara bawaan di browser`;
}

/** What the options say about passiveness; undefined when they leave it open. */
function opsiPasif(opsi: Ekspresi | null): boolean | undefined {
  if (opsi?.tipe !== "Objek") return undefined;
  for (const properti of opsi.properti) {
    if (properti.jenis !== "nama" && properti.jenis !== "teks") continue;
    if (!KUNCI_PASIF.has(properti.kunci) || properti.nilai.tipe !== "Boolean") continue;
    return properti.nilai.nilai === "true";
  }
  return undefined;
}

/** Finds the members with which a handler, or the function that it names, cancels its event. */
function pencariPembatalan(ast: Program): (penangan: Ekspresi) => readonly AksesAnggota[] {
  /** Null for a name that is declared twice: it could mean either function. */
  const fungsiBernama = new Map<string, DeklarasiFungsi | null>();
  for (const fungsi of simpulBerjenis(ast, "DeklarasiFungsi")) {
    fungsiBernama.set(fungsi.nama, fungsiBernama.has(fungsi.nama) ? null : fungsi);
  }
  // One function may handle many events.
  const ditemukan = new Map<Fungsi, AksesAnggota[]>();
  return (penangan) => {
    const fungsi = penangan.tipe === "Identifier" ? fungsiBernama.get(penangan.nama) : penangan;
    if (fungsi?.tipe !== "FungsiEkspresi" && fungsi?.tipe !== "DeklarasiFungsi") return [];
    const pembatalan = ditemukan.get(fungsi) ?? cariPembatalan(fungsi);
    ditemukan.set(fungsi, pembatalan);
    return pembatalan;
  };
}

function cariPembatalan(fungsi: Fungsi): AksesAnggota[] {
  const [peristiwa] = fungsi.parameter;
  const hanyaSisa = fungsi.sisaParameter && fungsi.parameter.length === 1;
  const pembatalan: AksesAnggota[] = [];
  if (peristiwa === undefined || hanyaSisa) return pembatalan;
  const cari = (simpul: Simpul): void => {
    // The listener of another event in there may call its own by the same name.
    if ("parameter" in simpul && Array.isArray(simpul.parameter)) {
      if (simpul.parameter.includes(peristiwa)) return;
    }
    if (simpul.tipe === "Panggilan" && simpul.pemanggil.tipe === "AksesAnggota") {
      const { objek, properti } = simpul.pemanggil;
      const dibatalkan = objek.tipe === "Identifier" && objek.nama === peristiwa;
      if (dibatalkan && METODE_CEGAH.has(properti)) pembatalan.push(simpul.pemanggil);
    }
    kunjungiAnak(simpul, cari);
  };
  kunjungiAnak(fungsi, cari);
  return pembatalan;
}
