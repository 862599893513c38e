/** Reads a library by its name: one of the project, or one of the standard library. */
import { dirname } from "node:path";
import {
  adalahBawaan,
  berkasBawaan,
  galatBawaanTidakAda,
  namaBawaan,
} from "../komponen/pustaka-bawaan.ts";
import { bacaFileAmanDalamRoot } from "../util/jalur-aman.ts";
import { jalurAbsolutPustaka } from "./penaut-pustaka.ts";

export interface IsiPustaka {
  isi: string;
  /** Its own libraries are looked for from here. */
  root: string;
  bawaan: boolean;
}

export function bacaPustaka(root: string, rel: string): IsiPustaka {
  if (!adalahBawaan(rel)) {
    const jalur = jalurAbsolutPustaka(root, rel);
    return {
      isi: bacaFileAmanDalamRoot(root, jalur, { untuk: "Pustaka" }).isi,
      root,
      bawaan: false,
    };
  }
  const nama = namaBawaan(rel);
  const berkas = nama === null ? null : berkasBawaan(nama);
  if (berkas === null) throw galatBawaanTidakAda(rel);
  const folder = dirname(berkas);
  const { isi } = bacaFileAmanDalamRoot(folder, berkas, { untuk: "Pustaka" });
  return { isi, root: folder, bawaan: true };
}
