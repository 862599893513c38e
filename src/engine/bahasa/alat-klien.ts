/**
 * What client blocks call as members of `__kwg`. Each page's script carries this module, so it and what it
 * imports keep to what old browsers know.
 */
import { lengkapiTeks } from "./teks-lama.ts";

export { elemen, opsiPendengar, pendengar, sasaran } from "./elemen-hilang.ts";
export { fetch, setInterval, setTimeout } from "./global-halaman.ts";
export { tanpaMetodeKlien as tanpaMetode } from "./metode-hilang.ts";
export * from "./pembaca.ts";

// All scripts of the page share its built-ins, so nothing is changed that a browser has.
lengkapiTeks(String.prototype);
