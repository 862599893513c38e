/** `pembaca.ts` for a page, as a script that declares `__kwg`. */
import naskah from "./pembaca.ts?kwg";

export const NASKAH_PEMBACA: string = naskah;
