/** Measures the memory of a room where Node.js runs it. */
import type { PengukurMemori } from "./memori.ts";

/** So much is added before the next cleaning, as a part of the limit. */
const JEDA_AWAL = 1 / 8;
const JEDA_TERPANJANG = 1 / 2;

export function pengukurNode({ getBuiltinModule }: NodeJS.Process): PengukurMemori {
  const { getHeapStatistics, setFlagsFromString } = getBuiltinModule("node:v8");
  const terpakai = () => {
    const { used_heap_size, external_memory } = getHeapStatistics();
    return used_heap_size + external_memory;
  };
  /** Below this, cleaning would find little that was dropped since the last time. */
  let kotorDari = 0;
  /**
   * A program that fills the memory is found out soon after its limit, and one that lives shortly below it
   * is not cleaned up after for every little that it drops.
   */
  let jedaBersih = JEDA_AWAL;
  return (batas) => {
    if (terpakai() < Math.max(batas, kotorDari)) return false;
    // Node.js has no other way to ask for it.
    setFlagsFromString("--expose-gc");
    getBuiltinModule("node:vm").runInNewContext("gc")();
    const tersisa = terpakai();
    kotorDari = tersisa + batas * jedaBersih;
    jedaBersih = Math.min(JEDA_TERPANJANG, 2 * jedaBersih);
    return tersisa > batas;
  };
}
