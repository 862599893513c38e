/**
 * Reads the files of whole folders. One request to the device costs more than the file that it brings,
 * so they come in groups, and nothing waits for them but the command.
 */
import type { ReadText } from "../../platform/device-protocol.ts";
import type { Giliran } from "../giliran.ts";
import { getActiveVfs } from "../vfs.ts";

export interface BerkasDibaca {
  /** Absolute. */
  jalur: string;
  /** In bytes. */
  ukuran: number;
}

const BERKAS_SEKELOMPOK = 25;
const BYTE_SEKELOMPOK = 1024 * 1024;

/** Each file with its text, in the given order. */
export async function* bacaBerkelompok<Berkas extends BerkasDibaca>(
  semua: Iterable<Berkas> | AsyncIterable<Berkas>,
  giliran: Giliran,
): AsyncGenerator<[Berkas, ReadText]> {
  let kelompok: Berkas[] = [];
  let byte = 0;
  async function* baca(): AsyncGenerator<[Berkas, ReadText]> {
    const teks = await getActiveVfs().texts(kelompok.map(({ jalur }) => jalur));
    for (const [i, berkas] of kelompok.entries()) {
      await giliran.napas();
      yield [berkas, teks[i]];
    }
    kelompok = [];
    byte = 0;
  }
  for await (const berkas of semua) {
    kelompok.push(berkas);
    byte += berkas.ukuran;
    if (kelompok.length >= BERKAS_SEKELOMPOK || byte >= BYTE_SEKELOMPOK) yield* baca();
  }
  yield* baca();
}
