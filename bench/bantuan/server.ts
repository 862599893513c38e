/** The servers that are measured: a built site, and express with the same pages and the same database. */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";

const MIGRASI = `CREATE TABLE produk (id INTEGER PRIMARY KEY, nama TEXT, harga INTEGER, keterangan TEXT);
INSERT INTO produk (nama, harga, keterangan)
  WITH n(x) AS (SELECT 0 UNION ALL SELECT x + 1 FROM n LIMIT 1000)
  SELECT 'Kopi ' || x, 15000 + x * 1000, 'Biji pilihan & segar' FROM n;
`;
const RUTE = `rute.halaman("/", "halaman/produk.indo");
rute.halaman("/basis-data", "halaman/basis-data.indo");
rute.halaman("/macet", "halaman/macet.indo");
`;
const MACET = 'kembalikan /^(a|a)*$/.test("a".repeat(60) + "b");\n';

export interface Server {
  port: number;
  /** Processor time of all its processes so far, in milliseconds. */
  waktuProsesor(): number;
  /** Of its first process, in megabytes, as the system counts it. */
  memori(): number;
  akhiri(): void;
}

export class SitusTerukur {
  private readonly folder = mkdtempSync(join(tmpdir(), "kawung-ukur-"));
  private readonly dist = join(this.folder, "dist");
  private readonly basisData = join(this.dist, "data/utama.sqlite");

  constructor() {
    const { folder } = this;
    mkdirSync(join(folder, "halaman"));
    mkdirSync(join(folder, "migrasi"));
    for (const nama of ["produk", "basis-data"]) {
      cpSync(`bench/bantuan/${nama}.indo`, join(folder, `halaman/${nama}.indo`));
    }
    writeFileSync(join(folder, "halaman/macet.indo"), MACET);
    writeFileSync(join(folder, "rute.kwg"), RUTE);
    writeFileSync(join(folder, "migrasi/1.sql"), MIGRASI);
    const alat = resolve("dist/engine/bin/kwg.js");
    const { status } = spawnSync(process.execPath, [alat, "build"], {
      cwd: folder,
      stdio: "ignore",
    });
    if (status !== 0) throw new Error("Situs yang diukur tidak dapat dibangun.");
    // Older versions of Node.js take their SQLite from there.
    symlinkSync(resolve("node_modules"), join(this.dist, "node_modules"));
  }

  /** The first server makes the database. `inti` is the only core that it may use. */
  kawung(inti?: number): Promise<Server> {
    return jalankan(["server.js"], this.dist, inti);
  }

  express(inti?: number): Promise<Server> {
    return jalankan(["bench/bantuan/express.mjs"], ".", inti, this.basisData);
  }

  expressSemuaInti(): Promise<Server> {
    return jalankan(["bench/bantuan/express.mjs", "semua-inti"], ".", undefined, this.basisData);
  }

  hapus(): void {
    rmSync(this.folder, { recursive: true, force: true });
  }
}

async function jalankan(
  argumen: string[],
  cwd: string,
  inti?: number,
  basisData = "",
): Promise<Server> {
  const perintah = [process.execPath, ...argumen];
  const [program, ...lain] =
    inti === undefined ? perintah : ["taskset", "-c", String(inti), ...perintah];
  const env = {
    ...process.env,
    NODE_ENV: "production",
    PORT: "0",
    HOST: "127.0.0.1",
    BASIS_DATA: basisData,
  };
  const proses = spawn(program, lain, { cwd, env, stdio: ["ignore", "pipe", "inherit"] });
  const port = await new Promise<number>((lanjut, gagal) => {
    proses.once("error", gagal);
    proses.once("exit", () => gagal(new Error(`${argumen} berakhir`)));
    proses.stdout.on("data", (teks) => {
      const ditemukan = /localhost:(\d+)/.exec(String(teks))?.[1];
      if (ditemukan) lanjut(Number(ditemukan));
    });
  });
  return {
    port,
    waktuProsesor: () => semuaProses(proses).reduce((jumlah, pid) => jumlah + waktuDari(pid), 0),
    memori: () => {
      const status = readFileSync(`/proc/${proses.pid}/status`, "utf8");
      return Math.round(Number(/VmRSS:\s*(\d+)/.exec(status)?.[1]) / 1024);
    },
    akhiri: () => proses.kill(),
  };
}

const MS_SETIAP_DETAK = 10;

/** The fields of "stat" from the third on: the second one, a name, may hold anything. */
function statDari(pid: number): string[] {
  const stat = readFileSync(`/proc/${pid}/stat`, "utf8");
  return stat.slice(stat.lastIndexOf(")") + 2).split(" ");
}

function waktuDari(pid: number): number {
  const stat = statDari(pid);
  return (Number(stat[11]) + Number(stat[12])) * MS_SETIAP_DETAK;
}

/** A process with those that it has started. */
function semuaProses({ pid = 0 }: ChildProcess): number[] {
  const anak = readdirSync("/proc").flatMap((nama) => {
    try {
      return /^\d+$/.test(nama) && Number(statDari(Number(nama))[1]) === pid ? [Number(nama)] : [];
    } catch {
      // Ended in the meantime.
      return [];
    }
  });
  return [pid, ...anak];
}
