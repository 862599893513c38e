/** What somebody meets who calls `npm start` again, with another version, without a connection, or otherwise than meant. */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { afterAll, beforeEach, expect, it } from "vitest";
import { HOST_SIGN, hold } from "../../device/holding.mjs";

const AKAR = fileURLToPath(new URL("../..", import.meta.url));
const sementara = mkdtempSync(join(tmpdir(), "kawung-mulai-"));
afterAll(() => rmSync(sementara, { recursive: true, force: true }));

/** Installs one package, or finds no registry. */
const NPM = `import { mkdirSync, writeFileSync } from "node:fs";
const [, , , folder, perintah] = process.argv;
if (perintah === "ci") {
  mkdirSync(folder + "/node_modules");
  writeFileSync(folder + "/node_modules/" + (process.env.TANPA_INTERNET ? "separuh" : "utuh"), "");
}
if (perintah !== "config" && process.env.TANPA_INTERNET) {
  console.error("npm error code ECONNREFUSED");
  process.exit(1);
}`;
let nomor = 0;
let akar: string;
let data: string;

/** A copy of the project in which everything is built, though its host only names itself. */
beforeEach(() => {
  akar = join(sementara, `toko ${++nomor}`);
  data = join(akar, "data");
  tulis("package.json", '{ "type": "module" }');
  tulis("package-lock.json", '{ "packages": {} }');
  tulis("npm.js", NPM);
  cpSync(join(AKAR, "scripts"), join(akar, "scripts"), { recursive: true });
  for (const nama of ["holding.mjs"])
    cpSync(join(AKAR, "device", nama), join(akar, "device", nama));
  tulis("dist/engine/package.json", "{}");
  tulis("dist/app/index.html", "");
  tulis("dist/device/keeper.js", 'console.log("versi satu berjalan");');
  // Later than all sources, whatever the clock does.
  const nanti = new Date(Date.now() + 3_600_000);
  for (const hasil of ["engine/package.json", "app/index.html", "device/keeper.js"]) {
    utimesSync(join(akar, "dist", hasil), nanti, nanti);
  }
  mkdirSync(data);
});

function tulis(jalur: string, teks: string): void {
  mkdirSync(join(akar, jalur, ".."), { recursive: true });
  writeFileSync(join(akar, jalur), teks);
}

async function mulai(argumen: string[] = [], lingkungan: Record<string, string> = {}) {
  const naskah = join(akar, "scripts", "mulai.mjs");
  const proses = spawn(process.execPath, [naskah, ...argumen], {
    env: {
      ...process.env,
      KAWUNG_DATA: data,
      npm_execpath: join(akar, "npm.js"),
      ...lingkungan,
    },
  });
  const hasil = { status: 0, stdout: "", stderr: "" };
  proses.stdout.on("data", (teks) => {
    hasil.stdout += teks;
  });
  proses.stderr.on("data", (teks) => {
    hasil.stderr += teks;
  });
  [hasil.status] = await once(proses, "close");
  return hasil;
}

it("names its options, and refuses a word that is none", async () => {
  const bantuan = await mulai(["--help"]);
  expect(bantuan).toMatchObject({ status: 0, stderr: "" });
  expect(bantuan.stdout).toContain("--port");
  expect(bantuan.stdout).toContain("--data");
  expect(await mulai(["--prot", "3"])).toMatchObject({
    status: 1,
    stdout: "",
    stderr: expect.stringMatching(/^Pilihan tidak dikenal: --prot 3\n/),
  });
});

it("says of a folder in which nothing can be built what is wrong with its name", async () => {
  akar = join(sementara, "toko #1");
  cpSync(join(AKAR, "scripts"), join(akar, "scripts"), { recursive: true });
  cpSync(join(AKAR, "device/holding.mjs"), join(akar, "device/holding.mjs"));
  cpSync(join(AKAR, "package-lock.json"), join(akar, "package-lock.json"));
  expect(await mulai()).toMatchObject({
    status: 1,
    stderr: expect.stringContaining('memuat "#"'),
  });
});

it("runs the version from before, with its packages, when those of an update don't arrive", async () => {
  expect((await mulai()).stdout).toContain("versi satu berjalan");
  tulis("package-lock.json", '{ "packages": {}, "baru": true }');
  const nanti = new Date(Date.now() + 7_200_000);
  utimesSync(join(akar, "package-lock.json"), nanti, nanti);
  const hasil = await mulai([], { TANPA_INTERNET: "1" });
  expect(hasil.stderr).toBe(
    "Pembaruan belum terpasang. Periksa sambungan internet, lalu coba lagi.\nKawung IDE dijalankan dengan versi sebelumnya.\n",
  );
  expect(hasil).toMatchObject({
    status: 0,
    stdout: expect.stringContaining("versi satu berjalan"),
  });
  expect(existsSync(join(akar, "node_modules/utuh"))).toBe(true);
  expect(existsSync(join(akar, "node_modules/separuh"))).toBe(false);
});

it("keeps its packages when Node.js itself has been updated", async () => {
  await mulai();
  tulis("baru.mjs", 'Object.defineProperty(process, "version", { value: "v99.0.0" });');
  const lingkungan = {
    TANPA_INTERNET: "1",
    NODE_OPTIONS: `--import=${pathToFileURL(join(akar, "baru.mjs")).href}`,
  };
  expect(await mulai([], lingkungan)).toMatchObject({ status: 0, stderr: "" });
});

