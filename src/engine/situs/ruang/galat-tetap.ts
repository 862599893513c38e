/**
 * What a page is told that wants to change the language. The script engine only says that an object is
 * frozen, and not which, so that the page would look for a list of its own.
 */
import type { IsiProgram } from "../../eksekusi/tautan.ts";

/**
 * The elements of a frozen list are numbers; no built-in object has such. Of its own functions a page can
 * change neither name nor length anywhere.
 */
const POLA =
  /^Cannot (?:assign to read only property|add property|define property|delete property|redefine property:) '?((?!name'|length')[^\d'][^',]*?)'?(?:,| of |$)/;
const PEMBEKU = /\b(?:freeze|seal|preventExtensions)\b/;

/** Whether the page has frozen objects of its own, and may have meant one of these. */
export function membekukan({ kode, pustaka }: IsiProgram): boolean {
  return [kode, ...pustaka.map(({ skrip }) => skrip)].some((teks) => PEMBEKU.test(teks));
}

/** The message as it is, unless it is about a built-in object. */
export function jelaskanTetap(pesan: string): string {
  const nama = POLA.exec(pesan)?.[1];
  return nama === undefined ? pesan : pesanTetap(nama);
}

export function pesanTetap(nama: string): string {
  return `Bawaan Kawung tidak dapat diubah di situs yang terbit: "${nama}"`;
}

/** For what programs read as `galat.pesan`. `berlaku` tells it for the page that runs. */
export function pasangPenjelas(berlaku: () => boolean): void {
  const sifat = Object.getOwnPropertyDescriptor(Error.prototype, "pesan");
  Object.defineProperty(Error.prototype, "pesan", {
    ...sifat,
    get(this: Error) {
      const pesan = String(this.message);
      const penjelasan = berlaku() ? jelaskanTetap(pesan) : pesan;
      return penjelasan === pesan ? sifat?.get?.call(this) : penjelasan;
    },
  });
}
