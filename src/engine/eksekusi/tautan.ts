/** From a program's file to all that a room needs to run it, in a form that can also be kept. */
import { basename, relative } from "node:path";
import type { Temuan } from "../analisis/index.ts";
import { kompilasiProgram, type OpsiKompilasi } from "../kompilasi/kompilator.ts";
import type { PanggilanKomponen } from "../kompilasi/panggilan-komponen.ts";
import { rakitPustakaProyek } from "../kompilasi/pustaka-proyek.ts";
import { bungkusProgram } from "../kompilasi/unit.ts";
import { bacaKomponen, type ImporKomponen } from "../komponen/pemanggil.ts";
import { adalahBawaan } from "../komponen/pustaka-bawaan.ts";
import { rakitSkrip, type SkripHalaman } from "../server/klien-sajian.ts";
import { KesalahanBerkas } from "../util/berkas-teks.ts";
import type { Bertahap } from "../util/bertahap.ts";
import { artiSistem } from "../util/pesan-sistem.ts";
import { petakanGalat } from "./galat-eksekusi.ts";
import { bacaGalat } from "./galat-program.ts";
import type { ProgramTertaut } from "./pesan.ts";

export type IsiProgram = Pick<ProgramTertaut, "nama" | "kode" | "pustaka" | "komponen">;

/** Source → the line in it for each line of its code. */
export type PetaSumber = Map<string, readonly number[]>;

export interface HasilTautan {
  program: IsiProgram;
  /** Errors of these sources are traced to their own lines; those of the standard library are not. */
  peta: PetaSumber;
  peringatan: Temuan[];
  daftarImport: ImporKomponen[];
  panggilanKomponen: PanggilanKomponen[];
  /** The page's client script. */
  klien?: SkripHalaman;
}

export function* tautkanProgram(
  berkas: string,
  root: string,
  opsi: Pick<OpsiKompilasi, "ketat" | "terbit" | "detakKlien" | "onPeringatan">,
): Bertahap<HasilTautan> {
  const { badanJs, peta: petaProgram, ...hasil } = yield* kompilasiProgram(berkas, root, opsi);
  yield;
  const nama = relative(root, berkas) || basename(berkas);
  const peta: PetaSumber = new Map([[nama, petaProgram]]);
  const komponen = bacaKomponen(hasil.daftarImport, root);
  const pustaka = denganLetak(peta, nama, () =>
    rakitPustakaProyek(hasil.daftarPustaka, {
      root,
      berkasProgram: nama,
      ketat: opsi.ketat,
      terbit: opsi.terbit,
      detak: true,
    }),
  );
  for (const satu of pustaka) if (!adalahBawaan(satu.rel)) peta.set(satu.rel, satu.peta);
  return {
    program: {
      nama,
      kode: bungkusProgram(badanJs),
      pustaka: pustaka.map(({ rel, skrip }) => ({ rel, skrip })),
      komponen,
    },
    peta,
    peringatan: hasil.peringatan,
    daftarImport: hasil.daftarImport,
    panggilanKomponen: hasil.panggilanKomponen,
    klien: hasil.klien.length > 0 ? rakitSkrip(hasil.klien) : undefined,
  };
}

function denganLetak<T>(peta: PetaSumber, nama: string, kerja: () => T): T {
  try {
    return kerja();
  } catch (galat) {
    // A file that cannot be read is at fault itself, at no line of the program.
    if (galat instanceof KesalahanBerkas || artiSistem(galat) !== null) throw galat;
    throw petakanGalat(bacaGalat(galat), peta, nama, galat);
  }
}
