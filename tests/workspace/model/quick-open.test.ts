// @test stateless
import { expect, test } from "vitest";
import { moveHighlight, orderRecentForQuickOpen } from "../../../src/workspace/model/quick-open.ts";

test("the highlight runs over both ends, and the active file goes last", () => {
  // With 5 entries, -1 from 0 gives 4 and +1 from 4 gives 0. An empty list gives 0, even for a
  // highlight at 3.
  expect([moveHighlight(0, -1, 5), moveHighlight(4, 1, 5), moveHighlight(3, 1, 0)]).toEqual([
    4, 0, 0,
  ]);
  expect(orderRecentForQuickOpen(["a", "b", "c"], "b")).toEqual(["a", "c", "b"]);
  // A file that isn't in the list is not added to it.
  expect(orderRecentForQuickOpen(["a", "b"], "x")).toEqual(["a", "b"]);
});
