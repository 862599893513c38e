/** Reads a file that a script names, as the editor has it, without leaving the project. */
import { relative, sep } from "node:path";
import { kodeSistem } from "../kesalahan.ts";
import { bacaFileAmanDalamRoot, KesalahanJalur, pastikanDiDalamRoot } from "../util/jalur-aman.ts";
import type { OpsiProyek } from "./proyek.ts";

export type BerkasProyek =
  | { keadaan: "ada"; teks: string; kanonik: string }
  /** The path leads out of the project. */
  | { keadaan: "luar"; pesan: string }
  | { keadaan: "hilang"; relatif: string }
  /** Nothing can be said about the file, so nobody is to be blamed for it. */
  | { keadaan: "tak-tentu" };

export interface SebutanBerkas {
  /** Begins the message of a refused path. */
  jalur: string;
  /** Begins the message of a refused file. */
  berkas: string;
}

/** The open text of a file wins over the one on the disk. */
export function bacaBerkasProyek(
  akar: string,
  path: string,
  untuk: SebutanBerkas,
  { teksTerbuka }: OpsiProyek,
): BerkasProyek {
  let kanonik: string;
  try {
    kanonik = pastikanDiDalamRoot(akar, path, { untuk: untuk.jalur });
  } catch (galat) {
    if (!(galat instanceof KesalahanJalur)) throw galat;
    return { keadaan: "luar", pesan: galat.message };
  }
  const terbuka = teksTerbuka?.(kanonik);
  if (typeof terbuka === "string") return { keadaan: "ada", teks: terbuka, kanonik };
  try {
    const { isi } = bacaFileAmanDalamRoot(akar, path, { untuk: untuk.berkas });
    return { keadaan: "ada", teks: isi, kanonik };
  } catch (galat) {
    const hilang = kodeSistem(galat) === "ENOENT";
    if (!hilang) return { keadaan: "tak-tentu" };
    return { keadaan: "hilang", relatif: jalurTampil(kanonik, pastikanDiDalamRoot(akar, ".")) };
  }
}

/** A path as messages show it: from the root, with "/" on every system. */
export function jalurTampil(mutlak: string, akar: string): string {
  return relative(akar, mutlak).split(sep).join("/");
}
