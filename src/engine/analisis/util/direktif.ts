// Comments that silence a rule on the line below them: "// abaikan-analisis: kasus-tembus".

const KATA_DIREKTIF = "abaikan-analisis";
/** The whole line; what follows the colon may hold nothing but names and what separates them. */
const BARIS_DIREKTIF = /^\s*\/\/\s*abaikan-analisis\s*:([\w\-,\s]+)$/;

const TANPA_BARIS: ReadonlySet<number> = new Set();

/**
 * Line number (from 1) → the rules silenced there. `barisMentah` holds the indexes (from 0) of lines
 * that continue a comment, template or html block, where the words are only text.
 */
export function bacaDirektif(
  teks: string,
  barisMentah: ReadonlySet<number> = TANPA_BARIS,
): Map<number, Set<string>> {
  const diabaikan = new Map<number, Set<string>>();
  let indeksBaris = 0;
  let awalBaris = 0;
  let kata = teks.indexOf(KATA_DIREKTIF);
  while (kata !== -1) {
    for (let lf = teks.indexOf("\n", awalBaris); lf !== -1 && lf < kata; ) {
      indeksBaris++;
      awalBaris = lf + 1;
      lf = teks.indexOf("\n", awalBaris);
    }
    const lf = teks.indexOf("\n", kata);
    const akhirBaris = lf === -1 ? teks.length : lf;
    const daftar = barisMentah.has(indeksBaris)
      ? undefined
      : BARIS_DIREKTIF.exec(teks.slice(awalBaris, akhirBaris))?.[1];
    const nama = daftar?.split(/[\s,]+/).filter(Boolean);
    if (nama?.length) diabaikan.set(indeksBaris + 2, new Set(nama));
    kata = teks.indexOf(KATA_DIREKTIF, akhirBaris);
  }
  return diabaikan;
}

/**
 * The line above which a comment silences what stands on a line. In an html block or a template it would be
 * part of the text, so it goes above the line with which that begins.
 */
export function barisAbaikan(
  baris: number,
  barisMentah: ReadonlySet<number> = TANPA_BARIS,
): number {
  let awal = baris;
  while (barisMentah.has(awal - 1)) awal--;
  return awal;
}

/** The hint at the end of a message. */
export function petunjukAbaikan(id: string, baris?: number): string {
  const letak = baris === undefined ? "tepat di baris atasnya" : `tepat di atas baris ${baris}`;
  return `Bila disengaja dan aman, tulis "// abaikan-analisis: ${id}" ${letak}.`;
}
