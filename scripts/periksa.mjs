// All that must hold without running a program: types, style, direction of imports.
import { spawn } from "node:child_process";
import { AKAR, programPaket } from "./langkah.mjs";

const NODE = [process.execPath];
/** Side by side; of each only the commands behind one another. */
const PEMERIKSAAN = {
  Tipe: [[...programPaket("typescript"), "--noEmit"]],
  Gaya: [[...programPaket("@biomejs/biome"), "check", "--error-on-warnings", "."]],
  "Arah impor": [[...NODE, "scripts/periksa-impor.mjs"]],
  "Engine dan tata letak Kawung (rapikan: node dist/engine/bin/kwg.js format <berkas>)": [
    [...NODE, "scripts/bangun.mjs", "engine"],
    // In folders only ".indo" files are looked for.
    [
      ...NODE,
      "dist/engine/bin/kwg.js",
      "format",
      "--cek",
      "src/engine-texts",
      "src/engine-texts/contoh/rute.kwg",
      "src/engine-texts/template-proyek/rute.kwg",
      "tests/bantuan",
    ],
  ],
};

/** Returns whether it succeeded, and what it printed. */
async function jalankan([program, ...argumen]) {
  const proses = spawn(program, argumen, { cwd: AKAR, stdio: ["ignore", "pipe", "pipe"] });
  let keluaran = "";
  for (const aliran of [proses.stdout, proses.stderr]) {
    aliran.setEncoding("utf8").on("data", (teks) => {
      keluaran += teks;
    });
  }
  const kode = await new Promise((lanjut) => proses.on("close", lanjut));
  return [kode === 0, keluaran];
}

async function periksa([nama, perintah]) {
  for (const satu of perintah) {
    const [berhasil, keluaran] = await jalankan(satu);
    process.stdout.write(keluaran);
    if (berhasil) continue;
    console.error(`✖ ${nama}`);
    process.exitCode = 1;
    return;
  }
}

await Promise.all(Object.entries(PEMERIKSAAN).map(periksa));
