import type { Backend, Vfs } from "../../src/host/vfs.ts";
import { DeviceError } from "../../src/platform/device-error.ts";
import {
  type Base,
  NO_FILE,
  signOfStatus,
  signOfText,
  WHATEVER,
} from "../../src/platform/file-base.ts";

/** A device that holds its files in a map, one byte a character, and writes down what it is asked. */
export function pasangPerangkat(vfs: Vfs, isi: Record<string, string> = {}) {
  const berkas = new Map(Object.entries(isi));
  const catatan: string[] = [];
  const periksa = (p: string, base: Base) => {
    const ada = berkas.get(p);
    // Listings give files any time.
    const ukuran = signOfStatus({ size: ada?.length ?? -1, mtime: 0 }).slice(0, -1);
    const cocok = (tanda: string) =>
      tanda === WHATEVER ||
      (ada === undefined
        ? tanda === NO_FILE
        : tanda === signOfText(ada) || tanda.startsWith(ukuran));
    if (base.some(cocok)) return;
    const found = ada === undefined ? null : { size: ada.length, mtime: 8, text: ada };
    throw new DeviceError("CHANGED", `${p}: berubah di perangkat.`, found);
  };
  const backend: Backend = {
    root: "/workspace",
    write(p, teks, base) {
      periksa(p, base);
      catatan.push(`write ${p}`);
      berkas.set(p, teks);
      return { size: teks.length, mtime: 7 };
    },
    save: async (p, teks, base) => backend.write(p, teks, base),
    replace: async (perubahan) =>
      perubahan.map(({ path, after }) => backend.write(path, after, [WHATEVER])),
    mkdir: (p) => void catatan.push(`mkdir ${p}`),
    remove(p) {
      catatan.push(`remove ${p}`);
      for (const jalur of berkas.keys()) {
        if (p === "." || `${jalur}/`.startsWith(`${p}/`)) berkas.delete(jalur);
      }
    },
    async removeAll(paths) {
      catatan.push(`removeAll ${paths.join(" ")}`);
      for (const p of paths) {
        for (const jalur of berkas.keys())
          if (`${jalur}/`.startsWith(`${p}/`)) berkas.delete(jalur);
      }
    },
    rename(a, b, base) {
      if (base) periksa(b, base);
      catatan.push(`rename ${a} ${b}`);
    },
    copy(a, b, base) {
      if (base) periksa(b, base);
      catatan.push(`copy ${a} ${b}`);
      const isi = berkas.get(a) ?? "";
      berkas.set(b, isi);
      return { size: isi.length, mtime: 7 };
    },
    read(p) {
      catatan.push(`read ${p}`);
      return berkas.get(p) ?? null;
    },
    readBytes(p) {
      const teks = berkas.get(p);
      return teks === undefined ? null : Uint8Array.from(teks, (unit) => unit.charCodeAt(0));
    },
    async texts(jalur) {
      catatan.push(`texts ${jalur.join(" ")}`);
      return jalur.map((p) => {
        const teks = berkas.get(p);
        if (teks === undefined) return { error: `${p}: tidak ditemukan.` };
        return /[\0\x80-\xff]/.test(teks) ? { binary: true } : { text: teks };
      });
    },
    list(p) {
      catatan.push(`list ${p}`);
      const awalan = p === "." ? "" : `${p}/`;
      const nama = [...berkas.keys()]
        .filter((jalur) => jalur.startsWith(awalan))
        .map((jalur) => jalur.slice(awalan.length).split("/"));
      const anak = new Map(nama.map(([satu, ...lain]) => [satu, lain.length > 0]));
      if (anak.size === 0) return null;
      return Array.from(anak, ([name, folder]) => ({
        name,
        kind: folder ? "dir" : name.startsWith("tautan") ? "symlink" : "file",
        size: 1,
        mtime: 5,
      }));
    },
  };
  vfs.setBackend(backend);
  return { backend, berkas, catatan };
}
