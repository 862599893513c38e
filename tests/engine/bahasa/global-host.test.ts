import { afterEach, expect, test, vi } from "vitest";
import { semuaGlobalKlien } from "../../../src/engine/bahasa/global-klien.ts";
import { GLOBAL_KLIEN_DASAR } from "../../../src/engine/bahasa/global-peramban.ts";

/** Loads the module afresh on a host whose evaluator answers as given. */
async function muat(runInNewContext: () => unknown) {
  vi.resetModules();
  const evaluator = vi.fn(runInNewContext);
  vi.doMock("node:vm", () => ({ default: {}, runInNewContext: evaluator }));
  return { evaluator, ...(await import("../../../src/engine/bahasa/global-host.ts")) };
}

afterEach(() => vi.doUnmock("node:vm"));

test("without an evaluator only the minimal names are allowed", async () => {
  const host = await muat(() => {
    throw new Error("vm tidak tersedia di IDE");
  });
  expect(host.GLOBAL_JS_STANDAR).toEqual(host.GLOBAL_JS_STANDAR_MINIMAL);
  expect(["JSON", "Promise", "WebSocket"].map((n) => host.semuaGlobalHost().has(n))).toEqual([
    true,
    true,
    false,
  ]);
  expect(host.globalBawaanRuntime()).toEqual([]);
  expect(host.evaluator).toHaveBeenCalledTimes(1);
});

test("of the evaluator's answer only names survive, each once", async () => {
  const host = await muat(() => ["Object", "1a", "a-b", 5, "WebSocket"]);
  expect(host.globalBawaanRuntime()).toEqual(["Object", "WebSocket"]);
  expect(host.GLOBAL_JS_STANDAR).toEqual([...host.GLOBAL_JS_STANDAR_MINIMAL, "WebSocket"]);
});

test("client code sees the browser and the client runtime, not the server", () => {
  const semua = semuaGlobalKlien();
  expect(GLOBAL_KLIEN_DASAR).toEqual([...new Set(GLOBAL_KLIEN_DASAR)].sort());
  expect(["dengarkan", "document", "URL"].every((n) => semua.has(n))).toBe(true);
  expect(["permintaan", "setImmediate", "__kwg"].some((n) => semua.has(n))).toBe(false);
});
