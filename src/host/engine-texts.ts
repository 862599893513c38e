/** The texts that ship with the engine, each a record of relative path → text. */

import lisensiProyek from "../../LICENSE?raw";

type Teks = Readonly<Record<string, string>>;

export const bawaan = tanpaFolder(
  import.meta.glob<string>("../engine-texts/pustaka-bawaan/**", {
    query: "?raw",
    import: "default",
    eager: true,
  }),
  "pustaka-bawaan",
);

export const templat = tanpaFolder(
  import.meta.glob<string>(
    ["../engine-texts/template-proyek/**", "../engine-texts/template-proyek/**/.*"],
    { query: "?raw", import: "default", eager: true },
  ),
  "template-proyek",
);

export const klien = tanpaFolder(
  import.meta.glob<string>("../engine-texts/klien/**", {
    query: "?raw",
    import: "default",
    eager: true,
  }),
  "klien",
);

export const contoh = tanpaFolder(
  import.meta.glob<string>(["../engine-texts/contoh/**", "../engine-texts/contoh/**/.*"], {
    query: "?raw",
    import: "default",
    eager: true,
  }),
  "contoh",
);

/** The text of the command-line tool. */
export const bin = Object.values(
  import.meta.glob<string>("../engine-texts/bin/kwg.js", {
    query: "?raw",
    import: "default",
    eager: true,
  }),
)[0];

/** What `kwg build` puts beside a site's pages: large, and seldom needed. */
export async function muatSrcHttp(): Promise<Teks> {
  const { default: serverSitus } = await import("../engine/situs/utama.ts?program");
  return { "server.js": serverSitus };
}

export const lisensi: Teks = { LICENSE: lisensiProyek };

function tanpaFolder(berkas: Record<string, string>, folder: string): Teks {
  const awalan = `../engine-texts/${folder}/`;
  return Object.fromEntries(
    Object.entries(berkas).map(([jalur, teks]) => [jalur.slice(awalan.length), teks]),
  );
}
