/**
 * Fixes the language itself in a room that the visitors of a site share: what a page changes at a
 * built-in object would reach the pages of everybody after it.
 */
import { GLOBAL_DIIZINKAN } from "../../bahasa/global-program.ts";
import { prototipeFungsi, tutupPembuatKode } from "../../eksekusi/pembuat-kode.ts";

/** Own objects get members of these names all the time: `ini.name = …` in a class for errors. */
const DITIMPA_PEWARIS: readonly object[] = [
  Object.prototype,
  ...[Error, TypeError, RangeError, SyntaxError, ReferenceError, EvalError, URIError].map(
    ({ prototype }) => prototype,
  ),
  AggregateError.prototype,
];

/** Objects of the language that have no name of their own. */
function objekTanpaNama(): unknown[] {
  const iterator = [
    [][Symbol.iterator](),
    ""[Symbol.iterator](),
    new Map()[Symbol.iterator](),
    new Set()[Symbol.iterator](),
    "".matchAll(/a/g),
  ];
  return [...prototipeFungsi(), ...iterator.map((satu) => Object.getPrototypeOf(satu))];
}

/** `milikRuang` are further values that all programs of the room get to see. */
export function bekukanBahasa(milikRuang: readonly unknown[]): void {
  // They keep what the last search of any program has found.
  for (const nama of Object.getOwnPropertyNames(RegExp)) {
    if (!["length", "name", "prototype", "escape"].includes(nama)) {
      Reflect.deleteProperty(RegExp, nama);
    }
  }
  const tanpaNama = objekTanpaNama();
  tutupPembuatKode();
  for (const objek of DITIMPA_PEWARIS) izinkanPewarisMenimpa(objek);
  const global = [...GLOBAL_DIIZINKAN, "Request", "Response", "Headers", "ReadableStream"];
  bekukan([...global.map((nama) => Reflect.get(globalThis, nama)), ...tanpaNama, ...milikRuang]);
}

/** A fixed member would otherwise keep every object that inherits it from having one of its own. */
function izinkanPewarisMenimpa(objek: object): void {
  for (const nama of Reflect.ownKeys(objek)) {
    const sifat = Object.getOwnPropertyDescriptor(objek, nama);
    if (!sifat?.configurable || !("value" in sifat)) continue;
    const { value } = sifat;
    Object.defineProperty(objek, nama, {
      get: () => value,
      set(this: object, nilai: unknown) {
        if (this === objek) {
          throw new TypeError(`Cannot assign to read only property '${String(nama)}'`);
        }
        const milik = { value: nilai, writable: true, enumerable: true, configurable: true };
        Object.defineProperty(this, nama, milik);
      },
    });
  }
}

/** With all that can be reached from them. */
function bekukan(awal: readonly unknown[]): void {
  const dilihat = new Set<object>();
  const antrean = [...awal];
  while (antrean.length > 0) {
    const nilai = antrean.pop();
    if (!adalahObjek(nilai) || dilihat.has(nilai)) continue;
    dilihat.add(nilai);
    antrean.push(Object.getPrototypeOf(nilai));
    for (const nama of Reflect.ownKeys(nilai)) {
      const sifat = Object.getOwnPropertyDescriptor(nilai, nama);
      antrean.push(sifat?.value, sifat?.get, sifat?.set);
    }
    if (!ArrayBuffer.isView(nilai)) Object.freeze(nilai);
  }
}

function adalahObjek(nilai: unknown): nilai is object {
  return (typeof nilai === "object" && nilai !== null) || typeof nilai === "function";
}
