/** Measures the memory of a room where Node.js runs it. */
import type { PengukurMemori } from "./memori.ts";

/** So much may be added before the next cleaning, as a part of the limit: each one takes a while. */
const JEDA_BERSIH = 1 / 4;

export function pengukurNode({ getBuiltinModule }: NodeJS.Process): PengukurMemori {
  const { getHeapStatistics, setFlagsFromString } = getBuiltinModule("node:v8");
  const terpakai = () => {
    const { used_heap_size, external_memory } = getHeapStatistics();
    return used_heap_size + external_memory;
  };
  let kotorDari = 0;
  return (batas) => {
    if (terpakai() < Math.max(batas, kotorDari)) return false;
    // What the program has dropped still counts until it is cleaned up. Node.js has no other way to ask for that.
    setFlagsFromString("--expose-gc");
    getBuiltinModule("node:vm").runInNewContext("gc")();
    const tersisa = terpakai();
    kotorDari = tersisa + batas * JEDA_BERSIH;
    return tersisa > batas;
  };
}
