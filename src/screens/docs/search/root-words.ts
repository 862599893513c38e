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

/** What speech makes of a word, and what may stand there in writing: "nyimpen" is "simpan". */
const SPOKEN: readonly (readonly [RegExp, readonly string[]])[] = [
  [/^nge(?=[a-z]{4})/, [""]],
  [/^ng(?=[aeiou])/, ["", "k", "h"]],
  [/^ny(?=[aeiou])/, ["s", "c"]],
  [/^n(?=[aeiou])/, ["t"]],
  [/^m(?=[aeiou])/, ["p"]],
  [/^(?=[aeiou])/, ["h"]],
  [/e(?=[^aeiou]$)/, ["a"]],
  [/e$/, ["ai"]],
  [/o$/, ["au"]],
  [/(?:nya|ku|mu)$/, [""]],
];

/** The words that may be meant by one that is typed as it is spoken, and itself. */
export function writtenForms(spoken: string): string[] {
  const forms = new Set([spoken]);
  for (const form of forms) {
    for (const [sound, writings] of SPOKEN) {
      if (!sound.test(form)) continue;
      for (const writing of writings) add(forms, form.replace(sound, writing));
    }
  }
  return [...forms];
}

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
