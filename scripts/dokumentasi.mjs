// The documentation is written as Markdown below src/screens/docs/isi. An import that ends in "?dokumentasi"
// names that folder and gives the documents as the app shows them. The modules in scripts/dokumentasi also fill its
// reference tables from the engine's own and run its examples in the app's console and preview: `npm run docs`
// writes their results into the text, and a test compares them.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, isAbsolute, join, resolve } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { build, runnerImport } from "vite";
import { letakEngineApp } from "./letak-engine.mjs";
import { penggantiNode } from "./pengganti-node.mjs";
import { skripHalaman } from "./skrip-halaman.mjs";

const AKHIRAN = "?dokumentasi";
const PANDUAN = "README.md";

const akar = fileURLToPath(new URL("..", import.meta.url));
export const FOLDER_ISI = join(akar, "src/screens/docs/isi");

/** A plugin for Vite and Vitest. */
export function dokumentasi() {
  return {
    name: "dokumentasi",
    enforce: "pre",
    resolveId(id, pengimpor) {
      if (id.endsWith(AKHIRAN) && pengimpor) return resolve(dirname(pengimpor), id);
    },
    async load(id) {
      if (!id.endsWith(AKHIRAN)) return null;
      const { module, sumber } = await muat("halaman");
      for (const berkas of sumber) this.addWatchFile(berkas);
      const { halaman, salah } = module.susunDokumentasi(bacaIsi(id.slice(0, -AKHIRAN.length)));
      if (salah.length > 0) this.error(`Dokumentasi:\n${salah.join("\n")}`);
      const isi = halaman.map(({ bagian: _, lanjutan: __, ...satu }) => satu);
      return `export default ${JSON.stringify(isi)};`;
    },
  };
}

/** The Markdown by the document's id. */
export function bacaIsi(folder = FOLDER_ISI) {
  const nama = readdirSync(folder).filter((satu) => satu.endsWith(".md") && satu !== PANDUAN);
  return Object.fromEntries(
    nama.map((satu) => [satu.slice(0, -".md".length), readFileSync(join(folder, satu), "utf8")]),
  );
}

/** What runs the examples. The engine works in it as in the app, but for the threads of programs. */
export async function muatPerkakas() {
  const { perbaruiContoh, ...lain } = (await muat("index")).module;
  return { ...lain, perbaruiContoh: (teks, halaman) => perbaruiContoh(teks, halaman, kueriContoh) };
}

let basisData;

/** Answers the queries of the examples, for each of their projects in a folder of its own. */
export async function kueriContoh(proyek, koneksi, jenis, sql, param) {
  basisData ??= bukaBasisData();
  const { folder, koneksi: terbuka } = await basisData;
  const tempat = join(folder, proyek);
  mkdirSync(tempat, { recursive: true });
  return terbuka.jalankan(tempat, koneksi, jenis, { sql, param });
}

async function bukaBasisData() {
  const [{ module: koneksi }, { module: sqlite }] = await Promise.all([
    runnerImport(join(akar, "src/engine/basisdata/koneksi.ts"), { configFile: false }),
    runnerImport(join(akar, "src/engine/basisdata/sqlite.ts"), { configFile: false }),
  ]);
  const folder = mkdtempSync(join(tmpdir(), "kawung-contoh-"));
  process.on("exit", () => rmSync(folder, { recursive: true, force: true }));
  return { folder, koneksi: new koneksi.KoneksiTetap(sqlite.penggerakSqlite()) };
}

/** `sumber` are the files behind the module. Bundled, they load in half the time that they take one by one. */
async function muat(modul) {
  const { output } = await build({
    root: akar,
    configFile: false,
    publicDir: false,
    logLevel: "error",
    plugins: [letakEngineApp(), skripHalaman()],
    resolve: { alias: penggantiNode.filter(({ find }) => find !== "node:worker_threads") },
    ssr: { noExternal: true },
    build: {
      ssr: join(akar, `scripts/dokumentasi/${modul}.ts`),
      write: false,
      target: "node20",
      rolldownOptions: { output: { codeSplitting: false } },
    },
  });
  const [{ code, moduleIds }] = output;
  const folder = mkdtempSync(join(tmpdir(), "kawung-dokumentasi-"));
  try {
    const berkas = join(folder, `${modul}.mjs`);
    writeFileSync(berkas, code);
    const sumber = moduleIds.filter(isAbsolute);
    return { module: await import(pathToFileURL(berkas).href), sumber };
  } finally {
    rmSync(folder, { recursive: true });
  }
}
