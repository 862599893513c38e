import { expect, test } from "vitest";
import { forgetAllPaths } from "../../../../src/workspace/store/path-memory.ts";
import { filesWithSteps, recordSteps } from "../../../../src/workspace/store/texts/histories.ts";
import { harapkanLinear } from "../../../bantuan/pertumbuhan.ts";

test("a replacement in thousands of files becomes undoable in one go, as far as there is room", () => {
  const record = (count: number) => {
    forgetAllPaths();
    recordSteps(
      Array.from({ length: count }, (_, i) => ({ path: `${i}.indo`, before: `${i}`.padEnd(8192) })),
    );
  };
  harapkanLinear(200, record);
  record(3200);
  expect(filesWithSteps().map(([path]) => path)).toEqual(
    Array.from({ length: 1024 }, (_, i) => `${3199 - i}.indo`),
  );
  forgetAllPaths();
});
