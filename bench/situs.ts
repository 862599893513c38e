import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { mintaBerkali } from "./bantuan/beban.ts";
import type { Baris } from "./baris.ts";

const PEMANASAN = 20_000;
const PUTARAN = 15;
const SEPUTARAN = 2000;
const PERMINTAAN_MEMORI = 100_000;

/**
 * A built site against the same page from a template on the server that most of JavaScript's sites run
 * on. The two take turns; both have all their caches warm.
 */
export async function ukurSitus(): Promise<Baris[]> {
  const folder = mkdtempSync(join(tmpdir(), "kawung-ukur-"));
  const [kawung, express] = await Promise.all([
    jalankan(["server.js"], bangun(folder)),
    jalankan(["bench/bantuan/express.mjs"], "."),
  ]);
  try {
    await mintaBerkali(kawung.port, PEMANASAN);
    await mintaBerkali(express.port, PEMANASAN);
    const rasio: number[] = [];
    const waktu: number[] = [];
    for (let i = 0; i < PUTARAN; i++) {
      const lain = await mintaBerkali(express.port, SEPUTARAN);
      waktu.push(await mintaBerkali(kawung.port, SEPUTARAN));
      rasio.push(waktu[i] / lain);
    }
    const awal = memori(kawung.proses);
    await mintaBerkali(kawung.port, PERMINTAAN_MEMORI);
    const akhir = memori(kawung.proses);
    const perDetik = Math.round(SEPUTARAN / (tengah(waktu) / 1000));
    return [
      {
        nama: `Halaman dengan sepuluh produk dari situs yang dibangun (${perDetik} permintaan per detik)`,
        nilai: tengah(rasio),
        batas: 1,
        satuan: "× waktu express dengan ejs",
      },
      {
        nama: `Memori server sesudah ${PERMINTAAN_MEMORI} permintaan lagi (${akhir} MB)`,
        nilai: akhir / awal,
        batas: 1.3,
        satuan: "× memori sebelumnya",
      },
    ];
  } finally {
    kawung.proses.kill();
    express.proses.kill();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Gives the folder that `kwg build` has written. */
function bangun(folder: string): string {
  mkdirSync(join(folder, "halaman"));
  cpSync("bench/bantuan/produk.indo", join(folder, "halaman/produk.indo"));
  writeFileSync(join(folder, "rute.kwg"), 'rute.halaman("/", "halaman/produk.indo");\n');
  const alat = resolve("dist/engine/bin/kwg.js");
  const { status } = spawnSync(process.execPath, [alat, "build"], {
    cwd: folder,
    stdio: "inherit",
  });
  if (status !== 0) throw new Error("Situs yang diukur tidak dapat dibangun.");
  return join(folder, "dist");
}

async function jalankan(
  argumen: string[],
  cwd: string,
): Promise<{ proses: ChildProcess; port: number }> {
  const env = { ...process.env, NODE_ENV: "production", PORT: "0", HOST: "127.0.0.1" };
  const proses = spawn(process.execPath, argumen, {
    cwd,
    env,
    stdio: ["ignore", "pipe", "inherit"],
  });
  const port = await new Promise<number>((lanjut, gagal) => {
    proses.once("exit", () => gagal(new Error(`${argumen} berakhir`)));
    proses.stdout.on("data", (teks) => {
      const ditemukan = /localhost:(\d+)/.exec(String(teks))?.[1];
      if (ditemukan) lanjut(Number(ditemukan));
    });
  });
  return { proses, port };
}

/** In megabytes, as the system counts it. */
function memori({ pid }: ChildProcess): number {
  const status = readFileSync(`/proc/${pid}/status`, "utf8");
  return Math.round(Number(/VmRSS:\s*(\d+)/.exec(status)?.[1]) / 1024);
}

function tengah(nilai: readonly number[]): number {
  return [...nilai].sort((a, b) => a - b)[nilai.length >> 1];
}
