/**
 * Indonesian builds words around a root: who asks for "mengulang" means "perulangan" too. Without a
 * dictionary the root is not certain, so a word has several candidates; words that share one are related.
 */

/** "in" is what "kan" becomes in speech: "masukin". */
const SUFFIXES = ["kan", "an", "i", "in", "nya", "lah"];

/** A beginning with what may have stood there in the root: "menulis" comes from "tulis". */
const PREFIXES: readonly (readonly [RegExp, readonly string[]])[] = [
  [/^[mp]eny(?=[aeiou])/, ["s"]],
  [/^[mp]eng(?=[aeiou])/, ["", "k"]],
  [/^[mp]eng(?=[ghk])/, [""]],
  [/^[mp]en(?=[aeiou])/, ["t", "n"]],
  [/^[mp]en(?=[cdjz])/, [""]],
  [/^[mp]em(?=[aeiou])/, ["p", "m"]],
  [/^[mp]em(?=[bfp])/, [""]],
  [/^[mp]e(?=[lrwymn])/, [""]],
  [/^(?:ber|per|ter|di|ke|se)(?=[a-z])/, [""]],
];

export function rootCandidates(word: string): string[] {
  const candidates = new Set([word]);
  // A set hands out what is added while it is walked, so that "diperbarui" loses both its prefixes.
  for (const candidate of candidates) {
    for (const suffix of SUFFIXES) {
      if (candidate.endsWith(suffix)) add(candidates, candidate.slice(0, -suffix.length));
    }
    for (const [prefix, beginnings] of PREFIXES) {
      if (!prefix.test(candidate)) continue;
      for (const beginning of beginnings) add(candidates, candidate.replace(prefix, beginning));
    }
  }
  return [...candidates];
}

/** Roots have two syllables; "kas" in "berkas" is none. */
function add(candidates: Set<string>, root: string): void {
  if (root.length >= 4 || /^[aeiou][a-z][aeiou]$/.test(root)) candidates.add(root);
}
