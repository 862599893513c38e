import { expect, it, vi } from "vitest";
import { Phone } from "../open-store.ts";

const phone = new Phone();

it("says nothing about problems before the first check, and then also that there are none", async () => {
  const store = await phone.install({ "a.indo": "tetap a = 1;\n" });
  const problems = () => store.getState().diagnostics.get("a.indo");
  store.openFile("a.indo");
  expect(problems()).toBeUndefined();
  await store.lspSymbols("a.indo");
  await vi.waitFor(() => expect(problems()).toEqual([]), 30_000);
});
