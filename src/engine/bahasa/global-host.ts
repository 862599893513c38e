// The global names that server code may use without declaring them.

import { runInNewContext } from "node:vm";
import { GLOBAL_JS_STANDAR_MINIMAL } from "./global-js.ts";
import { JENIS, namaMenurut } from "./registri.ts";

export { GLOBAL_JS_STANDAR_MINIMAL };

/** What the development server gives every program. */
export const NAMA_GLOBAL_HOST: readonly string[] = Object.freeze([
  "console",
  ...namaMenurut({ jenis: JENIS.GLOBAL_HOST }),
  "setTimeout",
  "setInterval",
  "setImmediate",
  "clearTimeout",
  "clearInterval",
  "clearImmediate",
  "queueMicrotask",
  "fetch",
]);
export const GLOBAL_HOST_DEV_SERVER = NAMA_GLOBAL_HOST;

const POLA_NAMA_JS = /^[A-Za-z_$][A-Za-z0-9_$]*$/;

let globalRuntime: readonly string[] | null = null;

/** The minimal names, then whatever else the host's own JavaScript engine knows. */
export const GLOBAL_JS_STANDAR: readonly string[] = Object.freeze([
  ...new Set([...GLOBAL_JS_STANDAR_MINIMAL, ...globalBawaanRuntime()]),
]);

/** The globals of a fresh context of the host; empty in the app, whose host evaluates nothing. */
export function globalBawaanRuntime(): readonly string[] {
  globalRuntime ??= Object.freeze(bacaGlobalRuntime());
  return globalRuntime;
}

/** Every global of server code, in a set of the caller's own. */
export function semuaGlobalHost(): Set<string> {
  return new Set([...NAMA_GLOBAL_HOST, ...GLOBAL_JS_STANDAR]);
}

function bacaGlobalRuntime(): string[] {
  try {
    const jawaban: unknown = runInNewContext(
      "Object.getOwnPropertyNames(globalThis)",
      Object.create(null),
    );
    const nama: unknown[] = Array.isArray(jawaban) ? jawaban : [];
    return nama.filter((n) => typeof n === "string").filter((n) => POLA_NAMA_JS.test(n));
  } catch {
    return [];
  }
}
