// Whether the text shows all that an object has: a key may come while the program runs, and somebody else
// may put it there.

import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type { Ekspresi, Simpul } from "../../inti/simpul.ts";
import { simpulBerjenis } from "../../inti/telusur.ts";

interface Pemakaian {
  /** Names whose value is handed on, so that others can change it. */
  diserahkan: ReadonlySet<InfoDeklarasi>;
  /** Names whose value gets keys that are not written out, such as `skor[nama] = 1`. */
  berkunci: ReadonlySet<InfoDeklarasi>;
  /** Such a key is given to a value that is no name's own: a parameter, `ini` … */
  kunciLain: boolean;
}

/** They only look at what they get. */
const PEMBACA: ReadonlySet<string> = new Set(["konsol", "json"]);

const pemakaianDi = new WeakMap<TabelSimbol, Pemakaian>();

/** Whether a name's value may have keys that were not written with it. */
export function mungkinBerkunciLain(info: InfoDeklarasi, tabel: TabelSimbol): boolean {
  const { diserahkan, berkunci, kunciLain } = pemakaian(tabel);
  return berkunci.has(info) || (kunciLain && diserahkan.has(info));
}

/** Whether nobody but the lines that name it can change a name's value. */
export function apakahTertutup(info: InfoDeklarasi, tabel: TabelSimbol): boolean {
  return !pemakaian(tabel).diserahkan.has(info) && !mungkinBerkunciLain(info, tabel);
}

function pemakaian(tabel: TabelSimbol): Pemakaian {
  const ada = pemakaianDi.get(tabel);
  if (ada) return ada;
  const { ast } = tabel;
  const dibaca = new Set<Simpul>([
    ...simpulBerjenis(ast, "AksesAnggota").map(({ objek }) => objek),
    ...simpulBerjenis(ast, "AksesIndeks").map(({ objek }) => objek),
    ...simpulBerjenis(ast, "Panggilan").flatMap(({ pemanggil, argumen }) => {
      const { objek } = pemanggil.tipe === "AksesAnggota" ? pemanggil : { objek: null };
      return objek?.tipe === "Identifier" && PEMBACA.has(objek.nama) ? argumen : [];
    }),
  ]);
  const diserahkan = new Set<InfoDeklarasi>();
  for (const [simpul, resolusi] of tabel.resolusi) {
    if (resolusi.asal === "user" && !dibaca.has(simpul)) diserahkan.add(resolusi.info);
  }
  const diekspor = simpulBerjenis(ast, "Deklarasi").filter(({ ekspor }) => ekspor);
  for (const { nama } of diekspor) {
    const satu = tabel.scopeGlobal.deklarasi.get(nama);
    if (satu) diserahkan.add(satu);
  }

  const berkunci = new Set<InfoDeklarasi>();
  let kunciLain = false;
  const sasaran = [
    ...simpulBerjenis(ast, "Assignment"),
    ...simpulBerjenis(ast, "AssignmentGabungan"),
    ...simpulBerjenis(ast, "Pembaruan"),
  ].map((simpul) => ("target" in simpul ? simpul.target : null));
  for (const target of sasaran) {
    if (target?.tipe !== "AksesIndeks" || apakahNomor(target.indeks, tabel)) continue;
    const pemilik = tabel.deklarasiDari(target.objek);
    if (pemilik) berkunci.add(pemilik);
    if (pemilik?.nodeNilai === undefined) kunciLain = true;
  }
  const hasil = { diserahkan, berkunci, kunciLain };
  pemakaianDi.set(tabel, hasil);
  return hasil;
}

/** `daftar[0]`, `daftar[i]` in a counting loop */
function apakahNomor(indeks: Ekspresi, tabel: TabelSimbol): boolean {
  if (indeks.tipe === "Angka") return true;
  if (indeks.tipe === "Biner") return apakahNomor(indeks.kiri, tabel);
  const nama = tabel.deklarasiDari(indeks);
  return nama?.jenis === "penghitung-untuk" || nama?.nodeNilai?.tipe === "Angka";
}
