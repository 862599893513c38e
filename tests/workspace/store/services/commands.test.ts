// @test long
import { beforeEach, describe, expect, it, vi } from "vitest";
import { type OpenStore, Phone } from "../open-store.ts";
import { linesOf, openConsole } from "./console.ts";

const phone = new Phone();
let store: OpenStore;
beforeEach(async () => {
  store = await openConsole(phone);
});
const lines = () => linesOf(store);

describe("a command line", () => {
  it("runs alone, and says how it ended", async () => {
    const first = store.runCommand("echo satu");
    expect(store.getState().running).toBe(true);
    await expect(store.runCommand("echo dua")).resolves.toBeNull();
    await expect(first).resolves.toBe(0);
    expect(store.getState().running).toBe(false);
    await expect(store.runCommand("tidak-ada")).resolves.toBe(127);
    expect(await lines()).toEqual(
      expect.arrayContaining([expect.stringContaining("✖ Perintah sedang berjalan")]),
    );
  });

  it.each([
    ["echo x >> b.txt", "terminal\nx\n"],
    ["touch b.txt", "terminal\n"],
  ])("%s finds what the terminal wrote a moment ago", async (line, text) => {
    phone.terminal.write("b.txt", "terminal\n");
    await store.runCommand(line);
    expect(phone.terminal.read("b.txt")).toBe(text);
  });

  it("goes on in a folder that was renamed, and in none that is gone", async () => {
    await store.createFolder("d");
    await store.runCommand("mkdir d/e && cd d/e");
    await store.renamePath("d", "f");
    expect(store.getState().prompt).toBe("~/f/e");
    expect(await store.runCommand("touch a.txt")).toBe(0);
    phone.terminal.delete("f");
    expect(await store.runCommand("rm -f a.indo; touch b.txt; rm -f a.indo")).toBe(2);
    expect(store.getState()).toMatchObject({ prompt: "~", dirs: ["toko"] });
    expect(phone.terminal.read("a.indo")).toBe("A");
  });

  it("is remembered over a restart, with the prompt back at the top", async () => {
    await store.runCommand("cd / && cd ~");
    await store.createFolder("d");
    await store.runCommand("cd d");
    expect(store.getState().prompt).toBe("~/d");
    await vi.waitFor(() => expect(phone.record("console-history")).toContain("cd d"), 30_000);
    store = await phone.load();
    expect(store.historyOf()).toEqual(["cd / && cd ~", "cd d"]);
    expect(store.getState().prompt).toBe("~");
    expect(store.completeLine("ec", 2)).toEqual({ dari: 0, sampai: 2, pilihan: ["echo"] });
  });
});
