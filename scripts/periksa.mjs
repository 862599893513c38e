// All that must hold without running a program: types, style, direction of imports.
import { jalankan, programPaket } from "./langkah.mjs";

const NODE = [process.execPath];
/** Side by side, but what stands in one list only behind one another. */
const PEMERIKSAAN = [
  [["Tipe", [...programPaket("typescript"), "--noEmit"]]],
  // Phones' browsers lack built-ins that Node.js has.
  [["Tipe di peramban", [...programPaket("typescript"), "--noEmit", "--project", "src"]]],
  [["Gaya", [...programPaket("@biomejs/biome"), "check", "--error-on-warnings", "."]]],
  [["Arah impor", [...NODE, "scripts/periksa-impor.mjs"]]],
  // Its settings refuse a test file that says wrongly what it needs. No test stands in this folder.
  [["Kebutuhan uji", [...programPaket("vitest"), "list", "--filesOnly", "tests/bantuan"]]],
  [
    ["Engine", [...NODE, "scripts/bangun.mjs", "--usang", "engine"]],
    // In folders only ".indo" files are looked for.
    [
      "Tata letak Kawung (rapikan: node dist/engine/bin/kwg.js format <berkas>)",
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
  ],
];

async function periksa(berurutan) {
  for (const [nama, perintah] of berurutan) {
    const { keluaran, kode } = await jalankan(perintah);
    process.stdout.write(keluaran);
    if (kode === 0) continue;
    console.error(`✖ ${nama}`);
    process.exitCode = 1;
  }
}

await Promise.all(PEMERIKSAAN.map(periksa));
