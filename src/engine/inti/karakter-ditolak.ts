export type KodeTokenizer = "KARAKTER_ASING";

/** Operators that Kawung writes as words, with what to write instead; the longer one comes first. */
const OPERATOR_DITOLAK: readonly (readonly [string, string])[] = [
  ["&&", 'operator logika "dan" ditulis dengan kata "dan"'],
  ["&", 'operator bitwise "dan" ditulis dengan kata "bit_dan"'],
  ["||", 'operator logika "atau" ditulis dengan kata "atau"'],
  ["|", 'operator bitwise "atau" ditulis dengan kata "bit_atau"'],
  ["^", 'operator bitwise XOR ditulis dengan kata "bit_xor"'],
  ["~", 'operator bitwise NOT ditulis dengan kata "bit_bukan" (mis. bit_bukan x)'],
];

/** What is wrong with a character that begins no token; the code marks one that means nothing. */
export function karakterDitolak(teks: string, i: number): { pesan: string; kode?: KodeTokenizer } {
  for (const [operator, saran] of OPERATOR_DITOLAK) {
    if (!teks.startsWith(operator, i)) continue;
    return { pesan: `Karakter "${operator}" tidak dikenal: ${saran}` };
  }
  return {
    pesan: `Karakter tidak dikenal: "${karakterUtuh(teks, i)}"`,
    kode: "KARAKTER_ASING",
  };
}

/** The whole character at an index; half of a surrogate pair, which cannot be shown, as its escape. */
function karakterUtuh(teks: string, i: number): string {
  const kode = teks.codePointAt(i) ?? 0;
  const setengah = kode >= 0xd800 && kode <= 0xdfff;
  return setengah ? `\\u${kode.toString(16).toUpperCase()}` : String.fromCodePoint(kode);
}
