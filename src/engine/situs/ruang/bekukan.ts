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

/** What programs can get one of, though its class has no name for them. */
function contohBahasa(): object[] {
  const segmen = new Intl.Segmenter().segment("");
  return [
    [][Symbol.iterator](),
    ""[Symbol.iterator](),
    new Map()[Symbol.iterator](),
    new Set()[Symbol.iterator](),
    "".matchAll(/a/g),
    new URLSearchParams()[Symbol.iterator](),
    segmen,
    segmen[Symbol.iterator](),
    new DOMException(),
    ...pembantuIterator(),
  ];
}

/** Younger versions of Node.js make others of an iterator. */
function pembantuIterator(): object[] {
  const petakan: unknown = Reflect.get([].values(), "map");
  const dari: unknown = Reflect.get(Object(Reflect.get(globalThis, "Iterator")), "from");
  return [
    ...(typeof petakan === "function" ? [Reflect.apply(petakan, [].values(), [String])] : []),
    ...(typeof dari === "function" ? [Reflect.apply(dari, undefined, [{ next() {} }])] : []),
  ];
}

function contohJaringan(): object[] {
  const [aliran, kembaran] = new ReadableStream({ type: "bytes" }).tee();
  const [biasa, lain] = new ReadableStream().tee();
  const badan = new Blob();
  return [
    new Request("http://localhost/"),
    new Response(""),
    new Headers(),
    new Headers()[Symbol.iterator](),
    new FormData(),
    new FormData()[Symbol.iterator](),
    badan,
    badan.slice(),
    badan.stream(),
    aliran,
    aliran.getReader(),
    kembaran.getReader({ mode: "byob" }),
    biasa,
    biasa.getReader(),
    lain[Symbol.asyncIterator](),
  ];
}

function kelasDari(contoh: readonly object[]): object[] {
  return contoh.map((satu) => Object.getPrototypeOf(satu));
}

/** `milikRuang` are further values that all programs of the room get to see. */
export function bekukanBahasa(milikRuang: readonly unknown[]): void {
  // They keep what the last search of any program has found.
  for (const nama of Object.getOwnPropertyNames(RegExp)) {
    if (!["length", "name", "prototype", "escape"].includes(nama)) {
      Reflect.deleteProperty(RegExp, nama);
    }
  }
  const tanpaNama = [...prototipeFungsi(), ...kelasDari(contohBahasa())];
  tutupPembuatKode();
  for (const objek of DITIMPA_PEWARIS) izinkanPewarisMenimpa(objek);
  bekukan([
    ...GLOBAL_DIIZINKAN.map((nama) => Reflect.get(globalThis, nama)),
    ...tanpaNama,
    ...milikRuang,
  ]);
}

let jaringanBeku = false;

/**
 * To be called before a page gets its first answer from the network, which leads to these. They are not
 * fixed from the start: Node.js then has to load all that it has for the network, which takes as long as
 * the rest of a room's start.
 */
export function bekukanJaringan(): void {
  if (jaringanBeku) return;
  jaringanBeku = true;
  const kelas = kelasDari(contohJaringan());
  // Node.js itself gives members of its own to parts of a stream or of a file.
  for (const satu of kelas) izinkanPewarisMenimpa(satu);
  bekukan(kelas);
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
