import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { installEngine, restoreBundledEngine } from "../../src/host/engine-install.ts";
import { buatPeta } from "../../src/host/engine-loader.ts";
import { PETA_BAWAAN } from "../../src/host/engine-module-map.ts";
import { activeEngine, ambilKeadaanEngine, M } from "../../src/host/engine-registry.ts";
import { bootVfs } from "../../src/host/program-host.ts";
import type { Vfs } from "../../src/host/vfs.ts";
import { berkasEngine } from "../bantuan/paket-engine.ts";

// Threads of programs: here those of Node.js.
vi.mock("../../src/host/shims/worker-threads.ts", async () => ({
  default: await import("node:worker_threads"),
}));

describe("modul paket", () => {
  const peta = (berkas: Record<string, string>) => {
    const modul = buatPeta(new Map(Object.entries(berkas)));
    return (jalur: string) => modul.get(jalur)?.();
  };

  test("saling meminta, juga berkas JSON, folder, dan modul Node", () => {
    const muat = peta({
      "package.json": '{"version": "3.0.0"}',
      "src/info.js": 'exports.VERSI = require("../package.json").version;',
      "src/a/index.js": 'exports.awal = 1; exports.b = require("../b"); exports.akhir = 2;',
      "src/b.js":
        'const a = require("./a"); module.exports = { terlihat: { ...a }, info: require("./info.js").VERSI };',
      "src/node.js":
        'exports.jalur = require("node:path").join("a", "b"); exports.soket = require("node:http");',
    });
    const a = { awal: 1, b: { terlihat: { awal: 1 }, info: "3.0.0" }, akhir: 2 };
    expect(muat("a")).toEqual(a);
    expect(muat("a")).toBe(muat("a/index"));
    const { jalur, soket } = muat("node") as { jalur: string; soket: { createServer: unknown } };
    expect(jalur).toBe("a/b");
    expect(() => soket.createServer).toThrow("Modul Node 'http' tidak tersedia di IDE");
  });

  test("yang gagal dimuat tidak meninggalkan apa pun, juga pada yang memintanya", () => {
    const muat = peta({
      "src/a.js": 'exports.ada = 1; exports.b = require("./b"); require("./tidak-ada");',
      "src/b.js": 'exports.a = require("./a");',
    });
    const pesan = "Modul tidak ditemukan: ./tidak-ada (dari src/a.js)";
    expect(() => muat("a")).toThrow(pesan);
    expect(() => muat("a")).toThrow(pesan);
    expect(() => muat("b")).toThrow(pesan);
  });
});

const engine = berkasEngine();

