// Writes the engine as Node runs it and as packages carry it: CommonJS file by file below "src", with the texts that
// ship with it at the places where its modules look for them.
import { spawnSync } from "node:child_process";
import { cpSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { programPaket } from "./langkah.mjs";
import { bundel, bundelKwg, bundelProgram } from "./skrip-halaman.mjs";

/** Folder of src/engine-texts → its place in the package. */
const TEKS = {
  "pustaka-bawaan": "src/pustaka-bawaan",
  klien: "src/klien",
  "template-proyek": "template-proyek",
  bin: "bin",
};

/** Modules that carry a script as text: its name there, where it begins, and how it is made. */
const NASKAH = {
  "eksekusi/naskah-ruang": ["NASKAH_RUANG", "eksekusi/masuk", bundel],
  "bahasa/naskah-klien": ["NASKAH_KLIEN", "bahasa/alat-klien", bundelKwg],
};
/** The server that `kwg build` puts beside a site's pages. */
const SERVER_SITUS = "situs/utama";

/** `tujuan` is a folder that is yet to be made. */
export async function bangunEngine(akar, tujuan) {
  const modul = join(tujuan, "src");
  const [program, ...tsc] = programPaket("typescript");
  const argumen = [...tsc, "-p", "tsconfig.engine.json", "--outDir", modul];
  const { status } = spawnSync(program, argumen, { cwd: akar, stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
  // The compiler knows no import that gives a text.
  for (const [berkas, [nama, masukan, buat]] of Object.entries(NASKAH)) {
    const { kode } = await buat(join(akar, "src/engine", `${masukan}.ts`));
    const isi = `"use strict";\nexports.${nama} = ${JSON.stringify(kode)};\n`;
    writeFileSync(join(modul, `${berkas}.js`), isi);
  }
  const server = await bundelProgram(join(akar, "src/engine", `${SERVER_SITUS}.ts`));
  writeFileSync(join(tujuan, "src", "server.js"), server.kode);
  for (const [asal, tempat] of Object.entries(TEKS)) {
    cpSync(join(akar, "src/engine-texts", asal), join(tujuan, tempat), { recursive: true });
  }
  cpSync(join(akar, "LICENSE"), join(tujuan, "LICENSE"));
  const { version } = JSON.parse(readFileSync(join(akar, "package.json"), "utf8"));
  const paket = {
    name: "kawung",
    version,
    license: "MIT",
    type: "commonjs",
    bin: { kwg: "bin/kwg.js" },
    scripts: {
      "buat-grammar": "node bin/buat-grammar.js",
      "periksa-grammar": "node bin/buat-grammar.js --periksa",
    },
  };
  writeFileSync(join(tujuan, "package.json"), `${JSON.stringify(paket, null, 2)}\n`);
}
