// @test browser long
/** The page while its host is frozen, gone for good, or does not know it any more. */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { buildHost, Host, temporaryFolder } from "../device/host.ts";
import { openContext, sharedBrowser } from "./browser.ts";

const FILE = "a.md";

let built: Awaited<ReturnType<typeof buildHost>>;
let data: string;
let keeper: Host;
let context: BrowserContext;
let page: Page;

beforeAll(async () => {
  built = await buildHost("tests/app/whole-app.html");
}, 120_000);
afterAll(() => built.remove());
beforeEach(async () => {
  data = temporaryFolder();
  keeper = await Host.start(built.programs, data, { hasKeeper: true });
  context = await openContext(await sharedBrowser(), {});
  page = await context.newPage();
}, 60_000);
afterEach(async () => {
  await context.close();
  await keeper.stop();
});

const enter = () => page.goto(`${keeper.origin}/?kunci=${keeper.secret}`);
async function openFile(): Promise<void> {
  await enter();
  await page.getByRole("tablist", { name: "Layar" }).waitFor();
  await page.evaluate(async (name) => {
    await window.app.workspace.replaceWorkspace({ [name]: "awal" }, "catatan");
    await window.app.workspace.openFile(name);
  }, FILE);
}

const onDisk = () => readFileSync(join(data, "documents", "kawung-ide", "workspace", FILE), "utf8");
const type = (text: string) =>
  page.evaluate(([name, text]) => window.app.workspace.typeText(name, text), [FILE, text] as const);