describe("memasang paket", () => {
  let vfs: Vfs;
  beforeEach(() => {
    vfs = bootVfs({ contoh: false });
  });
  afterEach(restoreBundledEngine);
  const teks = () =>
    vfs.listFiles("/__kwg__").map((rel) => [rel, vfs.readText(`/__kwg__/${rel}`)] as const);

  test("mengganti modul dan teks engine, sampai yang bawaan kembali", async () => {
    const bawaan = teks();
    const baru = { "src/pustaka-bawaan/baru.indo": "// baru", "src/tambahan.js": "exports.a = 1;" };
    expect(await installEngine({ ...engine, ...baru })).toEqual({ ok: true });
    expect([activeEngine(), M("tambahan")]).toEqual(["impor", { a: 1 }]);
    const modul = [...(ambilKeadaanEngine().peta?.keys() ?? [])];
    expect(modul.sort()).toEqual([...PETA_BAWAAN.keys(), "tambahan"].sort());
    const tambahan = "pustaka-bawaan/baru.indo";
    expect(vfs.listFiles("/__kwg__")).toEqual([...bawaan.map(([jalur]) => jalur), tambahan].sort());
    // Another workspace gets a file system of its own.
    vfs = bootVfs({ contoh: false });
    expect(vfs.readText(`/__kwg__/${tambahan}`)).toBe("// baru");
    restoreBundledEngine();
    expect([activeEngine(), teks()]).toEqual(["bawaan", bawaan]);
  });

  test("hanya satu pada satu waktu", async () => {
    const pertama = installEngine(engine);
    const sibuk = "Operasi engine lain sedang berjalan; tunggu sampai selesai lalu coba lagi.";
    expect(await installEngine(engine)).toEqual({ ok: false, message: sibuk });
    expect(restoreBundledEngine).toThrow(sibuk);
    expect(await pertama).toEqual({ ok: true });
  });

  const ganti = (jalur: string, lama: string, baru: string) => {
    expect(engine[jalur]).toContain(lama);
    return { ...engine, [jalur]: engine[jalur].replace(lama, baru) };
  };
  const tanpa = (jalur: string) => {
    const { [jalur]: _, ...sisa } = engine;
    return sisa;
  };
  const asap = (alasan: string) => `Engine dari paket gagal uji asap: ${alasan}.`;
  const setelah = (jalur: string, tambahan: string) => ({
    ...engine,
    [jalur]: `${engine[jalur]}\n${tambahan}`,
  });

  test.each<[string, () => Record<string, string>, string]>([
    [
      "tanpa berkas yang ditambal",
      () => tanpa("src/scaffold/proyek.js"),
      "Engine ini tidak punya scaffold/proyek.js yang dibutuhkan tambalan IDE.",
    ],
    [
      "dengan berkas lain di tempat tambalan",
      () => ganti("src/komponen/pustaka-bawaan.js", "__dirname", "__folder"),
      "Tambalan IDE tidak cocok pada komponen/pustaka-bawaan.js (ditemukan 0x, seharusnya 1x): engine versi ini belum kompatibel dengan IDE.",
    ],
    [
      "tanpa modul yang diminta aplikasi",
      () => tanpa("src/rute/matcher.js"),
      asap("Modul engine tidak ditemukan: rute/matcher"),
    ],
    [
      "tanpa fungsi yang diminta aplikasi",
      () => setelah("src/rute/parser.js", "delete exports.parseRuteDariSource;"),
      asap("rute/parser tidak punya parseRuteDariSource"),
    ],
    [
      "yang programnya salah mencetak",
      () => setelah("src/eksekusi/program.js", "exports.jalankanProgram = async () => ({});"),
      asap('keluaran uji "" (seharusnya "42")'),
    ],
    [
      "tanpa pustaka bawaan",
      () => tanpa("src/pustaka-bawaan/teks.indo"),
      'Pustaka bawaan "bawaan:teks" tidak ada',
    ],
    [
      "tanpa runtime klien",
      () => ({ ...tanpa("src/klien/runtime.js"), "src/klien/lain.js": "" }),
      "ENOENT",
    ],
    [
      "yang pemformatnya tidak memberi teks",
      () => setelah("src/pemformat/indeks.js", "exports.formatTeks = () => ({});"),
      asap("pemformat tidak mengembalikan teks"),
    ],
    [
      "yang server bahasanya gagal",
      () =>
        setelah(
          "src/lsp/server.js",
          'exports.ServerLsp.prototype.tangani = () => { throw new Error("macet"); };',
        ),
      asap("macet"),
    ],
    [
      "yang alatnya gagal",
      () => ({ ...engine, "bin/kwg.js": 'throw new Error("rusak");' }),
      asap('kwg versi: "✖ Galat internal: rusak"'),
    ],
  ])("paket %s ditolak, engine sebelumnya utuh", async (_apa, files, alasan) => {
    const sebelumnya = [ambilKeadaanEngine(), teks()];
    const hasil = await installEngine(files());
    expect(hasil).toEqual({ ok: false, message: expect.stringContaining(alasan) });
    expect(hasil).toHaveProperty(
      "message",
      expect.stringMatching(/ Engine sebelumnya tetap aktif\.$/),
    );
    expect([ambilKeadaanEngine(), teks()]).toEqual(sebelumnya);
  });
});
