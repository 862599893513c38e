/**
 * Makes functions from texts, for the engine alone. Code that a program made itself would stand outside
 * of its scope, and see the whole room.
 */

export type FungsiJadi = (...nilai: unknown[]) => unknown;

/** Absent in a browser. */
const vm = globalThis.process?.getBuiltinModule("node:vm");

/** `isi` is the body of the function, `nama` are its parameters. */
export function buatFungsi(isi: string, nama: readonly string[]): FungsiJadi {
  // In a function of `new Function`, `import()` would load every module of Node.js.
  return vm
    ? (vm.compileFunction(isi, nama) as FungsiJadi)
    : (new Function(...nama, isi) as FungsiJadi);
}

/** For a room whose global object still holds what no program may reach. */
export function tutupPembuatKode(): void {
  // Each kind of function leads to a maker of its own.
  for (const fungsi of [() => {}, async () => {}, function* () {}, async function* () {}]) {
    Object.defineProperty(Object.getPrototypeOf(fungsi), "constructor", {
      value() {
        throw new TypeError("Kode tidak dapat dibuat dari teks");
      },
    });
  }
}
