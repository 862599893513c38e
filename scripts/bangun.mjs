// Builds what users run, below dist/. Without arguments all of it; with the name of a part
// ("engine") that part alone; with "--usang" only what is older than its sources.
import { spawnSync } from "node:child_process";
import { existsSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { AKAR, programPaket } from "./langkah.mjs";
import { simpanFolder } from "./simpan-folder.mjs";
import { bagianUsang } from "./usang.mjs";

function vite(folder, ...argumen) {
  const perintah = [...programPaket("vite"), "build", "--logLevel", "warn", "--outDir", folder];
  const [program, ...lain] = [...perintah, ...argumen];
  const { status, signal } = spawnSync(program, lain, { cwd: AKAR, stdio: "inherit" });
  // By the signal its caller tells a full memory from a damaged package.
  if (signal) process.kill(process.pid, signal);
  if (status !== 0) process.exit(status ?? 1);
}

const BAGIAN = {
  // Only then: its tools take longer to load than a look at what is there.
  engine: async (folder) => (await import("./bangun-engine.mjs")).bangunEngine(AKAR, folder),
  app: (folder) => vite(folder),
  device: (folder) => vite(folder, "--config", "vite.device.config.ts"),
};

/** A part is there whole or as it was: nobody could tell half of one, which a killed build would leave. */
async function bangun(nama) {
  const hasil = join(AKAR, "dist", nama);
  const sementara = join(AKAR, "dist", `.bangun-${nama}`);
  const hapus = () => rmSync(sementara, { recursive: true, force: true });
  hapus();
  process.on("exit", hapus);
  await BAGIAN[nama](join(sementara, "baru"));
  simpanFolder(join(sementara, "baru"));
  if (existsSync(hasil)) renameSync(hasil, join(sementara, "lama"));
  renameSync(join(sementara, "baru"), hasil);
}

const argumen = process.argv.slice(2);
const diminta = argumen.filter((nama) => nama !== "--usang");
const asing = diminta.find((nama) => !Object.hasOwn(BAGIAN, nama));
if (asing !== undefined) {
  console.error(`Bagian "${asing}" tidak ada; yang ada: ${Object.keys(BAGIAN).join(", ")}.`);
  process.exit(2);
}
const bagian = diminta.length > 0 ? diminta : Object.keys(BAGIAN);
for (const nama of argumen.includes("--usang") ? bagianUsang(bagian) : bagian) await bangun(nama);
