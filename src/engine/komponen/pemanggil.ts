/** Component imports of a page, and the files that they name. */
import { apakahKataCadanganJs, apakahNamaTerbatasStrict } from "../bahasa/kata-cadangan-js.ts";
import {
  apakahKataKunci,
  apakahKataKunciKosong,
  apakahKataKunciLiteral,
} from "../bahasa/kata-kunci.ts";
import { kodeSistem, pesanGalat } from "../kesalahan.ts";
import { bacaFileAmanDalamRoot, KesalahanJalur, pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import { artiSistem } from "../util/pesan-sistem.ts";
import { KesalahanPemanggilKomponen, type KomponenTerbaca } from "./perender.ts";
import { adalahBawaan } from "./pustaka-bawaan.ts";
import type { ZonaMentah } from "./zona-mentah.ts";

/**
 * prosesPakai makes one of these for each import line it takes out of a page, and bacaKomponen
 * turns each into the component's text or a stored error. The path stays as the page wrote it
 * until bacaKomponen checks it. Names are unique within one list, because prosesPakai throws on a
 * repeat.
 */
export interface ImporKomponen {
  nama: string;
  /** From the project root. */
  path: string;
  /** From 1. */
  baris: number;
}

/** A whole line that imports a component. */
export const POLA_PAKAI =
  /^\s*pakai\s+([A-Za-z_][A-Za-z0-9_]*)\s+dari\s*(?:"([^"]*)"|'([^']*)')\s*;\s*(?:\/\/.*)?\r?$/;

/**
 * An import line is emptied rather than removed, so the returned source has as many lines as
 * `teks` and later line numbers still match the file.
 */
export function prosesPakai(
  teks: string,
  { barisMentah, penutupKomentar }: Pick<ZonaMentah, "barisMentah" | "penutupKomentar">,
): { sourceBersih: string; daftarImport: ImporKomponen[] } {
  if (!teks.includes("pakai")) return { sourceBersih: teks, daftarImport: [] };
  const daftarImport: ImporKomponen[] = [];
  const dikenal = new Set<string>();
  const baris = teks.split("\n");
  for (const [i, isi] of baris.entries()) {
    if (!isi.includes("pakai")) continue;
    // A raw line is skipped unless a comment closes on it: then the offset from `penutupKomentar`
    // is above 0, and what follows it is matched as code. The slice is needed because POLA_PAKAI
    // is anchored at the start.
    const mulai = penutupKomentar.get(i) ?? 0;
    if (mulai === 0 && barisMentah.has(i)) continue;
    const cocok = POLA_PAKAI.exec(isi.slice(mulai));
    if (!cocok) continue;
    const nama = cocok[1];
    const salah = periksaNamaKomponen(nama);
    if (salah) throw new KesalahanPemanggilKomponen(salah, i + 1);
    if (dikenal.has(nama)) {
      throw new KesalahanPemanggilKomponen(
        `Komponen "${nama}" sudah di-"pakai" sebelumnya di file ini`,
        i + 1,
      );
    }
    dikenal.add(nama);
    // With `??`, an empty path in double quotes stays "" instead of falling through to the
    // single-quote group, which is undefined then.
    daftarImport.push({ nama, path: cocok[2] ?? cocok[3], baris: i + 1 });
    // Text up to `mulai` is kept, as dropping it would lose the end of the comment.
    baris[i] = isi.slice(0, mulai);
  }
  return { sourceBersih: baris.join("\n"), daftarImport };
}

/** Why no page could call a component of this name, or null. */
export function periksaNamaKomponen(nama: string): string | null {
  const dicadangkan = [
    apakahKataKunci,
    apakahKataKunciLiteral,
    apakahKataKunciKosong,
    apakahKataCadanganJs,
    apakahNamaTerbatasStrict,
  ].some((apakah) => apakah(nama));
  return dicadangkan
    ? `Komponen tidak dapat bernama "${nama}" (kata cadangan): pakai nama lain, mis. KartuMenu`
    : null;
}

/** Why a path cannot name a component, or null. */
export function periksaJalurKomponen(nama: string, path: string): string | null {
  // "a/.b/c.kwg" counts as hidden, but "./c.kwg" and "../c.kwg" do not. Whether ".." leaves the
  // root is left to pastikanDiDalamRoot.
  const tersembunyi = path
    .split(/[/\\]/)
    .some((segmen) => segmen.startsWith(".") && segmen !== "." && segmen !== "..");
  if (path.endsWith(".kwg") && !tersembunyi) return null;
  if (path.endsWith(".indo") || adalahBawaan(path)) {
    return `Nama dari pustaka diapit kurung kurawal: tulis pakai { ${nama} } dari "${path}";`;
  }
  return `Path komponen "${nama}" harus berkas .kwg yang bukan berkas tersembunyi, ditemukan "${path}"`;
}

/** The components' texts. A wrong path is refused at once; a file that is missing, when it is used. */
export function bacaKomponen(
  daftarImport: readonly ImporKomponen[],
  root: string,
): KomponenTerbaca[] {
  return daftarImport.map(({ nama, path, baris }) => {
    const salah = periksaJalurKomponen(nama, path);
    if (salah) throw new KesalahanPemanggilKomponen(salah, baris);
    try {
      // This runs outside the reading step's `try`, so a path outside the root throws here with
      // the import's line instead of becoming a stored `galat`.
      pastikanDiDalamRoot(root, path, { untuk: `Path komponen "${nama}"` });
    } catch (galat) {
      if (!(galat instanceof KesalahanJalur)) throw galat;
      throw new KesalahanPemanggilKomponen(galat.message, baris);
    }
    try {
      const { isi } = bacaFileAmanDalamRoot(root, path, { untuk: "File komponen" });
      return { nama, path, isi };
    } catch (galat) {
      if (kodeSistem(galat) !== "ENOENT") {
        const sebab = artiSistem(galat) ?? pesanGalat(galat);
        // `berkas` puts the blame on the component's file. The ENOENT result below omits it, since
        // there the page's import is at fault.
        return { nama, path, galat: `Gagal merender komponen "${nama}": ${sebab}`, berkas: path };
      }
      return {
        nama,
        path,
        galat: `Komponen "${nama}" tidak ditemukan: berkas "${path}" tidak ada. Periksa path pada baris "pakai" dan ejaan nama berkasnya.`,
      };
    }
  });
}
