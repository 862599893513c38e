/** What is said of a character that begins no token, and what was most likely meant by it. */

export type KodeTokenizer = "KARAKTER_ASING";

/** A change of the source between two indexes. */
export interface Gantian {
  awal: number;
  akhir: number;
  teks: string;
}

export interface Penolakan {
  pesan: string;
  /** Marks a character that means nothing. */
  kode?: KodeTokenizer;
  /** Of the same length as what it stands for, so that the rest can be read and keeps its place. */
  pengganti?: string;
  perbaikan?: readonly Gantian[];
}

interface OperatorDitolak {
  tanda: string;
  saran: string;
  /** Absent where the sign has more than one meaning. */
  tulis?: string;
  pengganti: string;
}

/** Operators that Kawung writes as words, with what to write instead; the longer one comes first. */
const OPERATOR_DITOLAK: readonly OperatorDitolak[] = [
  {
    tanda: "&&",
    saran: 'operator logika "dan" ditulis dengan kata "dan"',
    tulis: "dan",
    pengganti: "+ ",
  },
  {
    tanda: "&",
    saran: 'operator bitwise "dan" ditulis dengan kata "bit_dan"',
    pengganti: "+",
  },
  {
    tanda: "||",
    saran: 'operator logika "atau" ditulis dengan kata "atau"',
    tulis: "atau",
    pengganti: "+ ",
  },
  {
    tanda: "|",
    saran: 'operator bitwise "atau" ditulis dengan kata "bit_atau"',
    pengganti: "+",
  },
  {
    tanda: "^",
    saran:
      'operator bitwise XOR ditulis dengan kata "bit_xor". Pangkat ditulis dengan "**", mis. 2 ** 3',
    pengganti: "*",
  },
  {
    tanda: "~",
    saran: 'operator bitwise NOT ditulis dengan kata "bit_bukan" (mis. bit_bukan x)',
    tulis: "bit_bukan ",
    pengganti: "-",
  },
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
      ["…", "..."],
    ] as const
  ).flatMap(([tempelan, asli]) => Array.from(tempelan, (satu) => [satu, asli] as const)),
);

/** Signs of school mathematics, with what Kawung writes; where that is a sign, it can stand in. */
const TANDA_MATEMATIKA: ReadonlyMap<string, string> = new Map([
  ["≥", ">="],
  ["≤", "<="],
  ["≠", "beda_dengan"],
  ["²", "** 2"],
  ["³", "** 3"],
  ["π", "matematika.pi"],
  ["√", "matematika.akar"],
  ["½", "0.5"],
  ["¼", "0.25"],
  ["¾", "0.75"],
  ["→", "=>"],
  ["•", "*"],
]);
const PEMBANDING = "≥≤≠";

const KUTIP = /["']/;
/** Blanks that look like one, or like nothing at all. */
const SPASI_TEMPELAN = /[\p{Zs}\u200b-\u200d\u2060\ufeff\u00ad]/u;
/** Whole texts and comments, which may hold any sign; a page, whose own text follows; and else each pasted sign. */
const BAGIAN_TEMPELAN =
  /[“”„‟][^“”„‟"\n]*[“”„‟]|‘[^‘"\n]*?’(?!\p{L})|"[^"\n]*"|'[^'\n]*'|`[^`]*`|\/\/.*|\/\*[\s\S]*?\*\/|\bhtml\s*\{|[^\0-~]/gu;
/** `“… WHERE nama = ‘Kopi’”`: what is quoted within a pasted text, but no apostrophe. */
const KUTIPAN_DALAM = /‘[^‘’]*’/g;
/** In UTF-16 units, from the first pasted sign to the last one that its cure replaces. */
const TEMPELAN_TERPANJANG = 5_000;
const BAGIAN_NAMA = /[\p{L}\p{M}\p{N}_$@]/u;
const HURUF = /[\p{L}\p{M}$@]/u;
const POLA_NAMA = /^[A-Za-z_]\w*$/;

