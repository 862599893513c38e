/** What stands where in "dist": `kwg build` writes it, the site's server reads it. */
import type { IsiProgram } from "../eksekusi/tautan.ts";
import { BERKAS_IZIN } from "../konfigurasi/izin.ts";
import type { Rute } from "../rute/parser.ts";

export interface Manifest {
  versi: string;
  /** Some page asks for a database. */
  basisData: boolean;
  rute: RuteTerbangun[];
  /** What visitors may have as it is, from the folder "statis". */
  statis: string[];
}

export interface RuteTerbangun extends Pick<Rute, "metode" | "path" | "target"> {
  /** The page's client script, from "dist". */
  klien: string | null;
}

/** A page with its libraries and components. */
export interface HalamanTerbangun {
  program: IsiProgram;
  /** Source → the line in it for each line of its code. */
  peta: Record<string, readonly number[]>;
}

export const FOLDER_DIST = "dist";
/** Shows that the folder was made by a build, and may be changed by one. Holds the names of what that has written. */
export const PENANDA = ".kwg-build";
/** Settings that are meant for everybody. What is secret stands in ".env.local", and stays at home. */
export const PENGATURAN: readonly string[] = [".env.contoh", ".env", BERKAS_IZIN];
export const BERKAS_MANIFEST = "manifest.json";
export const BERKAS_SERVER = "server.js";
export const BERKAS_PAKET = "package.json";
export const FOLDER_PROGRAM = "program";
export const FOLDER_STATIS = "statis";
export const FOLDER_MIGRASI = "migrasi";
/** The databases of the site that runs there. No build makes or changes it. */
export const FOLDER_DATA = "data";
export const FOLDER_KLIEN = "__kwg/klien";

export function berkasProgram(target: string): string {
  return `${FOLDER_PROGRAM}/${target.replace(/\.indo$/, ".json")}`;
}