it.each([
  ["the system ends it", 'process.kill(process.pid, "SIGKILL");', "Sistem menghentikannya"],
  ["there is no room", 'throw new Error("ENOSPC");', "Ruang penyimpanan habis"],
])("keeps its packages when a build breaks off because %s", async (_, vite, sebab) => {
  await mulai();
  tulis("node_modules/vite/package.json", '{ "type": "module", "bin": "bin.js" }');
  tulis("node_modules/vite/bin.js", vite);
  const nanti = new Date(Date.now() + 7_200_000);
  utimesSync(join(akar, "device/holding.mjs"), nanti, nanti);
  const { stderr } = await mulai([], { TANPA_INTERNET: "1" });
  expect(stderr).toContain(`Pembaruan belum terpasang. ${sebab}`);
  // Without them the next start would need the internet, and much room.
  expect((await mulai([], { TANPA_INTERNET: "1" })).stderr).toBe(stderr);
});

it("installs its packages anew when one of them, written by half, ends the build", async () => {
  await mulai();
  tulis("node_modules/vite/package.json", '{ "type": "module", "bin": "bin.js" }');
  tulis("node_modules/vite/bin.js", 'process.kill(process.pid, "SIGBUS");');
  const nanti = new Date(Date.now() + 7_200_000);
  utimesSync(join(akar, "device/holding.mjs"), nanti, nanti);
  expect((await mulai()).stderr).toContain("Berhenti mendadak (SIGBUS).");
  await mulai();
  expect(existsSync(join(akar, "node_modules/vite"))).toBe(false);
});

it("puts the packages back that a killed set-up has left aside", async () => {
  tulis("dist/paket-lama/utuh", "");
  await mulai([], { TANPA_INTERNET: "1" });
  expect(existsSync(join(akar, "node_modules/utuh"))).toBe(true);
});

it("runs the build itself, and touches nothing of it, where there is no room for a copy", async () => {
  tulis("package-lock.json", '{ "packages": {}, "baru": true }');
  const nanti = new Date(Date.now() + 7_200_000);
  utimesSync(join(akar, "package-lock.json"), nanti, nanti);
  tulis(
    "penuh.mjs",
    `import fs from "node:fs";
import { syncBuiltinESMExports } from "node:module";
fs.cpSync = () => { throw new Error("ENOSPC: no space left on device"); };
syncBuiltinESMExports();`,
  );
  const penuh = pathToFileURL(join(akar, "penuh.mjs")).href;
  expect(await mulai([], { NODE_OPTIONS: `--import=${penuh}` })).toMatchObject({
    status: 0,
    stdout: "versi satu berjalan\n",
    stderr: expect.stringMatching(/^Pembaruan belum terpasang\. Ruang penyimpanan habis\./),
  });
});

it("keeps a part of the build as it was when the next one is killed while it writes", async () => {
  tulis("node_modules/vite/package.json", '{ "type": "module", "bin": "bin.js" }');
  tulis(
    "node_modules/vite/bin.js",
    `import { mkdirSync, writeFileSync } from "node:fs";
const tempat = process.argv.indexOf("--outDir");
const folder = tempat < 0 ? "dist/device" : process.argv[tempat + 1];
mkdirSync(folder, { recursive: true });
writeFileSync(folder + "/keeper.js", "");
process.kill(process.ppid, "SIGKILL");`,
  );
  const naskah = join(akar, "scripts/bangun.mjs");
  expect(spawnSync(process.execPath, [naskah, "device"]).signal).toBe("SIGKILL");
  expect(readFileSync(join(akar, "dist/device/keeper.js"), "utf8")).not.toBe("");
});

it("leaves everything as it is while another version runs, and names its address", async () => {
  const programs = join(akar, "dist/versi/lama/device");
  const introduce = () => ({ address: "http://127.1.2.3:4/?kunci=a", programs });
  const lama = await hold(data, HOST_SIGN, introduce, () => {});
  const hasil = await mulai();
  lama.close();
  expect(hasil).toMatchObject({ status: 0, stderr: "" });
  expect(hasil.stdout).toMatch(
    /^Kawung IDE masih berjalan dengan versi sebelumnya:\n\n {2}http:\/\/127.1.2.3:4\/\?kunci=a\n/,
  );
  expect(existsSync(join(akar, "node_modules"))).toBe(false);
});

it("knows also a host that introduces itself in other words, and one that is stopped", async () => {
  const asing = createServer((sambungan) => sambungan.end("7f3c")).listen(join(data, HOST_SIGN));
  await once(asing, "listening");
  expect((await mulai()).stdout).toMatch(/^Kawung IDE masih berjalan dengan versi sebelumnya\.\n/);
  asing.close();
  await once(asing, "close");
  const diam = createServer(() => {}).listen(join(data, HOST_SIGN));
  await once(diam, "listening");
  expect(await mulai()).toMatchObject({ status: 1, stderr: expect.stringContaining("Ketik «fg»") });
  diam.close();
});

it("is not held up by the sign of a set-up that was killed", async () => {
  const program = `import { hold } from ${JSON.stringify(join(AKAR, "device/holding.mjs"))};
await hold(${JSON.stringify(join(akar, "dist"))}, "giliran.sock", () => ({}), () => {});
process.kill(process.pid, "SIGKILL");`;
  spawnSync(process.execPath, ["--input-type=module", "--eval", program]);
  expect(existsSync(join(akar, "dist/giliran.sock"))).toBe(true);
  expect((await mulai()).stdout).toContain("versi satu berjalan");
});
