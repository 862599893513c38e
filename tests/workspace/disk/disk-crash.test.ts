// @test alone long
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { WHATEVER } from "../../../src/platform/file-base.ts";
import { KillableDevice } from "../../platform/killable-device.ts";
import { openPage } from "../../platform/page.ts";

const BEFORE = { files: { "a.txt": "lama", "b/c.txt": "lama" }, dirs: ["b"] };
const AFTER = { files: { "a.txt": "baru", "d/e.txt": "baru" }, dirs: ["d", "kosong"] };

let data: string;
let device: KillableDevice;

beforeEach(async () => {
  data = mkdtempSync(join(tmpdir(), "kawung-"));
  device = new KillableDevice(data);
  await start();
});
afterEach(() => rmSync(data, { recursive: true, force: true }));

async function start(): Promise<void> {
  await device.start();
  await openPage(device);
}

/** The workspace as the app finds it at a start, and what else is left beside it. */
async function load() {
  const { DiskWorkspace } = await import("../../../src/workspace/disk/disk-workspace.ts");
  const { readWholeTree } = await import("../../../src/workspace/disk/disk-texts.ts");
  const disk = new DiskWorkspace();
  const { name } = await disk.loadOrInitialize({
    legacy: null,
    seed: { data: BEFORE, name: "lama" },
  });
  const { files, dirs, skipped } = await readWholeTree(disk.root);
  // Unfinished trees go in the background, which this device doesn't have.
  const beside = readdirSync(disk.base.path).filter(
    (entry) => !/^(workspace|staging-)/.test(entry),
  );
  return { disk, name, tree: { files: Object.fromEntries(files), dirs }, skipped, beside };
}

async function loadFirst() {
  const { DiskWorkspace } = await import("../../../src/workspace/disk/disk-workspace.ts");
  return new DiskWorkspace().fetchFirst({ data: BEFORE, name: "lama" });
}

/** Runs the work again and again, killed one step later each time, until it comes to its end. */
async function killAtEveryStep(
  prepare: (loaded: Awaited<ReturnType<typeof load>>) => unknown,
  work: (loaded: Awaited<ReturnType<typeof load>>) => unknown,
  check: (found: Awaited<ReturnType<typeof load>>, step: number) => void,
): Promise<number> {
  for (let step = 1; ; step++) {
    const loaded = await load();
    await prepare(loaded);
    device.fault = { kill: step };
    // Not every failure on the way is passed on to the caller, so the device itself is asked.
    await tryTo(() => work(loaded));
    const { isEnded } = device;
    if (isEnded) await start();
    device.fault = null;
    check(await load(), step);
    if (!isEnded) return step;
  }
}

async function tryTo(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch {}
}

describe("a host that is killed", () => {
  it("at any step of a whole-tree commit leaves the old or the new workspace", async () => {
    const found = new Set<string>();
    const steps = await killAtEveryStep(
      ({ disk, name }) => (name === "lama" ? null : disk.commitTree(BEFORE, "lama")),
      ({ disk }) => disk.commitTree(AFTER, "baru"),
      ({ name, tree, skipped, beside }, step) => {
        expect({ step, name, tree, skipped, beside }).toEqual({
          step,
          name,
          tree: name === "baru" ? AFTER : BEFORE,
          skipped: [],
          beside: [],
        });
        found.add(name);
      },
    );
    expect([...found].sort()).toEqual(["baru", "lama"]);
    expect(steps).toBeGreaterThan(20);
  });

  it("at any step of a single write leaves the old or the new text", async () => {
    await killAtEveryStep(
      ({ disk }) => disk.writeFile("a.txt", "lama", [WHATEVER]),
      ({ disk }) => disk.writeFile("a.txt", "yang baru", [WHATEVER]),
      ({ tree }) => {
        expect(["lama", "yang baru"]).toContain(tree.files["a.txt"]);
        expect(Object.keys(tree.files)).toEqual(["a.txt", "b/c.txt"]);
      },
    );
  });

  it("at any step of replacing many texts leaves each file whole", async () => {
    const paths = ["a.txt", "b/c.txt"];
    const replace = ({ disk }: Awaited<ReturnType<typeof load>>, after: string) => {
      const read = (path: string) => disk.readTextForVfs(path) ?? "";
      return disk.replaceTexts(paths.map((path) => ({ path, before: read(path), after })));
    };
    const found = new Set<string>();
    await killAtEveryStep(
      (loaded) => replace(loaded, "lama"),
      (loaded) => replace(loaded, "yang baru"),
      ({ tree: { files } }) => {
        expect(Object.keys(files)).toEqual(paths);
        found.add(Object.values(files).join());
      },
    );
    expect([...found]).toEqual(["lama,lama", "yang baru,lama", "yang baru,yang baru"]);
  });

  it("confirms the new texts of files when the answer before was lost", async () => {
    const { disk } = await load();
    disk.writeFile("a.txt", "lama", [WHATEVER]);
    const changes = [{ path: "a.txt", before: "lama", after: "baru" }];
    await disk.replaceTexts(changes);
    await disk.replaceTexts(changes);
    disk.writeFile("a.txt", "lain", [WHATEVER]);
    await expect(disk.replaceTexts(changes)).rejects.toMatchObject({ code: "CHANGED" });
    expect(disk.readTextForVfs("a.txt")).toBe("lain");
  });

  it.each([
    ["ordinary", loadFirst],
    ["careful", load],
  ])(
    "at any step of the very first, %s start leaves a start that can be repeated",
    async (_kind, begin) => {
      for (let isEnded = true, step = 1; isEnded; step++) {
        device.fault = { kill: step };
        await begin().catch(() => null);
        ({ isEnded } = device);
        if (isEnded) await start();
        device.fault = null;
        expect(await load()).toMatchObject({ name: "lama", tree: BEFORE, beside: [] });
        rmSync(join(data, "documents", "kawung-ide"), { recursive: true });
      }
    },
  );
});

describe("a disk that refuses", () => {
  it.each([
    ["writeFileSync", "ENOSPC", "ruang penyimpanan perangkat habis."],
    ["openSync", "EROFS", "penyimpanan hanya dapat dibaca."],
    ["renameSync", "EACCES", "izin ditolak."],
  ])("%s with %s gives a message and loses nothing", async (call, code, message) => {
    const { disk } = await load();
    device.fault = { call, code };
    expect(() => disk.writeFile("a.txt", "yang baru", [WHATEVER])).toThrow(message);
    await expect(disk.commitTree(AFTER, "baru")).rejects.toThrow(message);
    device.fault = null;
    expect(disk.readTextForVfs("a.txt")).toBe("lama");
    expect(readdirSync(disk.root.path).sort()).toEqual(["a.txt", "b"]);
    expect(await load()).toMatchObject({ name: "lama", tree: BEFORE, beside: [] });
  });

  it.each(["a start", "a reset"])("brings no old tree back that %s finds", async (finder) => {
    const { disk } = await load();
    for (const name of ["previous-a-1-1", "staging-a-1-1"]) {
      mkdirSync(join(disk.base.path, name, "lama"), { recursive: true });
    }
    if (finder === "a reset") await disk.clearAll();
    expect(await load()).toMatchObject({ tree: BEFORE, beside: [] });
  });

  it("says why a file stays", async () => {
    const { disk } = await load();
    device.fault = { code: "EROFS" };
    expect(() => disk.deletePath("a.txt")).toThrow("penyimpanan hanya dapat dibaca.");
    expect(() => disk.deletePath("b")).toThrow(
      "Gagal menghapus b dengan aman (tanpa mengikuti tautan).",
    );
    device.fault = null;
  });
});
