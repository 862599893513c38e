// @test long
import { spawnSync } from "node:child_process";
import { readdirSync, symlinkSync } from "node:fs";
import { join } from "node:path";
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
  it("runs alone, says how it ended, and is in the history also when it was refused", async () => {
    const first = store.runCommand("echo satu");
    expect(store.getState().running).toBe(true);
    await expect(store.runCommand("echo dua")).resolves.toBeNull();
    await expect(first).resolves.toBe(0);
    expect(store.getState().running).toBe(false);
    await expect(store.runCommand("tidak-ada")).resolves.toBe(127);
    expect(await lines()).toEqual(
      expect.arrayContaining([expect.stringContaining("✖ Perintah sedang berjalan")]),
    );
    expect(store.historyOf()).toContain("echo dua");
  });

  it.each([
    ["echo x >> b.txt", "terminal\nx\n"],
    ["touch b.txt", "terminal\n"],
  ])("%s finds what the terminal wrote a moment ago", async (line, text) => {
    phone.terminal.write("b.txt", "terminal\n");
    await store.runCommand(line);
    expect(phone.terminal.read("b.txt")).toBe(text);
  });

  it.each([
    // A list shows only one of two names that differ in letter case, and a link never as the folder behind it.
    ["mkdir TOKO", 1],
    ["cp -r toko Toko", 1],
    ["mv a.indo K.kwg", 1],
    ["echo x > A.INDO", 1],
    ["mv toko Toko && touch Toko/b.txt", 0, "Toko/b.txt"],
    ["rm -f A.indo", 0, "", "A.indo"],
    ["rm tautan", 0, "", "tautan"],
    ["rm -r tautan/", 1],
    ["mkdir tautan", 1],
    ["touch tautan/c.txt && cat toko/c.txt", 0, "toko/c.txt"],
    ["mv toko/rute.kwg sama.kwg", 1],
    ["rm -f putus && touch putus", 0],
    ["echo x > putus", 1],
  ])("%s: %i, as a terminal, or refused", async (line, code, made = "", gone = "") => {
    const { root } = phone.terminal;
    if (gone === "A.indo") phone.terminal.write(gone, "twin");
    for (const [target, link] of [
      ["toko", "tautan"],
      ["toko/rute.kwg", "sama.kwg"],
      ["hilang", "putus"],
    ]) {
      symlinkSync(target, join(root, link));
    }
    const places = () =>
      readdirSync(root, { recursive: true, encoding: "utf8" })
        .filter((path) => !path.startsWith("tautan/"))
        .sort();
    const before = places().map((path) =>
      line.startsWith("mv toko T") ? path.replace("toko", "Toko") : path,
    );
    expect(await store.runCommand(line)).toBe(code);
    const after = [...before, made].filter((path) => path !== "" && path !== gone);
    expect(places()).toEqual(after.sort());
  });

  it("shows the name that the deleted one has hidden", async () => {
    phone.terminal.write("A.indo", "twin");
    await store.runCommand("rm a.indo");
    await store.refreshFromDisk();
    expect(store.getState().files).toContain("A.indo");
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

  it("takes the workspace for the root of what has no route file, as the terminal does", () => {
    phone.terminal.delete("rute.kwg");
    phone.terminal.write(".env", "NAMA=workspace");
    phone.terminal.write("kas/.env", "NAMA=kas");
    phone.terminal.write("kas/a.indo", 'kembalikan lingkungan.wajib("NAMA");');
    const cwd = join(phone.terminal.root, "kas");
    const run = spawnSync(join(phone.data, "bin/kwg"), ["run", "a.indo"], {
      cwd,
      encoding: "utf8",
    });
    expect(run.stdout).toBe("workspace\n");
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
