/**
 * `Object.assign` in a room whose built-in objects are fixed. Data may bring any name, also one that a list
 * has from there: `objek.gabung(daftar, json.dari_teks(isi))`. As elsewhere, the list then gets a member of
 * its own.
 */

/** `tetap` tells whether an object is one of the fixed ones. */
export function gantiPenggabung(tetap: (objek: object) => boolean): void {
  const { assign: asli } = Object;
  Object.assign = (sasaran: object, ...sumber: unknown[]): object => {
    // Such an object can override everything anyway.
    if (Object(sasaran) !== sasaran || Object.getPrototypeOf(sasaran) === Object.prototype) {
      return asli(sasaran, ...sumber);
    }
    for (const satu of sumber) {
      const isi = Object(satu);
      for (const nama of Reflect.ownKeys(isi)) {
        if (!Object.prototype.propertyIsEnumerable.call(isi, nama)) continue;
        const value: unknown = isi[nama];
        if (!terhalang(sasaran, nama, tetap)) asli(sasaran, { [nama]: value });
        else {
          const sifat = { value, writable: true, enumerable: true, configurable: true };
          Object.defineProperty(sasaran, nama, sifat);
        }
      }
    }
    return sasaran;
  };
}

/** A fixed object from which this one inherits keeps it from having such a member. */
function terhalang(
  sasaran: object,
  nama: string | symbol,
  tetap: (objek: object) => boolean,
): boolean {
  let pemilik: object | null = sasaran;
  while (pemilik && !Object.hasOwn(pemilik, nama)) pemilik = Object.getPrototypeOf(pemilik);
  if (!pemilik || pemilik === sasaran || !tetap(pemilik)) return false;
  return Object.getOwnPropertyDescriptor(pemilik, nama)?.writable === false;
}
