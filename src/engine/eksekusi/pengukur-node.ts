/** Measures the memory of a room where Node.js runs it. */
import type { PengukurMemori } from "./memori.ts";

export function pengukurNode({ getBuiltinModule }: NodeJS.Process): PengukurMemori {
  const { getHeapStatistics, setFlagsFromString } = getBuiltinModule("node:v8");
  const terpakai = () => {
    const { used_heap_size, external_memory } = getHeapStatistics();
    return used_heap_size + external_memory;
  };
  /** Below this, cleaning would find little that was dropped since the last time. */
  let kotorDari = 0;
  return (batas) => {
    if (terpakai() < Math.max(batas, kotorDari)) return false;
    // Node.js has no other way to ask for it.
    setFlagsFromString("--expose-gc");
    getBuiltinModule("node:vm").runInNewContext("gc")();
    const tersisa = terpakai();
    kotorDari = tersisa + batas / 2;
    return tersisa > batas;
  };
}
