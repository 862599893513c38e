// @test alone long
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { KillableDevice } from "../../../platform/killable-device.ts";
import { openPage } from "../../../platform/page.ts";

const OLD = { "a.txt": "lama", "b/c.txt": "lama" };
const NEW = { "a.txt": "baru", "d/e.txt": "baru" };

it("a device killed at any step of an import has the old project, or the new one untrusted", async () => {
  const data = mkdtempSync(join(tmpdir(), "kawung-"));
  onTestFinished(() => rmSync(data, { recursive: true }));
  const trust = join(data, "records", "kawung-ide.tree-trust.v1.txt");
  const device = new KillableDevice(data);
  const load = async () => {
    await device.start();
    await openPage(device);
    const store = await import("../../../../src/workspace/store.ts");
    await store.initWorkspace();
    return store;
  };
  const found = new Set<string>();
  let store = await load();
  for (let step = 1; ; step++) {
    expect(await store.replaceWorkspace(OLD, "lama")).toEqual({ ok: true });
    store.trustWorkspace();
    await expect.poll(() => readFileSync(trust, "utf8")).toMatch(/^{"tree":"[^"]+","trusted":true/);
    device.fault = { kill: step };
    const result = await store.replaceWorkspace(NEW, "baru");
    if (!device.isEnded) {
      expect(result).toEqual({ ok: true });
      break;
    }
    store = await load();
    const { workspaceName, trusted, files } = store.getState();
    const isNew = workspaceName === "baru";
    const paths = Object.keys(isNew ? NEW : OLD);
    expect({ step, workspaceName, trusted, files }).toEqual({
      step,
      workspaceName: isNew ? "baru" : "lama",
      trusted: !isNew,
      files: paths,
    });
    found.add(workspaceName);
  }
  expect([...found].sort()).toEqual(["baru", "lama"]);
});
