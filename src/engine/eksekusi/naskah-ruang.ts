/**
 * What runs in a program's room, as the text of one script. Each engine carries its own, so a program
 * always meets the run-time that its code was compiled for.
 */
import naskah from "./masuk.ts?script";

export const NASKAH_RUANG: string = naskah;
