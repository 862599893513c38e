/** Browsers keep files, and ask by a tag whether what they have is still the right one. */
import { createHash } from "node:crypto";
import type { Stats } from "node:fs";
import type { FileHandle } from "node:fs/promises";

export interface BerkasTerbuka {
  /** Open, since a build may put another file in its place at any moment. Whoever gets it closes it. */
  isi: FileHandle;
  tempat: string;
  status: Stats;
}

interface TandaDikenal {
  /** Of the file when it was read. */
  keadaan: string;
  tanda: Promise<string>;
}

/** By the file's place: to read a film takes a moment, so that it is done once for each content. */
const dikenal = new Map<string, TandaDikenal>();

/** Comes from the content alone: a build or a copy makes every file anew, and most are what they were. */
export function tandaIsi({ isi, tempat, status }: BerkasTerbuka): Promise<string> {
  const keadaan = `${status.ino} ${status.size} ${status.mtimeMs} ${status.ctimeMs}`;
  const lama = dikenal.get(tempat);
  if (lama?.keadaan === keadaan) return lama.tanda;
  const tanda = hitung(isi);
  dikenal.set(tempat, { keadaan, tanda });
  tanda.catch(() => dikenal.delete(tempat));
  return tanda;
}

/** `tertulis` is "If-None-Match". A proxy that compresses a file marks its tag as weak, and means the same. */
export function sudahDimiliki(tertulis: string | undefined, tanda: string): boolean {
  if (tertulis === undefined) return false;
  return tertulis.trim() === "*" || tertulis.match(/"[^"]*"/g)?.includes(tanda) === true;
}

async function hitung(isi: FileHandle): Promise<string> {
  const sidik = createHash("sha256");
  for await (const bagian of isi.createReadStream({ start: 0, autoClose: false })) {
    sidik.update(bagian);
  }
  return `"${sidik.digest("base64url").slice(0, 22)}"`;
}
