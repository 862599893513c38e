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

/** What chats and word processors make of the signs that were typed. */
const TANDA_TEMPELAN: ReadonlyMap<string, string> = new Map(
  (
    [
      ["“”„‟«»″", '"'],
      ["‘’‚‛′", "'"],
      ["–—−", "-"],
      ["×", "*"],
      ["÷", "/"],
      ["；", ";"],
      ["（", "("],
      ["）", ")"],
    ] as const
  ).flatMap(([tempelan, asli]) => Array.from(tempelan, (satu) => [satu, asli] as const)),
);

/** Blanks that look like one, or like nothing at all. */
const SPASI_TEMPELAN = /[\p{Zs}\u200b-\u200d\u2060\ufeff\u00ad]/u;

/** What is wrong with a character that begins no token; the code marks one that means nothing. */
export function karakterDitolak(teks: string, i: number): { pesan: string; kode?: KodeTokenizer } {
  for (const [operator, saran] of OPERATOR_DITOLAK) {
    if (!teks.startsWith(operator, i)) continue;
    return { pesan: `Karakter "${operator}" tidak dikenal: ${saran}` };
  }
  return { pesan: pesanKarakterAsing(karakterUtuh(teks, i)), kode: "KARAKTER_ASING" };
}

/** One UTF-16 unit that can stand in the place of an unknown one, so that the rest can be read. */
export function pengganti(karakter: string): string {
  return TANDA_TEMPELAN.get(karakter) ?? " ";
}

function pesanKarakterAsing(karakter: string): string {
  const asli = TANDA_TEMPELAN.get(karakter);
  if (asli !== undefined) {
    return `Karakter tidak dikenal: "${karakter}". Tanda ini biasanya ikut saat menempel dari obrolan: ganti dengan ${asli}`;
  }
  if (SPASI_TEMPELAN.test(karakter)) {
    return "Spasi di sini bukan spasi biasa, dan biasanya ikut saat menempel dari obrolan: hapus, lalu ketik spasi lagi";
  }
  return `Karakter tidak dikenal: "${karakter}"`;
}

/** The whole character at an index; half of a surrogate pair, which cannot be shown, as its escape. */
function karakterUtuh(teks: string, i: number): string {
  const kode = teks.codePointAt(i) ?? 0;
  const setengah = kode >= 0xd800 && kode <= 0xdfff;
  return setengah ? `\\u${kode.toString(16).toUpperCase()}` : String.fromCodePoint(kode);
}
