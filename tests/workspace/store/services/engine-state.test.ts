// @test long
/** Engine packages from the picker to the next start, on a real device host. */
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { beforeEach, describe, expect, it, vi } from "vitest";
import { arsipEngine, berkasEngine } from "../../../bantuan/paket-engine.ts";
import { setVisible } from "../../../platform/page-globals.ts";
import { type OpenStore, Phone } from "../open-store.ts";

const { pickFile } = vi.hoisted(() => ({ pickFile: vi.fn() }));
vi.mock("../../../../src/platform/device-picker.ts", () => ({ pickFile, ZIP_FILES: "" }));
// Threads of programs: here those of Node.js.
vi.mock("../../../../src/host/shims/worker-threads.ts", async () => ({
  default: await import("node:worker_threads"),
}));

const files = berkasEngine();
const zip = arsipEngine(files);
const WAIT = { timeout: 30_000 };
const phone = new Phone();
let store: OpenStore;

const recordFile = (ending = "") =>
  join(phone.data, "records", `kawung-ide.engine-import.v1${ending}.txt`);
const TRUST = recordFile(".keadaan");
const TRUST_MODULE = fileURLToPath(
  new URL("../../../../src/workspace/store/services/engine-trust.ts", import.meta.url),
);
const isStarting = () => existsSync(TRUST) && readFileSync(TRUST, "utf8").startsWith("dimulai");

const source = async () => (await import("../../../../src/host/engine-facade.ts")).activeEngine();
const notes = async () => {
  await Promise.resolve();
  const texts = store.getState().consoleLines.map(({ text }) => text);
  return texts.filter((text) => text.startsWith("⚠")).join();
};
/** Editor and console have come up with the engine, and what is noted of it then is on disk. */
async function engineWorks() {
  const { servicesReady } = await import("../../../../src/workspace/store/services/services.ts");
  const { keyValue } = await import("../../../../src/platform/key-value.ts");
  await servicesReady();
  await store.lspSession()?.siap;
  await keyValue.get("kawung-ide.engine-import.v1.keadaan");
}
const isKept = () => existsSync(recordFile());

/** Picks an archive and answers the question about it with the button at this place. */
async function importEngine(archive: Uint8Array = zip, answer = 1, name = "e.ZIP") {
  const { currentAppDialog, pressAppDialogButton } = await import(
    "../../../../src/ui/dialog/queue.ts"
  );
  pickFile.mockResolvedValue(new File([new Uint8Array(archive)], name));
  const result = store.importEngineFromPicker();
  const dialog = await vi.waitFor(() => currentAppDialog() ?? expect.fail("no question"), WAIT);
  pressAppDialogButton(dialog.buttons[answer]);
  return { ...(await result), question: dialog.message };
}

beforeEach(async () => {
  store = await phone.install({ "a.indo": "konsol.catat(1);" });
});

it("runs nothing of a package before the user knows what it is and what it may do", async () => {
  const run = vi.fn();
  vi.stubGlobal("run", run);
  const archive = arsipEngine({ ...files, "src/info.js": `run();\n${files["src/info.js"]}` });
  const refused = await importEngine(archive, 0);
  expect(refused).toMatchObject({ ok: false, cancelled: true, message: "Impor dibatalkan." });
  for (const part of ["kawung 0.1.0", createHash("sha256").update(archive).digest("hex")]) {
    expect(refused.question).toContain(part);
  }
  expect(refused.question).toContain("berkas dan terminal");
  expect([run.mock.calls.length, await source()]).toEqual([0, "bawaan"]);
  expect(await importEngine(archive)).toMatchObject({ ok: true });
  expect(run).toHaveBeenCalled();
});

it("keeps the package for the next start, until the user drops it", async () => {
  expect(await importEngine()).toMatchObject({
    ok: true,
    message: `Engine kawung 0.1.0 aktif (${Object.keys(files).length - 1} berkas engine; 1 berkas lain seperti dokumentasi/test/media diabaikan).`,
  });
  expect(isStarting()).toBe(true);
  // A package may hang also when it has worked for a while: only a page that was left takes it back.
  await engineWorks();
  expect(isStarting()).toBe(true);
  setVisible(false);
  await vi.waitFor(() => expect(isStarting()).toBe(false), WAIT);
  setVisible(true);
  store = await phone.load();
  expect([await source(), await notes()]).toEqual(["impor", ""]);
  await store.resetWorkspace();
  expect(await source()).toBe("impor");
  expect(await store.switchToBundledEngine()).toEqual({
    ok: true,
    message: "Engine bawaan aktif.",
  });
  expect(await source()).toBe("bawaan");
  store = await phone.load();
  expect([await source(), isKept()]).toEqual(["bawaan", false]);
});

it("does not blame the kept package for another one that hangs while it is tried out", async () => {
  await importEngine();
  await engineWorks();
  const blamed: boolean[] = [];
  vi.stubGlobal("run", () => {
    blamed.push(isStarting());
    throw new Error("rusak");
  });
  const other = arsipEngine({ ...files, "src/info.js": `run();\n${files["src/info.js"]}` });
  expect(await importEngine(other)).toMatchObject({ ok: false });
  expect(new Set(blamed)).toEqual(new Set([false]));
  // From here on the page works with the kept one again.
  expect([isStarting(), await source()]).toEqual([true, "impor"]);
});

