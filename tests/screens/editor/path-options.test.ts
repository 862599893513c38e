import { expect, test } from "vitest";
import { deleteMessage, waitingMessage } from "../../../src/screens/editor/path-options.ts";
import type { SkippedEntry } from "../../../src/workspace/disk/disk-scan.ts";

test("a folder's question counts its files where the IDE looks inside", () => {
  const files = Array.from({ length: 1233 }, (_, i) => `data/${i}`);
  const skipped: SkippedEntry[] = [{ path: "data/a.png", reason: "biner", size: 9 }];
  const folded = { path: "data/.git", reason: "dilipat" };
  const content = (path: string, skippedFiles = skipped) =>
    /workspace(.*?)\. /.exec(deleteMessage(path, true, files, skippedFiles))?.[1];
  expect(content("data")).toBe(" (1.234 berkas, termasuk berkas yang tidak dibuka editor)");
  expect(content("data", [])).toBe(" (1.233 berkas)");
  expect(content("data", [...skipped, folded])).toBe("");
  expect(deleteMessage("data/.git", true, files, [folded])).toMatch(/^Semua commit/);
  expect(content("dat")).toBe("");
  expect(deleteMessage("data/1", false, files, [])).toMatch(/^Berkas terhapus permanen/);
});

test("the question names the texts that wait for a choice and go as well", () => {
  const named = (path: string) =>
    /di (.*) masih/.exec(waitingMessage(path, ["a/1.md", "a/2.md", "ab.md"]))?.[1];
  expect(["a", "a/2.md", "ab.md", "b"].map(named)).toEqual([
    "a/1.md dan 1 berkas lain",
    "a/2.md",
    "ab.md",
    undefined,
  ]);
});
