// Bundles bench/ and runs it. Arguments name single measurements: `npm run bench -- sorotan`.
import { spawnSync } from "node:child_process";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";
import { letakEngine } from "./letak-engine.mjs";
import { paketTerpasang, pasangPaket } from "./paket-npm.mjs";
import { skripHalaman } from "./skrip-halaman.mjs";

/**
 * These handle long texts, and their young generation would grow while the measurement runs: how far it
 * has come then decides the time more than the code does. So it has its size from the start, also for
 * the tools that they are compared with.
 */
const TEKS_PANJANG = new Set(["pemformat", "pertumbuhan"]);
const HEAP_TETAP = ["--min-semi-space-size=256", "--max-semi-space-size=256"];
/** These open the app in a browser, as it is built now. */
const DI_PERAMBAN = new Set(["pemindahan", "pencarian", "ponsel", "pratinjau", "simpan"]);
/** These call the command-line tool. */
const DENGAN_ALAT = new Set(["situs"]);

const akar = fileURLToPath(new URL("..", import.meta.url));
const bench = join(akar, "bench");
/** The tools to compare with are only installed for this. */
const { dependencies: pembanding } = JSON.parse(readFileSync(join(bench, "package.json"), "utf8"));

if (!paketTerpasang(bench)) await pasangPaket(bench, "Memasang alat pembanding");
await build({
  root: akar,
  configFile: false,
  logLevel: "warn",
  plugins: [letakEngine(), skripHalaman()],
  build: {
    ssr: "bench/utama.ts",
    // Node.js looks for the tools from there.
    outDir: "bench/dist",
    target: "node20",
    minify: false,
    rolldownOptions: { external: Object.keys(pembanding) },
  },
});
// A process for each: what one leaves behind in memory would slow the next down.
const semua = readdirSync(join(akar, "bench"))
  .filter((nama) => /^(?!baris|utama).*(?<!\.d)\.ts$/.test(nama))
  .map((berkas) => berkas.slice(0, -3));
const dipilih = process.argv.slice(2);
const diukur = dipilih.length > 0 ? dipilih : semua;
const bagian = [
  ...(diukur.some((nama) => DI_PERAMBAN.has(nama)) ? ["app", "device"] : []),
  ...(diukur.some((nama) => DENGAN_ALAT.has(nama)) ? ["engine"] : []),
];
if (bagian.length > 0) {
  const { status } = spawnSync(process.execPath, ["scripts/bangun.mjs", ...bagian], {
    cwd: akar,
    stdio: ["ignore", "ignore", "inherit"],
  });
  if (status !== 0) process.exit(1);
}
let lulus = true;
for (const nama of diukur) {
  const heap = TEKS_PANJANG.has(nama) ? HEAP_TETAP : [];
  const argumen = ["--expose-gc", ...heap, "bench/dist/utama.js", nama];
  const { status } = spawnSync(process.execPath, argumen, { cwd: akar, stdio: "inherit" });
  lulus &&= status === 0;
}
process.exit(lulus ? 0 : 1);
