// @test browser
import { expect, test } from "vitest";
import { buildPage } from "./browser.ts";

test("a screen that cannot be drawn leaves a way on, and all that was typed", async () => {
  const built = await buildPage("tests/app/whole-app.html");
  const page = await built.open();
  const editor = page.getByRole("textbox", { name: "Editor a.indo" });
  await page.evaluate(() => window.app.beginAnew({ "a.indo": "kopi\n" }));
  await editor.press("t");
  // There is no such screen.
  await page.evaluate(() => Reflect.apply(window.app.push, null, ["/hilang"]));
  await page.getByRole("heading", { name: "Ada kesalahan di Kawung IDE" }).waitFor();
  await page.getByRole("button", { name: "Muat ulang" }).tap();
  await editor.waitFor();
  expect(await page.evaluate(() => window.app.workspace.getText("a.indo"))).toBe("tkopi\n");
  await built.close();
});

test("a file that the browser did not get done with is not shown by the next start, which says so", async () => {
  const built = await buildPage("tests/app/whole-app.html");
  const page = await built.open();
  await page.evaluate(async () => {
    await window.app.beginAnew({ "a.indo": "kopi\n", "b.indo": "teh\n" });
    // No frame is ever done from here on.
    window.requestAnimationFrame = () => 0;
    await window.app.workspace.openFile("b.indo");
  });
  await page.getByRole("textbox", { name: "Editor b.indo" }).first().waitFor();
  await page.reload();
  await page.getByRole("dialog").getByText("b.indo tidak dibuka editor").waitFor();
  await page.getByRole("button", { name: "OK" }).tap();
  await page.getByRole("heading", { name: "Tidak ada berkas terbuka" }).waitFor();
  await page.getByRole("tab", { name: "a.indo" }).tap();
  await page.getByRole("textbox", { name: "Editor a.indo" }).first().waitFor();
  await built.close();
});
