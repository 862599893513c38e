import { expect, test } from "vitest";
import { availableCommands } from "../../../src/workspace/model/command-palette.ts";

test("commands follow the situation", () => {
  const idle = { hasActiveFile: false, canUndo: false, canRedo: false, panel: null };
  expect(availableCommands(idle)).toHaveLength(20);
  const busy = { hasActiveFile: true, canUndo: true, canRedo: true, panel: "git" } as const;
  const commands = availableCommands(busy);
  expect(commands).toHaveLength(27);
  expect(commands.filter(({ title }) => / panel /.test(title)).map(({ title }) => title)).toEqual([
    "Tampilkan panel Konsol",
    "Tampilkan panel Masalah",
    "Sembunyikan panel Git",
    "Tampilkan panel Pratinjau",
  ]);
});
