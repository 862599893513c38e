/**
 * Puts a call of the tick function at the start of every loop and function body. The tick is where
 * a running program can be stopped, so no way to repeat may go without one. From time to time it asks
 * for the variables that the loop or function may let grow: a program's memory has a limit, too.
 */

import type { InfoDeklarasi, Resolusi, TabelSimbol } from "../inti/simbol.ts";
import type {
  Ekspresi,
  EkspresiStatement,
  Identifier,
  Posisi,
  Program,
  Simpul,
} from "../inti/simpul.ts";
import { kunjungiAnak } from "../inti/telusur.ts";
import type { Bertahap } from "../util/bertahap.ts";

export const NAMA_DETAK = "__kwg_tik";
/** Gets a list of values, then functions that give further ones. */
export const NAMA_TIMBANG = "__kwg_timbang";

/**
 * Whose ticks tell where they stand: code for a page, where no stack leads back to its line. The file is null
 * for the page's own.
 */
export interface TempatDetak {
  berkas: string | null;
}

/** Loops and functions that get their tick in one step. */
const PER_LANGKAH = 100;

type Berbadan = Extract<
  Simpul,
  {
    tipe:
      | "Selama"
      | "LakukanSelama"
      | "Untuk"
      | "UntukDari"
      | "UntukDalam"
      | "DeklarasiFungsi"
      | "FungsiEkspresi";
  }
>;

/** A variable from outside a body, by one of the places that mention it. */
interface VariabelLuar {
  rujukan: Identifier;
  /** It may have no value yet when the body runs. */
  raguan: boolean;
}
type DaftarLuar = Map<InfoDeklarasi | "ini", VariabelLuar>;

/** One statement of the file a step. */
export function* sisipkanDetak(
  tree: Program,
  tabel: TabelSimbol,
  tempat?: TempatDetak,
): Bertahap<void> {
  const semua = yield* cariVariabelLuar(tree, tabel);
  let sisa = PER_LANGKAH;
  for (const [simpul, luar] of semua) {
    if (--sisa === 0) {
      yield;
      sisa = PER_LANGKAH;
    }
    // `x => f(x)` can call itself or answer an iterator for ever, so its body becomes a block.
    if (simpul.tipe === "FungsiEkspresi") delete simpul.badanEkspresi;
    simpul.badan.unshift(panggilanDetak(simpul, [...luar.values()], tabel, tempat));
  }
}

/** For every loop and function the variables that it mentions and does not declare. */
function* cariVariabelLuar(tree: Program, tabel: TabelSimbol): Bertahap<Map<Berbadan, DaftarLuar>> {
  const semua = new Map<Berbadan, DaftarLuar>();
  const terbuka: [Berbadan, DaftarLuar][] = [];
  const kunjungi = (simpul: Simpul): void => {
    if (simpul.tipe === "Identifier") {
      const resolusi = tabel.resolusiUntuk(simpul);
      const variabel = resolusi && variabelDari(resolusi);
      if (!variabel) return;
      const raguan = !sudahBernilai(resolusi);
      for (const [berbadan, luar] of terbuka) {
        if (luar.has(variabel)) continue;
        if (variabel !== "ini" && !mendahului(variabel, berbadan)) continue;
        luar.set(variabel, { rujukan: simpul, raguan });
      }
      return;
    }
    const luar: DaftarLuar | null = adalahBerbadan(simpul) ? new Map() : null;
    if (luar && adalahBerbadan(simpul)) {
      semua.set(simpul, luar);
      terbuka.push([simpul, luar]);
    }
    kunjungiAnak(simpul, kunjungi);
    if (luar) terbuka.pop();
  };
  for (const pernyataan of tree.badan) {
    kunjungi(pernyataan);
    yield;
  }
  return semua;
}

