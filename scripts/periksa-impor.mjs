// Refuses an import that runs upwards or in a circle, or that names its file only by half. The layers stand
// as in ARCHITECTURE.md.
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { dirname, join, relative, resolve } from "node:path";
import { fileURLToPath } from "node:url";

/** Lowest first: a layer may import itself and the layers before it. A file's is the first that holds it. */
const LAPISAN = [
  "src/platform",
  "src/search",
  "src/engine",
  "src/engine-texts",
  "src/host",
  "src/ui",
  "src/workspace",
  "src/editor",
  "src/screens/terminal",
  "src/screens/git",
  "src/screens/preview",
  "src/screens/docs",
  "src/screens",
  "src/app",
  "device",
];
/** Layers that may import less than that. */
const HANYA = {
  "src/platform": ["src/platform"],
  "src/engine": ["src/engine"],
  device: ["src/platform", "src/search", "src/engine", "device"],
};
/**
 * The folders inside of a layer, lowest first; those of one line may import each other. A single module may
 * stand lower than its folder. Every folder may import the modules that stand beside them all.
 */
const LAPISAN_DALAM = {
  "src/engine": [
    ["util"],
    ["bahasa", "inti"],
    ["analisis"],
    ["komponen"],
    ["kompilasi"],
    ["konfigurasi", "rute", "runtime", "server/klien-sajian.ts"],
    ["eksekusi"],
    ["build", "scaffold"],
    ["cli"],
    ["basisdata", "jaringan"],
    ["server"],
    ["situs"],
    ["pemformat"],
    ["lsp"],
  ],
  "src/workspace/store": [["records"], ["project"], ["texts"], ["services"], ["operations"]],
};
/** Whoever stands outside of this folder comes in by the module beside it that has its name. */
const BERPINTU = "src/workspace/store";
const POLA_IMPOR =
  /(?:^|[\s;}])(?:import|export)\s[^"';]*?from\s*["'](\.[^"']+)["']|(?:^|[\s;}(])import\s*\(?\s*["'](\.[^"']+)["']/g;

const akar = fileURLToPath(new URL("..", import.meta.url));

function daftarSumber(folder) {
  if (!existsSync(join(akar, folder))) return [];
  return readdirSync(join(akar, folder), { recursive: true, withFileTypes: true })
    .filter((e) => e.isFile() && /\.(ts|tsx)$/.test(e.name) && !e.name.endsWith(".d.ts"))
    .map((e) => relative(akar, join(e.parentPath, e.name)));
}

const lapisanDari = (berkas) => LAPISAN.find((l) => berkas.startsWith(`${l}/`));
/** -1 for the modules beside the folders. */
const tingkat = (induk, berkas) =>
  LAPISAN_DALAM[induk].findIndex((folder) =>
    folder.some((nama) => `${berkas}/`.startsWith(`${induk}/${nama}/`)),
  );

/** The import runs upwards between the folders of a layer. */
function naikDiDalam(berkas, tujuan) {
  return Object.keys(LAPISAN_DALAM).some(
    (induk) =>
      [berkas, tujuan].every((letak) => letak.startsWith(`${induk}/`)) &&
      tingkat(induk, tujuan) > tingkat(induk, berkas),
  );
}

const diBalikPintu = (berkas) => berkas.startsWith(`${BERPINTU}/`);

function bacaImpor(berkas) {
  const teks = readFileSync(join(akar, berkas), "utf8").replace(/^\s*(\/\/|\*|\/\*).*$/gm, "");
  const semua = [...teks.matchAll(POLA_IMPOR)].map((m) => {
    const [nama, kueri] = (m[1] ?? m[2]).split("?");
    const tujuan = relative(akar, resolve(akar, dirname(berkas), nama));
    // The bundler finds a module by half of its name, too. Nothing below would.
    const status = statSync(join(akar, tujuan), { throwIfNoEntry: false });
    const adalahBerkas = status?.isFile() || (status && kueri !== undefined);
    if (!adalahBerkas) salah.push(`${berkas} mengimpor ${nama}: tulis nama berkasnya utuh`);
    return tujuan;
  });
  return semua.filter((tujuan) => /\.(ts|tsx)$/.test(tujuan));
}

const salah = [];
const sumber = new Set(LAPISAN.flatMap(daftarSumber));
const impor = new Map([...sumber].map((berkas) => [berkas, bacaImpor(berkas)]));

for (const [berkas, daftar] of impor) {
  const asal = lapisanDari(berkas);
  const boleh = HANYA[asal] ?? LAPISAN.slice(0, LAPISAN.indexOf(asal) + 1);
  for (const tujuan of daftar) {
    const lapisan = lapisanDari(tujuan);
    if (!lapisan || !boleh.includes(lapisan) || naikDiDalam(berkas, tujuan))
      salah.push(`${berkas} mengimpor ${tujuan}: naik lapisan`);
    if (diBalikPintu(tujuan) && !diBalikPintu(berkas) && berkas !== `${BERPINTU}.ts`)
      salah.push(`${berkas} mengimpor ${tujuan}: hanya lewat ${BERPINTU}.ts`);
  }
}

// Depth-first with three states: an edge to a file that is still open closes a circle.
const keadaan = new Map();
function telusuri(berkas, jejak) {
  keadaan.set(berkas, "terbuka");
  for (const tujuan of impor.get(berkas) ?? []) {
    if (keadaan.get(tujuan) === "terbuka") {
      const awal = jejak.indexOf(tujuan);
      salah.push(`impor berputar: ${[...jejak.slice(awal), tujuan].join(" → ")}`);
    } else if (!keadaan.has(tujuan)) {
      telusuri(tujuan, [...jejak, tujuan]);
    }
  }
  keadaan.set(berkas, "selesai");
}
for (const berkas of impor.keys()) if (!keadaan.has(berkas)) telusuri(berkas, [berkas]);

if (salah.length > 0) {
  console.error(salah.join("\n"));
  process.exit(1);
}
console.log(`Impor: ${impor.size} berkas, semua turun lapisan dan tanpa lingkaran.`);
