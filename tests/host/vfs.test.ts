import { beforeEach, describe, expect, test, vi } from "vitest";
import { fsProxy, setActiveVfs, Vfs } from "../../src/host/vfs.ts";
import { NO_FILE } from "../../src/platform/file-base.ts";
import { pasangPerangkat } from "../bantuan/perangkat.ts";

const ROOT = "/workspace";
let vfs: Vfs;

beforeEach(() => {
  vfs = new Vfs();
  vfs.mount("/__kwg__/klien", { "runtime.js": "1;", "a/b.txt": "b" });
  vfs.fs.mkdirSync(ROOT, { recursive: true });
});

describe("berkas dan folder", () => {
  const kasus: [string, string, () => unknown][] = [
    ["membaca yang tidak ada", "ENOENT", () => vfs.fs.readFileSync("/x", "utf8")],
    ["status yang tidak ada", "ENOENT", () => vfs.fs.statSync("/x")],
    ["menulis tanpa folder induk", "ENOENT", () => vfs.fs.writeFileSync("/x/y", "")],
    ["membaca folder", "EISDIR", () => vfs.fs.readFileSync(ROOT, "utf8")],
    ["menghapus folder tanpa recursive", "EISDIR", () => vfs.fs.rmSync(ROOT)],
    ["berkas dipakai sebagai folder", "ENOTDIR", () => vfs.writeText("/f/x", "")],
    ["daftar isi berkas", "ENOTDIR", () => vfs.fs.readdirSync("/f")],
    ["folder yang sudah ada", "EEXIST", () => vfs.fs.mkdirSync(ROOT)],
    ["folder di atas berkas", "EEXIST", () => vfs.fs.mkdirSync("/f", { recursive: true })],
    ["menulis eksklusif", "EEXIST", () => vfs.fs.writeFileSync("/f", "", { flag: "wx" })],
    ["menimpa folder berisi", "ENOTEMPTY", () => vfs.fs.renameSync("/d1", "/d2")],
    ["menulis di mount", "EROFS", () => vfs.writeText("/__kwg__/klien/x", "")],
    ["menghapus folder yang memuat mount", "EROFS", () => vfs.remove("/__kwg__")],
    ["memindahkan mount", "EROFS", () => vfs.fs.renameSync("/__kwg__/klien", "/k")],
  ];
  test.each(kasus)("%s: %s", (_nama, code, langkah) => {
    vfs.writeText("/f", "isi");
    vfs.writeText("/d1/a", "");
    vfs.writeText("/d2/a", "");
    expect(langkah).toThrow(expect.objectContaining({ code }));
    expect(vfs.readText("/f")).toBe("isi");
  });

  test("folder tidak masuk ke dalam dirinya", () => {
    vfs.writeText("/d/a", "");
    expect(() => vfs.fs.renameSync("/d", "/d/e")).toThrow("ke dalam dirinya sendiri");
  });

  test("daftar terurut menurut satuan kode, ukuran dalam byte", () => {
    for (const nama of ["b", "a/z", "a-x", "É", "C"]) vfs.writeText(`${ROOT}/${nama}`, "é😀x");
    expect(vfs.listFiles(ROOT)).toEqual(["C", "a-x", "a/z", "b", "É"]);
    expect(vfs.listDirs(ROOT)).toEqual(["a"]);
    expect(vfs.fs.statSync(`${ROOT}/b`).size).toBe(7);
    expect(vfs.fs.statSync(`${ROOT}/x`, { throwIfNoEntry: false })).toBeUndefined();
  });

  test("pelanggan dipanggil sekali di dalam panggilan yang mengubah, dan hanya di situ", () => {
    const lihat = vi.fn(() => vfs.exists("/a/b/c"));
    const lepas = vfs.subscribe(lihat);
    vfs.writeText("/a/b/c", "1");
    expect(lihat.mock.results.map((r) => r.value)).toEqual([true]);
    vfs.fs.mkdirSync("/a/b", { recursive: true });
    vfs.fs.rmSync("/tidak-ada", { force: true });
    lepas();
    vfs.remove("/a");
    expect(lihat).toHaveBeenCalledTimes(1);
  });

  test("mount diganti utuh", () => {
    expect(vfs.readText("/__kwg__/klien/a/b.txt")).toBe("b");
    vfs.mount("/__kwg__/klien", { "c.txt": "c" });
    expect(vfs.listFiles("/__kwg__/klien")).toEqual(["c.txt"]);
  });

  test("fsProxy mengikuti sistem berkas yang aktif", () => {
    setActiveVfs(vfs);
    vfs.writeText("/satu", "1");
    const lain = new Vfs();
    expect(fsProxy.existsSync("/satu")).toBe(true);
    setActiveVfs(lain);
    expect(fsProxy.existsSync("/satu")).toBe(false);
  });
});

