// Bundles bench/ and runs it. Arguments name single measurements: `npm run bench -- sorotan`.
import { spawnSync } from "node:child_process";
import { fileURLToPath } from "node:url";
import { build } from "vite";
import { letakEngine } from "./letak-engine.mjs";

const akar = fileURLToPath(new URL("..", import.meta.url));

await build({
  root: akar,
  configFile: false,
  logLevel: "warn",
  plugins: [letakEngine()],
  build: {
    ssr: "bench/utama.ts",
    outDir: "dist/bench",
    target: "node20",
    minify: false,
  },
});
const argumen = ["--expose-gc", "dist/bench/utama.js", ...process.argv.slice(2)];
const { status } = spawnSync(process.execPath, argumen, { cwd: akar, stdio: "inherit" });
process.exit(status ?? 1);
