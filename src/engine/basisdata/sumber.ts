/** Where the databases of this process come from. */
import { join } from "node:path";
import type { KueriBasisData } from "../eksekusi/basis-data.ts";
import { AntreanKueri, type KueriTeks } from "./antrean.ts";
import type { Penggerak } from "./penggerak.ts";
import { penggerakSqlite } from "./sqlite.ts";

export interface SumberBasisData {
  /** Throws one sentence when there is no SQLite. */
  penggerak(): Penggerak;
  /** For programs, whose queries can be ended. */
  kueri: KueriBasisData;
  /** The same for those who hand the answer on, as JSON text. */
  tanya: KueriTeks;
}

let sumber: SumberBasisData | null = null;

export function sumberBasisData(): SumberBasisData {
  sumber ??= buatSumber(join(__dirname, "proses-node.js"));
  return sumber;
}

/** `program` is the file that, with these arguments, runs queries. */
export function buatSumber(program: string, argumen: readonly string[] = []): SumberBasisData {
  const antrean = new AntreanKueri(program, {}, argumen);
  return {
    penggerak: penggerakSqlite,
    kueri: async (...kueri) => {
      penggerakSqlite();
      return antrean.kueri(...kueri);
    },
    tanya: async (...kueri) => {
      penggerakSqlite();
      return antrean.tanya(...kueri);
    },
  };
}
