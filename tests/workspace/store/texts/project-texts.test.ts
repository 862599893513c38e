import { expect, test, vi } from "vitest";
import { Phone } from "../open-store.ts";

const phone = new Phone();

test("a text that reaches the disk while the project is searched is found", async () => {
  const store = await phone.install({ "a.indo": "", "b.indo": "warung" });
  const root = store.getDiskWorkspace()?.root;
  if (!root) throw new Error("The project is not open.");
  const search = root.searchTexts.bind(root);
  vi.spyOn(root, "searchTexts").mockImplementationOnce(async (...asked) => {
    const found = await search(...asked);
    await store.editsSaved();
    return found;
  });
  phone.fail({ call: "fsync" });
  store.typeText("a.indo", "warung baru");
  const texts = store.readTexts(["a.indo", "b.indo"], "warung");
  phone.heal();
  expect(await texts).toEqual([
    { path: "a.indo", content: "warung baru" },
    { path: "b.indo", content: "warung" },
  ]);
});
