/**
 * Makes the modules of an engine package run in the app as they do on Node.js: each one once, when it is
 * first asked for, with stand-ins for Node's own modules.
 */
import { type ModulEngine, type PetaModul, susunPeta } from "./engine-map.ts";
import { dirname, join } from "./shims/path.ts";

interface Modul {
  exports: ModulEngine;
}

const SUMBER = "src/";
const AKHIRAN = ".js";
/** What is tried behind the path that a module names. */
const AKHIRAN_DICARI = ["", AKHIRAN, ".json", "/index.js"];

/** The built-in engine asks for less than stands there: the rest is for packages. */
const MODUL_NODE = import.meta.glob<{ default: object }>("./shims/*.ts", { eager: true });

/** `berkas` has the modules' texts by their paths in the package. */
export function buatPeta(berkas: ReadonlyMap<string, string>): PetaModul {
  const instans = new Map<string, Modul>();

  function muat(jalur: string): ModulEngine {
    const ada = instans.get(jalur);
    if (ada) return ada.exports;
    const sebelumnya = instans.size;
    const modul: Modul = { exports: {} };
    // Before it runs: modules that need each other see what is there so far.
    instans.set(jalur, modul);
    try {
      jalankan(jalur, modul);
    } catch (galat) {
      // Whoever was loaded for it may hold what it never finished.
      for (const gagal of [...instans.keys()].slice(sebelumnya)) instans.delete(gagal);
      throw galat;
    }
    return modul.exports;
  }

  function jalankan(jalur: string, modul: Modul): void {
    const teks = berkas.get(jalur) ?? "";
    if (jalur.endsWith(".json")) {
      modul.exports = JSON.parse(teks);
      return;
    }
    // The name shows in stacks.
    const naskah = `${teks}\n//# sourceURL=engine/${jalur}`;
    new Function("require", "module", "exports", "__filename", "__dirname", naskah)(
      (nama: string) => (nama.startsWith(".") ? muat(cari(nama, jalur)) : modulNode(nama)),
      modul,
      modul.exports,
      `/${jalur}`,
      `/${dirname(jalur)}`,
    );
  }

  function cari(nama: string, peminta: string): string {
    const dasar = join(dirname(peminta), nama);
    const ketemu = AKHIRAN_DICARI.map((akhiran) => dasar + akhiran).find((j) => berkas.has(j));
    if (ketemu !== undefined) return ketemu;
    throw new Error(`Modul tidak ditemukan: ${nama} (dari ${peminta})`);
  }

  return susunPeta(
    [...berkas.keys()]
      .filter((jalur) => jalur.startsWith(SUMBER) && jalur.endsWith(AKHIRAN))
      .map((jalur) => [jalur.slice(SUMBER.length, -AKHIRAN.length), () => muat(jalur)]),
  );
}

function modulNode(nama: string): object {
  const polos = nama.replace(/^node:/, "");
  const pengganti = MODUL_NODE[`./shims/${polos.replaceAll("_", "-")}.ts`];
  if (pengganti) return pengganti.default;
  return new Proxy(
    {},
    {
      get() {
        throw new Error(`Modul Node '${polos}' tidak tersedia di IDE`);
      },
    },
  );
}
