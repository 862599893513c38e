import { afterEach, beforeAll, expect, test, vi } from "vitest";
import {
  activeEngine,
  bootVfs,
  engineVersion,
  explainMessage,
  formatSource,
  loadEngine,
  renderPage,
  uriToPath,
  WORKSPACE_ROOT,
} from "../../src/host/engine-facade.ts";
import { pasangEngine } from "../../src/host/engine-registry.ts";

// In the app the engine reads the in-memory files by this name.
vi.mock("node:fs", () => import("../../src/host/shims/fs.ts"));

beforeAll(loadEngine);
afterEach(() => pasangEngine(null));

test("an installed engine answers the next call, and the built-in one after it", async () => {
  const builtIn = engineVersion();
  function* formatTeksBertahap() {
    yield;
    return { teks: "lain", berubah: true };
  }
  pasangEngine(
    new Map<string, () => Record<string, unknown>>([
      ["info", () => ({ VERSI: "9.9" })],
      ["pemformat/indeks", () => ({ formatTeksBertahap })],
    ]),
  );
  expect([activeEngine(), engineVersion(), (await formatSource("x")).teks]).toEqual([
    "impor",
    "9.9",
    "lain",
  ]);
  pasangEngine(null);
  expect([activeEngine(), engineVersion()]).toEqual(["bawaan", builtIn]);
  expect((await formatSource("tetap  x=1;\n")).teks).toBe("tetap x = 1;\n");
});

test("a page in a folder reads the whole project, its request and its database", async () => {
  const vfs = bootVfs({ contoh: false });
  const page = `${WORKSPACE_ROOT}/halaman/a b.indo`;
  vfs.writeText(
    `${WORKSPACE_ROOT}/pustaka/sapa.indo`,
    'ekspor fungsi sapa() { kembalikan "hai"; }',
  );
  vfs.writeText(
    page,
    `pakai { sapa } dari "pustaka/sapa.indo";
     asinkron fungsi jawab() {
       kembalikan sapa() + permintaan.jalur + tunggu basisData.buka("utama").tanya("select 1");
     }
     kembalikan jawab();`,
  );
  const asked: unknown[] = [];
  const { nilai } = await renderPage(page, { jalur: "/kopi" }, (...query) => {
    asked.push(query);
    return " baris";
  });
  expect(nilai).toBe("hai/kopi baris");
  const signal = expect.any(AbortSignal);
  expect(asked).toEqual([[WORKSPACE_ROOT, "utama", "tanya", "select 1", [], signal]]);
  expect(uriToPath("file:///workspace/halaman/a%20b.indo")).toBe(page);
});

test.each([
  [
    "Uncaught TypeError: a.hurufBesar is not a function (baris 3)",
    '. Arti: a.hurufBesar bukan fungsi. Maksud Anda "huruf_besar"?',
  ],
  ["Stok habis", ""],
])("the browser's English gets its meaning: %s", (message, meaning) => {
  expect(explainMessage(message)).toBe(message + meaning);
});

test("a page that never ends is stopped", async () => {
  const vfs = bootVfs({ contoh: false });
  const page = `${WORKSPACE_ROOT}/halaman/putar.indo`;
  // Each round sleeps: other tests need the processor.
  const sleep = "Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20);";
  vfs.writeText(page, `selama (benar) {\n  js_asli {\n    ${sleep}\n  }\n}\n`);
  await expect(renderPage(page, undefined, () => null)).rejects.toThrow(
    "Melewati batas waktu eksekusi 3000 ms",
  );
});
