/** JSON-RPC 2.0 records, and reading what a client sent without trusting its shape. */
import type { PosisiLsp } from "./protokol.ts";

export type IdPesan = number | string;

export type PesanKeluar =
  | { jsonrpc: "2.0"; method: string; params: unknown; id?: IdPesan }
  | { jsonrpc: "2.0"; id: IdPesan | null; result: unknown }
  | { jsonrpc: "2.0"; id: IdPesan | null; error: { code: number; message: string } };

export type Catatan = Record<string, unknown>;

export const KODE_GALAT = Object.freeze({
  jsonTidakValid: -32700,
  permintaanTidakValid: -32600,
  metodeTidakAda: -32601,
  internal: -32603,
  belumInit: -32002,
  /** The text changed before the answer was there. */
  teksBerubah: -32801,
  /** The request is well-formed, but what it asks for cannot be done. */
  permintaanGagal: -32803,
});

/** Everything of a value that can be read by name; nothing for lists and plain values. */
export function catatanDari(nilai: unknown): Catatan {
  return apakahCatatan(nilai) ? nilai : {};
}

export function apakahCatatan(nilai: unknown): nilai is Catatan {
  return typeof nilai === "object" && nilai !== null && !Array.isArray(nilai);
}

export function uriDokumen(params: unknown): string | null {
  const { uri } = catatanDari(catatanDari(params).textDocument);
  return typeof uri === "string" ? uri : null;
}

/** Null unless both parts are whole numbers. */
export function posisiDari(params: unknown): PosisiLsp | null {
  const { line, character } = catatanDari(catatanDari(params).position);
  return apakahBulat(line) && apakahBulat(character) ? { line, character } : null;
}

export function apakahBulat(nilai: unknown): nilai is number {
  return Number.isInteger(nilai);
}
