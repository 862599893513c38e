/**
 * Fixes the language itself in a room that the visitors of a site share: what a page changes at a
 * built-in object would reach the pages of everybody after it. So all that a page can reach is on a list
 * that we know, and fixed with everything behind it; what is not on it is taken away.
 */
import { apakahAnggotaJs } from "../../bahasa/anggota-js.ts";
import { GLOBAL_DIIZINKAN } from "../../bahasa/global-program.ts";
import { prototipeFungsi, tutupPembuatKode } from "../../eksekusi/pembuat-kode.ts";
import { pesanTetap } from "./galat-tetap.ts";
import { MILIK_NODE, TAMPAK_DARI_NODE } from "./kelas-node.ts";
import { gantiPenggabung } from "./penggabung.ts";

/** Object → the path that leads to it. */
type Dikenal = Map<object, string>;

/**
 * `milikRuang` are further values that all programs of the room get to see; `ditimpa` names the members
 * that the site's code gives to objects of its own, though built-in ones have such too.
 */
export function bekukanBahasa(milikRuang: readonly unknown[], ditimpa: ReadonlySet<string>): void {
  const akar = akarBahasa();
  tutupPembuatKode();
  const bahasa = saring(akar);
  gantiPenggabung((objek) => tetap.has(objek));
  const tetap = kumpulkan([...bahasa.keys(), ...TAMPAK_DARI_NODE, ...milikRuang]);
  for (const objek of tetap) {
    if (apakahWadah(objek, bahasa.get(objek))) continue;
    const semua = seringDitimpa(objek);
    for (const nama of Reflect.ownKeys(objek)) {
      if (semua || ditimpa.has(sebutan(nama))) izinkanPewarisMenimpa(objek, nama, tetap);
    }
  }
  for (const objek of tetap) if (!ArrayBuffer.isView(objek)) Object.freeze(objek);
}

/** All that is not merely a member of something else. */
function akarBahasa(): Dikenal {
  const dikenal: Dikenal = new Map();
  const catat = pencatat(dikenal);
  for (const nama of [...GLOBAL_DIIZINKAN, "Iterator"]) {
    if (nama in MILIK_NODE) continue;
    const nilai: unknown = Reflect.get(globalThis, nama);
    catat(nama, nilai);
    if (typeof nilai === "function") catat(`${nama}.prototype`, nilai.prototype);
  }
  const [fungsi, asinkron, pembangkit, pembangkitAsinkron] = prototipeFungsi();
  catat("Function.prototype", fungsi);
  catat("AsyncFunction.prototype", asinkron);
  catat("GeneratorFunction.prototype", pembangkit);
  catat("AsyncGeneratorFunction.prototype", pembangkitAsinkron);
  const kelasDari = (nilai: object): object => Object.getPrototypeOf(nilai);
  const hasilAsinkron: object = Reflect.get(pembangkitAsinkron, "prototype");
  catat("Generator.prototype", Reflect.get(pembangkit, "prototype"));
  catat("AsyncGenerator.prototype", hasilAsinkron);
  catat("AsyncIterator.prototype", kelasDari(hasilAsinkron));
  const segmen = new Intl.Segmenter().segment("");
  for (const [jalur, contoh] of Object.entries({
    ArrayIterator: [].values(),
    StringIterator: ""[Symbol.iterator](),
    MapIterator: new Map().values(),
    SetIterator: new Set().values(),
    RegExpStringIterator: "".matchAll(/a/g),
    Segments: segmen,
    SegmentIterator: segmen[Symbol.iterator](),
    ...pembantuIterator(),
  })) {
    catat(jalur, kelasDari(contoh));
  }
  catat("Iterator.prototype", kelasDari(kelasDari([].values())));
  catat("TypedArray", kelasDari(Int8Array));
  catat("TypedArray.prototype", kelasDari(Int8Array.prototype));
  // Since Node.js 21 all errors share what reads their stack.
  const tumpukan = Object.getOwnPropertyDescriptor(new Error(), "stack");
  catat("stack<get>", tumpukan?.get);
  catat("stack<set>", tumpukan?.set);
  return dikenal;
}

/** The first path that leads to an object is the one that the list of members goes by. */
function pencatat(dikenal: Dikenal): (jalur: string, nilai: unknown) => void {
  return (jalur, nilai) => {
    if (adalahObjek(nilai) && !dikenal.has(nilai)) dikenal.set(nilai, jalur);
  };
}

