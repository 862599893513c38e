// Builds what users run, below dist/. Without arguments all of it; with the name of a part
// ("engine") that part alone.
import { spawnSync } from "node:child_process";
import { fileURLToPath } from "node:url";
import { bangunEngine } from "./bangun-engine.mjs";

const akar = fileURLToPath(new URL("..", import.meta.url));

function jalankan(perintah, argumen) {
  const { status } = spawnSync(perintah, argumen, { cwd: akar, stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}

const BAGIAN = {
  engine: () => bangunEngine(akar),
  app: () => jalankan("npx", ["vite", "build"]),
  device: () => jalankan("npx", ["vite", "build", "--config", "vite.device.config.ts"]),
};

const diminta = process.argv.slice(2);
for (const nama of diminta.length > 0 ? diminta : Object.keys(BAGIAN)) {
  if (!Object.hasOwn(BAGIAN, nama)) {
    console.error(`Bagian "${nama}" tidak ada; yang ada: ${Object.keys(BAGIAN).join(", ")}.`);
    process.exit(2);
  }
  await BAGIAN[nama]();
}
