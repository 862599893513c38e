import { expect, test } from "vitest";
import {
  activeTabAfterClose,
  nextTerminalTabTitle,
} from "../../../src/screens/terminal/tab-rules.ts";

test("tabs take the lowest free number and make way for a neighbour", () => {
  expect(nextTerminalTabTitle([])).toBe("Sesi 1");
  expect(nextTerminalTabTitle(["Sesi 1", "Sesi 3"])).toBe("Sesi 2");
  expect(activeTabAfterClose([1, 2, 3], 2, 2)).toBe(3);
  expect(activeTabAfterClose([1, 2, 3], 3, 3)).toBe(2);
  expect(activeTabAfterClose([1, 2, 3], 1, 3)).toBe(3);
  expect(activeTabAfterClose([1], 1, 1)).toBeNull();
});
