// @test browser
/** The Konsol tab of the real app: what a thumb and a composing keyboard do to it. */
import type { CDPSession, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { type BuiltPage, buildPage } from "./browser.ts";
import type {} from "./pages/whole-app.ts";
import { sharePage } from "./shared-page.ts";

let built: BuiltPage;
let page: Page;
let keyboard: CDPSession;

beforeAll(async () => {
  built = await buildPage("tests/app/whole-app.html");
}, 120_000);
afterAll(() => built.close());
const openPage = sharePage(() => built);
beforeEach(async () => {
  page = await openPage();
  await page.evaluate(async () => {
    await window.app.beginAnew({ "kosong.txt": "" });
    window.app.workspace.trustWorkspace();
  });
  keyboard = await page.context().newCDPSession(page);
  await page.getByRole("tab", { name: "Konsol" }).tap();
  await field().tap();
});

const field = () => page.getByLabel("Masukan konsol");
const press = (label: string) => page.getByLabel(label, { exact: true }).tap();
const line = () =>
  field().evaluate((element) => {
    if (!(element instanceof HTMLInputElement)) throw new Error("no input");
    const { value, selectionStart } = element;
    return `${value.slice(0, selectionStart ?? 0)}|${value.slice(selectionStart ?? 0)}`;
  });

/** A word that grows letter by letter under the keyboard's eyes, as phones type. */
async function compose(word: string, from = 1): Promise<void> {
  for (let length = from; length <= word.length; length++) {
    await keyboard.send("Input.imeSetComposition", {
      text: word.slice(0, length),
      selectionStart: length,
      selectionEnd: length,
    });
  }
}

/** The line stays in the field for as long as the command before runs. */
async function run(command: string): Promise<void> {
  await field().fill(command);
  const send = async () => {
    await page.keyboard.press("Enter");
    return line();
  };
  await expect.poll(send).toBe("|");
}

test("keys with Ctrl act once while a word is composed, and double no letter", async () => {
  await compose("kwg");
  await press("Ctrl (nonaktif)");
  await compose("kwga", 4);
  expect(await line()).toBe("|kwg");
  await compose("x");
  await press("Kanan (Ctrl/Alt: per kata)");
  await compose("yz");
  expect(await line()).toBe("xkyz|wg");
  await press("Alt (nonaktif)");
  await compose("yzd", 3);
  expect(await line()).toBe("xkyz|");
  await press("Batalkan baris");
  await compose("ls");
  await press("Jalankan perintah");
  await page.getByRole("log").getByText("~ $ ls").waitFor();
  expect(await line()).toBe("|");
  expect(await field().evaluate((element) => element === document.activeElement)).toBe(true);
});

test("several lines that are pasted stay as many commands", async () => {
  await keyboard.send("Input.insertText", { text: "rm lama.txt\ncat penting.txt\n" });
  expect(await line()).toBe("rm lama.txt; cat penting.txt|");
});

test("the output follows new lines unless somebody reads further up", async () => {
  const log = page.getByRole("log");
  const fromEnd = () => log.evaluate(({ scrollTop }) => -scrollTop);
  const jump = page.getByRole("button", { name: "Keluaran baru — ke bawah" });
  await run("help; help; help");
  await run("echo akhir-1");
  await page.getByRole("log").getByText("akhir-1", { exact: true }).waitFor();
  await expect.poll(fromEnd).toBeLessThan(2);
  await log.evaluate((element) => element.scrollBy(0, -300));
  const read = page.getByText("Batas: tanpa proses OS").first();
  const place = await read.boundingBox();
  await run("echo akhir-2; help");
  await jump.waitFor();
  expect(await read.boundingBox()).toEqual(place);
  await jump.tap();
  await expect.poll(fromEnd).toBeLessThan(2);
  await jump.waitFor({ state: "detached" });
});

test.each([
  ["names in a row use the whole width", `${"nama.txt  ".repeat(9)}akhir`, 2],
  ["a table keeps its column", `  perintah    ${"keterangan ".repeat(9)}`, 14],
])("of a long line, %s", async (_, text, column) => {
  await run(`echo '${text}'`);
  const line = page.getByRole("log").getByText(text.trim(), { exact: true });
  const begin = await line.evaluate(({ firstChild }) => {
    const range = document.createRange();
    if (!firstChild) throw new Error("no text");
    range.selectNodeContents(firstChild);
    const [first, ...rest] = range.getClientRects();
    const second = rest.find(({ top }) => top >= first.bottom);
    range.setEnd(firstChild, 1);
    return second && (second.left - first.left) / range.getBoundingClientRect().width;
  });
  expect(begin).toBeCloseTo(column, 0);
});

test("a hundred thousand lines end at the last one", async () => {
  await run("echo 'untuk (ubah i = 1; i <= 100000; i += 1) { konsol.catat(i); }' > banyak.indo");
  await run("kwg run banyak.indo");
  const log = page.getByRole("log");
  await expect
    .poll(() => log.evaluate((element) => element.firstElementChild?.lastElementChild?.textContent))
    .toBe("100000");
  await expect
    .poll(() => page.getByRole("log").getByText("100000", { exact: true }).isVisible())
    .toBe(true);
  expect(await log.evaluate((element) => element.firstElementChild?.childElementCount)).toBe(800);
});

test("a program that never pauses leaves the app awake, and ends when it is stopped", async () => {
  await run("echo 'konsol.catat(\"sampai di sini\");' > a.indo");
  for (const line of ["js_asli {", "for (;;);", "}"]) await run(`echo '${line}' >> a.indo`);
  await run("kwg run a.indo; pwd");
  await page.getByRole("log").getByText("sampai di sini", { exact: true }).waitFor();
  await press("Hentikan (Ctrl+C)");
  await page.getByRole("log").getByText("■ Dihentikan.").waitFor();
  await run("echo lanjut");
  await page.getByRole("log").getByText("lanjut", { exact: true }).waitFor();
  expect(await page.getByRole("log").innerText()).not.toContain("/workspace");
});

test("a pattern that would run for ever leaves the app awake, and ends when it is stopped", async () => {
  await run(`echo ${"a".repeat(50)}! > a.txt`);
  await run("grep '(a+)+$' a.txt; pwd");
  await press("Hentikan (Ctrl+C)");
  await page.getByText("siap", { exact: true }).waitFor();
  await run("grep a+! a.txt");
  await page.getByRole("log").getByText("a.txt:aaa").waitFor();
  expect(await page.getByRole("log").innerText()).not.toContain("/workspace");
});

test("the rows of a wide table stay below each other and scroll sideways together", async () => {
  const rows = [`┌${"─".repeat(80)}┐`, `│${"x".repeat(80)}│`];
  await run(`echo '${rows[0]}' > t; echo '${rows[1]}' >> t; cat t`);
  const table = page.getByRole("log").getByText(/^┌─+┐\s+│x+│$/);
  const overflow = () =>
    table.evaluate(({ scrollWidth, clientWidth }) => Math.sign(scrollWidth - clientWidth));
  // The browser lays lines out once they come into view.
  await expect.poll(overflow).toBe(1);
  expect((await table.boundingBox())?.height).toBe(2 * 19);
});