/** What an iterator's own methods give, where it has such. */
function pembantuIterator(): Record<string, object> {
  const petakan: unknown = Reflect.get([].values(), "map");
  const dari: unknown = Reflect.get(Object(Reflect.get(globalThis, "Iterator")), "from");
  if (typeof petakan !== "function" || typeof dari !== "function") return {};
  return {
    IteratorHelper: Reflect.apply(petakan, [].values(), [String]),
    WrapForValidIterator: Reflect.apply(dari, undefined, [{ next() {} }]),
  };
}

/** Takes away every member that is not known, and gives all objects that are left. */
function saring(akar: Dikenal): Dikenal {
  const dikenal = new Map(akar);
  const catat = pencatat(dikenal);
  // The map grows while it is read.
  for (const [objek, jalur] of dikenal) {
    catat(`${jalur}.__proto__`, Object.getPrototypeOf(objek));
    for (const nama of Reflect.ownKeys(objek)) {
      const anggota = sebutan(nama);
      if (!apakahAnggotaJs(jalur, anggota) && Reflect.deleteProperty(objek, nama)) continue;
      const sifat = Object.getOwnPropertyDescriptor(objek, nama);
      catat(`${jalur}.${anggota}`, sifat?.value);
      if (!sifat?.get) continue;
      catat(`${jalur}.${anggota}<get>`, sifat.get);
      catat(`${jalur}.${anggota}<set>`, sifat.set);
      catat(`${jalur}.${anggota}`, bacaBila(objek, nama));
    }
  }
  return dikenal;
}

/** Most getters of a prototype refuse the prototype itself. */
function bacaBila(objek: object, nama: PropertyKey): unknown {
  try {
    return Reflect.get(objek, nama);
  } catch {
    return undefined;
  }
}

/** All objects that can be reached from some. */
function kumpulkan(awal: readonly unknown[]): Set<object> {
  const semua = new Set(awal.filter(adalahObjek));
  const catat = (nilai: unknown): void => {
    if (adalahObjek(nilai)) semua.add(nilai);
  };
  // The set grows while it is read.
  for (const objek of semua) {
    catat(Object.getPrototypeOf(objek));
    for (const nama of Reflect.ownKeys(objek)) {
      const sifat = Object.getOwnPropertyDescriptor(objek, nama);
      catat(sifat?.value);
      catat(sifat?.get);
      catat(sifat?.set);
    }
  }
  return semua;
}

/** Such as `Math`: nothing inherits from it, and its functions are the fastest as they are. */
function apakahWadah(objek: object, jalur = ""): boolean {
  return typeof objek === "object" && GLOBAL_DIIZINKAN.includes(jalur);
}

/**
 * Any name can become a key of an object, also one that a visitor has typed, and classes for errors have
 * a `name` of their own.
 */
function seringDitimpa(objek: object): boolean {
  return objek === Object.prototype || objek === Error.prototype || objek instanceof Error;
}

/**
 * A fixed member would otherwise keep every object that inherits it from having one of its own. It takes
 * longer to read from then on.
 */
function izinkanPewarisMenimpa(
  objek: object,
  nama: string | symbol,
  tetap: ReadonlySet<object>,
): void {
  const sifat = Object.getOwnPropertyDescriptor(objek, nama);
  if (!sifat?.configurable || !sifat.writable) return;
  const { value } = sifat;
  const pengganti = {
    get: () => value,
    set(this: unknown, nilai: unknown) {
      if (!adalahObjek(this)) {
        throw new TypeError(`Cannot create property '${String(nama)}' on ${typeof this}`);
      }
      if (tetap.has(this)) throw new TypeError(pesanTetap(String(nama)));
      const milik = { value: nilai, writable: true, enumerable: true, configurable: true };
      if (!Reflect.defineProperty(this, nama, milik)) {
        throw new TypeError(`Cannot add property ${String(nama)}, object is not extensible`);
      }
    },
  };
  Object.defineProperty(objek, nama, pengganti);
  Object.freeze(pengganti.get);
  Object.freeze(pengganti.set);
}

/** As the list of members writes it. */
function sebutan(nama: string | symbol): string {
  return typeof nama === "symbol" ? (nama.description ?? "").replace("Symbol.", "@@") : nama;
}

function adalahObjek(nilai: unknown): nilai is object {
  return (typeof nilai === "object" && nilai !== null) || typeof nilai === "function";
}