/** What is wrong with the character at an index, which begins no token. */
export function karakterDitolak(teks: string, i: number): Penolakan {
  const khusus = nilaiMutlak(teks, i) ?? alamatSurat(teks, i);
  if (khusus) return khusus;
  for (const { tanda, saran, tulis, pengganti } of OPERATOR_DITOLAK) {
    if (!teks.startsWith(tanda, i)) continue;
    if (tanda === "&" && diSampingTeks(teks, i)) {
      const pesan = 'Karakter "&" tidak dikenal: teks disambung dengan "+"';
      return { pesan, pengganti, perbaikan: [{ awal: i, akhir: i + 1, teks: "+" }] };
    }
    return {
      pesan: `Karakter "${tanda}" tidak dikenal: ${saran}`,
      pengganti,
      perbaikan: tulis
        ? [renggangkan(teks, { awal: i, akhir: i + tanda.length, teks: tulis })]
        : undefined,
    };
  }
  const karakter = karakterUtuh(teks, i);
  const penolakan =
    tempelan(teks, i, karakter) ??
    matematika(teks, i, karakter) ??
    komentar(teks, i, karakter) ??
    namaAsing(teks, i, karakter);
  const dasar: Penolakan = { pesan: "", kode: "KARAKTER_ASING", pengganti: " " };
  if (penolakan) return { ...dasar, ...penolakan };
  const saran = /\p{Extended_Pictographic}/u.test(karakter)
    ? ". Emoji hanya dapat berdiri di dalam teks, yang diapit tanda kutip"
    : "";
  return { ...dasar, pesan: `Karakter tidak dikenal: "${karakter}"${saran}` };
}

