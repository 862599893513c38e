/** What the user types, as the terms that an answer should hold. */
import { fold } from "./fold.ts";

export interface Term {
  text: string;
  /** An operator such as "=>", searched as it stands and not among the words. */
  symbol: boolean;
  /** Says little about the subject: an answer may do without it. */
  joins: boolean;
}

export interface Query {
  /** Each text once, in the order in which they were typed. */
  terms: Term[];
  /** The folded query with single spaces. */
  rawPhrase: string;
}

/** Shorter words match as a whole only: too many others begin with them. */
export const MIN_PREFIX_LENGTH = 4;

/** "rata2" is "rata-rata". */
const REPEATED = /^([a-z]{3,})2(?=$|nya$|an$)/;

/** How many of something, unlike the 404 of a missing page. */
const SMALL_NUMBER = /^[0-9]{1,2}$/;

/**
 * What a question is made of besides its subject, as small numbers are. Some are keywords too, and count
 * when they are met.
 */
const JOINING_WORDS = new Set(
  `
  cara bagaimana gimana apa apakah kenapa mengapa kapan mana yang dengan di ke saya aku kita mau
  ingin bisa agar supaya jadi itu ini adalah kalau untuk dari dan atau dalam pada si ada sampai lagi lalu seperti tanpa
  gmn knp kok yg dgn utk sy aq bs dong sih nih tolong artinya buat membuat bikin tidak tak tdk ga gak nggak enggak
  caranya gmna biar kalo klo klau mo pengen pengin punya apaan dimana kemana pakai pake memakai gunakan menggunakan
  siapa saja aja sudah udah belum harus juga cuma hanya masih malah dulu terus banget kasih beri memberi contoh
  `
    .trim()
    .split(/\s+/),
);

export function parseQuery(query: string): Query {
  const rawPhrase = fold(query.trim()).replace(/\s+/g, " ");
  const terms = new Map<string, Term>();
  for (const word of rawPhrase.split(" ").filter(Boolean)) {
    const runs = word.replace(REPEATED, "$1").match(/[a-z0-9]+/g);
    for (const text of runs ?? [word]) {
      const term = {
        text,
        symbol: runs === null,
        joins: JOINING_WORDS.has(text) || SMALL_NUMBER.test(text),
      };
      if (!terms.has(text)) terms.set(text, term);
    }
  }
  const all = [...terms.values()];
  const asksForThem = all.every(({ joins }) => joins);
  return { terms: asksForThem ? all.map((term) => ({ ...term, joins: false })) : all, rawPhrase };
}
