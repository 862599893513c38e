// @test browser
import { createHash } from "node:crypto";
import { readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { arsipEngine, berkasEngine } from "../bantuan/paket-engine.ts";
import { temporaryFolder } from "../device/host.ts";
import type {} from "./pages/whole-app.ts";
import { openRealApp, type RealApp } from "./real-app.ts";

/**
 * Only a package that carries this file can resolve "bawaan:salam", so it tells the newer engine
 * from the built-in one.
 */
const LIBRARY = { "src/pustaka-bawaan/salam.indo": 'ekspor tetap SALAM = "Halo engine baru";\n' };
/**
 * The page holds two mistakes for the built-in engine, the library it lacks and the name `keliru`.
 * With LIBRARY installed only the second is left, so the list of problems shows which engine is at
 * work.
 */
const PAGE = `pakai { SALAM } dari "bawaan:salam";
fungsi lain() { kembalikan keliru; }
kembalikan html { <h1>{{ SALAM }}</h1> };
`;

/**
 * Shared by the tests, which spread it into new objects and leave it unchanged.
 */
const files = berkasEngine();
let app: RealApp;
beforeAll(async () => {
  app = await openRealApp();
}, 90_000);
afterAll(() => app.close());

/**
 * Reads app.page at each call, so it still works once a test has put another page there. The exact
 * match keeps "Hapus" from also finding "Hapus paket tersimpan".
 */
const button = (name: string) => app.page.getByRole("button", { name, exact: true });
const engineCard = () => app.page.getByRole("region", { name: "Engine Kawung" });
const openSettings = () => app.page.evaluate(() => window.app.push("/settings"));
/** A page works with the package, and nobody knows whether it hangs. */
const isStarting = () => {
  const record = "records/kawung-ide.engine-import.v1.keadaan.txt";
  return readFileSync(join(dirname(app.faults), record), "utf8").startsWith("dimulai");
};

/**
 * As somebody does who is done. The other page is one of the same host: to leave for anywhere else the
 * browser gives a busy page no more than half a second.
 */
async function leave(): Promise<void> {
  await app.page.goto(`${app.host.origin}/tidak-ada`);
  // Leaving counts only once the record has changed: a start while it still says "dimulai" could
  // be taken for one that follows a hang.
  await expect.poll(isStarting).toBe(false);
}

async function install(engine: Record<string, string>): Promise<void> {
  const zip = arsipEngine(engine);
  // Listens before the tap, since the event may come before the tap returns.
  const chooser = app.page.waitForEvent("filechooser");
  await button("Impor paket engine (.zip)").tap();
  // By its path: else the archive goes through the page's script.
  const file = join(temporaryFolder(), "e.zip");
  writeFileSync(file, zip);
  await (await chooser).setFiles(file);
  // The page shows the digest of what it has read. Comparing it with one worked out here proves
  // that the whole archive arrived before it is installed.
  await app.page.getByText(createHash("sha256").update(zip).digest("hex")).waitFor();
  await button("Pasang").tap();
  // Either mark ends the wait, so a caller has to check for itself which engine is active
  // afterwards.
  await engineCard().getByText(/^[✔✖]/).waitFor();
}

/** What editor, console and preview show of the example project. */
function look() {
  return app.page.evaluate(async () => {
    const { workspace, renderPage } = window.app;
    const page = "halaman/beranda.indo";
    // Both looks must start with an empty console, or the second would also hold the lines of the
    // first.
    workspace.clearConsole();
    const lines = ["kwg versi", `kwg run ${page}`, "kwg buat-proyek toko", "kwg build"];
    // The build's output is printed so that it becomes part of the comparison. Then both folders
    // go, and the next look finds the project as this one did.
    for (const line of [...lines, "cat dist/manifest.json dist/server.js", "rm -r toko dist"]) {
      await workspace.runCommand(line);
    }
    const { nilai, klien } = await renderPage(workspace.absPath(page), undefined, () => null);
    return {
      nilai,
      klien,
      console: workspace.getState().consoleLines.map(({ text }) => text),
      symbols: await workspace.lspSymbols(page),
      completions: await workspace.complete(page, 0, 0),
    };
  });
}

test("the engine that is built does as a package what it does inside the app", async () => {
  const builtIn = await look();
  // Two looks that both came out empty would be equal as well, so the first is checked for real
  // content.
  expect(builtIn.console).toContainEqual(expect.stringContaining("dibuat: toko/rute.kwg"));
  expect(builtIn.klien?.js).toContain("gelap");
  await openSettings();
  await install(files);
  // Whoever leaves the app at once finds the engine again.
  await app.page.reload();
  // Without this wait the built-in engine might be compared with itself.
  await engineCard().getByText("Paket hasil impor").waitFor();
  expect(await look()).toEqual(builtIn);
});

test("a newer engine works at once everywhere, is there after a restart, and goes when it is dropped", async () => {
  writeFileSync(join(app.root, "halaman/salam.indo"), PAGE);
  await app.page.evaluate(async (path) => {
    // The file was written past the app, which has to read the folder again before it can open it.
    await window.app.workspace.refreshFromDisk();
    await window.app.workspace.openFile(path);
    window.app.navigate("/");
  }, "halaman/salam.indo");
  const problems = () =>
    app.page.evaluate(() => {
      const { diagnostics } = window.app.workspace.getState();
      return diagnostics.get("halaman/salam.indo")?.map(({ message }) => message);
    });
  const preview = () =>
    app.page.frameLocator("iframe[title='Halaman Pratinjau']").first().getByRole("heading");
  const wrongName = expect.stringContaining('"keliru" tidak dikenal');
  const noLibrary = expect.stringContaining('"bawaan:salam" tidak ada');
  await expect.poll(problems).toEqual([noLibrary, wrongName]);
  await button("Pratinjau").tap();
  await app.page.getByText('"bawaan:salam" tidak ada').first().waitFor();

  await openSettings();
  const manifest = JSON.parse(files["package.json"]);
  await install({
    ...files,
    ...LIBRARY,
    "package.json": JSON.stringify({ ...manifest, version: "0.2.0" }),
  });
  await button("Kembali").tap();
  await preview().getByText("Halo engine baru").waitFor();
  // One problem goes and the other stays, so the page was checked anew and its list not merely
  // emptied.
  await expect.poll(problems).toEqual([wrongName]);

  await leave();
  await app.restart();
  await expect.poll(problems).toEqual([wrongName]);
  await openSettings();
  await engineCard().getByText("kawung 0.2.0").waitFor();
  await engineCard().getByText("0.2.0", { exact: true }).waitFor();

  await button("Kembali ke engine bawaan").tap();
  await button("Kembalikan").tap();
  await engineCard().getByText("Bawaan aplikasi").waitFor();
  await expect.poll(problems).toEqual([noLibrary, wrongName]);
});

test("a package that hangs is left out at the next start", async () => {
  // Runs when the server's module is loaded, but loops only under an address that ends in
  // "?macet". Installing and leaving therefore still work. The message is logged once, before the
  // first round.
  const hang = `if (performance.getEntriesByType("navigation")[0].name.endsWith("?macet")) {
    for (console.log("macet"); ; );
  }\n`;
  await install({ ...files, "src/lsp/server.js": hang + files["src/lsp/server.js"] });
  const context = app.page.context();
  await leave();
  await app.page.close();
  const hanging = await context.newPage();
  const hangs = hanging.waitForEvent("console", (line) => line.text() === "macet");
  // A page that hangs may never finish loading, so the call waits only until the navigation is
  // committed.
  await hanging.goto(`${app.host.origin}/?macet`, { waitUntil: "commit" });
  // Closing the page before the loop has begun would not test a hang.
  await hangs;
  await hanging.close();

  // From here on button and engineCard work on this page.
  app.page = await context.newPage();
  await app.page.goto(app.host.origin);
  // The browser takes a while to end a page that hangs.
  const tabs = app.page.getByRole("tablist", { name: "Layar" });
  await tabs.or(button("Lanjutkan di sini")).waitFor();
  if (!(await tabs.isVisible())) await button("Lanjutkan di sini").tap();
  const note = app.page.getByRole("dialog", { name: "Catatan saat memulai" });
  await note.getByText("Aplikasi berhenti mendadak").waitFor();
  await button("OK").tap();
  await openSettings();
  await engineCard().getByText("Bawaan aplikasi").waitFor();
  await engineCard().getByText("Aplikasi berhenti mendadak").waitFor();
  await button("Hapus paket tersimpan").tap();
  await button("Hapus").tap();
  await engineCard().getByText("Engine bawaan aktif.").waitFor();
  // A count does not wait, so the text above has to appear first.
  expect(await button("Hapus paket tersimpan").count()).toBe(0);
});
