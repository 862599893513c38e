/** A site that is replaced while it runs, by builds that may be killed or meet each other. */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { Situs } from "../server/situs.ts";

const bantuan = (rel: string) => fileURLToPath(new URL(`../../${rel}`, import.meta.url));
const KWG = bantuan("../dist/engine/bin/kwg.js");
const MATI_SAAT = bantuan("bantuan/mati-saat.cjs");
const UTUH = [
  ".kwg-build",
  "data",
  "manifest.json",
  "package.json",
  "program",
  "server.js",
  "statis",
];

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

const foto = async () => (await situs.minta("/foto.png")).teks;
const lihat = async () => [(await situs.minta("/")).teks, await foto()];

test("build yang mati di langkah mana pun menyisakan situs lama atau baru yang utuh", async () => {
  tulisVersi("lama");
  expect(bangun().status).toBe(0);
  mkdirSync(join(dist, "data"));
  writeFileSync(join(dist, "data/utama.sqlite"), "");
  const terlihat = new Set<string>();
  for (let pada = 1; ; pada++) {
    const lama = await jalankanDist();
    tulisVersi("baru");
    const { signal } = bangun({
      NODE_OPTIONS: `--require=${MATI_SAAT}`,
      MATI_SAAT: String(pada),
      MATI_DI: "renameSync",
    });
    // Whoever visits the site that still runs misses nothing.
    expect(["lama", "baru"]).toContain(await foto());
    lama.kill("SIGKILL");
    const server = await jalankanDist();
    const [halaman, gambar] = await lihat();
    expect([pada, gambar]).toEqual([pada, halaman]);
    terlihat.add(halaman);
    server.kill("SIGKILL");
    tulisVersi("lama");
    expect(bangun()).toMatchObject({ status: 0, stderr: "" });
    expect(readdirSync(dist)).toEqual(UTUH);
    if (signal === null) break;
  }
  expect([...terlihat]).toEqual(["lama", "baru"]);
});

test("beberapa build sekaligus selesai semua, dan situs yang berjalan selalu punya fotonya", async () => {
  tulisVersi("1");
  bangun();
  await jalankanDist();
  let berjalan = 4;
  const semua = Array.from({ length: berjalan }, async () => {
    const proses = spawn(process.execPath, [KWG, "build"], { cwd: situs.akar, stdio: "ignore" });
    const [kode] = await once(proses, "exit");
    berjalan--;
    return kode;
  });
  while (berjalan > 0) expect(await foto()).toBe("1");
  expect(await Promise.all(semua)).toEqual([0, 0, 0, 0]);
  expect(readdirSync(dist)).toEqual(UTUH.filter((nama) => nama !== "data"));
});

test("yang ditaruh orang lain di dist/ tetap di sana, dan hanya yang ditulis build dihapus", () => {
  const tulis = (rel: string, isi: string) => situs.tulis(`dist/${rel}`, isi);
  const baca = (rel: string) => {
    const tempat = join(dist, rel);
    return existsSync(tempat) ? readFileSync(tempat, "utf8") : null;
  };
  tulisVersi("1");
  situs.tulis("lama.png", "");
  situs.tulis("jaringan.izin", "");
  bangun();
  tulis(".env", "KOTA=Solo");
  tulis("statis/titipan/logo.png", "titipan");
  for (const nama of ["lama.png", "jaringan.izin"]) rmSync(join(situs.akar, nama));
  for (let i = 0; i < 2; i++) {
    expect(bangun().status).toBe(0);
    expect(
      [".env", "statis/titipan/logo.png", "statis/lama.png", "jaringan.izin"].map(baca),
    ).toEqual(["KOTA=Solo", "titipan", null, null]);
  }
  situs.tulis("titipan/logo.png", "proyek");
  expect(bangun()).toMatchObject({
    status: 1,
    stderr: expect.stringMatching(
      /File : dist\/statis\/titipan\/logo.png\nPesan: .* ke titipan\/logo.png itu, lalu/,
    ),
  });
  expect(baca("statis/titipan/logo.png")).toBe("titipan");
  rmSync(join(situs.akar, "titipan"), { recursive: true });

  situs.tulis(".env", "KOTA=Yogya");
  expect(bangun()).toMatchObject({
    status: 1,
    stderr: expect.stringMatching(
      /File : dist\/\.env\nPesan: .* ke dist\/\.env\.local, lalu hapus/,
    ),
  });
  expect(baca(".env")).toBe("KOTA=Solo");
  rmSync(join(dist, ".env"));
  for (const kota of ["Bogor", "Medan"]) {
    situs.tulis(".env", `KOTA=${kota}`);
    expect(bangun().status).toBe(0);
    expect(baca(".env")).toBe(`KOTA=${kota}`);
  }
});

test("paket yang dipasang di dist/ dan migrasi yang dibetulkan di sana tidak hilang", () => {
  const sql = "migrasi/1-tamu.sql";
  tulisVersi("1");
  situs.tulis(sql, "salah");
  bangun();
  situs.tulis("dist/package.json", '{ "dependencies": {} }');
  expect(bangun().status).toBe(0);
  expect(readFileSync(join(dist, "package.json"), "utf8")).toBe('{ "dependencies": {} }');
  situs.tulis(`dist/${sql}`, "betul");
  expect(bangun()).toMatchObject({ status: 1, stderr: expect.stringContaining(`ke ${sql} itu`) });
  expect(readFileSync(join(dist, sql), "utf8")).toBe("betul");
});

test.each(["pertama yang mati sebelum selesai", "yang catatannya hilang"])(
  "juga sesudah build %s",
  (sebab) => {
    tulisVersi("1");
    const mati = { NODE_OPTIONS: `--require=${MATI_SAAT}`, MATI_SAAT: "1", MATI_DI: "renameSync" };
    bangun(sebab.includes("mati") ? mati : {});
    if (!sebab.includes("mati")) situs.tulis("dist/.kwg-build", "");
    situs.tulis("dist/.env", "KOTA=Solo");
    situs.tulis(".env", "KOTA=Yogya");
    expect(bangun().status).toBe(1);
    expect(readFileSync(join(dist, ".env"), "utf8")).toBe("KOTA=Solo");
  },
);
