// Pages in frames share no module with the app, so they carry their scripts as text. An import that
// ends in "?script" gives that text: the named module and all that it imports, as one script. One that
// ends in "?program" gives such a text for Node.js, and one that ends in "?kwg" a script for the visitors of
// Kawung pages, whose variable `__kwg` holds what the module exports.
import { build } from "vite";

/** What an import ends in → how its text is made. */
const PEMBUAT = { "?script": bundel, "?program": bundelProgram, "?kwg": bundelKwg };

/** A plugin for Vite and Vitest. */
export function skripHalaman() {
  return {
    name: "skrip-halaman",
    enforce: "pre",
    async load(id) {
      const akhiran = Object.keys(PEMBUAT).find((satu) => id.endsWith(satu));
      if (akhiran === undefined) return null;
      const { kode, modul } = await PEMBUAT[akhiran](id.slice(0, -akhiran.length));
      for (const berkas of modul) this.addWatchFile(berkas);
      return `export default ${JSON.stringify(kode)};`;
    },
  };
}

/**
 * A program for Node.js in one file. When it is run, and not when another program loads it, it calls what
 * the module exports as `utama`.
 */
export async function bundelProgram(masukan) {
  const { output } = await build({
    configFile: false,
    publicDir: false,
    logLevel: "error",
    plugins: [skripHalaman()],
    build: {
      ssr: masukan,
      write: false,
      target: "node20",
      rolldownOptions: {
        output: {
          format: "cjs",
          footer: "if (require.main === module) exports.utama(__filename);",
        },
      },
    },
  });
  const [{ code, moduleIds }] = output;
  return { kode: code, modul: moduleIds };
}

/** Visitors of a page come with browsers of any age. */
export function bundelKwg(masukan) {
  return bundel(masukan, { target: "chrome80", name: "__kwg" });
}

/** `kode` is the script, `modul` are the files that it was made from. */
export async function bundel(masukan, { target = "es2022", name } = {}) {
  const { output } = await build({
    configFile: false,
    publicDir: false,
    logLevel: "error",
    build: {
      write: false,
      target,
      rolldownOptions: {
        input: masukan,
        preserveEntrySignatures: name && "strict",
        // The directive stands inside the script's function: whatever a page puts before it.
        output: { format: "iife", name, strict: false, intro: '"use strict";' },
      },
    },
  });
  const [{ code, moduleIds }] = output;
  // The text will stand in an HTML element, which must not end within it.
  return { kode: code.replaceAll("</script", "<\\/script"), modul: moduleIds };
}
