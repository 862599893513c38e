// @test long
import { once } from "node:events";
import { createServer } from "node:http";
import type { Browser, BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { startWholeBrowser } from "../app/browser.ts";
import type { platform as Platform } from "../app/pages/platform.ts";
import { buildHost, Host, temporaryFolder } from "../device/host.ts";

/**
 * Functions given to `evaluate` run in the browser, where this global exists. They can't see the
 * variables of this file, so values like `lengths` or `keys` are handed over as arguments.
 */
declare const platform: typeof Platform;

const data = temporaryFolder();
let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let browser: Browser;
let context: BrowserContext;
let page: Page;

beforeAll(async () => {
  built = await buildHost("tests/app/platform.html");
  // The user's own shell may have much to do before it is ready.
  host = await Host.start(built.programs, data, { environment: { SHELL: "/bin/sh" } });
  // Playwright switches the back-forward cache off by default. The takeover test leaves a page and
  // returns to it as the browser kept it, so that switch has to go.
  browser = await startWholeBrowser({
    args: ["--renderer-process-limit=1"],
    ignoreDefaultArgs: ["--disable-back-forward-cache"],
  });
  context = await browser.newContext();
  page = await open(`${host.origin}/?kunci=${host.secret}`);
}, 60_000);
afterAll(async () => {
  await browser?.close();
  await host?.stop();
  built?.remove();
});

async function open(address: string): Promise<Page> {
  const opened = await context.newPage();
  await opened.goto(address);
  await opened.waitForFunction(() => "platform" in window);
  return opened;
}

/**
 * Playwright has the browser tell it of each request with its whole body, which for long ones takes more work than
 * to send them. It has no setting for that, so this reaches for its own parts, and does without what is gone.
 */
async function watchRequests(order: "enable" | "disable"): Promise<void> {
  // `Object` turns null and undefined into an empty object, so once a link of the chain is gone,
  // the rest yields undefined and no command is sent.
  const part = (whole: unknown, name: string): unknown => Reflect.get(Object(whole), name);
  const connection = part(page, "_connection");
  const toImpl = part(connection, "toImpl");
  const inner = typeof toImpl === "function" ? toImpl(page) : null;
  const session = ["delegate", "_mainFrameSession", "_client"].reduce(part, inner);
  const send = part(session, "send");
  if (typeof send === "function") await send.call(session, `Network.${order}`);
}

// The tests run in order on one host and one first page. The file `semua.bin` and the record `b`,
// made by the first two, are read again by later ones, and the last test stops the host, so none
// can move behind it.
describe("a page in a browser", () => {
  it("has left the secret behind, and reaches its files with every byte intact", async () => {
    expect(page.url()).toBe(`${host.origin}/`);
    const kept = await page.evaluate(async () => {
      const { documentsFolder, FileHandle } = platform;
      const file = new FileHandle(documentsFolder(), "semua.bin");
      // Values wrap modulo 256: the first three give 253, 254 and 255, then come 0 to 255, so each
      // byte value occurs. The three bytes put before them are a UTF-8 byte-order mark, which a
      // text decoder would swallow.
      const all = Uint8Array.from({ length: 259 }, (_value, index) => index - 3);
      const marked = Uint8Array.of(0xef, 0xbb, 0xbf, ...all);
      await file.receive(new Blob([marked]));
      const copy = new Uint8Array(await (await file.send()).arrayBuffer());
      return [marked, file.bytes(), copy].map((bytes) => bytes.join());
    });
    expect(kept[0]).toContain("239,187,191,253,254,255,0,1");
    expect(new Set(kept).size).toBe(1);
  });

  it("keeps records, and hears why something failed", async () => {
    const found = await page.evaluate(async () => {
      const { keyValue, documentsFolder, FileHandle } = platform;
      await keyValue.set("a", "satu");
      keyValue.setSync("b", "dua");
      await keyValue.remove("a");
      let reason = "";
      try {
        new FileHandle(documentsFolder(), "tidak-ada").bytes();
      } catch (error) {
        reason = String(error);
      }
      return [await keyValue.get("a"), await keyValue.get("b"), reason];
    });
    expect(found).toEqual([null, "dua", "DeviceError: tidak-ada: tidak ditemukan."]);
  });

  it("keeps the record that was set last, however long the ones before it take", async () => {
    const sets = "**/device/kv.set";
    const sent = (value: string) =>
      page.waitForEvent("requestfinished", (request) => !!request.postData()?.includes(value));
    // Each slow record arrives when the one that was set after it has been kept.
    const newer = [sent("dua"), sent("tiga")];
    await page.route(sets, async (route) => {
      // The first slow request is held until `dua` has finished, the second until `tiga`, so the
      // older value reaches the host last and must still lose. A page that waited for one set
      // before it sent the next would hang here until the time runs out.
      if (route.request().postData()?.includes("lambat")) await newer.shift();
      await route.continue();
    });
    const kept = await page.evaluate(async () => {
      const { keyValue } = platform;
      await Promise.all([keyValue.set("c", "lambat"), keyValue.set("c", "dua")]);
      const second = await keyValue.get("c");
      const older = keyValue.set("c", "lambat");
      keyValue.setSync("c", "tiga");
      await older;
      return [second, await keyValue.get("c")];
    });
    await page.unroute(sets);
    expect(kept).toEqual(["dua", "tiga"]);
  });

  it("keeps what is written while the page is being left, however long it is", async () => {
    const leave = async (lengths: number[], key: string, event: string) => {
      await page.evaluate(
        async ({ lengths, key, event }) => {
          await platform.connectDevice();
          const target = event === "beforeunload" ? window : document;
          target.addEventListener(event, () => {
            for (const length of lengths) platform.keyValue.set(key, "a".repeat(length));
          });
        },
        { lengths, key, event },
      );
      await page.reload();
      await page.waitForFunction(() => "platform" in window);
    };
    // The last one counts, though no answer to those before will come.
    const turns = [[1, 2, 3, 4, 5], [5, 4, 3, 2, 1], [600_000], [600_000], [6e6], [6e6], [6e6]];
    // Lengths tell the writes apart: turn 0 must end with 5 and turn 1 with 1, which shows that
    // the last write wins and not the longest. Turns 0 to 3 write on `visibilitychange`, 4 to 6 on
    // `beforeunload`, each under a key of its own.
    for (const [turn, lengths] of turns.entries()) {
      await leave(lengths, `pamit-${turn}`, turn < 4 ? "visibilitychange" : "beforeunload");
    }
    const kept = () =>
      page.evaluate(
        (keys) =>
          Promise.all(keys.map(async (key) => (await platform.keyValue.get(key))?.length ?? 0)),
        turns.map((_lengths, turn) => `pamit-${turn}`),
      );
    // Polled, since a write may still be on its way when the new page is ready. A missing record
    // counts as 0.
    await expect.poll(kept).toEqual([5, 1, 600_000, 600_000, 6e6, 6e6, 6e6]);
  });

  it("keeps all that a hidden page writes side by side, beyond what browsers see through", async () => {
    await watchRequests("disable");
    const writing = page.evaluate(async () => {
      Object.defineProperty(document, "visibilityState", { value: "hidden", configurable: true });
      const reasons: string[] = [];
      const write = async (length: number) => {
        // Each of the five loops waits for its own write before the next, so up to five requests
        // with together about 149,000 characters are under way at a time, 750 in all.
        for (let turn = 0; turn < 150; turn++) {
          const done = platform.keyValue.set(`samping-${length}`, "a".repeat(length));
          await done.catch((error) => reasons.push(String(error)));
        }
      };
      await Promise.all([9_000, 20_000, 30_000, 40_000, 50_000].map(write));
      Reflect.deleteProperty(document, "visibilityState");
      return reasons;
    });
    // Reporting has to come back even after a failure: the takeover test expects an empty list of
    // requests, which would prove nothing if none were reported.
    const failures = await writing.finally(() => watchRequests("enable"));
    expect(failures).toEqual([]);
  });

  it("gets a session's events from the first on, whenever it begins to listen", async () => {
    const output = await page.evaluate(async () => {
      const terminal = platform.findNativeModule("SystemTerminal");
      if (!terminal) return null;
      const session = await terminal.start(24, 80, "");
      const ended = new Promise((resolve) => platform.subscribeDeviceEvent("onExit", resolve));
      // The shell drops the backslash and prints `halo`, while the echoed command line still reads
      // `ha\lo`. So the expected text can't come from the echo.
      await terminal.write(session, btoa("echo ha\\lo; exit 5\n"));
      // Only after the exit has been seen by another way does the terminal get its listeners, so
      // output and exit code must have been held for them.
      await ended;
      let text = "";
      terminal.addListener("onOutput", ({ data: bytes }) => {
        text += atob(bytes);
      });
      const code = await new Promise((resolve) => {
        terminal.addListener("onExit", ({ exitCode }) => resolve(exitCode));
        terminal.release(session);
      });
      return { text, code };
    });
    expect(output).toEqual({ text: expect.stringContaining("halo"), code: 5 });
  });

  it("stays when a previewed page goes elsewhere, and learns where to", async () => {
    const address = await page.evaluate(async () => {
      const { frames } = await platform.connectDevice();
      const heard = new Promise((resolve) => {
        platform.subscribeDeviceEvent("onFrameNavigation", resolve);
      });
      const frame = document.createElement("iframe");
      frame.sandbox.add("allow-scripts");
      // The script leaves at once, with an address that resolves against the base, while the event
      // is expected to carry just the path and query. The subscription above therefore comes
      // before the frame is added.
      frame.srcdoc = `<base href="${frames}/"><script>location = "/tentang?a=1"</script>`;
      document.body.append(frame);
      return heard;
    });
    expect(address).toEqual({ address: "/tentang?a=1" });
    expect(page.url()).toBe(`${host.origin}/`);
  });

  it("gives way to a second page when that one takes over, and takes no harm from a reload", async () => {
    await page.reload();
    await page.waitForFunction(() => "platform" in window);
    await page.evaluate(() => platform.requestDevice("watch.start", { folders: [] }));

    const second = await open(host.origin);
    const refused = second.evaluate(() => platform.keyValue.get("b"));
    await expect(refused).rejects.toThrow("dibuka di halaman lain");
    // Taking over reloads the page, which may cut off the call that asked for it; hence the
    // swallowed error, and the wait that is set up beforehand.
    const reloaded = second.waitForEvent("load");
    await second.evaluate(() => platform.takeDeviceOver()).catch(() => null);
    await reloaded;
    await second.waitForFunction(() => "platform" in window);
    expect(await second.evaluate(() => platform.keyValue.get("b"))).toBe("dua");
    await expect.poll(() => page.evaluate(() => platform.devicePlace.get())).toBe("elsewhere");
    const asked: string[] = [];
    // The old page must refuse by itself: the error has to come without a single request to the
    // host.
    page.on("request", (request) => asked.push(request.url()));
    const late = page.evaluate(() => platform.keyValue.get("b"));
    await expect(late).rejects.toThrow("dibuka di halaman lain");
    expect(asked).toEqual([]);

    // Closed before it had a channel whose end would tell.
    await second.close();
    const third = await open(host.origin);
    expect(await third.evaluate(() => platform.keyValue.get("b"))).toBe("dua");

    // Left, but kept by the browser for the way back.
    await third.evaluate(() => platform.requestDevice("watch.start", { folders: [] }));
    await third.goto("about:blank");
    const fourth = await open(host.origin);
    expect(await fourth.evaluate(() => platform.keyValue.get("b"))).toBe("dua");
    await fourth.evaluate(() => platform.requestDevice("watch.start", { folders: [] }));
    // A page from the cache isn't loaded again, so waiting for its load event could fail; the
    // commit is enough.
    await third.goBack({ waitUntil: "commit" });
    const place = async () => {
      await platform.connectDevice().catch(() => {});
      return platform.devicePlace.get();
    };
    await expect.poll(() => third.evaluate(place)).toBe("elsewhere");
  });

  it("is out of reach for a page of another port that has opened it", async () => {
    const server = createServer((_request, response) => {
      response.writeHead(200, { "Content-Type": "text/html" });
      response.end("<title>lain</title>");
    });
    const { hostname } = new URL(host.origin);
    await once(server.listen(0, hostname), "listening");
    const stranger = await context.newPage();
    await stranger.goto(`http://${hostname}:${Object(server.address()).port}/`);
    const opened = context.waitForEvent("page");
    const held = await stranger.evaluateHandle((address) => window.open(address), host.origin);
    await (await opened).waitForFunction(() => "platform" in window);
    // The opened page runs, as the wait above proves, yet its opener sees a closed window. A
    // blocked `window.open` would give undefined here and fail.
    expect(await held.evaluate((page) => page?.closed)).toBe(true);
    await (await opened).close();
    await stranger.close();
    server.closeAllConnections();
    server.close();
  });

  it("says so when the host has ended, and never takes that for a missing file", async () => {
    // The newest open page is the one that got the device last in the takeover test, as the pages
    // of the test in between are closed.
    const last = context.pages().at(-1);
    await last?.evaluate(() => platform.requestDevice("watch.start", { folders: [] }));
    // Not awaited yet, so that the page is already listening when the host stops.
    const loss = last?.evaluate(async () => {
      const { message } = await new Promise<Error>((tell) => platform.subscribeDeviceLoss(tell));
      return [message, platform.devicePlace.get()];
    });
    await host.stop();
    expect(await loss).toEqual([expect.stringContaining("tidak menjawab"), "here"]);
    // The first test wrote this file, so an error about a missing one would be false.
    const read = last?.evaluate(() =>
      new platform.FileHandle(platform.documentsFolder(), "semua.bin").status(),
    );
    await expect(read).rejects.toThrow("Program perangkat tidak menjawab");
  });
});
