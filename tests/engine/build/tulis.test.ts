/** A site that is replaced while it runs, by builds that may be killed. */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { appendFileSync, existsSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { Situs } from "../server/situs.ts";

const bantuan = (rel: string) => fileURLToPath(new URL(`../../${rel}`, import.meta.url));
const KWG = bantuan("../dist/engine/bin/kwg.js");
const MATI_SAAT = bantuan("bantuan/mati-saat.cjs");
const UTUH = [".kwg-build", "manifest.json", "package.json", "program", "server.js", "statis"];

let situs: Situs;
let dist: string;
beforeEach(() => {
  situs = new Situs({ "rute.kwg": 'rute.halaman("/", "a.indo");' });
  dist = join(situs.akar, "dist");
});
afterEach(() => situs.akhiri());

/** The page and the photo both say which version they are. */
function tulisVersi(versi: string): void {
  situs.tulis("a.indo", `kembalikan "${versi}";`);
  situs.tulis("foto.png", versi);
}

function bangun(env: Record<string, string> = {}) {
  return spawnSync(process.execPath, [KWG, "build"], {
    cwd: situs.akar,
    encoding: "utf8",
    env: { ...process.env, ...env },
  });
}

async function jalankanDist(): Promise<ChildProcess> {
  const env = { ...process.env, PORT: "0", HOST: "127.0.0.1" };
  const server = spawn(process.execPath, ["server.js"], { cwd: dist, env });
  onTestFinished(() => void server.kill("SIGKILL"));
  const [sambutan] = await once(server.stdout, "data");
  situs.port = Number(/localhost:(\d+)/.exec(String(sambutan))?.[1]);
  return server;
}

const lihat = async () => [(await situs.minta("/")).teks, (await situs.minta("/foto.png")).teks];

test("build yang mati sebelum selesai membiarkan situs lama, dan yang berikutnya selesai", async () => {
  tulisVersi("lama");
  expect(bangun().status).toBe(0);
  tulisVersi("baru");
  for (let pada = 1, mati = true; mati; pada++) {
    const server = await jalankanDist();
    expect([pada, await lihat()]).toEqual([pada, ["lama", "lama"]]);
    const { signal } = bangun({
      NODE_OPTIONS: `--require=${MATI_SAAT}`,
      MATI_SAAT: String(pada),
      MATI_DI: "writeFileSync copyFileSync",
    });
    mati = signal !== null;
    server.kill("SIGKILL");
  }
  await jalankanDist();
  expect(await lihat()).toEqual(["baru", "baru"]);
  expect(readdirSync(dist)).toEqual(UTUH);
});

test("yang ditaruh orang lain di dist/ tetap di sana, dan hanya yang ditulis build diganti", () => {
  const milikLain = { ".env": "SANDI=kopi", ".env.local": "KOTA=Solo", "data/a.sqlite": "data" };
  const baca = (rel: string) => {
    const tempat = join(dist, rel);
    return existsSync(tempat) ? readFileSync(tempat, "utf8") : null;
  };
  tulisVersi("1");
  situs.tulis("jaringan.izin", "");
  bangun();
  // As the version before noted it, each with its sum.
  const tertulis = ["program/a.json", "statis/foto.png", "jaringan.izin", ...UTUH];
  const catatan = Object.fromEntries(tertulis.map((rel) => [rel, "x"]));
  situs.tulis("dist/.kwg-build", JSON.stringify(catatan));
  for (const [rel, isi] of Object.entries(milikLain)) situs.tulis(`dist/${rel}`, isi);
  for (const nama of ["foto.png", "jaringan.izin"]) rmSync(join(situs.akar, nama));
  for (let i = 0; i < 2; i++) {
    expect(bangun().status).toBe(0);
    expect(Object.keys(milikLain).map(baca)).toEqual(Object.values(milikLain));
    expect(["statis", "jaringan.izin"].map(baca)).toEqual([null, null]);
  }
  situs.tulis(".env", "KOTA=Yogya");
  const stderr = expect.stringMatching(
    /File : dist\/\.env\nPesan: .* ditulis di dist\/\.env\.local/,
  );
  expect(bangun()).toMatchObject({ status: 1, stderr });
  expect(baca(".env")).toBe("SANDI=kopi");
  // What was added to a setting that came from a build.
  rmSync(join(dist, ".env"));
  bangun();
  appendFileSync(join(dist, ".env"), "\nSANDI=teh");
  situs.tulis(".env", "KOTA=Solo");
  expect(bangun()).toMatchObject({ status: 1, stderr });
  rmSync(join(situs.akar, ".env"));
  expect(bangun().status).toBe(0);
  expect(baca(".env")).toBe("KOTA=Yogya\nSANDI=teh");
});

test("build yang mulai dan selesai selagi yang lain menulis tidak merusak situsnya", () => {
  tulisVersi("1");
  const sela = `const fs = require("node:fs"), { copyFileSync } = fs;
fs.copyFileSync = (...berkas) => {
  fs.copyFileSync = copyFileSync;
  require("node:child_process").spawnSync(process.execPath, ["${KWG}", "build"], { env: {} });
  copyFileSync(...berkas);
};`;
  situs.tulis("sela.cjs", sela);
  expect(bangun({ NODE_OPTIONS: `--require=${join(situs.akar, "sela.cjs")}` }).status).toBe(0);
  expect(readdirSync(dist)).toEqual(UTUH);
  expect(readFileSync(join(dist, "statis/foto.png"), "utf8")).toBe("1");
});

test("catatan dari proyek orang lain tidak membawa build ke luar dist/", () => {
  tulisVersi("1");
  situs.tulis("dist/.kwg-build", "server.js\n../rahasia");
  situs.tulis("rahasia/catatan.txt", "milik saya");
  expect(bangun().status).toBe(0);
  expect(readFileSync(join(situs.akar, "rahasia/catatan.txt"), "utf8")).toBe("milik saya");
});

test("pengaturan yang berubah ikut, juga di dist/ dari versi sebelumnya", () => {
  tulisVersi("1");
  for (const [kota, catatan] of [["Bogor"], ["Medan"], ["Solo", ""], ["Yogya", '{".env":"x"}']]) {
    if (catatan !== undefined) situs.tulis("dist/.kwg-build", catatan);
    situs.tulis(".env", `KOTA=${kota}`);
    expect(bangun()).toMatchObject({ status: 0, stderr: "" });
    expect(readFileSync(join(dist, ".env"), "utf8")).toBe(`KOTA=${kota}`);
    // As a copy of the whole project leaves it.
    situs.tulis("dist/.env", `KOTA=${kota}`);
  }
});
