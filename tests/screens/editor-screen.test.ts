import { expect, test } from "vitest";
import { deleteMessage } from "../../src/screens/editor/path-options.ts";
import { editorLayout } from "../../src/screens/editor/use-editor-layout.ts";
import type { SkippedEntry } from "../../src/workspace/disk/disk-scan.ts";

test.each([
  [412, 915, 0, { compact: false, compactTools: false, panelSize: 366, editorHeight: 120 }],
  [412, 915, 300, { compactEditing: false, compactTools: true, panelSize: 321 }],
  [360, 640, 0, { compactEditing: false, compactTools: true, panelSize: 300 }],
  [360, 640, 260, { compact: false, compactEditing: true, panelSize: 180 }],
  [915, 412, 0, { compact: true, compactEditing: false, isSide: true, panelSize: 348 }],
  [700, 400, 200, { compactEditing: true, isSide: false, panelSize: 96, workHeight: 174 }],
  [800, 900, 0, { compact: false, isSide: false }],
])("%i × %i with a keyboard of %i", (width, height, keyboard, expected) => {
  expect(editorLayout(width, height, keyboard, true)).toMatchObject(expected);
});

test("a folder's question counts its files where the IDE looks inside", () => {
  const files = Array.from({ length: 1233 }, (_, i) => `data/${i}`);
  const skipped: SkippedEntry[] = [{ path: "data/a.png", reason: "biner", size: 9 }];
  const folded = { path: "data/.git", reason: "dilipat" };
  const content = (path: string, skippedFiles = skipped) =>
    /workspace(.*?)\. /.exec(deleteMessage(path, true, files, skippedFiles))?.[1];
  expect(content("data")).toBe(" (1.234 berkas, termasuk berkas yang tidak dibuka editor)");
  expect(content("data", [])).toBe(" (1.233 berkas)");
  expect(content("data", [...skipped, folded])).toBe("");
  expect(content("data/.git", [folded])).toBe("");
  expect(content("dat")).toBe("");
  expect(deleteMessage("data/1", false, files, [])).toMatch(/^Berkas terhapus permanen/);
});
