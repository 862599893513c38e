/** Hover, navigation, symbols and colours of component files. */
import type { Dokumen } from "./dokumen.ts";
import type { Hover, Lokasi, NamaTersiap, PosisiLsp, SimbolDokumen, Sorotan } from "./protokol.ts";
import type { EntriToken } from "./token-semantik.ts";

export function hover(_dokumen: Dokumen, _posisi: PosisiLsp): Hover | null {
  return null;
}

export function definisi(_dokumen: Dokumen, _posisi: PosisiLsp): Lokasi | null {
  return null;
}

export function rujukan(
  _dokumen: Dokumen,
  _posisi: PosisiLsp,
  _opsi: { termasukDeklarasi?: boolean } = {},
): Lokasi[] {
  return [];
}

export function highlight(_dokumen: Dokumen, _posisi: PosisiLsp): Sorotan[] {
  return [];
}

export function simbolDokumen(_dokumen: Dokumen): SimbolDokumen[] {
  return [];
}

export function siapkanRename(_dokumen: Dokumen, _posisi: PosisiLsp): NamaTersiap | null {
  return null;
}

export function token(_dokumen: Dokumen): EntriToken[] {
  return [];
}
