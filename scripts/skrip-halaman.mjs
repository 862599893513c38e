// Pages in frames share no module with the app, so they carry their scripts as text. An import that
// ends in "?script" gives that text: the named module and all that it imports, as one script.
import { build } from "vite";

const AKHIRAN = "?script";

/** A plugin for Vite and Vitest. */
export function skripHalaman() {
  return {
    name: "skrip-halaman",
    enforce: "pre",
    async load(id) {
      if (!id.endsWith(AKHIRAN)) return null;
      const { kode, modul } = await bundel(id.slice(0, -AKHIRAN.length));
      for (const berkas of modul) this.addWatchFile(berkas);
      return `export default ${JSON.stringify(kode)};`;
    },
  };
}

/** `kode` is the script, `modul` are the files that it was made from. */
export async function bundel(masukan) {
  const { output } = await build({
    configFile: false,
    publicDir: false,
    logLevel: "error",
    build: {
      write: false,
      target: "es2022",
      rolldownOptions: {
        input: masukan,
        // The directive stands inside the script's function: whatever a page puts before it.
        output: { format: "iife", strict: false, intro: '"use strict";' },
      },
    },
  });
  const [{ code, moduleIds }] = output;
  // The text will stand in an HTML element, which must not end within it.
  return { kode: code.replaceAll("</script", "<\\/script"), modul: moduleIds };
}
