import { autoIndentEdit } from "../../src/editor/text/indentation.ts";
import { pairEdit } from "../../src/editor/text/pairing.ts";

/**
 * What the editor makes of a text that is typed letter by letter in front of another one. Its lines are typed
 * without their indentation, which the editor writes.
 */
export function diketik(tulisan: string, belakang = ""): string {
  let teks = belakang;
  let kursor = 0;
  for (const huruf of tulisan.replace(/^[ \t]+/gm, "")) {
    const sesudah = teks.slice(0, kursor) + huruf + teks.slice(kursor);
    const pasangan = pairEdit(teks, sesudah, "Kawung", { start: kursor, end: kursor });
    const menjorok = pasangan ? null : autoIndentEdit(teks, sesudah, kursor);
    kursor = pasangan?.selection.start ?? menjorok?.cursor ?? kursor + huruf.length;
    teks = pasangan?.text ?? menjorok?.text ?? sesudah;
  }
  return teks;
}
