/**
 * The pages of all visitors share the language itself, and what a visitor sends may be one of its words. A stationer
 * keeps `stok[barang]`, and somebody asks for "map": that is a function which all lists have. Were his page to write at
 * `stok["map"].pembeli`, the next visitor would find it there.
 */

/** What all lists, texts and numbers have. */
const BERSAMA = [Array, String, Number].map(({ prototype }) => prototype);
const METODE = BERSAMA.flatMap((milik) =>
  Object.getOwnPropertyNames(milik).flatMap((nama) => {
    const metode: unknown = Reflect.get(milik, nama);
    return typeof metode === "function" ? [{ milik, nama, metode }] : [];
  }),
);

/**
 * To be called before any page runs. Nothing can be added to such functions then, nor changed of what all objects have: a
 * page may write at `stok[toko][rak][barang]`.
 */
export function kunciBawaan(): void {
  // By `stok["__proto__"]` he would get at all objects. Older JavaScript only sets it, to let one kind inherit another.
  Object.defineProperty(Object.prototype, "__proto__", { get: undefined });
  for (const { prototype } of [Object, Array]) {
    for (const nama of Reflect.ownKeys(prototype)) {
      Object.preventExtensions(Reflect.get(prototype, nama));
    }
  }
  for (const nama of Reflect.ownKeys(Object.prototype)) izinkanMilikSendiri(nama);
  Object.freeze(Object.prototype);
  for (const kelas of [Object, Array, String, Number, Function]) Object.freeze(kelas);
}

/**
 * Takes back what a page has changed of lists, texts and numbers, be it by a visitor's words or for itself: its functions
 * end with it. If these were fixed, no list could get a method of its own either.
 */
export function pulihkanBawaan(): void {
  for (const milik of BERSAMA) for (const nama in milik) Reflect.deleteProperty(milik, nama);
  for (const { milik, nama, metode } of METODE) {
    if (Reflect.get(milik, nama) !== metode) Reflect.set(milik, nama, metode);
  }
}

/** Nothing can be written under the name of a member that is fixed further up. An object's own `toString` can. */
function izinkanMilikSendiri(nama: PropertyKey): void {
  const nilai: unknown = Object.getOwnPropertyDescriptor(Object.prototype, nama)?.value;
  if (nilai === undefined) return;
  Object.defineProperty(Object.prototype, nama, {
    get: () => nilai,
    set(this: object, value: unknown) {
      Object.defineProperty(this, nama, {
        value,
        configurable: true,
        enumerable: true,
        writable: true,
      });
    },
  });
}
