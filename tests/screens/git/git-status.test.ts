import { expect, test } from "vitest";
import { parseGitStatus } from "../../../src/screens/git/git-status.ts";

test("a cut status keeps what is whole and skips the rest", () => {
  const fields = "1 .M N... 100644 100644 100644 aaa bbb";
  expect(parseGitStatus(`${fields} a\0${fields}\0! abaikan\0${fields} b/c`, true)).toMatchObject({
    truncated: true,
    entries: [{ path: "a" }, { path: "b/c" }],
  });
});

test("a status of 100,000 files is read in one pass", () => {
  const record = "2 R. N... 100644 100644 100644 aaa bbb R100 baru é\0lama\0";
  const { entries } = parseGitStatus(record.repeat(100_000));
  expect(entries).toHaveLength(100_000);
  expect(entries.at(-1)).toMatchObject({ path: "baru é", origPath: "lama" });
});
