/**
 * Where the databases of this process come from. The app's terminal sets the app's own library; without
 * it there is the one of Node.js.
 */
import { join } from "node:path";
import type { KueriBasisData } from "../eksekusi/basis-data.ts";
import { AntreanKueri } from "./antrean.ts";
import { penggerakNode, periksaVersiNode } from "./node-sqlite.ts";
import type { Penggerak } from "./penggerak.ts";

export interface SumberBasisData {
  /** Throws one sentence when there is no SQLite. */
  penggerak(): Penggerak;
  /** For programs, whose queries can be ended. */
  kueri: KueriBasisData;
}

let sumber: SumberBasisData | null = null;

export function pakaiSumber(lain: SumberBasisData): void {
  sumber = lain;
}

export function sumberBasisData(): SumberBasisData {
  sumber ??= sumberNode(join(__dirname, "proses-node.js"));
  return sumber;
}

/** `program` is the file that, with these arguments, runs queries with Node's own SQLite. */
export function sumberNode(program: string, argumen: readonly string[] = []): SumberBasisData {
  const antrean = new AntreanKueri(program, {}, argumen);
  return {
    penggerak: penggerakNode,
    kueri: async (...kueri) => {
      periksaVersiNode();
      return antrean.kueri(...kueri);
    },
  };
}
