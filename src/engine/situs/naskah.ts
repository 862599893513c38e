/** What runs in the room of a site's pages, as the text of one script. */
import naskah from "./ruang/masuk.ts?script";

export const NASKAH_SITUS: string = naskah;
