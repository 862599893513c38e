/** Long work in steps, beside which others have their turn. */
import { expect, test } from "vitest";
import { type Bertahap, bergiliran } from "../../../src/engine/util/bertahap.ts";

test("kerja yang dihentikan di tengah jalan membereskan yang dimulainya", async () => {
  let kunci = false;
  function* kerja(): Bertahap<void> {
    kunci = true;
    try {
      yield;
    } finally {
      kunci = false;
    }
  }
  const berhenti = () => {
    expect(kunci).toBe(true);
    throw new Error("dihentikan");
  };
  await expect(bergiliran(kerja(), berhenti)).rejects.toThrow("dihentikan");
  expect(kunci).toBe(false);
});
