import { expect, test } from "vitest";
import { PlanBuilder } from "../../../src/screens/transfer/copy-plan.ts";
import { sameNames } from "../../../src/screens/transfer/same-names.ts";

test("names are the same for some systems within one folder only", () => {
  const plan = new PlanBuilder<null>((path) => path);
  for (const folder of ["Src", "Src/lib", "src", "src/Lib"]) plan.addFolder(folder);
  for (const file of ["é.txt", "e\u0301.txt", "src/é.txt"]) plan.addFile(file, 1, null);
  expect(sameNames(plan.finish("toko"))).toEqual([
    { path: "src", first: "Src" },
    { path: "é.txt", first: "e\u0301.txt" },
  ]);
});
