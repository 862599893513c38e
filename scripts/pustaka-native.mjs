// Terminal and databases need libraries in machine code. Most devices have them ready-made, from packages
// and from Node.js itself. Only where one is missing, another package is compiled.
import { createRequire, isBuiltin } from "node:module";
import { jalankanDiam, langkah, programNpm } from "./langkah.mjs";

const muat = createRequire(import.meta.url);

const PUSTAKA = [
  {
    judul: "Menyiapkan terminal",
    paket: "node-pty",
    ada: () => dapatDimuat("@lydell/node-pty") || dapatDimuat("node-pty"),
  },
  {
    judul: "Menyiapkan basis data",
    paket: "better-sqlite3",
    ada: () =>
      sqliteNode() ||
      dapatDimuat("@photostructure/sqlite", (pustaka) => new pustaka.DatabaseSync(":memory:")) ||
      dapatDimuat("better-sqlite3", (Pustaka) => new Pustaka(":memory:")),
  },
];
/** node-pty asks for a path that only those need who build for Android elsewhere. */
const LINGKUNGAN = process.platform === "android" ? { GYP_DEFINES: "android_ndk_path=''" } : {};

/** The IDE also works without them, and says itself what is missing and what helps. */
export async function lengkapiPustaka() {
  for (const { judul, paket, ada } of PUSTAKA) {
    if (ada()) continue;
    const perintah = [...programNpm(), "rebuild", paket, "--ignore-scripts=false"];
    await langkah(judul, () => jalankanDiam(perintah, { env: LINGKUNGAN })).catch(() => {});
  }
}

export function pustakaLengkap() {
  return PUSTAKA.every(({ ada }) => ada());
}

function dapatDimuat(paket, coba = () => {}) {
  try {
    coba(muat(paket));
    return true;
  } catch {
    return false;
  }
}

/** From this version on it can tell what a statement gives. */
function sqliteNode() {
  const [mayor, minor] = process.versions.node.split(".").map(Number);
  return isBuiltin("node:sqlite") && (mayor > 22 || (mayor === 22 && minor >= 16));
}
