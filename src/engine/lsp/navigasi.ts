/** Hover, definitions, references, highlights and rename in scripts. */
import type { Dokumen } from "./dokumen.ts";
import type {
  Hover,
  Lokasi,
  NamaTersiap,
  PosisiLsp,
  Sorotan,
  SuntinganRuangKerja,
} from "./protokol.ts";
import type { OpsiProyek } from "./proyek.ts";

export function hover(_dokumen: Dokumen, _posisi: PosisiLsp, _opsi: OpsiProyek = {}): Hover | null {
  return null;
}

export function definisi(
  _dokumen: Dokumen,
  _posisi: PosisiLsp,
  _opsi: OpsiProyek = {},
): Lokasi | null {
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

export function siapkanRename(_dokumen: Dokumen, _posisi: PosisiLsp): NamaTersiap | null {
  return null;
}

export function ubahNama(
  _dokumen: Dokumen,
  _posisi: PosisiLsp,
  _namaBaru: unknown,
  _opsi: OpsiProyek = {},
): SuntinganRuangKerja {
  return { changes: {} };
}
