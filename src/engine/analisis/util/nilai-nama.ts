/** What the names of a program get, as far as its text shows: by declarations, assignments, patterns and calls. */
import type { InfoDeklarasi, TabelSimbol } from "../../inti/simbol.ts";
import type {
  DeklarasiFungsi,
  Ekspresi,
  FungsiEkspresi,
  Panggilan,
  Program,
  Sebar,
  Simpul,
} from "../../inti/simpul.ts";
import { simpulBerjenis, telusuri } from "../../inti/telusur.ts";

export type Fungsi = DeklarasiFungsi | FungsiEkspresi;

/** A value that a name gets, and by which kind of statement. */
interface Pemberian {
  tipe: Simpul["tipe"];
  nilai: Ekspresi | Sebar;
}

/** Tells what a name gets, in the order of the text. */
export type NilaiNama = (info: InfoDeklarasi) => readonly Pemberian[];

/** They give what their function makes of each item. */
const PEMETA = new Set(["petakan", "map"]);
/** `n -= isian` leaves a number, whatever is taken away. */
const MENGHITUNG = /^(?:-|\*|\*\*|\/|%)=$/;

export function nilaiNama(tabel: TabelSimbol): NilaiNama {
  const { ast } = tabel;
  const pola = new Map(simpulBerjenis(ast, "DeklarasiPola").map((satu) => [letak(satu), satu]));
  const diberi = new Map<string, Pemberian[]>();
  const catat = (kunci: string, satu: Pemberian): void => {
    const daftar = diberi.get(kunci);
    if (daftar) daftar.push(satu);
    else diberi.set(kunci, [satu]);
  };
  const fungsi = fungsiBernama(ast);
  for (const panggilan of simpulBerjenis(ast, "Panggilan")) {
    const jalan = dijalankan(panggilan, fungsi);
    for (const [i, nilai] of jalan?.diberi.entries() ?? []) {
      if (jalan)
        catat(letak(jalan.fungsi, jalan.fungsi.parameter[i]), { tipe: "Panggilan", nilai });
    }
  }
  for (const satu of [
    ...simpulBerjenis(ast, "Assignment"),
    ...simpulBerjenis(ast, "AssignmentGabungan").filter((s) => !MENGHITUNG.test(s.operator)),
  ]) {
    const info = "target" in satu ? tabel.deklarasiDari(satu.target) : null;
    if (info) catat(letak(info, info.nama), satu);
  }
  for (const satu of simpulBerjenis(ast, "AssignmentPola")) {
    telusuri(satu.pola, (simpul) => {
      const info = simpul.tipe === "Identifier" ? tabel.deklarasiDari(simpul) : null;
      if (info) catat(letak(info, info.nama), satu);
    });
  }
  return (info) => {
    const { nodeNilai } = info;
    const awal = pola.get(letak(info)) ?? (nodeNilai && { tipe: "Deklarasi", nilai: nodeNilai });
    return [...(awal ? [awal] : []), ...(diberi.get(letak(info, info.nama)) ?? [])];
  };
}

export function fungsiBernama(ast: Program): ReadonlyMap<string, Fungsi> {
  return new Map<string, Fungsi>([
    ...simpulBerjenis(ast, "DeklarasiFungsi").map((satu) => [satu.nama, satu] as const),
    ...simpulBerjenis(ast, "Deklarasi").flatMap(({ nama, nilai }) =>
      nilai.tipe === "FungsiEkspresi" ? [[nama, nilai] as const] : [],
    ),
  ]);
}

/** The program's own function that a call runs, and what it is given: `sapa(nama)`, `daftar.petakan(satu => …)`. */
export function dijalankan(
  { pemanggil, argumen }: Panggilan,
  bernama: ReadonlyMap<string, Fungsi>,
): { fungsi: Fungsi; diberi: readonly (Ekspresi | Sebar)[] } | null {
  const fungsi = bernama.get(namaSendiri(pemanggil));
  if (fungsi) return { fungsi, diberi: argumen };
  if (pemanggil.tipe !== "AksesAnggota" || !PEMETA.has(pemanggil.properti)) return null;
  const [satu] = argumen;
  return satu?.tipe === "FungsiEkspresi" ? { fungsi: satu, diberi: [pemanggil.objek] } : null;
}

function letak({ baris, kolom }: { baris: number; kolom: number }, nama = ""): string {
  return `${baris}:${kolom}:${nama}`;
}

function namaSendiri(simpul: Ekspresi): string {
  return simpul.tipe === "Identifier" ? simpul.nama : "";
}
