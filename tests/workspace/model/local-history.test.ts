// @test stateless
import { expect, test } from "vitest";
import {
  applyAddition,
  finishHistory,
  HISTORY_MAX_TOTAL,
  insertEntries,
  parseHistory,
} from "../../../src/workspace/model/local-history.ts";
import { harapkanLinear } from "../../bantuan/pertumbuhan.ts";

const entries = (count: number, length: number) =>
  Array.from({ length: count }, (_, i) => ({
    key: `toko\0modul/${i}.indo`,
    at: i + 1,
    text: `${i}`.padEnd(length),
  }));

test("a replacement in thousands of files brings their texts in one go, and so does the next start", () => {
  // Already the texts of 400 files are more than the history holds.
  const length = 6000;
  const all = entries(6400, length);
  harapkanLinear(400, (count) => insertEntries(new Map(), all.slice(0, count)));
  const { store, additions } = insertEntries(new Map(), all);
  expect(store.size).toBeLessThan(HISTORY_MAX_TOTAL / length);
  expect([...store.keys()].at(-1)).toBe("toko\0modul/6399.indo");

  const readAgain = (count: number) => {
    const draft = parseHistory("{}");
    for (const addition of additions.slice(0, count)) draft && applyAddition(draft, addition);
    return draft && finishHistory(draft);
  };
  harapkanLinear(400, readAgain);
  expect(readAgain(6400)).toEqual(store);
});

test("a long file that changes without end leaves the others their versions", () => {
  let { store } = insertEntries(new Map(), entries(3, 1000));
  for (let i = 0; i < 50; i++) {
    const text = `${i}`.padEnd(200_000);
    ({ store } = insertEntries(store, [{ key: "toko\0kunjungan.txt", at: 10 + i, text }]));
  }
  expect(Array.from(store.values(), ({ length }) => length)).toEqual([1, 1, 1, 5]);
});
