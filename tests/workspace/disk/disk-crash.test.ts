import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { afterAll, afterEach, beforeAll, describe, expect, it } from "vitest";
import { buildHost, Host, temporaryFolder } from "../../device/host.ts";
import { openPage } from "../../platform/page.ts";

const preload = fileURLToPath(new URL("../../device/faults.mjs", import.meta.url));
const BEFORE = { files: { "a.txt": "lama", "b/c.txt": "lama" }, dirs: ["b"] };
const AFTER = { files: { "a.txt": "baru", "d/e.txt": "baru" }, dirs: ["d", "kosong"] };

let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let data: string;
let faults: string;

beforeAll(async () => {
  built = await buildHost();
});
afterEach(() => host.stop());
afterAll(() => built.remove());

async function startHost(): Promise<void> {
  host = await Host.start(built.programs, data, { preload, environment: { FAULTS: faults } });
  await openPage(host);
}

/** The workspace as the app finds it at a start, and what else is left beside it. */
async function load() {
  const { DiskWorkspace } = await import("../../../src/workspace/disk/disk-workspace.ts");
  const { readWholeTree } = await import("../../../src/workspace/disk/disk-texts.ts");
  const disk = new DiskWorkspace();
  const { name } = disk.loadOrInitialize({ legacy: null, seed: { data: BEFORE, name: "lama" } });
  const { files, dirs, skipped } = readWholeTree(disk.root);
  const beside = readdirSync(disk.base.path).filter((entry) => !/^workspace/.test(entry));
  return { disk, name, tree: { files: Object.fromEntries(files), dirs }, skipped, beside };
}

async function begin(): Promise<void> {
  data = temporaryFolder();
  faults = join(data, "faults.json");
  await startHost();
}

/** Runs the work again and again, killed one step later each time, until it comes to its end. */
async function killAtEveryStep(
  prepare: (loaded: Awaited<ReturnType<typeof load>>) => void,
  work: (loaded: Awaited<ReturnType<typeof load>>) => void,
  check: (found: Awaited<ReturnType<typeof load>>, step: number) => void,
): Promise<number> {
  await begin();
  for (let step = 1; ; step++) {
    const loaded = await load();
    prepare(loaded);
    writeFileSync(faults, JSON.stringify({ kill: step }));
    tryTo(() => work(loaded));
    rmSync(faults);
    // Not every failure on the way is passed on to the caller, so the host itself is asked.
    const survived = tryTo(() => loaded.disk.root.exists);
    if (!survived) {
      await host.stop("SIGKILL");
      await startHost();
    }
    check(await load(), step);
    if (survived) return step;
  }
}

function tryTo(work: () => unknown): boolean {
  try {
    work();
    return true;
  } catch {
    return false;
  }
}

describe("a host that is killed", () => {
  it("at any step of a whole-tree commit leaves the old or the new workspace", async () => {
    const found = new Set<string>();
    const steps = await killAtEveryStep(
      ({ disk, name }) => {
        if (name !== "lama") disk.commitTree(BEFORE, "lama");
      },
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
  }, 300_000);

  it("at any step of a single write leaves the old or the new text", async () => {
    await killAtEveryStep(
      ({ disk }) => disk.writeFile("a.txt", "lama"),
      ({ disk }) => disk.writeFile("a.txt", "yang baru"),
      ({ tree }) => {
        expect(["lama", "yang baru"]).toContain(tree.files["a.txt"]);
        expect(Object.keys(tree.files)).toEqual(["a.txt", "b/c.txt"]);
      },
    );
  }, 300_000);

  it("at any step of the very first start leaves a start that can be repeated", async () => {
    await begin();
    for (let step = 1; ; step++) {
      writeFileSync(faults, JSON.stringify({ kill: step }));
      const loaded = await load().catch(() => null);
      rmSync(faults);
      if (loaded && tryTo(() => loaded.disk.root.exists)) break;
      await host.stop("SIGKILL");
      await startHost();
      expect(await load()).toMatchObject({ name: "lama", tree: BEFORE, beside: [] });
      rmSync(join(data, "documents", "kawung-ide"), { recursive: true });
    }
  }, 300_000);
});

describe("a disk that refuses", () => {
  it.each([
    ["writeFileSync", "ENOSPC", "ruang penyimpanan perangkat habis."],
    ["openSync", "EROFS", "penyimpanan hanya dapat dibaca."],
    ["renameSync", "EACCES", "izin ditolak."],
  ])("%s with %s gives a message and loses nothing", async (call, code, message) => {
    await begin();
    const { disk } = await load();
    writeFileSync(faults, JSON.stringify({ call, code }));
    expect(() => disk.writeFile("a.txt", "yang baru")).toThrow(message);
    expect(() => disk.commitTree(AFTER, "baru")).toThrow(message);
    rmSync(faults);
    expect(disk.readTextForVfs("a.txt")).toBe("lama");
    expect(readdirSync(disk.root.path).sort()).toEqual(["a.txt", "b"]);
    expect(await load()).toMatchObject({ name: "lama", tree: BEFORE, beside: [] });
    expect(existsSync(faults)).toBe(false);
  });

  it("brings no old tree back after a reset that could not delete it", async () => {
    await begin();
    const { disk } = await load();
    mkdirSync(join(disk.base.path, "previous-a-1-1", "lama"), { recursive: true });
    writeFileSync(faults, JSON.stringify({ call: "rmSync", code: "EPERM", path: "previous-" }));
    disk.clearAll();
    rmSync(faults);
    expect(await load()).toMatchObject({ tree: BEFORE, beside: [] });
  });

  it("says why a file stays", async () => {
    await begin();
    const { disk } = await load();
    writeFileSync(faults, JSON.stringify({ call: "rmSync", code: "EROFS" }));
    expect(() => disk.deletePath("a.txt")).toThrow("penyimpanan hanya dapat dibaca.");
    expect(() => disk.deletePath("b")).toThrow(
      "Gagal menghapus b dengan aman (tanpa mengikuti tautan).",
    );
    rmSync(faults);
  });
});
