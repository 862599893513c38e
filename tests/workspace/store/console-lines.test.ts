// @test long
import { beforeEach, describe, expect, it } from "vitest";
import { type OpenStore, Phone } from "./open-store.ts";
import { linesOf, openConsole } from "./services/console.ts";

const phone = new Phone();
let store: OpenStore;
beforeEach(async () => {
  store = await openConsole(phone);
});
const lines = () => linesOf(store);

describe("the panel", () => {
  const print = (count: number) => {
    for (let i = 1; i <= count; i++) store.pushInfo(String(i));
  };
  // The notice takes up one of the 800 lines itself. That leaves 799 for text, so 801 printed
  // lines lose two and 5000 lose 4201.
  const notice = (count: number) =>
    `… ${count} baris awal tidak ditampilkan (batas 800 baris panel)`;

  it.each([
    [800, 800, "1", "800"],
    [801, 800, notice(2), "801"],
    [5000, 800, notice(4201), "5000"],
  ])("shows of %i lines printed at once %i", async (printed, shown, first, last) => {
    print(printed);
    const all = await lines();
    expect([all.length, all[0], all.at(-1)]).toEqual([shown, first, last]);
  });

  it("goes on counting what it leaves out until it is cleared, and changes once a step", async () => {
    print(900);
    await lines();
    let changes = 0;
    // The first 900 lines are already shown by now, so only the next ten can be counted here.
    store.subscribeWorkspace(() => changes++);
    print(10);
    // 900 + 10 - 799 = 111, so lines dropped earlier stay in the count.
    expect((await lines())[0]).toBe(notice(111));
    expect(changes).toBe(1);
    // Clearing sets the count back as well, otherwise the next line would come with a notice.
    await store.runCommand("clear");
    print(1);
    expect(await lines()).toEqual(["1"]);
  });
});
