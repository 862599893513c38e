/** New routes of a project, in the route file that its user has written. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { BERKAS_RUTE } from "../rute/akar-proyek.ts";
import { PencocokRute } from "../rute/matcher.ts";
import { parseRuteDariSource } from "../rute/parser.ts";
import { teksRute } from "../rute/saran.ts";
import { type SuntingTeks, timpaBerkas } from "../util/berkas-teks.ts";
import { type Bertahap, ditunggu } from "../util/bertahap.ts";
import { bacaFileAmanDalamRoot, pastikanDiDalamRoot, tanpaBom } from "../util/jalur-aman.ts";
import { ambilKunci } from "../util/kunci.ts";
import { KesalahanScaffold } from "./berkas.ts";

/** Adds the route of a page at the end of the route file, unless its address is taken. */
export function* tambahRute(
  root: string,
  path: string,
  target: string,
  suntingTeks: SuntingTeks | undefined,
): Bertahap<void> {
  if (suntingTeks) {
    const berkas = pastikanDiDalamRoot(root, BERKAS_RUTE);
    yield* ditunggu(suntingTeks(berkas, async (teks) => denganRute(teks ?? "", path, target)));
    return;
  }
  const lepasKunci = ambilKunci(
    join(root, `${BERKAS_RUTE}.kunci`),
    () => new KesalahanScaffold(`${BERKAS_RUTE} sedang diubah perintah lain; coba lagi.`),
  );
  try {
    const { kanonik } = bacaFileAmanDalamRoot(root, BERKAS_RUTE);
    timpaBerkas(kanonik, denganRute(readFileSync(kanonik, "utf8"), path, target));
  } finally {
    lepasKunci();
  }
}

function denganRute(teks: string, path: string, target: string): string {
  const lama = tanpaBom(teks);
  // First alone, so that an error names a line that the user's file has.
  parseRuteDariSource(lama);
  const akhirBaris = lama.includes("\r\n") ? "\r\n" : "\n";
  const pemisah = lama === "" || lama.endsWith("\n") ? "" : akhirBaris;
  const tambahan = `${pemisah}${teksRute({ metode: "GET", path, target })}${akhirBaris}`;
  new PencocokRute(parseRuteDariSource(lama + tambahan));
  return teks + tambahan;
}
