import type { Backend, Vfs } from "../../src/host/vfs.ts";

/** A device that holds its files in a map, one byte a character, and writes down what it is asked. */
export function pasangPerangkat(vfs: Vfs, isi: Record<string, string> = {}) {
  const berkas = new Map(Object.entries(isi));
  const catatan: string[] = [];
  const backend: Backend = {
    root: "/workspace",
    write(p, teks, known) {
      const ukuran = berkas.get(p)?.length;
      if (known !== undefined && known?.size !== ukuran) {
        throw Object.assign(new Error(`${p}: berubah di perangkat.`), { code: "CHANGED" });
      }
      catatan.push(`write ${p}`);
      berkas.set(p, teks);
      return { size: teks.length, mtime: 7 };
    },
    save: async (p, teks, known) => backend.write(p, teks, known),
    replace: async (perubahan) => perubahan.map(({ path, after }) => backend.write(path, after)),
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
    rename: (a, b) => void catatan.push(`rename ${a} ${b}`),
    copy(a, b) {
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
