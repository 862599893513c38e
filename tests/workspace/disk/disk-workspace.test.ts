// @test long
import {
  chmodSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { NO_FILE, signOfText, WHATEVER } from "../../../src/platform/file-base.ts";
import type { DiskWorkspace } from "../../../src/workspace/disk/disk-workspace.ts";
import { buildHost, Host, temporaryFolder } from "../../device/host.ts";
import { openPage } from "../../platform/page.ts";

const SEED = {
  data: { files: { "a.txt": "satu", "b/c.txt": "dua" }, dirs: ["b"] },
  name: "contoh",
};
const data = temporaryFolder();
const base = join(data, "documents", "kawung-ide");
const root = join(base, "workspace");
let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let Workspace: typeof DiskWorkspace;
let disk: DiskWorkspace;

beforeAll(async () => {
  built = await buildHost();
  host = await Host.start(built.programs, data);
  await openPage(host);
  Workspace = (await import("../../../src/workspace/disk/disk-workspace.ts")).DiskWorkspace;
});
afterAll(async () => {
  await host.stop();
  built.remove();
});
beforeEach(async () => {
  rmSync(base, { recursive: true, force: true });
  await load();
});

function load() {
  disk = new Workspace();
  return disk.loadOrInitialize({ legacy: null, seed: SEED });
}

const index = () => disk.scanIndex(disk.root, { collapseHeavy: true });
const metaName = () => JSON.parse(readFileSync(join(base, "workspace.meta.json"), "utf8"));

describe("an ordinary start", () => {
  it("finds without blocking the page what a careful one finds", async () => {
    const next = new Workspace();
    expect(await next.fetchWhole()).toEqual(await load());
    expect(await next.fetchChanges()).toBeNull();
  });

  it("makes the first project like a careful one, and none beside what is there", async () => {
    rmSync(base, { recursive: true });
    const { index, ...first } = (await new Workspace().fetchFirst(SEED)) ?? {};
    expect(first).toEqual({ name: SEED.name, source: "seed", notes: [] });
    expect(index).toEqual((await load()).index);
    expect(readdirSync(base).sort()).toEqual(["workspace", "workspace.meta.json"]);
    expect(await new Workspace().fetchFirst(SEED)).toBeNull();
  });

  it.each<[string, () => void]>([
    ["a swap that broke off", () => mkdirSync(join(base, "previous-1-1-1"))],
    ["a write that broke off", () => writeFileSync(join(root, "b/.kwg-tmp-1"), "")],
    ["a damaged meta file", () => writeFileSync(join(base, "workspace.meta.json"), "{")],
    ["a missing project", () => rmSync(root, { recursive: true })],
    ["an empty device", () => rmSync(base, { recursive: true })],
  ])("leaves %s to the careful one", async (_name, harm) => {
    harm();
    expect(await new Workspace().fetchWhole()).toBeNull();
  });
});

it("lists one folder as it is, also one that scans don't enter", () => {
  disk.writeFile("node_modules/x/y.js", "1", [WHATEVER]);
  symlinkSync("x", join(root, "node_modules/z"));
  const kinds = disk.listFolder("node_modules")?.map(({ name, kind }) => `${name} ${kind}`);
  expect(kinds?.sort()).toEqual(["x dir", "z symlink"]);
  expect([disk.listFolder("tidak-ada"), disk.listFolder("a.txt")]).toEqual([null, null]);
});

describe("single files", () => {
  it("are written with missing folders, and tell their new fingerprint", () => {
    expect(disk.rootPath).toBe(root);
    const status = disk.writeFile("d/e/f.txt", "tiga €", [WHATEVER]);
    expect(readFileSync(join(root, "d/e/f.txt"), "utf8")).toBe("tiga €");
    expect(disk.fingerprint("d/e/f.txt")).toEqual(status);
    expect(status.size).toBe(8);
    expect(disk.fingerprint("tidak-ada")).toBeNull();
  });

  it("keep their mode when they are written", () => {
    chmodSync(join(root, "a.txt"), 0o750);
    disk.writeFile("a.txt", "baru", [WHATEVER]);
    expect(statSync(join(root, "a.txt")).mode & 0o777).toBe(0o750);
  });

  it("are not written over when they are new to the app", async () => {
    symlinkSync("tidak-ada", join(root, "tautan"));
    for (const path of ["a.txt", "tautan"]) {
      expect(() => disk.writeFile(path, "baru", [NO_FILE])).toThrow("sudah ada di perangkat");
      await expect(disk.saveFile(path, "baru", [NO_FILE])).rejects.toThrow(
        "sudah ada di perangkat",
      );
    }
    expect(disk.readFileState("a.txt")).toEqual({ kind: "text", text: "satu" });
  });

  it("are not reached through a link that leads outside", () => {
    symlinkSync(data, join(root, "keluar"));
    expect(() => disk.writeFile("keluar/x.txt", "x", [WHATEVER])).toThrow(
      "di luar folder aplikasi",
    );
    expect(() => disk.mkdir("keluar/x")).toThrow("di luar folder aplikasi");
    expect(() => disk.deletePath("keluar/records")).toThrow("di luar folder aplikasi");
    expect(existsSync(join(data, "records"))).toBe(true);
    disk.deletePath("keluar");
    expect(existsSync(join(data, "records"))).toBe(true);
    expect(lstatSync(join(root, "keluar"), { throwIfNoEntry: false })).toBeUndefined();
  });

  it("that are no text are told apart, and travel with one unit per byte", () => {
    writeFileSync(join(root, "biner"), Uint8Array.of(0xff, 0xfe, 0x80));
    writeFileSync(join(root, "bom.txt"), "\ufeffa");
    writeFileSync(join(root, "besar"), "x".repeat(2 * 1024 * 1024 + 1));
    expect(disk.readTextForVfs("biner")).toBe("\xff\xfe\x80");
    expect(disk.readTextForVfs("bom.txt")).toBe("\ufeffa");
    expect(disk.readTextForVfs("tidak-ada")).toBeNull();
    expect(disk.readFileState("biner")).toEqual({ kind: "binary", size: 3 });
    expect(disk.readFileState("besar")).toEqual({ kind: "binary", size: 2 * 1024 * 1024 + 1 });
    expect(disk.readFileState("a.txt")).toEqual({ kind: "text", text: "satu" });
    expect(disk.readFileState("b")).toEqual({ kind: "missing" });
  });

  it("are copied, renamed and deleted", async () => {
    disk.copyPath("a.txt", "x/a.txt");
    expect(() => disk.copyPath("a.txt", "b")).toThrow("b sudah ada.");
    expect(() => disk.copyPath("b", "z")).toThrow("Berkas tidak ditemukan: b");
    expect(() => disk.renamePath("x/a.txt", "a.txt")).toThrow("sudah ada");
    disk.renamePath("x/a.txt", "a.txt", [signOfText("satu")]);
    disk.renamePath("b", "y/b");
    expect(() => disk.renamePath("y", "x")).toThrow("sudah ada");
    expect(() => disk.renamePath("b", "z")).toThrow("Berkas tidak ditemukan: b");
    disk.deletePath("y/b");
    disk.deletePath("y/b");
    expect(await index()).toMatchObject({ entries: [{ path: "a.txt" }], dirs: ["x", "y"] });
  });

  it("are not replaced by a link to themselves, nor by their own copy", () => {
    symlinkSync("a.txt", join(root, "tautan"));
    const whatever = [WHATEVER];
    for (const replace of [
      () => disk.renamePath("tautan", "a.txt", whatever),
      () => disk.copyPath("tautan", "a.txt", whatever),
    ]) {
      expect(replace).toThrow(/sama|sudah ada/);
    }
    expect(lstatSync(join(root, "a.txt")).isFile()).toBe(true);
    expect(disk.readFileState("a.txt")).toEqual({ kind: "text", text: "satu" });
  });

  it.each(["a/../b", "/a", ""])("are never written to %j", (path) => {
    expect(() => disk.writeFile(path, "x", [WHATEVER])).toThrow("Jalur tidak valid");
  });
});

describe("a missing root", () => {
  it("comes back from the old tree of a broken swap before anything is written", async () => {
    for (const write of [
      () => disk.writeFile("baru.txt", "x", [WHATEVER]),
      () => disk.mkdir("baru.txt"),
      () => disk.importTree("baru.txt", {}),
    ]) {
      renameSync(root, join(base, "previous-a-1-1"));
      await write();
      expect(readdirSync(root).sort()).toEqual(["a.txt", "b", "baru.txt"]);
      disk.deletePath("baru.txt");
    }
  });

  it("is made anew when there is no old tree", () => {
    rmSync(root, { recursive: true });
    disk.writeFile("a.txt", "x", [WHATEVER]);
    expect(readdirSync(root)).toEqual(["a.txt"]);
  });
});

describe("scans", () => {
  it("list the tree, and say what they leave out and why", async () => {
    mkdirSync(join(root, "node_modules/x"), { recursive: true });
    writeFileSync(join(root, "node_modules/x/y.js"), "");
    writeFileSync(join(root, "README"), "1234");
    writeFileSync(join(root, "readme"), "");
    writeFileSync(Buffer.concat([Buffer.from(`${root}/`), Buffer.of(0xe9)]), "");
    symlinkSync(join(root, "b"), join(root, "tautan"));
    symlinkSync("/etc/passwd", join(root, "sandi"));
    const folded = await index();
    expect(folded.entries.map(({ path }) => path)).toEqual(["a.txt", "b/c.txt", "readme"]);
    expect(folded.dirs).toEqual(["b", "node_modules"]);
    expect(folded.totalBytes).toBe(7);
    expect(Object.fromEntries(folded.skipped.map(({ path, reason }) => [path, reason]))).toEqual({
      README: expect.stringContaining("duplikat"),
      "\ufffd": expect.stringContaining("tidak valid"),
      tautan: expect.stringContaining("tidak diikuti"),
      sandi: expect.stringContaining("ke luar"),
      node_modules: expect.stringContaining("namanya"),
    });
    expect((await disk.scanIndex()).entries.map(({ path }) => path)).toContain(
      "node_modules/x/y.js",
    );
  });

  it("end at 128 levels", async () => {
    const folder = Array(127).fill("d").join("/");
    mkdirSync(join(root, folder, "d"), { recursive: true });
    writeFileSync(join(root, folder, "dalam.txt"), "");
    const { entries, dirs, skipped } = await index();
    expect(entries.some(({ path }) => path === `${folder}/dalam.txt`)).toBe(true);
    expect(dirs).toContain(folder);
    expect(skipped).toEqual([
      { path: `${folder}/d`, reason: "folder lebih dalam dari 128 tingkat" },
    ]);
    expect(await disk.fetchChanges()).toBeNull();
  });

  it("fail when the root cannot be listed, instead of showing an empty workspace", async () => {
    const unreadable = [{ path: "", children: [], error: "izin ditolak." }];
    const tree = vi.spyOn(disk.root, "fetchTree").mockResolvedValue(unreadable);
    await expect(index()).rejects.toThrow("folder tidak dapat dibaca: izin ditolak.");
    await expect(disk.fetchChanges()).rejects.toThrow("folder tidak dapat dibaca");
    tree.mockRestore();

    // A root that is a link out of the app's folder: unreadable also for the superuser.
    rmSync(root, { recursive: true });
    symlinkSync("/etc", root);
    await expect(index()).rejects.toThrow("di luar folder aplikasi");
    rmSync(root);
  });

  it("see what others have changed, but neither links, case twins nor their own writes", async () => {
    symlinkSync(join(root, "b"), join(root, "tautan"));
    writeFileSync(join(root, "README"), "");
    writeFileSync(join(root, "readme"), "");
    expect(await disk.fetchChanges()).not.toBeNull();
    await index();
    expect(await disk.fetchChanges()).toBeNull();

    disk.writeFile("a.txt", "baru", [WHATEVER]);
    disk.writeFile("x/y/z.txt", "baru", [WHATEVER]);
    disk.writeFile("dist/manifest.json", "{}", [WHATEVER]);
    disk.writeFile("tautan/lewat.txt", "x", [WHATEVER]);
    disk.mkdir("kosong/dalam");
    disk.copyPath("a.txt", "salinan.txt");
    disk.deletePath("b/lewat.txt");
    disk.deletePath("x/y");
    expect(await disk.fetchChanges()).toBeNull();

    writeFileSync(join(root, "b/c.txt"), "DUA");
    expect(await disk.fetchChanges()).not.toBeNull();
  });
});

describe("whole trees", () => {
  it("replace the workspace only when they are what was planned", async () => {
    const { staging, id } = await disk.createStaging();
    writeFileSync(join(staging.path, "x"), "123");
    await expect(
      disk.commitStaging(staging, id, "impor", { count: 1, totalBytes: 4 }),
    ).rejects.toThrow(
      "staging berisi 1 berkas/3 byte, rencana 1 berkas/4 byte. Workspace lama tidak berubah.",
    );
    const binary = { files: { "a.txt": "a\0" }, dirs: [] };
    await expect(disk.commitTree(binary, "biner")).rejects.toThrow(
      "Verifikasi staging gagal: a.txt (berkas biner/bukan UTF-8",
    );
    await expect.poll(() => readdirSync(base).sort()).toEqual(["workspace", "workspace.meta.json"]);
    expect(await load()).toMatchObject({ name: "contoh", source: "disk", notes: [] });

    const next = await disk.createStaging();
    writeFileSync(join(next.staging.path, "x"), "123");
    const plan = { count: 1, totalBytes: 3 };
    expect(await disk.commitStaging(next.staging, next.id, "impor", plan)).toEqual([]);
    expect(metaName()).toMatchObject({ versi: 2, namaWorkspace: "impor", generation: next.id });
    expect(readdirSync(root)).toEqual(["x"]);
  });

  it("leave the old one in its place when they vanish on the way there", async () => {
    const before = readdirSync(root);
    const { staging, id } = await disk.createStaging();
    writeFileSync(join(staging.path, "x"), "123");
    const move = staging.moveLater.bind(staging);
    staging.moveLater = (target) => {
      rmSync(staging.path, { recursive: true });
      return move(target);
    };
    const plan = { count: 1, totalBytes: 3 };
    await expect(disk.commitStaging(staging, id, "impor", plan)).rejects.toThrow();
    expect(readdirSync(root)).toEqual(before);
  });

  it("are added as new folders", async () => {
    await disk.importTree("proyek", { "a/b.txt": "x" }, ["kosong"]);
    expect(readdirSync(join(root, "proyek")).sort()).toEqual(["a", "kosong"]);
    for (const name of ["proyek", "a.txt"]) {
      await expect(disk.importTree(name, {})).rejects.toThrow(`Folder ${name} sudah ada.`);
    }
    await expect(disk.importTree("Proyek", {})).rejects.toThrow("Folder proyek sudah ada.");
    await expect(disk.importTree("a/b", {})).rejects.toThrow("Nama proyek tidak valid: a/b");
    expect(readdirSync(base).sort()).toEqual(["workspace", "workspace.meta.json"]);
  });

  it("go at a reset, but the backups stay", async () => {
    mkdirSync(join(base, "backups"));
    for (const name of ["staging-a-1-1", "previous-a-1-1"]) mkdirSync(join(base, name));
    writeFileSync(join(base, "commit-a-1-1.json"), "{}");
    symlinkSync("tidak-ada", join(root, "menggantung"));
    writeFileSync(Buffer.concat([Buffer.from(`${root}/`), Buffer.of(0xe9)]), "");
    disk.clearContents();
    expect(readdirSync(root)).toEqual([]);
    await disk.clearAll();
    expect(readdirSync(base)).toEqual(["backups"]);
  });
});

describe("recovery", () => {
  /** Old trees go in the background. */
  const beside = () => readdirSync(base).filter((name) => !name.startsWith("workspace"));
  const mark = (generation: string, phase: string, namaWorkspace = generation, size = 0) =>
    writeFileSync(
      join(base, `commit-${generation}.json`),
      JSON.stringify({ namaWorkspace, generation, phase }).padEnd(size),
    );
  /** Later than any real id of these tests. */
  const LATE = "zzzzzzzz-1-1";
  const LATER = "zzzzzzzz-a-1";
  const LATEST = "zzzzzzzz-10-1";

  it.each<[string, () => void, string]>([
    ["swapped, not named", () => mark(LATE, "swapped"), LATE],
    [
      "swapped, the marker not yet rewritten",
      () => {
        mark(LATE, "prepared");
        mkdirSync(join(base, `previous-${LATE}`));
      },
      LATE,
    ],
    [
      "not swapped",
      () => {
        mark(LATE, "prepared");
        mkdirSync(join(base, `staging-${LATE}`));
      },
      "contoh",
    ],
    [
      "several markers",
      () => {
        mark(LATER, "swapped");
        mark(LATEST, "swapped");
        mark(LATE, "swapped");
      },
      LATEST,
    ],
    ["a marker older than the meta file", () => mark("a-1-1", "swapped"), "contoh"],
    ["a marker that is too large", () => mark(LATE, "swapped", LATE, 65537), "contoh"],
    [
      "a marker of another name",
      () => {
        mark(LATE, "swapped");
        renameSync(join(base, `commit-${LATE}.json`), join(base, `commit-${LATER}.json`));
      },
      "contoh",
    ],
  ])("%s: the workspace gets its right name", async (_name, prepare, name) => {
    prepare();
    expect(await load()).toMatchObject({ name, notes: [] });
    await expect.poll(beside).toEqual([]);
  });

  it("tries again at the next start when the name could not be written", async () => {
    mark(LATE, "swapped");
    mkdirSync(join(base, `previous-${LATE}`));
    const meta = join(base, "workspace.meta.json");
    rmSync(meta);
    mkdirSync(meta);
    const { name, notes } = await load();
    expect(name).toBe(LATE);
    expect(notes).toEqual([expect.stringContaining("penanda dipertahankan")]);
    rmSync(meta, { recursive: true });
    expect(await load()).toMatchObject({ name: LATE, notes: [] });
    await expect.poll(beside).toEqual([]);
  });

  it("takes the latest of several old trees", async () => {
    rmSync(root, { recursive: true });
    for (const generation of [LATER, LATEST, LATE]) {
      mkdirSync(join(base, `previous-${generation}`));
      writeFileSync(join(base, `previous-${generation}`, generation), "");
    }
    expect((await load()).notes).toEqual([
      "Workspace dipulihkan dari salinan sebelum commit yang terputus.",
    ]);
    expect(readdirSync(root)).toEqual([LATEST]);
  });

  it("takes the tree of the last commit also when the clock was set back", async () => {
    const older = metaName().generation;
    const clock = vi.spyOn(Date, "now").mockReturnValue(1000);
    await load();
    const { id } = await disk.createStaging();
    clock.mockRestore();
    // The commit breaks off, and beside it lies an older tree that could not be deleted.
    renameSync(root, join(base, `previous-${id}`));
    mkdirSync(join(base, `previous-${older}`));
    await load();
    expect(readdirSync(root).sort()).toEqual(["a.txt", "b"]);
  });

  it("keeps a copy of a meta file that it cannot read", async () => {
    writeFileSync(join(base, "workspace.meta.json"), "{rusak");
    const { name, notes } = await load();
    expect(name).toBe("Workspace");
    expect(notes).toEqual([expect.stringContaining("Meta workspace rusak")]);
    const [backup = ""] = readdirSync(join(base, "backups"));
    expect(readFileSync(join(base, "backups", backup), "utf8")).toBe("{rusak");
  });

  it("removes temporary files, but not those of packages", async () => {
    mkdirSync(join(root, "node_modules"));
    for (const folder of ["", "b", "node_modules"]) {
      writeFileSync(join(root, folder, ".kwg-tmp-x"), "");
    }
    await load();
    expect(existsSync(join(root, ".kwg-tmp-x"))).toBe(false);
    expect(readdirSync(join(root, "b"))).toEqual(["c.txt"]);
    expect(existsSync(join(root, "node_modules/.kwg-tmp-x"))).toBe(true);
  });
});

describe("watching", () => {
  it("tells of changes by others until it is removed", async () => {
    let changes = 0;
    const watch = disk.watch(() => changes++, ["b", "node_modules"]);
    // The watch is set up behind the call's back.
    await expect
      .poll(() => {
        writeFileSync(join(root, "b/c.txt"), String(Math.random()));
        return changes;
      })
      .toBeGreaterThan(0);
    watch.remove();
    const before = changes;
    let others = 0;
    const other = disk.watch(() => others++, ["b"]);
    await expect
      .poll(() => {
        writeFileSync(join(root, "b/c.txt"), String(Math.random()));
        return others;
      })
      .toBeGreaterThan(0);
    other.remove();
    expect(changes).toBe(before);
  });
});
