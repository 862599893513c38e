// @test stateless
import { expect, test } from "vitest";
import { availableCommands } from "../../../src/workspace/model/command-palette.ts";

test("only commands that can do something are offered", () => {
  const idle = { hasActiveFile: false, canUndo: false, canRedo: false, panel: null };
  const busy = { hasActiveFile: true, canUndo: true, canRedo: true, panel: "git" } as const;
  const always = new Set(availableCommands(idle).map(({ title }) => title));
  const titles = availableCommands(busy).map(({ title }) => title);
  expect(titles.filter((title) => !always.has(title))).toEqual([
    "Jalankan berkas aktif",
    "Format berkas aktif",
    "Ke baris…",
    "Urungkan perubahan",
    "Ulangi perubahan",
    "Tutup tab aktif",
    "Sembunyikan panel Git",
    "Tampilkan panel Pratinjau",
  ]);
  expect(titles).not.toContain("Tampilkan panel Git");
});
