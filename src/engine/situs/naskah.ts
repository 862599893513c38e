/** What runs in the room of a site's pages, as the text of one script. */
import naskah from "./ruang/masuk.ts?program";

/** Within a function: pages would find the names of a script as their own globals. */
export const NASKAH_SITUS: string = `(function() { "use strict";\n${naskah}\n})();`;