describe("perangkat di belakang workspace", () => {
  test("setiap perubahan sampai di perangkat dengan jalur relatif", () => {
    const { catatan } = pasangPerangkat(vfs);
    vfs.writeText(`${ROOT}/a/b`, "1");
    vfs.fs.mkdirSync(`${ROOT}/c`);
    vfs.fs.renameSync(`${ROOT}/a/b`, `${ROOT}/c/b`);
    vfs.fs.rmSync(`${ROOT}/c`, { recursive: true });
    vfs.remove(ROOT);
    vfs.writeText("/luar", "1");
    expect(catatan).toEqual(["write a/b", "mkdir c", "rename a/b c/b", "remove c", "remove ."]);
    expect(vfs.exists(ROOT)).toBe(true);
  });

  test("perubahan yang gagal di perangkat tidak terjadi di memori", () => {
    const { backend } = pasangPerangkat(vfs);
    vfs.writeText(`${ROOT}/a`, "lama");
    const gagal = () => {
      throw new Error("disk penuh");
    };
    vfs.setBackend({ ...backend, write: gagal, remove: gagal, rename: gagal });
    const lihat = vi.fn();
    vfs.subscribe(lihat);
    expect(() => vfs.writeText(`${ROOT}/a`, "baru")).toThrow("disk penuh");
    expect(() => vfs.remove(`${ROOT}/a`)).toThrow("disk penuh");
    expect(() => vfs.fs.renameSync(`${ROOT}/a`, `${ROOT}/b`)).toThrow("disk penuh");
    expect(vfs.readText(`${ROOT}/a`)).toBe("lama");
    expect(lihat).not.toHaveBeenCalled();
  });

  test("yang ditulis program lain dan belum terlihat tidak ditimpa", () => {
    const { berkas } = pasangPerangkat(vfs, { lama: "1", "node_modules/a": "3" });
    vfs.replaceTreeLazy(ROOT, [{ path: "lama", size: 1, mtime: 5 }], ["node_modules"]);
    berkas.set("lama", "lain");
    berkas.set("baru", "lain");
    for (const nama of ["lama", "baru"]) {
      expect(() => vfs.fs.writeFileSync(`${ROOT}/${nama}`, "x")).toThrow("berubah di perangkat");
    }
    vfs.fs.writeFileSync(`${ROOT}/node_modules/a`, "x");
    expect(Object.fromEntries(berkas)).toEqual({
      lama: "lain",
      baru: "lain",
      "node_modules/a": "x",
    });
  });

  test("pohon malas dibaca saat diperlukan, teks dan byte masing-masing dari perangkat", () => {
    const { catatan } = pasangPerangkat(vfs, { "a/x": "ÿ" });
    const entri = [
      { path: "a/x", size: 1, mtime: 5 },
      { path: "hilang", size: 9, mtime: 6 },
    ];
    vfs.replaceTreeLazy(ROOT, entri, ["a", "kosong"]);
    expect(catatan).toEqual([]);
    expect(vfs.fs.statSync(`${ROOT}/a/x`)).toMatchObject({ size: 1, mtimeMs: 5 });
    expect(vfs.readText(`${ROOT}/a/x`) + vfs.readText(`${ROOT}/a/x`)).toBe("ÿÿ");
    expect(vfs.fs.readFileSync(`${ROOT}/a/x`)).toEqual(new Uint8Array([0xff]));
    expect(() => vfs.readText(`${ROOT}/hilang`)).toThrow(
      expect.objectContaining({ code: "ENOENT" }),
    );
    expect(catatan).toEqual(["read a/x", "read hilang"]);
  });

  test("teks tetap di memori selama perangkat menunjukkan berkas yang sama", () => {
    const { catatan } = pasangPerangkat(vfs, { "a/lama": "1", "a/baru": "2" });
    const lama = { path: "a/lama", size: 1, mtime: 5 };
    vfs.replaceTreeLazy(ROOT, [lama, { path: "a/baru", size: 1, mtime: 5 }], ["a"]);
    for (const nama of ["a/lama", "a/baru"]) vfs.readText(`${ROOT}/${nama}`);
    vfs.writeText(`${ROOT}/sendiri`, "x");
    const sendiri = { path: "sendiri", size: 1, mtime: 7 };
    vfs.replaceTreeLazy(ROOT, [lama, { path: "a/baru", size: 1, mtime: 6 }, sendiri], ["a"]);
    const termuat = ["a/lama", "a/baru", "sendiri", "a", "tidak-ada"];
    expect(termuat.map((nama) => vfs.loadedText(`${ROOT}/${nama}`))).toEqual([
      "1",
      null,
      "x",
      null,
      null,
    ]);
    expect(catatan).toEqual(["read a/lama", "read a/baru", "write sendiri"]);
  });

  test("yang ditulis program lain sejak dilihat tidak ditimpa, dan pekerjaan diulang di atasnya", async () => {
    const { berkas } = pasangPerangkat(vfs, { a: "satu", b: "dua" });
    // Yang dibawa dari cadangan lebih tua daripada yang digantikannya.
    const daftar = ["a", "b"].map((path) => ({ path, size: 4, mtime: 9 }));
    vfs.replaceTreeLazy(ROOT, daftar, []);
    const [a, b, baru] = ["a", "b", "baru"].map((nama) => `${ROOT}/${nama}`);
    const terlihat = vfs.seen(a);
    berkas.set("a", "dari terminal");
    await expect(vfs.saveText(a, "punyaku", terlihat)).rejects.toMatchObject({ code: "CHANGED" });
    expect([berkas.get("a"), vfs.readText(a)]).toEqual(["dari terminal", "dari terminal"]);

    const awal: (string | null)[] = [];
    const tambahi = (jalur: string) =>
      vfs.editText(jalur, (teks) => {
        awal.push(teks);
        if (awal.length % 2 === 1) berkas.set(jalur.slice(ROOT.length + 1), "lebih cepat");
        return `${teks ?? ""}+`;
      });
    for (const jalur of [a, baru]) await tambahi(jalur);
    expect(awal).toEqual(["dari terminal", "lebih cepat", null, "lebih cepat"]);
    expect([berkas.get("a"), berkas.get("baru")]).toEqual(["lebih cepat+", "lebih cepat+"]);

    berkas.set("b", "dari terminal");
    for (const ganti of [
      () => vfs.rename(a, b),
      () => vfs.copy(a, b),
      () => vfs.writeText(b, "punyaku"),
    ]) {
      vfs.replaceTreeLazy(ROOT, daftar, []);
      expect(ganti).toThrow("berubah di perangkat");
      expect(berkas.get("b")).toBe("dari terminal");
    }
  });

  test("berkas dan tautannya satu teks, sampai salah satunya diganti", async () => {
    pasangPerangkat(vfs, { asli: "1", lain: "9" });
    const asli = { path: "asli", size: 1, mtime: 5 };
    const [jalur, lewat] = [`${ROOT}/asli`, `${ROOT}/alias`];
    vfs.replaceTreeLazy(ROOT, [{ ...asli, path: "alias", sameAs: "asli" }, asli], []);
    const tautan = () =>
      vfs.fs
        .readdirSync(ROOT, { withFileTypes: true })
        .filter((satu) => satu.isSymbolicLink())
        .map(({ name }) => name);
    expect([tautan(), vfs.mainName(lewat)]).toEqual([["alias"], jalur]);
    const terdengar: string[] = [];
    vfs.subscribe((berkas) => terdengar.push(...berkas.map(({ path }) => path)));
    await vfs.saveText(jalur, "2", vfs.seen(jalur));
    expect(vfs.readText(lewat)).toBe("2");
    expect(terdengar.sort()).toEqual([lewat, jalur]);
    vfs.remove(lewat);
    vfs.writeText(jalur, "3");
    expect(vfs.exists(lewat)).toBe(false);
    vfs.writeText(lewat, "4");
    expect([vfs.readText(jalur), vfs.mainName(lewat), tautan()]).toEqual(["3", lewat, []]);
  });

  test("pendengar tahu bila hanya satu berkas ditulis, tanpa folder yang baru", async () => {
    const terdengar: boolean[] = [];
    vfs.subscribe((_, satuBerkas) => terdengar.push(satuBerkas));
    vfs.writeText(`${ROOT}/a`, "1");
    await vfs.saveText(`${ROOT}/b`, "2", [NO_FILE]);
    vfs.writeText(`${ROOT}/c/d`, "3");
    vfs.remove(`${ROOT}/a`);
    expect(terdengar).toEqual([true, true, false, false]);
  });

  test("pendengar tahu berkas apa saja yang datang, berubah, dan pergi", async () => {
    pasangPerangkat(vfs, { "f/a": "1", "f/b": "2", c: "3" });
    const daftar = (...path: string[]) => path.map((satu) => ({ path: satu, size: 1, mtime: 5 }));
    vfs.replaceTreeLazy(ROOT, daftar("f/a", "f/b", "c"), ["f"]);
    let terdengar: string[] = [];
    vfs.subscribe((berkas) => {
      terdengar = berkas.map(({ path, kind }) => `${kind} ${path.slice(ROOT.length + 1)}`);
    });
    const sesudah = async (kerja: () => unknown) => {
      terdengar = [];
      await kerja();
      return terdengar.sort().join(", ");
    };
    const jalur = (nama: string) => `${ROOT}/${nama}`;
    expect([
      await sesudah(() => vfs.writeText(jalur("c"), "4")),
      await sesudah(() => vfs.saveText(jalur("baru/d"), "5", [NO_FILE])),
      await sesudah(() => vfs.makeFolder(jalur("g"), false)),
      await sesudah(() => vfs.rename(jalur("f"), jalur("g/f"))),
      await sesudah(() => vfs.rename(jalur("baru/d"), jalur("c"))),
      await sesudah(() => vfs.remove(jalur("g"))),
      await sesudah(() =>
        vfs.putTexts(
          new Map([
            [jalur("c"), "6"],
            [jalur("e"), "7"],
          ]),
        ),
      ),
    ]).toEqual([
      "changed c",
      "created baru/d",
      "",
      "created g/f/a, created g/f/b, deleted f/a, deleted f/b",
      "changed c, deleted baru/d",
      "deleted g/f/a, deleted g/f/b",
      "changed c, created e",
    ]);
    const dipindai = [...daftar("e"), { path: "h/i", size: 2, mtime: 6 }];
    vfs.replaceTreeLazy(ROOT, dipindai, ["h"]);
    expect(await sesudah(() => vfs.replaceTreeLazy(ROOT, dipindai, ["h"]))).toBe("");
    dipindai[1].mtime = 7;
    const lagi = [...dipindai.slice(1), ...daftar("e/j")];
    expect(await sesudah(() => vfs.replaceTreeLazy(ROOT, lagi, ["e", "h"]))).toBe(
      "changed h/i, created e/j, deleted e",
    );
  });

  test("isi folder berat selalu ditanyakan ke perangkat, dan tidak masuk daftar proyek", () => {
    const { catatan } = pasangPerangkat(vfs, { "dist/klien/a.js": "a", "dist/tautan": "" });
    vfs.replaceTreeLazy(ROOT, [{ path: "kosong/x", size: 1, mtime: 5 }], ["dist", "kosong"]);
    expect(vfs.fs.readdirSync(`${ROOT}/dist`)).toEqual(["klien", "tautan"]);
    expect(vfs.readText(`${ROOT}/dist/klien/a.js`)).toBe("a");
    expect(vfs.fs.statSync(`${ROOT}/dist/klien`).isDirectory()).toBe(true);
    expect(vfs.exists(`${ROOT}/dist/b.js`)).toBe(false);
    expect(() => vfs.fs.readdirSync(`${ROOT}/dist/hilang`)).toThrow(/^ENOENT/);
    const terdengar = vi.fn();
    vfs.subscribe(terdengar);
    vfs.writeText(`${ROOT}/dist/baru/b.js`, "b");
    expect(terdengar).not.toHaveBeenCalled();
    expect(vfs.readText(`${ROOT}/dist/baru/b.js`)).toBe("b");
    catatan.length = 0;
    expect([vfs.exists(`${ROOT}/kosong/a`), vfs.exists(`${ROOT}/lain/klien/a.js`)]).toEqual([
      false,
      false,
    ]);
    expect([vfs.listFiles(ROOT), vfs.listDirs(ROOT), catatan]).toEqual([
      ["kosong/x"],
      ["dist", "kosong"],
      [],
    ]);
  });

  test("folder yang menjadi folder berat, atau tidak lagi, tetap menunjukkan isinya", () => {
    const { backend } = pasangPerangkat(vfs, { "dist/a": "a" });
    vfs.replaceTreeLazy(ROOT, [], ["dist"]);
    vfs.fs.renameSync(`${ROOT}/dist`, `${ROOT}/hasil`);
    vfs.setBackend({ ...backend, list: () => [{ name: "a", kind: "file", size: 1, mtime: 5 }] });
    expect(vfs.fs.readdirSync(`${ROOT}/hasil`)).toEqual(["a"]);
    vfs.writeText(`${ROOT}/dist.baru/b`, "b");
    vfs.fs.renameSync(`${ROOT}/dist.baru`, `${ROOT}/dist`);
    expect([vfs.listFiles(ROOT), vfs.fs.readdirSync(`${ROOT}/dist`)]).toEqual([[], ["a"]]);
    expect(() => vfs.fs.renameSync(`${ROOT}/hasil`, `${ROOT}/dist`)).toThrow(/^ENOTEMPTY/);
  });

  test("isi nyata sebuah folder memuat juga yang tidak terdaftar", () => {
    pasangPerangkat(vfs, { "a/x": "", "a/tautan": "" });
    vfs.replaceTreeLazy(ROOT, [{ path: "a/x", size: 1, mtime: 5 }], ["a"]);
    expect(vfs.fs.readdirSync(`${ROOT}/a`)).toEqual(["x"]);
    expect(vfs.realEntries(`${ROOT}/a`).map((e) => [e.name, e.isSymbolicLink()])).toEqual([
      ["tautan", true],
      ["x", false],
    ]);
  });

  test("berkas disalin di perangkat, apa pun isinya, juga menggantikan yang ada", () => {
    const { catatan } = pasangPerangkat(vfs, { foto: "\xff\0" });
    vfs.replaceTreeLazy(ROOT, [{ path: "foto", size: 2, mtime: 5 }], []);
    vfs.fs.copyFileSync(`${ROOT}/foto`, `${ROOT}/salinan`);
    expect(vfs.readBytes(`${ROOT}/salinan`)).toEqual(new Uint8Array([0xff, 0]));
    vfs.writeText(`${ROOT}/teks`, "lama");
    for (const ke of ["teks", "foto"]) vfs.fs.copyFileSync(`${ROOT}/foto`, `${ROOT}/${ke}`);
    expect(vfs.readBytes(`${ROOT}/teks`)).toEqual(new Uint8Array([0xff, 0]));
    expect(catatan).toEqual(["copy foto salinan", "write teks", "copy foto teks"]);
  });

  test("workspace tidak dipindahkan, dan tidak ada yang melintasi batasnya", () => {
    const { catatan } = pasangPerangkat(vfs);
    vfs.writeText(`${ROOT}/a`, "1");
    vfs.writeText("/luar", "1");
    for (const [dari, ke] of [
      [ROOT, "/arsip"],
      [`${ROOT}/a`, "/a"],
      ["/luar", `${ROOT}/luar`],
    ]) {
      expect(() => vfs.fs.renameSync(dari, ke)).toThrow(/workspace/);
    }
    expect(catatan).toEqual(["write a"]);
  });
});
