// All that must hold without running a program: types, style, direction of imports.
import { spawnSync } from "node:child_process";
import { AKAR, programPaket } from "./langkah.mjs";

const NODE = [process.execPath];
const PEMERIKSAAN = [
  ["Tipe", programPaket("typescript"), ["--noEmit"]],
  ["Gaya", programPaket("@biomejs/biome"), ["check", "--error-on-warnings", "."]],
  ["Arah impor", NODE, ["scripts/periksa-impor.mjs"]],
  ["Engine", NODE, ["scripts/bangun.mjs", "engine"]],
  // In folders only ".indo" files are looked for.
  [
    "Tata letak Kawung (rapikan: node dist/engine/bin/kwg.js format <berkas>)",
    NODE,
    [
      "dist/engine/bin/kwg.js",
      "format",
      "--cek",
      "src/engine-texts",
      "src/engine-texts/contoh/rute.kwg",
      "src/engine-texts/template-proyek/rute.kwg",
      "tests/bantuan",
    ],
  ],
];

let gagal = false;
for (const [nama, [program, ...awal], argumen] of PEMERIKSAAN) {
  const { status } = spawnSync(program, [...awal, ...argumen], { cwd: AKAR, stdio: "inherit" });
  if (status !== 0) {
    console.error(`✖ ${nama}`);
    gagal = true;
  }
}
process.exit(gagal ? 1 : 0);
