// @test browser
/** Projects on their way between the app and folders of the device, byte for byte. */
import { execFileSync, spawnSync } from "node:child_process";
import {
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { bacaDirektoriZip, ekstrak, isiCocok } from "../../src/host/zip-directory.ts";
import { temporaryFolder } from "../device/host.ts";
import type {} from "./pages/whole-app.ts";
import { openRealApp, type RealApp } from "./real-app.ts";

declare global {
  interface Window {
    /** A folder of the browser's own storage, which the folder chooser gives. */
    device: FileSystemDirectoryHandle;
  }
}

let app: RealApp;
beforeAll(async () => {
  app = await openRealApp(() => {
    Object.assign(window, { showDirectoryPicker: async () => window.device });
  });
}, 90_000);
afterAll(() => app.close());

/** Every path below the folder, with the content of files. */
function treeOf(folder: string): Map<string, string> {
  const names = readdirSync(folder, { recursive: true, encoding: "utf8" }).sort();
  return new Map(
    names.map((name) => {
      const path = join(folder, name);
      return [name, lstatSync(path).isDirectory() ? "/" : readFileSync(path, "base64")];
    }),
  );
}

function writeTree(files: Record<string, string | Uint8Array>): void {
  rmSync(app.root, { recursive: true, force: true });
  mkdirSync(app.root);
  for (const [name, content] of Object.entries(files)) {
    const path = join(app.root, name);
    mkdirSync(name.endsWith("/") ? path : dirname(path), { recursive: true });
    if (!name.endsWith("/")) writeFileSync(path, content);
  }
}

const openFolder = (name: string) =>
  app.page.evaluate(async (folder) => {
    const storage = await navigator.storage.getDirectory();
    window.device = await storage.getDirectoryHandle(folder, { create: true });
  }, name);

const BYTES = Uint8Array.from({ length: 3_000_000 }, (_, i) => (i * 7919) >> 3);
function largeProject(): Record<string, string | Uint8Array> {
  const files: Record<string, string | Uint8Array> = {
    "rute.kwg": "",
    "kosong.txt": "",
    "folder kosong/": "",
    ".git/objects/ab/cdef": BYTES.subarray(0, 5000),
    ".env": "A=1\r\n",
    "data/utama.sqlite": BYTES.subarray(0, 4096),
    "data/utama.sqlite-journal": BYTES.subarray(0, 512),
    "gambar/besar.png": BYTES,
    "é/日本語 🙂.indo": "konsol.catat(1);",
  };
  for (let i = 0; i < 2000; i++)
    files[`modul ${i % 40}/b${i}.indo`] = `tetap a = ${i};\n`.repeat(i % 30);
  return files;
}

const exportFolder = () =>
  app.page.evaluate(async () => {
    const disk = window.app.workspace.getDiskWorkspace();
    return disk && window.app.exportDeviceFolder(disk.root, { confirm: async () => true });
  });
const importFolder = () =>
  app.page.evaluate(() => window.app.importFolderWithConfirm({ confirm: async () => true }));
const exportZip = () =>
  app.page.evaluate(async () => {
    const disk = window.app.workspace.getDiskWorkspace();
    let lastPhase = "";
    const result =
      disk &&
      (await window.app.exportWorkspaceZip(disk.root, "Toko Kopi é", {
        confirm: async () => true,
        onProgress: ({ phase }) => {
          lastPhase = phase;
        },
      }));
    return { ...result, lastPhase };
  });

/** A file of the opened folder. */
const readDevice = async (name: string) => {
  const base64 = await app.page.evaluate(async (path) => {
    const file = await (await window.device.getFileHandle(path)).getFile();
    return new Promise<string>((resolve) => {
      const reader = new FileReader();
      reader.onload = () => resolve(String(reader.result).split(",")[1]);
      reader.readAsDataURL(file);
    });
  }, name);
  return Buffer.from(base64, "base64");
};

/** Like `treeOf`, for what lies in the archive's one folder. */
function unpack(archive: Buffer): Map<string, string> {
  const directory = bacaDirektoriZip(archive);
  if (!directory.ok) throw new Error(directory.pesan);
  const entries = directory.entri.map((entry) => {
    const path = entry.nama.slice(entry.nama.indexOf("/") + 1);
    if (path.endsWith("/")) return [path.slice(0, -1), "/"] as const;
    const content = ekstrak(archive, entry);
    if (!content || !isiCocok(entry, content)) throw new Error(`${path} is damaged`);
    return [path, Buffer.from(content).toString("base64")] as const;
  });
  return new Map(entries.sort(([a], [b]) => (a < b ? -1 : 1)));
}

test("a project of two thousand files comes back byte for byte, by folder and by ZIP", async () => {
  writeTree(largeProject());
  const before = treeOf(app.root);
  // A crash has left it beside an older copy.
  await openDeviceFolder("cadangan", { "data/utama.sqlite-wal": "lama" });
  expect(await exportFolder()).toMatchObject({ ok: true, count: 2008 });
  expect(await exportZip()).toMatchObject({
    ok: true,
    count: 2008,
    fileName: "Toko-Kopi-e.zip",
    lastPhase: "mengemas",
  });
  const archive = await readDevice("Toko-Kopi-e.zip");
  await app.page.evaluate(() => window.device.removeEntry("Toko-Kopi-e.zip"));
  expect(unpack(archive)).toEqual(before);
  if (spawnSync("unzip", ["-v"]).status === 0) {
    const folder = temporaryFolder();
    writeFileSync(join(folder, "toko.zip"), archive);
    execFileSync("unzip", ["-q", "toko.zip"], { cwd: folder });
    expect(treeOf(join(folder, "Toko-Kopi-e"))).toEqual(before);
  }

  writeTree({ "lain.txt": "" });
  expect(await importFolder()).toMatchObject({ ok: true, name: "cadangan", count: 2008 });
  expect(treeOf(app.root)).toEqual(before);
}, 300_000);

const OLD = { "a.txt": "lama", "b/c.txt": "lama" };
const NEW = { "a.txt": "baru", "d/e.txt": "baru" };
const OLD_TREE = new Map([...Object.entries(OLD).map(encode), ["b", "/"]]);
const NEW_TREE = new Map([...Object.entries(NEW).map(encode), ["d", "/"]]);
function encode([name, text]: [string, string]): [string, string] {
  return [name, btoa(text)];
}

/** Makes the folder that the chooser gives. */
async function openDeviceFolder(name: string, files: Record<string, string>): Promise<void> {
  await openFolder(name);
  await app.page.evaluate(async (texts) => {
    for (const [path, text] of Object.entries(texts)) {
      const names = path.split("/");
      const file = names.pop() ?? "";
      let folder = window.device;
      for (const part of names) folder = await folder.getDirectoryHandle(part, { create: true });
      const handle = await folder.getFileHandle(file, { create: true });
      const stream = await handle.createWritable();
      await stream.write(text);
      await stream.close();
    }
  }, files);
}

/** What stands beside the workspace: copies that were not thrown away. */
const leftovers = () =>
  readdirSync(dirname(app.root)).filter((name) => name.startsWith("staging-"));
const state = () =>
  app.page.evaluate(() => {
    const { workspaceName, trusted } = window.app.workspace.getState();
    return { name: workspaceName, trusted };
  });
const press = (name: string) => app.page.getByRole("button", { name, exact: true }).tap();

// Every single step is tried where no browser has to start again each time.
test.each([
  ["writes the new files", { path: "/d/" }, false],
  ["puts the new tree in its place", { call: "renameSync", path: "/staging-" }, false],
  ["throws the old tree away", { call: "renameSync", path: "/previous-" }, true],
])(
  "a host killed while it %s leaves a whole project, a new one untrusted",
  async (_, at, isNew) => {
    writeTree(OLD);
    await app.page.evaluate(() => window.app.workspace.trustWorkspace());
    await openDeviceFolder("baru", NEW);
    writeFileSync(app.faults, JSON.stringify({ kill: 1, ...at }));
    const result = await importFolder();
    rmSync(app.faults);
    await app.restart();
    expect({ ...(await state()), tree: treeOf(app.root) }).toMatchObject({
      trusted: !isNew,
      tree: isNew ? NEW_TREE : OLD_TREE,
    });
    if (!isNew)
      expect(result).toMatchObject({ message: expect.stringContaining("tidak menjawab") });
  },
);

test("an import that fails or is refused costs nothing and leaves nothing behind", async () => {
  writeTree(OLD);
  await openDeviceFolder("contoh-proyek", NEW);
  writeFileSync(app.faults, JSON.stringify({ call: "writeFileSync", code: "ENOSPC", path: "/d/" }));
  const full = await importFolder();
  rmSync(app.faults);
  expect(full).toEqual({ ok: false, message: expect.stringContaining("ruang penyimpanan") });

  await app.page.evaluate(() => window.app.workspace.setTerminalSessionRunning(true));
  const refused = await importFolder();
  await app.page.evaluate(() => window.app.workspace.setTerminalSessionRunning(false));
  expect(refused).toMatchObject({ message: expect.stringContaining("Terminal sistem masih") });

  const gate = { ok: false, cancelled: true, message: "Terminal tetap berjalan." } as const;
  const keepingTerminal = app.page.evaluate((refusal) => {
    const confirm = () => Promise.reject(new Error("asked about a folder"));
    return window.app.importFolderWithConfirm({ confirm, preflight: async () => refusal });
  }, gate);
  expect(await keepingTerminal).toEqual(gate);

  await openDeviceFolder("Camera", { "IMG_1.jpg": "" });
  const photos = { ok: false, message: expect.stringContaining("tidak ada berkas proyek") };
  expect(await importFolder()).toEqual(photos);

  expect(treeOf(app.root)).toEqual(OLD_TREE);
  await expect.poll(leftovers).toEqual([]);
});

test("an import can be cancelled until the old project gives way", async () => {
  writeTree(OLD);
  await openDeviceFolder("contoh-proyek", NEW);
  const importUntil = (last: string) =>
    app.page.evaluate((last) => {
      const stop = new AbortController();
      Object.assign(window, { stop });
      const onProgress = ({ phase }: { phase: string }) => phase === last && stop.abort();
      const confirm = async () => true;
      return window.app.importFolderWithConfirm({ signal: stop.signal, onProgress, confirm });
    }, last);
  await app.page.evaluate(() => window.app.workspace.trustWorkspace());
  const before = await state();
  const cancelled = {
    ok: false,
    cancelled: true,
    message: "Impor dibatalkan. Workspace lama tidak berubah.",
  };
  for (const phase of ["menyalin", "selesai"]) expect(await importUntil(phase)).toEqual(cancelled);
  // The last thing that is written before.
  await app.page.route(/upload\?.*commit-/, async (route) => {
    await app.page.evaluate("stop.abort()");
    await route.continue();
  });
  expect(await importUntil("-")).toEqual(cancelled);
  await app.page.unroute(/upload\?.*commit-/);
  expect([await state(), treeOf(app.root)]).toEqual([before, OLD_TREE]);
  await expect.poll(leftovers).toEqual([]);
});

test("what was written since the user's answer is not lost without another question", async () => {
  writeTree(OLD);
  await openDeviceFolder("contoh-proyek", NEW);
  const importAndWrite = () =>
    app.page.evaluate(() =>
      window.app.importFolderWithConfirm({
        confirm: async () => true,
        onProgress: ({ phase }) => {
          if (phase !== "selesai") return;
          window.app.workspace.getDiskWorkspace()?.writeFile("tadi.txt", "", ["-"]);
        },
      }),
    );
  const kept = importAndWrite();
  await app.page.getByText("Workspace berubah selama impor").waitFor();
  await press("Batal");
  expect(await kept).toMatchObject({ cancelled: true });
  expect(treeOf(app.root).has("tadi.txt")).toBe(true);

  rmSync(join(app.root, "tadi.txt"));
  const replaced = importAndWrite();
  await press("Ganti workspace");
  // The example's own name would make it trusted.
  expect(await replaced).toMatchObject({ ok: true, name: "contoh-proyek-impor" });
  expect([treeOf(app.root), (await state()).trusted]).toEqual([NEW_TREE, false]);
  await expect.poll(leftovers).toEqual([]);
});

test("one transfer waits for the other, and the page asks before it closes", async () => {
  const answers = await app.page.evaluate(async () => {
    const disk = window.app.workspace.getDiskWorkspace();
    if (!disk) return null;
    const isHeld = () => !dispatchEvent(new Event("beforeunload", { cancelable: true }));
    let during: unknown[] = [];
    const confirm = async () => {
      const second = await window.app.importFolderWithConfirm({ confirm: async () => true });
      during = [second, isHeld()];
      return false;
    };
    const first = await window.app.exportDeviceFolder(disk.root, { confirm });
    return [first, ...during, isHeld()];
  });
  expect(answers).toEqual([
    expect.objectContaining({ cancelled: true }),
    { ok: false, message: expect.stringContaining("Ekspor folder masih berjalan") },
    true,
    false,
  ]);
});

/** All files below the opened folder, with their texts. */
const deviceTexts = () =>
  app.page.evaluate(async () => {
    const texts: Record<string, string> = {};
    const read = async (folder: FileSystemDirectoryHandle, prefix: string) => {
      for await (const child of folder.values()) {
        const path = prefix + child.name;
        if (child instanceof FileSystemDirectoryHandle) await read(child, `${path}/`);
        else if (child instanceof FileSystemFileHandle) {
          texts[path] = await (await child.getFile()).text();
        }
      }
    };
    await read(window.device, "");
    return texts;
  });

/** The chosen folder answers like a real one to this name, which it cannot hold or cannot write. */
const refuseName = (refused: string, onlyWriting: boolean) =>
  app.page.evaluate(
    ([name, writing]) => {
      const find = window.device.getFileHandle.bind(window.device);
      window.device.getFileHandle = async (asked, options) => {
        if (asked !== name || (writing && !options?.create)) return find(asked, options);
        throw writing ? new DOMException("No space.", "QuotaExceededError") : new TypeError();
      };
    },
    [refused, onlyWriting] as const,
  );

test("an export names what it leaves out, and replaces only files of the same names", async () => {
  writeTree({ "a.txt": "a", "luar/b.txt": "b", "con.txt": "", "BACA.md": "1", "baca.md": "2" });
  symlinkSync("a.txt", join(app.root, "tautan.txt"));
  symlinkSync("luar", join(app.root, "tautan"));
  await openDeviceFolder("tujuan", { "a.txt": "lama", "lain.txt": "tetap" });
  await refuseName("con.txt", false);
  const exportAndTell = () =>
    app.page.evaluate(async () => {
      const disk = window.app.workspace.getDiskWorkspace();
      let before: unknown;
      const confirm = async ({ skipped }: { skipped: unknown }) => {
        before = skipped;
        return true;
      };
      const result = disk && (await window.app.exportDeviceFolder(disk.root, { confirm }));
      return { before, after: result?.ok && result.skipped };
    });
  const skipped = [
    { path: "baca.md", reason: "duplikat tidak peka huruf" },
    { path: "con.txt", reason: "nama ditolak browser untuk folder perangkat" },
    { path: "tautan", reason: "tautan tidak diikuti" },
  ];
  expect(await exportAndTell()).toEqual({ before: skipped, after: skipped });
  // Where the copy goes, no link may be possible.
  const written = { "a.txt": "a", "tautan.txt": "a", "luar/b.txt": "b", "BACA.md": "1" };
  expect(await deviceTexts()).toEqual({ ...written, "lain.txt": "tetap" });
});

test("an export that fails changes nothing, or says where the whole copy is", async () => {
  writeTree({ "a.txt": "a", "luar/b.txt": "b" });
  await openDeviceFolder("beda", { luar: "berkas" });
  await expect(exportFolder()).rejects.toThrow("luar sudah ada sebagai berkas di folder tujuan.");
  expect(await deviceTexts()).toEqual({ luar: "berkas" });

  // Folders of a device are often such that browsers move no files in them.
  await app.page.evaluate(() => Reflect.deleteProperty(FileSystemFileHandle.prototype, "move"));
  await openDeviceFolder("sempit", { "a.txt": "lama" });
  await refuseName("a.txt", true);
  await expect(exportFolder()).rejects.toThrow(
    /Ruang penyimpanan penuh\. Salinan lengkap ada di folder \.kwg-ekspor-/,
  );
  const texts = Object.entries(await deviceTexts());
  const copied = texts.filter(([path]) => path.startsWith(".kwg-ekspor-"));
  expect(copied.map(([path, text]) => [path.slice(path.indexOf("/") + 1), text]).sort()).toEqual([
    ["a.txt", "a"],
    ["luar/b.txt", "b"],
  ]);
  expect(texts).toContainEqual(["a.txt", "lama"]);

  await openDeviceFolder("arsip", {});
  await refuseName("Toko-Kopi-e.zip", true);
  await expect(exportZip()).rejects.toThrow(
    "Ruang penyimpanan penuh. Folder tujuan tidak berubah.",
  );
  expect(await deviceTexts()).toEqual({});
});

test("a user whose disk is full saves what he sees by an export", async () => {
  writeTree({ "a.txt": "lama", "b.txt": "b" });
  symlinkSync("a.txt", join(app.root, "tautan.txt"));
  await openDeviceFolder("penyelamat", {});
  writeFileSync(app.faults, JSON.stringify({ code: "ENOSPC", path: "/workspace/" }));
  const seen = () => app.page.evaluate(() => window.app.workspace.getState());
  await app.page.evaluate(() => void window.app.workspace.refreshFromDisk());
  await expect.poll(async () => (await seen()).files).toContain("tautan.txt");
  await app.page.evaluate(() => window.app.workspace.typeText("a.txt", "yang baru diketik"));
  await expect.poll(async () => (await seen()).save).toMatchObject({ status: "error" });
  expect(await exportFolder()).toMatchObject({ ok: true, count: 3, totalBytes: 35 });
  const texts = { "a.txt": "yang baru diketik", "b.txt": "b", "tautan.txt": "yang baru diketik" };
  expect(await deviceTexts()).toEqual(texts);
  expect(await exportZip()).toMatchObject({ ok: true });
  const archive = unpack(await readDevice("Toko-Kopi-e.zip"));
  expect(archive).toEqual(new Map(Object.entries(texts).map(encode)));

  // Nobody else has the text of a file that was deleted under it.
  rmSync(join(app.root, "tautan.txt"));
  rmSync(join(app.root, "a.txt"));
  await app.page.evaluate(() => window.app.workspace.refreshFromDisk());
  expect(await exportFolder()).toMatchObject({ ok: true, count: 2 });
  expect(await deviceTexts()).toMatchObject({ "a.txt": "yang baru diketik" });
  expect(await exportZip()).toMatchObject({ ok: true });
  expect(unpack(await readDevice("Toko-Kopi-e.zip")).size).toBe(2);
  rmSync(app.faults);
  await app.page.evaluate(() => window.app.workspace.resolveExternalConflict("a.txt", "disk"));
});

test("an export cancelled while files are put in place cleans up, and only after itself", async () => {
  // More than are written at once.
  const files = Object.fromEntries(Array.from({ length: 200 }, (_, i) => [`${i}.txt`, "baru"]));
  writeTree(files);
  await openDeviceFolder("batal", { "lain.txt": "tetap" });
  const cancelled = app.page.evaluate(async () => {
    const disk = window.app.workspace.getDiskWorkspace();
    const stop = new AbortController();
    // Only copying, not moving, asks the folder for its files.
    Reflect.deleteProperty(FileSystemFileHandle.prototype, "move");
    const find = window.device.getFileHandle.bind(window.device);
    window.device.getFileHandle = (name, options) => {
      if (options?.create) stop.abort();
      return find(name, options);
    };
    const options = { signal: stop.signal, confirm: async () => true };
    return disk && window.app.exportDeviceFolder(disk.root, options);
  });
  await expect(cancelled).rejects.toThrow(
    /Ekspor dibatalkan\. \d+ berkas sudah sampai di folder tujuan; tidak ada berkas lama yang tertimpa\./,
  );
  const remains = async () => Object.keys(await deviceTexts()).filter((path) => /^\./.test(path));
  expect(await remains()).toEqual([]);

  // It can be the only copy of another project, whose export failed there.
  const old = { ".kwg-ekspor-mfk2a1/0.txt": "lama" };
  await openDeviceFolder("batal", old);
  expect(await importFolder()).toMatchObject({ ok: true, skipped: [] });
  expect([...treeOf(app.root).keys()].filter((path) => path.startsWith("."))).toEqual([]);
  expect(await exportFolder()).toMatchObject({ ok: true });
  expect(await remains()).toEqual(Object.keys(old));
});

test("an export of nothing leaves the last good one alone, and only one that replaces it says so", async () => {
  const old = { "Toko-Kopi-e.zip": "lama", "a.txt": "lama" };
  writeTree({ "folder kosong/": "" });
  await openDeviceFolder("cadangan lama", old);
  for (const exportNothing of [exportZip, exportFolder]) {
    await expect(exportNothing()).rejects.toThrow("jadi tidak ada yang diekspor");
  }
  expect(await deviceTexts()).toEqual(old);

  writeTree(OLD);
  const askAndRefuse = () =>
    app.page.evaluate(async () => {
      const disk = window.app.workspace.getDiskWorkspace();
      const seen: unknown[] = [];
      const confirm = async (summary: { replaces?: boolean; replacedCount?: number }) => {
        seen.push(summary.replaces ?? summary.replacedCount);
        return false;
      };
      if (disk) {
        await window.app.exportWorkspaceZip(disk.root, "Toko Kopi é", { confirm });
        await window.app.exportDeviceFolder(disk.root, { confirm });
      }
      return seen;
    });
  expect(await askAndRefuse()).toEqual([true, 1]);
  await openFolder("belum ada apa-apa");
  expect(await askAndRefuse()).toEqual([false, 0]);
});

test("accents that another device has written apart are stored as a keyboard types them", async () => {
  await openDeviceFolder("Kafe\u0301", { "kafe\u0301/menu\u0308.indo": "x" });
  expect(await importFolder()).toMatchObject({ ok: true, name: "Kaf\u00e9" });
  expect([...treeOf(app.root).keys()]).toEqual(["kaf\u00e9", "kaf\u00e9/men\u00fc.indo"]);
});

test("an export that a growing file stops says which one it is, and what to do", async () => {
  writeTree({ "a.txt": "a", "catatan.log": "satu\n" });
  await openDeviceFolder("tumbuh", {});
  const messages = await app.page.evaluate(async () => {
    const disk = window.app.workspace.getDiskWorkspace();
    if (!disk) return null;
    await window.app.workspace.refreshFromDisk();
    const confirm = async () => {
      await window.app.workspace.runCommand("echo dua >> catatan.log");
      return true;
    };
    const reason = (error: unknown) => String(error);
    return [
      await window.app.exportDeviceFolder(disk.root, { confirm }).catch(reason),
      await window.app.exportWorkspaceZip(disk.root, "toko", { confirm }).catch(reason),
    ];
  });
  const expected = expect.stringContaining(
    "catatan.log bertambah selama diekspor. Hentikan program yang menulisinya",
  );
  expect(messages).toEqual([expected, expected]);
  expect(await deviceTexts()).toEqual({});
});

test("the folder sheet leads through an export, and stays open until it has ended", async () => {
  const { page } = app;
  writeTree(OLD);
  await openDeviceFolder("dari-lembar", {});
  await page.getByRole("button", { name: "Menu lainnya" }).tap();
  await page.getByRole("menuitem", { name: "Folder & penyimpanan" }).tap();
  const sheet = page.getByRole("dialog", { name: "Folder & penyimpanan" });
  const pickerFails = (name: string) =>
    page.evaluate((name) => {
      const { device } = window;
      const pick = async () => {
        Object.assign(window, { showDirectoryPicker: async () => device });
        throw new DOMException("The request is not allowed.", name);
      };
      Object.assign(window, { showDirectoryPicker: pick });
    }, name);
  await pickerFails("NotAllowedError");
  await press("Ekspor workspace ke folder");
  const failure = sheet.getByText("✖ Browser tidak mendapat izin untuk folder atau berkas itu.");
  await failure.and(sheet.getByText("Folder tujuan tidak berubah.")).waitFor();
  await pickerFails("AbortError");
  await press("Ekspor workspace ke folder");
  await sheet.getByText("✖ Pemilihan folder dibatalkan.").waitFor();
  await press("Ekspor workspace ke folder");
  await page.getByText('2 berkas (8 byte) akan diekspor ke folder "dari-lembar"').waitFor();
  expect(await sheet.getByRole("button", { name: "Impor folder perangkat" }).isDisabled()).toBe(
    true,
  );
  await press("Ekspor");
  await sheet.getByText("✔ Ekspor selesai: 2 berkas (8 byte)").waitFor();
  expect(await deviceTexts()).toEqual(OLD);

  // A copy that gets no further can be ended all the same.
  await page.route("**/uploadMany*", () => {});
  await press("Impor folder perangkat");
  await press("Impor");
  await sheet.getByText("Menyalin 0% · 0/2 berkas").waitFor();
  await press("Batalkan impor atau ekspor");
  await sheet.getByRole("button", { name: "Impor folder perangkat", disabled: false }).waitFor();
  await page.unroute("**/uploadMany*");
  await expect.poll(leftovers).toEqual([]);
  await press("Tutup");
  await sheet.waitFor({ state: "detached" });
});

test("a browser that opens no folders takes their files one by one, and downloads the archive", async () => {
  const { page } = app;
  writeTree({ ...OLD, "rapat 12:30.txt": "" });
  symlinkSync("a.txt", join(app.root, "tautan.txt"));
  symlinkSync("tidak-ada", join(app.root, "tautan"));
  await page.evaluate(() => Reflect.deleteProperty(window, "showDirectoryPicker"));
  await page.getByRole("button", { name: "Menu lainnya" }).tap();
  await page.getByRole("menuitem", { name: "Folder & penyimpanan" }).tap();
  await page.getByText("Browser ini tidak dapat menulis ke folder perangkat").waitFor();
  const download = page.waitForEvent("download");
  await press("Ekspor workspace sebagai ZIP");
  const left = "1 entri dilewati (tautan: tautan tidak diikuti).";
  await page.getByText(`${left} Catatan: impor ZIP hanya mengambil berkas teks proyek`).waitFor();
  await page.getByText("rapat 12:30.txt. Ganti namanya dulu").waitFor();
  await press("Ekspor ZIP");
  const saved = await download;
  expect(unpack(readFileSync(await saved.path()))).toEqual(
    new Map([["tautan.txt", btoa("lama")], ["rapat 12:30.txt", ""], ...OLD_TREE]),
  );
  await page.getByText("✔ Ekspor selesai: 4 berkas").and(page.getByText(left)).waitFor();
  // The question has given it back to a button that could not be pressed then.
  const asked = page.getByRole("button", { name: "Ekspor workspace sebagai ZIP" });
  expect(await asked.evaluate((button) => button === document.activeElement)).toBe(true);

  const folder = join(temporaryFolder(), "kiriman");
  for (const [name, text] of Object.entries(NEW)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text);
  }
  const chooser = page.waitForEvent("filechooser");
  await press("Impor folder perangkat");
  await (await chooser).setFiles(folder);
  await press("Impor");
  await page.getByText('✔ Impor selesai: 2 berkas (8 byte) dari "kiriman".').waitFor();
  expect(treeOf(app.root)).toEqual(NEW_TREE);
});
