// Builds what users run, below dist/. Without arguments all of it; with the name of a part
// ("engine") that part alone; with "--usang" only what is older than its sources.
import { spawnSync } from "node:child_process";
import { AKAR, programPaket } from "./langkah.mjs";
import { bagianUsang } from "./usang.mjs";

function vite(...argumen) {
  const [program, ...lain] = [...programPaket("vite"), "build", "--logLevel", "warn", ...argumen];
  const { status } = spawnSync(program, lain, { cwd: AKAR, stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}

const BAGIAN = {
  // Only then: its tools take longer to load than a look at what is there.
  engine: async () => (await import("./bangun-engine.mjs")).bangunEngine(AKAR),
  app: () => vite(),
  device: () => vite("--config", "vite.device.config.ts"),
};

const argumen = process.argv.slice(2);
const diminta = argumen.filter((nama) => nama !== "--usang");
const asing = diminta.find((nama) => !Object.hasOwn(BAGIAN, nama));
if (asing !== undefined) {
  console.error(`Bagian "${asing}" tidak ada; yang ada: ${Object.keys(BAGIAN).join(", ")}.`);
  process.exit(2);
}
const bagian = diminta.length > 0 ? diminta : Object.keys(BAGIAN);
for (const nama of argumen.includes("--usang") ? bagianUsang(bagian) : bagian) await BAGIAN[nama]();
