/** Finds the libraries that a program needs, each once and after those that it needs itself. */
import { join } from "node:path";
import { kodeSistem, pesanGalat } from "../kesalahan.ts";
import type { ImporKomponen } from "../komponen/pemanggil.ts";
import { type ImporPustaka, KesalahanPustaka, relPustaka } from "../komponen/pustaka.ts";

export interface PustakaTertaut {
  rel: string;
  badanJs: string;
  /**
   * Source line for each line of `badanJs`, in order; the lines that `skrip` adds around the body
   * are not counted here.
   */
  peta: number[];
  eksporNama: string[];
  /** Registers the library; its body runs at the first import. */
  skrip: string;
}

export interface PustakaTerkompilasi {
  terkompilasi: { badanJs: string; peta: number[]; eksporNama: string[] };
  daftarImport: ImporKomponen[];
  daftarPustaka: ImporPustaka[];
}

export interface OpsiPenaut {
  berkasProgram: string;
  /**
   * Runs once for each library that links, however many files import it.
   */
  kompilasi: (rel: string) => PustakaTerkompilasi;
  registri?: string;
}

const MAKS_PUSTAKA = 64;
/**
 * Counts libraries only: the program that starts the chain is not in it.
 */
const MAKS_RANTAI = 16;

/**
 * Walks the imports depth first and returns the libraries in the order in which they were
 * finished. If the program imports a and b, and a imports c, the result is c, a, b.
 */
export function rakitPustaka(
  daftarPustaka: readonly ImporPustaka[],
  { berkasProgram, kompilasi, registri = "__kwg" }: OpsiPenaut,
): PustakaTertaut[] {
  const selesai = new Map<string, { pustaka: PustakaTertaut; ekspor: ReadonlySet<string> }>();

  function tautkan(impor: ImporPustaka, pengimpor: string, rantai: readonly string[]): void {
    const rel = relPustaka(impor.path);
    const galat = (pesan: string) => new KesalahanPustaka(pesan, impor.baris, undefined, pengimpor);
    // A library on the chain is not yet in `selesai`, so this test is what recognises a cycle.
    // With the chain a, b and an import of a, the message shows "a -> b -> a".
    if (rantai.includes(rel)) {
      const siklus = [...rantai.slice(rantai.indexOf(rel)), rel].join(" -> ");
      throw galat(`Siklus impor pustaka: ${siklus} (pustaka tidak boleh saling mengimpor)`);
    }
    let tertaut = selesai.get(rel);
    if (!tertaut) {
      const rantaiBaru = [...rantai, rel];
      if (rantaiBaru.length > MAKS_RANTAI) {
        throw galat(
          `Rantai impor pustaka terlalu dalam (maksimum ${MAKS_RANTAI} tingkat): ${rantaiBaru.join(" -> ")}`,
        );
      }
      const hasil = kompilasiPustaka(rel, kompilasi, galat);
      // Must come before `selesai.set`: the map's insertion order is the order of the result, and
      // a library has to follow what it needs.
      for (const berikut of hasil.daftarPustaka) tautkan(berikut, rel, rantaiBaru);
      // Tested after the recursion, which may itself have filled the map. The 64th library still
      // fits, the 65th throws.
      if (selesai.size >= MAKS_PUSTAKA) {
        throw galat(`Terlalu banyak pustaka dalam satu program (maksimum ${MAKS_PUSTAKA})`);
      }
      const { badanJs, peta, eksporNama } = hasil.terkompilasi;
      // The body starts on the second line and one line closes it; whoever maps lines of `skrip`
      // relies on that.
      const skrip = `${registri}.tetapkanPustaka(${JSON.stringify(rel)}, function() {'use strict';\n${badanJs}\n});`;
      tertaut = {
        pustaka: { rel, badanJs, peta, eksporNama, skrip },
        ekspor: new Set(eksporNama),
      };
      selesai.set(rel, tertaut);
    }
    const { pustaka, ekspor: dikenal } = tertaut;
    // Also done for a library linked earlier, since each import asks for names of its own.
    const hilang = impor.nama.find(({ ekspor }) => !dikenal.has(ekspor));
    if (hilang) {
      throw galat(
        `Pustaka "${rel}" tidak mengekspor "${hilang.ekspor}" (ekspor yang tersedia: ${pustaka.eksporNama.join(", ") || "tidak ada"})`,
      );
    }
  }

  for (const impor of daftarPustaka) tautkan(impor, berkasProgram, []);
  return Array.from(selesai.values(), ({ pustaka }) => pustaka);
}

export function jalurAbsolutPustaka(root: string, rel: string): string {
  return join(root, ...rel.split("/"));
}

function kompilasiPustaka(
  rel: string,
  kompilasi: OpsiPenaut["kompilasi"],
  galat: (pesan: string) => KesalahanPustaka,
): PustakaTerkompilasi {
  let hasil: PustakaTerkompilasi;
  try {
    hasil = kompilasi(rel);
  } catch (sebab) {
    const code = kodeSistem(sebab);
    if (code === "ENOENT") throw galat(`Pustaka "${rel}" tidak ditemukan di akar proyek`);
    // The new error carries the code over, so that callers can still tell this case apart.
    if (code === "BAWAAN_TIDAK_ADA") throw Object.assign(galat(pesanGalat(sebab)), { code });
    // The report must name the library's file, since the line is one of its lines.
    if (sebab instanceof Error && !("berkas" in sebab && sebab.berkas)) {
      Object.assign(sebab, { berkas: rel });
    }
    throw sebab;
  }
  // Reported at the library's own line and file, not at the import that led to it.
  if (hasil.daftarImport.length > 0) {
    throw new KesalahanPustaka(
      'Pustaka tidak dapat memakai komponen: pindahkan baris "pakai … dari" ke halaman yang merendernya',
      hasil.daftarImport[0].baris,
      undefined,
      rel,
    );
  }
  return hasil;
}
