// Builds what users run, below dist/. Without arguments all of it; with the name of a part
// ("engine") that part alone.
import { spawnSync } from "node:child_process";
import { bangunEngine } from "./bangun-engine.mjs";
import { AKAR, programPaket } from "./langkah.mjs";

function vite(...argumen) {
  const [program, ...lain] = [...programPaket("vite"), "build", "--logLevel", "warn", ...argumen];
  const { status } = spawnSync(program, lain, { cwd: AKAR, stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}

const BAGIAN = {
  engine: () => bangunEngine(AKAR),
  app: () => vite(),
  device: () => vite("--config", "vite.device.config.ts"),
};

const diminta = process.argv.slice(2);
for (const nama of diminta.length > 0 ? diminta : Object.keys(BAGIAN)) {
  if (!Object.hasOwn(BAGIAN, nama)) {
    console.error(`Bagian "${nama}" tidak ada; yang ada: ${Object.keys(BAGIAN).join(", ")}.`);
    process.exit(2);
  }
  await BAGIAN[nama]();
}