function adalahBerbadan(simpul: Simpul): simpul is Berbadan {
  switch (simpul.tipe) {
    case "Selama":
    case "LakukanSelama":
    case "Untuk":
    case "UntukDari":
    case "UntukDalam":
    case "DeklarasiFungsi":
    case "FungsiEkspresi":
      return true;
    default:
      return false;
  }
}

/** What a name means, if that can grow. */
function variabelDari(resolusi: Resolusi): InfoDeklarasi | "ini" | null {
  if (resolusi.asal === "ini") return "ini";
  if (resolusi.asal !== "user") return null;
  const { info } = resolusi;
  return ["ubah", "tetap", "parameter"].includes(info.jenis) ? info : null;
}

/** False where code may run before the declaration has: in other functions and other cases. */
function sudahBernilai(resolusi: Resolusi): boolean {
  if (resolusi.asal !== "user" || resolusi.scope.jenis === "pilih") return false;
  let scope = resolusi.scopeReferensi;
  while (scope !== resolusi.scope) {
    if (scope.jenis === "fungsi" || !scope.induk) return false;
    scope = scope.induk;
  }
  return true;
}

function mendahului(satu: Posisi, lain: Posisi): boolean {
  return satu.baris < lain.baris || (satu.baris === lain.baris && satu.kolom < lain.kolom);
}

/** `__kwg_tik() && __kwg_timbang([a, b], () => c);` at the place of the loop or function. */
function panggilanDetak(
  { tipe, baris, kolom }: Berbadan,
  luar: readonly VariabelLuar[],
  tabel: TabelSimbol,
  tempat?: TempatDetak,
): EkspresiStatement {
  const letak = { baris, kolom };
  const salin = ({ rujukan }: VariabelLuar): Identifier => {
    const salinan = { ...rujukan, ...letak };
    const resolusi = tabel.resolusiUntuk(rujukan);
    if (resolusi) tabel.resolusi.set(salinan, resolusi);
    return salinan;
  };
  const fungsi = (variabel: VariabelLuar): Ekspresi => ({
    tipe: "FungsiEkspresi",
    panah: true,
    badanEkspresi: true,
    parameter: [],
    posisiParameter: [],
    badan: [{ tipe: "Kembalikan", nilai: salin(variabel), implisit: true, ...letak }],
    ...letak,
  });
  const diFungsi = tipe === "DeklarasiFungsi" || tipe === "FungsiEkspresi";
  const detak = panggil(letak, NAMA_DETAK, sebutTempat(letak, diFungsi, tempat));
  if (luar.length === 0) return pernyataan(detak);
  const pasti = luar.filter(({ raguan }) => !raguan).map(salin);
  const timbang = panggil(letak, NAMA_TIMBANG, [
    { tipe: "Array", elemen: pasti, ...letak },
    ...luar.filter(({ raguan }) => raguan).map(fungsi),
  ]);
  return pernyataan({ tipe: "Biner", operator: "&&", kiri: detak, kanan: timbang, ...letak });
}

function panggil(letak: Posisi, nama: string, argumen: Ekspresi[]): Ekspresi & Posisi {
  const pemanggil: Identifier = { tipe: "Identifier", nama, ...letak };
  return { tipe: "Panggilan", pemanggil, argumen, argumenBernama: [], ...letak };
}

/** What a tick tells of its place: in a program whether it is that of a function, in a page the line. */
function sebutTempat(letak: Posisi, diFungsi: boolean, tempat?: TempatDetak): Ekspresi[] {
  if (!tempat) return diFungsi ? [{ tipe: "Boolean", nilai: "true", ...letak }] : [];
  const { berkas } = tempat;
  const baris: Ekspresi = { tipe: "Angka", nilai: String(letak.baris), ...letak };
  return berkas === null ? [baris] : [baris, { tipe: "String", nilai: berkas, ...letak }];
}

function pernyataan(ekspresi: Ekspresi & Posisi): EkspresiStatement {
  const { baris, kolom } = ekspresi;
  return { tipe: "EkspresiStatement", ekspresi, barisAwal: baris, baris, kolom };
}