const look = (state: "hidden" | "visible") =>
  page.evaluate((state) => {
    Object.defineProperty(document, "visibilityState", { value: state, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  }, state);

/** On a small phone with large text, which leaves the least room for it. */
async function sawStatus(text: string): Promise<void> {
  const status = page.locator("header").getByText(text, { exact: true });
  await status.waitFor();
  const overhang = await status.evaluate((word) => {
    const room = word.closest("header > div")?.getBoundingClientRect().right ?? 0;
    return word.getBoundingClientRect().right - room;
  });
  expect(overhang).toBeLessThanOrEqual(0);
}

test("goes on while the system has frozen the host, and keeps what is typed until it wakes", async () => {
  await page.setViewportSize({ width: 360, height: 568 });
  await page.addInitScript(() => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync("html { text-size-adjust: 130% !important }");
    document.adoptedStyleSheets = [sheet];
  });
  await openFile();
  await sawStatus("tersimpan");
  const reason = page.getByRole("tabpanel").getByText(`${FILE} belum tersimpan`);
  const [host = 0] = keeper.children;
  process.kill(host, "SIGSTOP");
  try {
    await type("satu");
    await look("hidden");
    await look("visible");
    await type("satu dua");
    await look("hidden");
    await look("visible");
    // A page that waits for the host would not answer.
    expect(await page.evaluate((name) => window.app.workspace.getText(name), FILE)).toBe(
      "satu dua",
    );
    await sawStatus("gagal menyimpan");
    // Whoever has missed the notice can ask again.
    await reason.waitFor({ state: "detached" });
    await page.getByRole("button", { name: "gagal menyimpan", exact: true }).click();
    await reason.waitFor();
  } finally {
    process.kill(host, "SIGCONT");
  }
  await expect.poll(onDisk).toBe("satu dua");
  await sawStatus("tersimpan");
  expect(await reason.count()).toBe(0);
});

test("says why nothing comes when it is loaded anew while the system has frozen the host", async () => {
  await openFile();
  // The browser answers no questions about a page that is being replaced.
  await page.evaluate(() => {
    const tell = () => console.log(document.querySelector("[role=dialog] h2")?.textContent);
    new MutationObserver(tell).observe(document.body, { childList: true, subtree: true });
  });
  const told = page.waitForEvent("console", (line) => line.text() === "Kawung IDE belum menjawab");
  const entries = () => page.evaluate(() => [history.length, history.state]);
  const before = await entries();
  const [host = 0] = keeper.children;
  process.kill(host, "SIGSTOP");
  const loaded = page.reload();
  try {
    await told;
  } finally {
    process.kill(host, "SIGCONT");
  }
  await loaded;
  await page.getByRole("tablist", { name: "Layar" }).waitFor();
  expect(await entries()).toEqual(before);
});

test("opens the file that was tapped last when a frozen host wakes, and answers other taps until then", async () => {
  await openFile();
  await page.evaluate(async () => {
    // Small ones are in memory before anybody asks for them.
    const long = "baris\n".repeat(100_000);
    const files = { "a.md": "satu", "b.md": long, "c.md": long, "kecil.md": "empat" };
    await window.app.workspace.replaceWorkspace(files, "catatan");
  });
  await page.waitForLoadState("networkidle");
  const tap = (role: "button" | "tab", name: string) =>
    page.getByRole(role, { name, exact: true }).click();
  const choose = async (name: string) => {
    await tap("button", "Buka daftar berkas");
    await tap("button", `Buka ${name}`);
  };
  const [host = 0] = keeper.children;
  process.kill(host, "SIGSTOP");
  try {
    await choose("b.md");
    await page.getByText("Memuat b.md…").first().waitFor();
    await choose("c.md");
    // It lies over the open files' tabs.
    await page.getByText("Memuat c.md… Perangkat belum menjawab.").first().waitFor();
    await tap("tab", "Tab a.md");
    for (const screen of ["Terminal", "Proyek", "Editor"]) await tap("tab", screen);
    await page.getByLabel("Editor a.md").first().waitFor();
    await choose("kecil.md");
    await page.getByLabel("Editor kecil.md").first().waitFor();
    await choose("c.md");
  } finally {
    process.kill(host, "SIGCONT");
  }
  await page.getByLabel("Editor c.md").first().waitFor();
  const { openTabs, slowWork } = await page.evaluate(() => window.app.workspace.getState());
  expect({ openTabs, slowWork }).toEqual({
    openTabs: ["a.md", "kecil.md", "c.md"],
    slowWork: null,
  });
});

test("says what helps when the browser's data was cleared, and saves as soon as that is done", async () => {
  await openFile();
  await context.clearCookies();
  await page.evaluate(() => localStorage.clear());
  await type("ditulis sesudahnya");
  const notice = page.getByRole("dialog", { name: "Data browser terhapus" });
  await notice.waitFor();
  expect(onDisk()).toBe("awal");
  const { greeting, process: again } = await Host.start(built.programs, data).catch((error) => ({
    greeting: String(error),
    process: null,
  }));
  again?.kill();
  const address = /http:\S+/.exec(greeting)?.[0] ?? "";
  await (await context.newPage()).goto(address);
  await expect.poll(onDisk).toBe("ditulis sesudahnya");
  await notice.waitFor({ state: "detached" });
});

test("says on the first page that cookies are needed", async () => {
  const session = await context.newCDPSession(page);
  await session.send("Emulation.setDocumentCookieDisabled", { disabled: true });
  await enter();
  await page.getByRole("heading", { name: "Browser ini menolak cookie" }).waitFor();
});

test.each(["by the network", "by an extension"])(
  "says in the terminal that its connection is refused %s, and what to do",
  async (refusedBy) => {
    await page.setViewportSize({ width: 360, height: 640 });
    await page.addInitScript((refusedBy) => {
      const { WebSocket } = window;
      const refused = class extends WebSocket {
        constructor(address: string | URL, protocol?: string | string[]) {
          super(String(address).replace("channel", "ditolak"), protocol);
        }
      };
      const forbidden = () => {
        throw new DOMException("Blocked.", "SecurityError");
      };
      const socket =
        refusedBy === "by the network" ? refused : new Proxy(class {}, { construct: forbidden });
      Object.assign(window, { WebSocket: socket });
    }, refusedBy);
    await openFile();
    await page.getByRole("tab", { name: "Terminal" }).click();
    await page.getByRole("button", { name: /^Mulai sesi/ }).click();
    const reason = page.getByText("Sambungan WebSocket ke Kawung IDE ditolak.");
    await reason.waitFor();
    expect(await reason.evaluate((line) => line.scrollHeight - line.clientHeight)).toBe(0);
    expect(await page.getByText("Kawung IDE sudah berhenti").count()).toBe(0);
  },
);
