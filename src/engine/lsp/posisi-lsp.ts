/** Places as the protocol writes them and as the document model does. */
import type { Posisi } from "../inti/simpul.ts";
import type { PosisiLsp, RentangLsp } from "./protokol.ts";

export function posisiSah(posisi: PosisiLsp): boolean {
  return apakahHitungan(posisi?.line) && apakahHitungan(posisi?.character);
}

export function keModel({ line, character }: PosisiLsp): Posisi {
  return { baris: line + 1, kolom: character + 1 };
}

/** A range on one line; line and column count from 1, the length is in UTF-16 units. */
export function rentangLsp(baris: number, kolom: number, panjang: number): RentangLsp {
  const line = baris - 1;
  return {
    start: { line, character: kolom - 1 },
    end: { line, character: kolom - 1 + panjang },
  };
}

function apakahHitungan(nilai: unknown): boolean {
  return typeof nilai === "number" && Number.isInteger(nilai) && nilai >= 0;
}
