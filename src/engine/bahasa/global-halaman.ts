/**
 * Functions of the browser that client blocks see under the same names: they take what a program on the server may
 * write, and refuse what the browser would ignore.
 */
import { bacaFungsi, bacaJeda, CONTOH_TUNDA, CONTOH_ULANGI } from "./baca-jeda.ts";
import { bacaOpsiAmbil } from "./opsi-ambil.ts";

// By way of the page's own object: the names alone are those of the functions below.
const halaman = globalThis;

export function setTimeout(fn: unknown, lama: unknown = 0, ...argumen: unknown[]): unknown {
  return halaman.setTimeout(bacaFungsi(fn, CONTOH_TUNDA), bacaJeda(lama), ...argumen);
}

export function setInterval(fn: unknown, lama: unknown = 0, ...argumen: unknown[]): unknown {
  return halaman.setInterval(bacaFungsi(fn, CONTOH_ULANGI), bacaJeda(lama), ...argumen);
}

export async function fetch(masukan: string | URL | Request, opsi: unknown): Promise<Response> {
  return halaman.fetch(masukan, bacaOpsiAmbil(opsi));
}
