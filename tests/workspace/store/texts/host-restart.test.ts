// @test long
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { buildHost, Host, temporaryFolder } from "../../../device/host.ts";
import { openStore } from "../open-store.ts";

it("what is typed while the system ends the host is saved without a tap or a word", async () => {
  const built = await buildHost();
  onTestFinished(built.remove);
  const data = temporaryFolder();
  const keeper = await Host.start(built.programs, data, { hasKeeper: true });
  onTestFinished(() => keeper.stop());
  const store = await openStore(keeper);
  await store.initWorkspace();
  const { subscribeDeviceLoss } = await import("../../../../src/platform/device-channel.ts");
  const onLoss = vi.fn();
  subscribeDeviceLoss(onLoss);
  const failures: unknown[] = [];
  store.subscribeWorkspace(() => {
    const { save } = store.getState();
    if (save.status === "error") failures.push(save);
  });

  const [path = ""] = store.getState().files;
  const file = join(data, "documents", "kawung-ide", "workspace", path);
  const [host = 0] = keeper.children;
  store.typeText(path, "satu");
  process.kill(host, "SIGKILL");
  store.typeText(path, "dua");
  await expect.poll(() => readFileSync(file, "utf8")).toBe("dua");
  expect(store.getText(path)).toBe("dua");
  await store.editsSaved();
  expect([failures, onLoss.mock.calls]).toEqual([[], []]);
});
