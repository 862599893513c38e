import { expect, test } from "vitest";
import * as vm from "../../../src/host/shims/vm.ts";

test("vm hanya memeriksa sintaks", () => {
  expect(() => new vm.Script("return 1 +;")).toThrow(SyntaxError);
  expect(() => new vm.Script("1 + 1").runInContext()).toThrow(
    "vm.runInContext tidak tersedia di IDE",
  );
  expect(() => vm.runInNewContext()).toThrow("vm tidak tersedia di IDE");
});
