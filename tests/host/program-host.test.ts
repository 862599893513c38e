import { afterEach, beforeAll, describe, expect, test } from "vitest";
import { loadEngine, pasangEngine } from "../../src/host/engine-registry.ts";
import { bootVfs, matchRoute, WORKSPACE_ROOT } from "../../src/host/program-host.ts";
import { getActiveVfs } from "../../src/host/vfs.ts";

beforeAll(loadEngine);
afterEach(() => pasangEngine(null));

describe("sistem berkas aplikasi", () => {
  test("contoh mengajak ke Pratinjau, teks engine terpasang hanya-baca", () => {
    const vfs = bootVfs();
    expect(getActiveVfs()).toBe(vfs);
    expect(vfs.listFiles(WORKSPACE_ROOT)).toContain(".env.contoh");
    expect(vfs.readText(`${WORKSPACE_ROOT}/halaman/beranda.indo`)).toContain(
      "Ubah berkas itu, lalu lihat hasilnya di Pratinjau.",
    );
    expect(vfs.exists("/__kwg__/template-proyek/rute.kwg")).toBe(true);
    expect(() => vfs.writeText("/__kwg__/klien/runtime.js", "")).toThrow("hanya-baca");
  });

  test("tanpa contoh workspace kosong", () => {
    const vfs = bootVfs({ contoh: false });
    expect([vfs.listFiles(WORKSPACE_ROOT), vfs.exists("/__kwg__/klien/runtime.js")]).toEqual([
      [],
      true,
    ]);
  });
});

test("rute dicocokkan untuk kunjungan dan formulir", () => {
  const rute = 'rute.halaman("/kopi/:id", "kopi.indo");';
  expect(matchRoute(rute, "/kopi/3%20a", "PUT")).toEqual({
    target: "kopi.indo",
    params: { id: "3 a" },
    pola: "/kopi/:id",
  });
  expect(matchRoute(rute, "/kopi/3", "POST")).toEqual({ metodeTak: ["GET", "HEAD", "OPTIONS"] });
  expect([matchRoute(rute, "/x"), matchRoute("", "")]).toEqual([null, null]);
  expect(() => matchRoute("apa;", "/")).toThrow(/baris 1/);
});