it("refuses what is no package, and a second import beside the first", async () => {
  const pick = (file: unknown) => {
    pickFile.mockResolvedValue(file);
    return store.importEngineFromPicker();
  };
  expect(await pick(null)).toMatchObject({ cancelled: true });
  expect(await pick(new File([], "engine.tar"))).toMatchObject({
    message: "Pilih berkas .zip paket Kawung.",
  });
  expect(await pick({ name: "e.zip", size: 62_914_560 })).toMatchObject({
    message: "Arsip 60 MB melewati batas 50 MB.",
  });
  const busy = {
    ok: false,
    message: "Operasi engine lain sedang berjalan. Tunggu, lalu coba lagi.",
  };
  const first = pick(new File([], "e.zip"));
  expect(await store.importEngineFromPicker()).toEqual(busy);
  expect(await store.switchToBundledEngine()).toEqual(busy);
  expect(await first).toEqual({ ok: false, message: "Arsip kosong." });
});

it("says when a package will be gone after a restart", async () => {
  const large = { ...files, "template-proyek/besar.txt": "kopi susu\u00e9 ".repeat(400_000) };
  await importEngine();
  const archive = arsipEngine({ ...large, "template-proyek/acak.txt": noise(60_000) });
  expect((await importEngine(archive)).message).toMatch(
    /Paket terlalu besar untuk disimpan: aktif hanya sampai aplikasi ditutup\. Engine tersimpan sebelumnya dilepas/,
  );
  expect([await source(), isKept()]).toEqual(["impor", false]);
  phone.fail({ call: "openSync", code: "ENOSPC", path: "records" });
  expect((await importEngine()).message).toMatch(/Paket gagal disimpan \(.+\): aktif hanya/);
  phone.heal();
});

describe("a kept package", () => {
  const load = async (text: string) => {
    writeFileSync(recordFile(), text);
    store = await phone.load();
  };
  const meta = {
    packageName: "mesin",
    version: "2.0.0",
    namaArsip: "e.zip",
    fileCount: 1,
    ignoredCount: 0,
    importedAt: "2026-01-31T08:15:00.000Z",
    persisted: true,
  };

  it.each([
    ["no JSON", "{"],
    ["another version", JSON.stringify({ meta: { ...meta, version: "1.2" }, files })],
    ["a path out of the package", JSON.stringify({ meta, files: { ...files, "../a": "" } })],
  ])("that is damaged is set aside: %s", async (_what, text) => {
    await load(text);
    expect(await source()).toBe("bawaan");
    expect(isKept()).toBe(false);
    expect(readFileSync(recordFile(".karantina"), "utf8") === text).toBe(true);
    expect(await notes()).toContain("rusak dan disisihkan");
  });

  it("that no longer installs stays, and is tried again", async () => {
    const { "src/lsp/server.js": _, ...incomplete } = files;
    await load(JSON.stringify({ meta, files: incomplete }));
    expect(await source()).toBe("bawaan");
    expect(await notes()).toContain("mesin 2.0.0 tidak dipakai, engine bawaan aktif. Engine dari");
    expect([isKept(), isStarting()]).toEqual([true, false]);
    await store.switchToBundledEngine();
    expect(isKept()).toBe(false);
  });

  it.each([
    ["that left a start unfinished", "dimulai 1", "Aplikasi berhenti mendadak saat terakhir kali"],
    ["that the version before left unfinished", "dimulai", "saat terakhir kali memakainya. Coba"],
    ["that did not answer this build", `diam ${TRUST_MODULE}`, "Engine itu tidak menjawab"],
  ])("%s is not run again until the user wants it", async (_what, trust, reason) => {
    writeFileSync(TRUST, trust);
    await load(JSON.stringify({ meta, files }));
    expect([await source(), await notes()]).toEqual(["bawaan", expect.stringContaining(reason)]);
    store = await phone.load();
    expect(await source()).toBe("bawaan");
    expect(await store.retryKeptEngine()).toEqual({
      ok: true,
      message: "Engine dari paket aktif.",
    });
    expect(await source()).toBe("impor");
  });

  it("that was set aside after a crash is told once for each crash", async () => {
    const said: number[] = [];
    for (const start of [1, 1, 2]) {
      writeFileSync(TRUST, `dimulai ${start * 1000}`);
      await load(JSON.stringify({ meta, files }));
      said.push((await notes()).split("Aplikasi berhenti mendadak").length - 1);
      await store.runCommand("echo");
      await vi.waitFor(() => expect(phone.record("console-lines")).toContain("mendadak"), WAIT);
    }
    expect(said).toEqual([1, 1, 2]);
  });
});

/** Text that hardly gets smaller in an archive. */
function noise(length: number): string {
  let text = "";
  for (let i = 0; text.length < length; i++)
    text += createHash("sha256").update(`${i}`).digest("hex");
  return text;
}
