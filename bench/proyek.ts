/*
 * Times a workspace of 2000 generated files in a temporary folder and turns the timings into two
 * ratios. Each round reads the files plainly, starts the store, types into one page, then types
 * again with most files moved out of the workspace. Both halves of a ratio come from the same
 * round, so a slow spell of the machine tends to weigh on both. The rounds share one host, one
 * store and one folder, so each must put the moved files back before the next begins.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { build } from "vite";
import { Host } from "../tests/device/host.ts";
import { enterPage } from "../tests/platform/page-globals.ts";
import type { Baris } from "./baris.ts";

const JUMLAH_BERKAS = 2000;
const SEDIKIT = 20;
const UKURAN_BERKAS = 10 * 1024;
const PUTARAN = 9;
const KETUKAN = 25;
const HALAMAN = "halaman/beranda.indo";

/**
 * What the size of a project costs its user: at the start, against a program that reads the same files,
 * and at every key. The store runs as in the app, over a real device host.
 */
export async function ukurProyek(): Promise<Baris[]> {
  const data = mkdtempSync(join(tmpdir(), "kawung-ukur-"));
  const akar = join(data, "documents", "kawung-ide", "workspace");
  isiProyek(akar);
  const host = await Host.start(await bangunHost(), data);
  try {
    // The store is imported only after this, since a static import would be evaluated before the
    // host had even started.
    await enterPage(host);
    const { getState, getText, initWorkspace, refreshFromDisk, setContent } = await import(
      "../src/workspace/store.ts"
    );
    const { publish } = await import("../src/workspace/store/state.ts");

    const mulai = async () => {
      publish({ ready: false });
      await initWorkspace();
      // A start that found fewer files would look fast, so an incomplete list ends the run instead
      // of giving a number.
      if (getState().files.length !== JUMLAH_BERKAS) throw new Error("Proyek tidak lengkap.");
    };
    const ketik = async () => {
      for (let i = 0; i < KETUKAN; i++) {
        // Each key waits for its save and leaves the page one letter longer, so the 50 keys of a
        // round add 50 characters to about 10 KB.
        const isSaved = await setContent(HALAMAN, `${getText(HALAMAN)}x`);
        if (!isSaved) throw new Error("Tidak tersimpan.");
      }
    };
    /** The same project without most of its files. */
    const ketikDiProyekKecil = async () => {
      const pindahkan = async (dari: string, ke: string) => {
        renameSync(join(dari, "banyak"), join(ke, "banyak"));
        await refreshFromDisk();
      };
      // The folder goes beside the workspace, inside the same temporary directory. The 20 files in
      // "halaman" stay, the typed page among them.
      await pindahkan(akar, data);
      if (getState().files.length !== SEDIKIT) throw new Error("Berkas tidak tersingkir.");
      const lama = await waktu(ketik);
      await pindahkan(data, akar);
      return lama;
    };

    const siap: number[] = [];
    const rasioSiap: number[] = [];
    const rasioKetik: number[] = [];
    for (let i = -1; i < PUTARAN; i++) {
      const baca = await waktu(() => bacaSemua(akar));
      const lama = await waktu(mulai);
      const besar = await waktu(ketik);
      const kecil = await ketikDiProyekKecil();
      // The first round warms up.
      if (i < 0) continue;
      siap.push(lama);
      rasioSiap.push(lama / baca);
      rasioKetik.push(besar / kecil);
    }
    return [
      {
        nama: `Proyek ${JUMLAH_BERKAS} berkas (20 MB) siap dipakai (${tengah(siap).toFixed(0)} ms)`,
        nilai: tengah(rasioSiap),
        batas: 5,
        satuan: "× waktu Node.js membaca berkas yang sama",
      },
      {
        nama: "Satu ketukan tersimpan di proyek itu",
        nilai: tengah(rasioKetik),
        batas: 1.25,
        satuan: `× waktu di proyek ${SEDIKIT} berkas`,
      },
    ];
  } finally {
    // The host stops before the folder it works on is deleted.
    await host.stop();
    rmSync(data, { recursive: true, force: true });
  }
}

/** All but a few of the files are in one folder, so that they can go at once. */
function isiProyek(akar: string): void {
  for (let i = 0; i < JUMLAH_BERKAS; i++) {
    const folder = i < SEDIKIT ? "halaman" : `banyak/${i % 40}`;
    const nama = i === 0 ? HALAMAN : `${folder}/berkas${i}.indo`;
    // The repeated line has 21 characters and repeat drops the fraction: 10240 / 21 gives 487
    // lines, or 10227 characters below the heading.
    const teks = `// ${i}\n${"tetap harga = 18000;\n".repeat(UKURAN_BERKAS / 21)}`;
    mkdirSync(dirname(join(akar, nama)), { recursive: true });
    writeFileSync(join(akar, nama), teks);
  }
}

function bacaSemua(akar: string): number {
  let panjang = 0;
  for (const entri of readdirSync(akar, { recursive: true, withFileTypes: true })) {
    if (entri.isFile()) panjang += readFileSync(join(entri.parentPath, entri.name), "utf8").length;
  }
  return panjang;
}

async function bangunHost(): Promise<string> {
  const outDir = "dist/bench-device";
  await build({ configFile: "vite.device.config.ts", logLevel: "warn", build: { outDir } });
  return outDir;
}

async function waktu(kerja: () => unknown): Promise<number> {
  // Present only when Node.js runs with --expose-gc. It comes before the clock starts, so the
  // collection itself is not counted.
  globalThis.gc?.();
  const mulai = performance.now();
  await kerja();
  return performance.now() - mulai;
}

function tengah(angka: readonly number[]): number {
  return [...angka].sort((a, b) => a - b)[angka.length >> 1] ?? 0;
}
