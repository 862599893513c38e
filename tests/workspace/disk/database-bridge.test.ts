import { beforeEach, expect, test, vi } from "vitest";

const bridge = { queryBasisDataNative: vi.fn(), jalankanKwgDbNative: vi.fn() };
vi.mock("../../../src/workspace/disk/native-bridge.ts", () => bridge);
const { basisDataQueryAt, kwgDbRunnerAt, trialDatabaseAt } = await import(
  "../../../src/workspace/disk/database-bridge.ts"
);

const ROOT = "/data/kawung";
beforeEach(() => void vi.resetAllMocks());

test("a path of the engine reaches the same place of the real folder, or nothing", async () => {
  bridge.queryBasisDataNative.mockResolvedValue('{"ok":true,"hasil":[]}');
  const query = basisDataQueryAt(ROOT);
  const ask = async (root: string) => query(root, "utama", "tanya", "select ?", [12n, "a", null]);
  for (const [root, folder] of [
    ["/workspace", ROOT],
    ["/workspace/toko", `${ROOT}/toko`],
    ["/workspace/toko/../kopi", `${ROOT}/kopi`],
  ]) {
    expect(await ask(root)).toEqual([]);
    expect(bridge.queryBasisDataNative.mock.lastCall?.[0]).toBe(folder);
  }
  const payload = { sql: "select ?", param: [{ bigint: "12" }, "a", null] };
  expect(JSON.parse(bridge.queryBasisDataNative.mock.lastCall?.[3])).toEqual(payload);
  for (const root of ["/workspace/../etc", "/workspace2", "/workspace/../../a", "workspace", "/"]) {
    await expect(ask(root)).rejects.toThrow("hanya tersedia untuk proyek di workspace");
  }
  await expect(async () =>
    basisDataQueryAt(null)("/workspace", "a", "tanya", "x", []),
  ).rejects.toThrow("folder proyek nyata tidak ditemukan");
});

test.each([
  ["bukan json", "Hasil query basis data tidak sah dari proses Node."],
  ["null", "Query basis data gagal."],
  ['{"ok":false,"galat":""}', "Query basis data gagal."],
  ['{"ok":false,"galat":"tabel tidak ada"}', "tabel tidak ada"],
])("the answer %s is an error", async (answer, message) => {
  bridge.queryBasisDataNative.mockResolvedValue(answer);
  const query = async () => basisDataQueryAt(ROOT)("/workspace", "a", "tanya", "x", []);
  await expect(query).rejects.toThrow(message);
});

test("a run that ends waits for no query of its own", async () => {
  bridge.queryBasisDataNative.mockReturnValue(new Promise(() => {}));
  const run = new AbortController();
  const { query } = trialDatabaseAt(ROOT);
  const asked = query("/workspace", "a", "tanya", "x", [], run.signal);
  run.abort();
  await expect(asked).rejects.toThrow("dibatalkan");
});

test("kwg db prints plain lines, and the files are looked at again also when it fails", async () => {
  const lines: string[] = [];
  const afterRun = vi.fn();
  const native = vi.fn(async () => ({
    keluar: "\x1b[1;32mselesai\x1b[0m\r\n\n  dua\n",
    galat: "awas",
    kode: 2,
    terpotong: false,
  }));
  const run = kwgDbRunnerAt(ROOT, native, afterRun);
  const start = (folder: string, ...args: string[]) =>
    run(
      args,
      folder,
      (line) => lines.push(line),
      (line) => lines.push(`! ${line}`),
    );
  expect(await start("/workspace/toko", "db", "status")).toBe(2);
  expect(native).toHaveBeenCalledWith(`${ROOT}/toko`, ["db", "status"], undefined);
  expect(lines).toEqual(["selesai", "  dua", "! awas"]);
  await expect(start("/tmp", "db")).rejects.toThrow("hanya tersedia untuk proyek di workspace");
  await expect(start("/workspace", "run")).rejects.toThrow("hanya untuk kwg db");
  expect(afterRun).toHaveBeenCalledTimes(1);
  native.mockRejectedValueOnce(new Error("gagal"));
  await expect(start("/workspace", "db")).rejects.toThrow("gagal");
  expect(afterRun).toHaveBeenCalledTimes(2);
});