/** `|n|` of the school book */
function nilaiMutlak(teks: string, i: number): Penolakan | null {
  const cocok = teks[i] === "|" ? /^\|\s*([^|\n]+?)\s*\|(?!\|)/.exec(teks.slice(i, i + 100)) : null;
  if (!cocok || !/(?:^|[=(,+*/-])\s*$/.test(teks.slice(Math.max(0, i - 20), i))) return null;
  const hasil = `matematika.mutlak(${cocok[1]})`;
  return {
    pesan: `Karakter "|" tidak dikenal. Nilai mutlak ditulis ${hasil}`,
    pengganti: "-",
    perbaikan: [{ awal: i, akhir: i + cocok[0].length, teks: hasil }],
  };
}

/** `sari@contoh.id` */
function alamatSurat(teks: string, i: number): Penolakan | null {
  if (teks[i] !== "@") return null;
  const depan = /[\w.+-]+$/.exec(teks.slice(Math.max(0, i - 64), i))?.[0];
  const belakang = /^@[\w-]+(?:\.[\w-]+)+/.exec(teks.slice(i, i + 100))?.[0];
  if (!depan || !belakang) return null;
  const surat = `"${depan}${belakang}"`;
  return {
    pesan: `Karakter tidak dikenal: "@". Alamat email ditulis sebagai teks: ${surat}`,
    kode: "KARAKTER_ASING",
    pengganti: "_",
    perbaikan: [i - depan.length, i + belakang.length].map((di) => ({
      awal: di,
      akhir: di,
      teks: '"',
    })),
  };
}

function tempelan(teks: string, i: number, karakter: string): Omit<Penolakan, "kode"> | null {
  const asli = TANDA_TEMPELAN.get(karakter);
  if (asli !== undefined) {
    const lurus = KUTIP.test(asli) ? `${asli} (tanda kutip lurus)` : asli;
    return {
      pesan: `Karakter tidak dikenal: "${karakter}". Tanda ini biasanya ikut saat menempel dari obrolan: ganti dengan ${lurus}`,
      pengganti: KUTIP.test(asli) ? teksLurus(teks, i, asli) : asli.length === 1 ? asli : " ",
      perbaikan: semuaTempelan(teks, i, (satu) => TANDA_TEMPELAN.get(satu)),
    };
  }
  if (!SPASI_TEMPELAN.test(karakter)) return null;
  return {
    pesan:
      "Spasi di sini bukan spasi biasa, dan biasanya ikut saat menempel dari obrolan: hapus, lalu ketik spasi lagi",
    perbaikan: semuaTempelan(teks, i, (satu) => (SPASI_TEMPELAN.test(satu) ? " " : undefined)),
  };
}

/** The text that begins with a slanted quote, with straight ones; only its first one where the line doesn't end it. */
function teksLurus(teks: string, awal: number, kutip: string): string {
  const sesudah = teks.slice(awal + 1, awal + TEMPELAN_TERPANJANG).split("\n", 1)[0];
  const panjang = sesudah
    .split("")
    .findIndex(
      (satu, k) => TANDA_TEMPELAN.get(satu) === kutip && !HURUF.test(sesudah.charAt(k + 1)),
    );
  return panjang === -1 ? kutip : kutip + sesudah.slice(0, panjang) + kutip;
}

/** Whoever pastes a program from a chat has such signs on each of its lines: one cure replaces them all. */
function semuaTempelan(
  teks: string,
  awal: number,
  ketikan: (karakter: string) => string | undefined,
): Gantian[] {
  const hasil: Gantian[] = [];
  for (const { 0: bagian, index } of teks
    .slice(awal, awal + TEMPELAN_TERPANJANG)
    .matchAll(BAGIAN_TEMPELAN)) {
    if (bagian.startsWith("html")) break;
    const kutipan = /^[“”„‟]/.test(bagian) ? Array.from(bagian.matchAll(KUTIPAN_DALAM)) : [];
    const dalam = kutipan.flatMap(({ 0: isi, index: di }) => [di, di + isi.length - 1]);
    for (const di of new Set([0, ...dalam, bagian.length - 1])) {
      const letak = awal + index + di;
      const asli = ketikan(teks[letak]);
      if (asli !== undefined) hasil.push({ awal: letak, akhir: letak + 1, teks: asli });
    }
  }
  return hasil;
}

function matematika(teks: string, i: number, karakter: string): Omit<Penolakan, "kode"> | null {
  const tulis = TANDA_MATEMATIKA.get(karakter);
  if (tulis === undefined) return null;
  const angka = karakter === "√" ? /^\s*(\w+(?:\.\w+)*)/.exec(teks.slice(i + 1, i + 100)) : null;
  const hasil = angka ? `${tulis}(${angka[1]})` : tulis;
  const akhir = i + 1 + (angka?.[0].length ?? 0);
  return {
    pesan: `Karakter tidak dikenal: "${karakter}". Tulis ${hasil}`,
    pengganti: PEMBANDING.includes(karakter) ? ">" : " ",
    perbaikan: [renggangkan(teks, { awal: i, akhir, teks: hasil })],
  };
}

function komentar(teks: string, i: number, karakter: string): Omit<Penolakan, "kode"> | null {
  const awalBaris = teks.lastIndexOf("\n", i - 1) + 1;
  if (karakter !== "#" || !/(?:^|[;,{}])\s*$/.test(teks.slice(awalBaris, i))) return null;
  const pesan = 'Karakter tidak dikenal: "#". Komentar diawali dengan //';
  return { pesan, perbaikan: [{ awal: i, akhir: i + 1, teks: "//" }] };
}

/** A letter with an accent or of another script, or a sign that other languages put before names. */
function namaAsing(teks: string, i: number, karakter: string): Omit<Penolakan, "kode"> | null {
  if (!HURUF.test(karakter)) return null;
  let awal = i;
  while (awal > 0 && BAGIAN_NAMA.test(teks[awal - 1])) awal--;
  let akhir = i;
  while (akhir < teks.length && BAGIAN_NAMA.test(teks[akhir])) akhir++;
  const polos = hurufPolos(teks.slice(awal, akhir));
  const sah = POLA_NAMA.test(polos);
  const saran = sah ? `: tulis ${polos}` : "";
  return {
    pesan: `Karakter tidak dikenal: "${karakter}". Nama hanya memuat huruf a–z tanpa tanda aksen, angka, dan "_"${saran}`,
    pengganti: POLA_NAMA.test(hurufPolos(karakter)) ? hurufPolos(karakter).charAt(0) : " ",
    perbaikan: sah ? [{ awal, akhir, teks: polos }] : undefined,
  };
}

function hurufPolos(kata: string): string {
  return kata.normalize("NFD").replace(/[\p{M}$@]/gu, "");
}

function diSampingTeks(teks: string, i: number): boolean {
  const sebelum =
    teks
      .slice(Math.max(0, i - 20), i)
      .trimEnd()
      .at(-1) ?? "";
  const sesudah = teks
    .slice(i + 1, i + 20)
    .trimStart()
    .charAt(0);
  return KUTIP.test(sebelum) || KUTIP.test(sesudah);
}

/** Puts a blank between a change and what it would otherwise stand close to. */
export function renggangkan(teks: string, gantian: Gantian): Gantian {
  const { awal, akhir } = gantian;
  const depan = /[\w)\]"']/.test(teks.charAt(awal - 1)) ? " " : "";
  const belakang = /[\w("'[]/.test(teks.charAt(akhir)) ? " " : "";
  return { awal, akhir, teks: `${depan}${gantian.teks.trim()}${belakang}` };
}

/** The whole character at an index; half of a surrogate pair, which cannot be shown, as its escape. */
function karakterUtuh(teks: string, i: number): string {
  const kode = teks.codePointAt(i) ?? 0;
  const setengah = kode >= 0xd800 && kode <= 0xdfff;
  return setengah ? `\\u${kode.toString(16).toUpperCase()}` : String.fromCodePoint(kode);
}
