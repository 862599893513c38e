// All that must hold without running a program: types, style, direction of imports.
import { spawnSync } from "node:child_process";
import { fileURLToPath } from "node:url";

const akar = fileURLToPath(new URL("..", import.meta.url));
const PEMERIKSAAN = [
  ["Tipe", "npx", ["tsc", "--noEmit"]],
  ["Gaya", "npx", ["biome", "check", "--error-on-warnings", "."]],
  ["Arah impor", "node", ["scripts/periksa-impor.mjs"]],
  ["Engine", "node", ["scripts/bangun.mjs", "engine"]],
  // In folders only ".indo" files are looked for.
  [
    "Tata letak Kawung (rapikan: node dist/engine/bin/kwg.js format <berkas>)",
    "node",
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
for (const [nama, perintah, argumen] of PEMERIKSAAN) {
  const { status } = spawnSync(perintah, argumen, { cwd: akar, stdio: "inherit" });
  if (status !== 0) {
    console.error(`✖ ${nama}`);
    gagal = true;
  }
}
process.exit(gagal ? 1 : 0);
