// @test browser
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { type BuiltPage, buildPage, fireTimers, type PageOptions } from "./browser.ts";
import { resizePage, sharePage } from "./shared-page.ts";
import { moveKeyboard, prepareKeyboard } from "./soft-keyboard.ts";

let stage: BuiltPage;
beforeAll(async () => {
  stage = await buildPage("tests/app/stage.html");
}, 60_000);
afterAll(() => stage.close());
/**
 * Takes a function because stage is set only in beforeAll, after this line has run.
 */
const openPage = sharePage(() => stage, { prepare: prepareKeyboard });

/**
 * Brings the shared page back to a known start: size, keyboard, then the stage itself. Insets are
 * not set here, so a test that changes them sets them back at its end.
 */
async function open({ width, height }: Pick<PageOptions, "width" | "height"> = {}): Promise<Page> {
  const page = await openPage();
  await resizePage(page, width, height);
  await moveKeyboard(page, 0);
  await page.evaluate(() => window.stage.beginAnew());
  await page.getByLabel("kode").waitFor();
  return page;
}

/** Behind it is nothing but an empty one. */
async function openNew(options: PageOptions = {}): Promise<Page> {
  // For tests that step back out of the page, change it before it starts, or need a screen that
  // was not loaded earlier.
  const page = await openPage(options);
  await page.getByLabel("kode").waitFor();
  return page;
}

async function setInsets(page: Page, insets: Record<string, number>) {
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setSafeAreaInsetsOverride", { insets });
  // The override reaches the page some time after the command returns. Only the sides that were
  // passed are compared.
  await expect.poll(() => page.evaluate(() => window.stage.getInsets())).toMatchObject(insets);
}

/** What the page noted since the last call. */
const takeLog = (page: Page) => page.evaluate(() => window.stage.log.splice(0));
/**
 * Matches part of the name, unlike a search with `exact`.
 */
const tab = (page: Page, name: string) => page.getByRole("tab", { name });

describe("tabs", () => {
  test("a tab is made when first selected, then kept and frozen while hidden", async () => {
    const page = await open();
    expect(await takeLog(page)).toEqual([]);
    await tab(page, "Konsol").tap();
    await page.getByLabel("isi /console").fill("ketikan");
    // The number in the render line is the count of ticks so far, here none.
    expect(await takeLog(page)).toEqual(["render /console 0", "mount /console", "focus /console"]);

    await tab(page, "Editor").tap();
    await page.getByLabel("kode").waitFor();
    // Three ticks while the console is hidden must cause no render there.
    for (let i = 0; i < 3; i++) await page.evaluate(() => window.stage.tick());
    // That nothing happens cannot be polled for, so a late render gets a moment to show up in the
    // log.
    await page.waitForTimeout(100);
    expect(await takeLog(page)).toEqual(["blur /console"]);

    await tab(page, "Konsol").tap();
    await page.getByText("3 {}").waitFor();
    // One render with the count 3, not three renders: the hidden tab catches up in a single step
    // after it has the focus.
    expect(await takeLog(page)).toEqual(["focus /console", "render /console 3"]);
    // The typed text lives in the element alone, so it proves that the tab was kept and not built
    // again.
    expect(await page.getByLabel("isi /console").inputValue()).toBe("ketikan");
  });

  test("navigating hands parameters to the documentation tab", async () => {
    const page = await open();
    await page.evaluate(() => window.stage.navigate("/docs", { halaman: "fungsi", buka: "1" }));
    await page.getByText('{"halaman":"fungsi","buka":"1"}').waitFor();
    expect(await tab(page, "Dokumentasi").getAttribute("aria-selected")).toBe("true");
  });

  test("a screen whose program does not arrive can be asked for again", async () => {
    // On a page where the screen has been opened before, its program might already be there and
    // nothing would fail.
    const page = await openNew();
    await page.evaluate(() => {
      window.stage.offline = true;
    });
    await tab(page, "Dokumentasi").tap();
    await page.getByRole("alert").getByText("Layar ini gagal dimuat.").waitFor();
    await page.evaluate(() => {
      window.stage.offline = false;
    });
    await page.getByRole("button", { name: "Coba lagi" }).tap();
    await page.getByLabel("isi /docs").waitFor();
  });

  test("the bar follows the window's height and the lower inset, and drops its labels", async () => {
    const page = await open();
    const bar = page.getByRole("tablist");
    const label = bar.getByText("Konsol", { exact: true });
    // Each row gives window height, lower inset, height of the bar and number of labels. At 480
    // the bar takes 56 and an inset of 24 makes it 80. One pixel less gives 44 without labels, or
    // 68 with the inset.
    for (const [height, bottom, expected, labels] of [
      [480, 0, 56, 1],
      [480, 24, 80, 1],
      [479, 0, 44, 0],
      [479, 24, 68, 0],
    ] as const) {
      await page.setViewportSize({ width: 412, height });
      await setInsets(page, { bottom });
      // Once the height has settled the labels have too, so their count needs no poll.
      await expect.poll(async () => (await bar.boundingBox())?.height).toBe(expected);
      expect(await label.count()).toBe(labels);
    }
    await setInsets(page, { bottom: 0 });
  });

  /** As the device does it for a user who reads text half as large again. */
  function enlargeText() {
    const sheet = new CSSStyleSheet();
    // Runs inside the page. `!important` lets it win over an ordinary rule of the page's own
    // styles.
    sheet.replaceSync("html { text-size-adjust: 150% !important }");
    document.adoptedStyleSheets = [sheet];
  }

  // Each row brings its own way to open the page, because `open` passes on nothing but a size and
  // the second case needs `prepare`.
  test.each([
    ["on a narrow phone", open, { width: 320, height: 568 }],
    ["where text is large", openNew, { width: 360, height: 640, prepare: enlargeText }],
  ])("%s the labels keep apart from each other and from the edge", async (_, open, options) => {
    const page = await open(options);
    const labels = page.getByRole("tablist").locator("span:not(.icon)");
    // The point beyond which the next label has to start. A label at 10 that is 40 wide moves it
    // to 53, so the next may not begin at 53 or before.
    let free = 0;
    for (const label of await labels.all()) {
      // A label without a box counts as lying at 0, which is never greater than `free`, so the
      // test fails instead of skipping it.
      const { x, width } = (await label.boundingBox()) ?? { x: 0, width: 0 };
      expect(x).toBeGreaterThan(free);
      free = x + width + 3;
    }
    // `free` includes the gap of 3, so the last label also keeps that far from the right edge.
    expect(free).toBeLessThanOrEqual(options.width);
  });

  test("the soft keyboard takes the place of the bar", async () => {
    const page = await open();
    await moveKeyboard(page, 300);
    // The bar has to leave the document, not just be hidden or covered.
    await page.getByRole("tablist").waitFor({ state: "detached" });
    await moveKeyboard(page, 0);
    await page.getByRole("tablist").waitFor();
  });
});

describe("back button", () => {
  test("closes what is on top, step by step, and leaves the page last", async () => {
    // The last step back has to arrive at the empty page, so no other steps may lie in the
    // history.
    const page = await openNew();
    await tab(page, "Konsol").tap();
    await page.evaluate(() => window.stage.push("/settings"));
    await page.getByRole("heading", { name: "Setelan" }).waitFor();
    await page.evaluate(() => window.stage.noticeAppDialog("Satu"));
    await page.evaluate(() => window.stage.noticeAppDialog("Dua"));
    for (const title of ["Satu", "Dua"]) {
      await page.getByRole("dialog", { name: title }).waitFor();
      // Each step may close only one dialog: the next title in the loop, and the settings after
      // it, must still be there.
      await page.goBack();
    }
    await page.getByRole("dialog").waitFor({ state: "detached" });
    expect(await page.getByRole("heading", { name: "Setelan" }).isVisible()).toBe(true);
    await page.goBack();
    await page.getByRole("heading", { name: "Setelan" }).waitFor({ state: "detached" });
    await page.getByLabel("isi /console").waitFor();
    // The selected tab is a step of its own: going back from the console leads to the editor
    // before it leads out of the page.
    await page.goBack();
    await page.getByLabel("kode").waitFor();
    await page.goBack();
    expect(page.url()).toBe("about:blank");
  });

  test("layers that close by themselves leave no step behind, and a reload none too many", async () => {
    const page = await openNew();
    await page.getByText("menu", { exact: true }).tap();
    await page.getByRole("menuitem", { name: "Hapus" }).tap();
    await page.getByRole("button", { name: "OK" }).tap();
    // Menu and dialog were closed by taps, not by going back. A null state shows that the steps
    // they had added are gone from the current position.
    await expect.poll(() => page.evaluate(() => history.state)).toBeNull();
    await tab(page, "Konsol").tap();
    await expect.poll(() => page.evaluate(() => history.state)).not.toBeNull();
    // The browser keeps the history and its state over a reload. If the app added its step a
    // second time, the single step back below would not reach the editor.
    await page.reload();
    await page.getByLabel("isi /console").waitFor();
    await page.goBack();
    await page.getByLabel("kode").waitFor();
    expect(await page.evaluate(() => history.state)).toBeNull();
    await page.goBack();
    expect(page.url()).toBe("about:blank");
  });

  test("a step back closes a dialog that has only just come up", async () => {
    const page = await open();
    await page.evaluate(() => {
      // The step back is made inside the page, as soon as the dialog enters the document. A call
      // from the test would come too late to meet it that early.
      const observer = new MutationObserver(() => {
        if (!document.querySelector("[role=dialog]")) return;
        // Stops watching first, since closing the dialog changes the document again and must not
        // cause a second step.
        observer.disconnect();
        history.back();
      });
      observer.observe(document.body, { childList: true, subtree: true });
      return window.stage.noticeAppDialog("Satu");
    });
    await page.getByRole("dialog").waitFor({ state: "detached" });
    expect(await page.evaluate(() => history.state)).toBeNull();
  });

  test("a browser that is slow to step back does not leave the page", async () => {
    const page = await open();
    await page.evaluate(() => window.stage.noticeAppDialog("Satu"));
    // The dialog's step must be in the history before the timers are replaced, or there would be
    // nothing to go back from.
    await expect.poll(() => page.evaluate(() => history.state)).not.toBeNull();
    await page.evaluate(() => {
      // Bound to window, because the browser's function throws when it is called on another
      // object.
      const start = window.setTimeout.bind(window);
      // The limit for the step, and what follows it, come before the browser's answer.
      const early = [400, undefined];
      const setTimeout = (work: () => void, ms?: number, ...rest: unknown[]) => {
        // Other timers run as usual. The first one of 400 ms is caught, then the next one given no
        // delay, in that order.
        if (ms !== early[0]) return start(work, ms, ...rest);
        early.shift();
        // Both have been caught, so the browser's own function returns and later timers are
        // untouched.
        if (early.length === 0) Object.assign(window, { setTimeout: start });
        // A microtask runs as soon as the current code ends, ahead of the event with which the
        // browser answers the step back.
        queueMicrotask(work);
        return 0;
      };
      Object.assign(window, { setTimeout });
    });
    await page.getByRole("button", { name: "OK" }).tap();
    await expect.poll(() => page.evaluate(() => history.state)).toBeNull();
    // If the app had gone back twice the page would be gone, and this tap would find no tab.
    await tab(page, "Konsol").tap();
    await page.getByLabel("isi /console").waitFor();
  });
});

describe("dialogs", () => {
  test("what lies below is out of reach, and a tap beside the card means no", async () => {
    const page = await open();
    // Not awaited here: the promise settles only when the question is answered, further down.
    const answer = page.evaluate(() =>
      window.stage.confirmAppDialog({ title: "Hapus?", confirmText: "Hapus", destructive: true }),
    );
    await page.getByRole("dialog", { name: "Hapus?" }).waitFor();
    // Tries to focus a tab by script, which works on any focusable element that is not inert. It
    // fails here because the dialog shuts off what lies below.
    const reached = page
      .getByRole("tab")
      .first()
      .evaluate((element) => {
        element.focus();
        return element === document.activeElement;
      });
    expect(await reached).toBe(false);
    await page.touchscreen.tap(200, 40);
    // The tap beside the card has to answer the question with false, not leave it open.
    expect(await answer).toBe(false);
    await page.getByRole("dialog").waitFor({ state: "detached" });
  });

  test("a double tap answers one question, not the next one too", async () => {
    const page = await open();
    await page.evaluate(() => {
      // Both are asked for at once, so the second is due as soon as the first is answered.
      for (const title of ["Satu", "Dua"]) window.stage.noticeAppDialog(title);
    });
    // Measured once, so that both taps go to the same spot, as two quick ones of a finger would.
    const place = await page.getByRole("button", { name: "OK" }).boundingBox();
    await page.evaluate(
      async ([x, y]) => {
        const tap = { bubbles: true, detail: 1, clientX: x, clientY: y };
        // Both at one time, however late the next frame comes.
        const { timeStamp } = new MouseEvent("click");
        for (let i = 0; i < 2; i++) {
          // Looked up again in each round: the second tap hits whatever lies there by then, which
          // may be the button of the next dialog.
          const place = document.elementFromPoint(x, y);
          place?.dispatchEvent(new PointerEvent("pointerdown", tap));
          // An event's time cannot be assigned, so a property of the object itself covers the
          // inherited one.
          const click = Object.defineProperty(new MouseEvent("click", tap), "timeStamp", {
            value: timeStamp,
          });
          place?.dispatchEvent(click);
          // Gives the page a frame in which to show the next dialog before the second tap.
          await new Promise(requestAnimationFrame);
        }
      },
      [(place?.x ?? 0) + 20, (place?.y ?? 0) + 20] as const,
    );
    expect(await page.getByRole("dialog", { name: "Dua" }).isVisible()).toBe(true);
    // A later, separate tap does count, so the guard must not block the second dialog for good.
    await page.getByRole("button", { name: "OK" }).tap();
    await page.getByRole("dialog").waitFor({ state: "detached" });
  });

  test("title and buttons stay in view beside a long message", async () => {
    const page = await open({ width: 915, height: 412 });
    await page.evaluate(() => {
      const buttons = ["Satu", "Dua", "Tiga"].map((text) => ({ text }));
      // About five thousand characters, far more than a window 412 high can show, so the message
      // has to scroll by itself.
      window.stage.showAppDialog({ title: "Pilih", message: "kata ".repeat(999), buttons });
    });
    await page.getByRole("dialog").waitFor();
    for (const name of ["Satu", "Dua", "Tiga"]) {
      const box = await page.getByRole("button", { name }).boundingBox();
      expect(box?.height).toBeGreaterThanOrEqual(48);
      // The lower edge must stay above 396, which leaves 16 free. A button without a box counts as
      // 999 and fails.
      expect((box?.y ?? 999) + (box?.height ?? 0)).toBeLessThan(412 - 16);
    }
    expect((await page.getByRole("heading", { name: "Pilih" }).boundingBox())?.y).toBeGreaterThan(
      16,
    );
  });
});

describe("name prompt", () => {
  test("keeps what was typed beside an error, and starts afresh when opened again", async () => {
    const page = await open();
    const field = page.getByRole("textbox", { name: "Berkas baru" });
    await page.getByText("tanya").tap();
    // The prompt puts the focus in the field by itself; nothing here has tapped it.
    await expect.poll(() => field.evaluate((e) => e === document.activeElement)).toBe(true);
    expect(await field.inputValue()).toBe("utama.indo");
    await field.fill(" a b ");
    await field.press("Enter");
    await page.getByRole("alert").getByText("Sudah ada.").waitFor();
    // An empty name is handed on as well, as the log below shows.
    await field.fill("");
    await page.getByRole("button", { name: "Simpan" }).tap();
    // Tapping the button would take the focus away, so the prompt has to give it back for typing
    // to go on.
    expect(await field.evaluate((e) => e === document.activeElement)).toBe(true);
    await page.goBack();
    await field.waitFor({ state: "detached" });
    // The name arrives untrimmed: of the two blanks after the first "submit", one belongs to the
    // log and one to what was typed.
    expect(await takeLog(page)).toEqual(["submit  a b ", "submit ", "close prompt"]);
    // The button has the focus again, and no ring: it was tapped.
    const ask = page.getByText("tanya");
    expect(await ask.evaluate((e) => e.matches(":focus:not(:focus-visible)"))).toBe(true);
    await page.getByText("tanya").tap();
    // Neither the rejected text nor the empty one is left over; the suggested name is back.
    expect(await field.inputValue()).toBe("utama.indo");
  });

  // The last number is the height the keyboard covers. Upright, 915 - 380 leaves 535 to be seen;
  // on its side, 412 - 260 leaves just 152.
  test.each([
    ["portrait", 412, 915, 380],
    ["landscape", 915, 412, 260],
  ])("in %s the keyboard never covers field or error", async (_, width, height, covered) => {
    const page = await open({ width, height });
    // The keyboard is up already and stays: the browser reports nothing when the field changes.
    await page.getByLabel("kode").tap();
    // Has to come before the prompt opens, so that the prompt finds the keyboard up and cannot
    // wait for a change.
    await moveKeyboard(page, covered);
    await page.getByText("tanya").tap();
    const field = page.getByRole("textbox", { name: "Berkas baru" });
    const isInView = async (element: Locator) => {
      const box = await element.boundingBox();
      // The whole box must lie between the window's top and the keyboard; showing a part of it is
      // not enough.
      return box !== null && box.y >= 0 && box.y + box.height <= height - covered;
    };
    await expect.poll(() => isInView(field)).toBe(true);
    await field.press("Enter");
    // The error appears only after Enter and takes up room, so the view may have to move once
    // more.
    await expect.poll(() => isInView(page.getByRole("alert"))).toBe(true);
  });
});

test("the overflow menu closes before its item acts, and only closes on a tap beside it", async () => {
  // A window this small leaves the menu hardly any room, which puts its limits to the test.
  const page = await open({ width: 280, height: 190 });
  await setInsets(page, { top: 24 });
  await page.getByText("menu", { exact: true }).tap();
  const menu = page.getByRole("menu", { name: "Menu lainnya" });
  // The menu keeps 8 from both sides: 280 - 2 * 8 = 264. Its lower edge is at 68 + 112 = 180,
  // within the 190 of the window.
  await expect.poll(() => menu.boundingBox()).toEqual({ x: 8, y: 68, width: 264, height: 112 });
  // Left of the menu, which starts at 8, and below its end at 180.
  await page.touchscreen.tap(4, 185);
  await menu.waitFor({ state: "detached" });
  expect(await takeLog(page)).toEqual(["close menu"]);
  await page.getByText("menu", { exact: true }).tap();
  await page.getByRole("menuitem", { name: "Hapus" }).tap();
  // The order matters: an item that opens a dialog must not find the menu still on top.
  expect(await takeLog(page)).toEqual(["close menu", "hapus"]);
  // The page is shared, and `open` does not reset the insets.
  await setInsets(page, { top: 0 });
});

test("shared controls say what they are, and a disabled one does nothing", async () => {
  const page = await open();
  await page.evaluate(() => window.stage.push("/settings"));
  await page.getByRole("button", { name: "Segarkan" }).tap();
  // The touch area reaches beyond the small text.
  const action = await page.getByRole("button", { name: "Ubah" }).boundingBox();
  // Lands 12 to the left of the button's box, where only an enlarged touch area can catch it.
  await page.touchscreen.tap((action?.x ?? 0) - 12, (action?.y ?? 0) + 24);
  const disabled = page.getByRole("button", { name: "Buang", disabled: true });
  // Playwright would otherwise wait for the button to become enabled. That the tap had no effect
  // shows in the log, which names only the other two.
  await disabled.tap({ force: true });
  expect(await takeLog(page)).toEqual(["segarkan", "ubah"]);
  expect(await disabled.evaluate((element) => getComputedStyle(element).opacity)).toBe("0.45");
});

describe("start", () => {
  // The real start page and not the stage, since these tests are about what happens before the app
  // is up.
  let app: BuiltPage;
  beforeAll(async () => {
    app = await buildPage("index.html");
  }, 60_000);
  // Every test opens pages of its own with other records and answers, so none is kept for the
  // next.
  afterEach(() => app.closePages());
  afterAll(() => app.close());
  /** From then on the app no longer waits for its settings. */
  const SPLASH_LIMIT_MS = 2000;
  const splash = (page: Page) => page.locator("#splash");
  // The key is optional because requests of every kind pass through here, also those without one.
  const isSettings = ({ key }: { key?: string }) => key === "kawung-ide.settings.v1";

  test("the splash screen stays until the stored theme is known", async () => {
    let waiting = true;
    const written: object[] = [];
    const page = await app.open({
      records: { "kawung-ide.settings.v1": '{"themePreference":"terang"}' },
      onRequest: async (method, parameters) => {
        if (method === "kv.set") written.push(parameters);
        // Holds back only requests about the settings, for as long as `waiting` is true, and looks
        // again every 20 ms. The others are answered meanwhile, so the tabs can appear under the
        // splash screen.
        while (waiting && isSettings(parameters)) await new Promise((wake) => setTimeout(wake, 20));
      },
      heldTimers: SPLASH_LIMIT_MS,
    });
    await page.getByRole("tab").first().waitFor();
    // The tabs are ready by now, so it can only be the settings that keep the splash screen up.
    expect(await splash(page).isVisible()).toBe(true);
    // While it fades, the logo stays where it is.
    const places = page.evaluate(async () => {
      const logo = document.querySelector("#splash img");
      const seen = new Set<string>();
      while (logo?.isConnected) {
        const { x, y } = logo.getBoundingClientRect();
        seen.add(`${x} ${y}`);
        await new Promise(requestAnimationFrame);
      }
      return seen.size;
    });
    waiting = false;
    await splash(page).waitFor({ state: "detached" });
    // One place in all means that it never moved; none would mean that there was no logo to watch.
    expect(await places).toBe(1);
    // The same colour as #EDF1F5 below: ED is 237, F1 is 241 and F5 is 245.
    const light = "rgb(237, 241, 245)";
    const background = (selector: string) =>
      page.locator(selector).evaluate((element) => getComputedStyle(element).backgroundColor);
    expect(await background("html")).toBe(light);

    // The device gives the colour to the next start, which shows it from its first moment.
    await expect
      .poll(() => written)
      .toContainEqual(expect.objectContaining({ key: "kawung-ide.background", value: "#EDF1F5" }));
    // Stands in for the device. A "#" is written as %23 in the value.
    const cookie = { name: "kawung-background", value: "%23EDF1F5", url: page.url() };
    await page.context().addCookies([cookie]);
    // Holds the settings back again, so that the colour after the reload can only come from the
    // cookie.
    waiting = true;
    await page.reload();
    expect(await background("#splash")).toBe(light);
    // Ends the loop in onRequest, which would otherwise go on after the test.
    waiting = false;
  });

  test("a browser that is too old is told what to do", async () => {
    const page = await app.open({
      prepare: () => {
        // Makes the browser look like one that does not know `inert`.
        Reflect.deleteProperty(HTMLElement.prototype, "inert");
        // Of a page that was stopped, Playwright would never hear that it has loaded.
        window.stop = () => {};
      },
    });
    await page.getByRole("heading", { name: "Versi browser ini sudah usang" }).waitFor();
    await page.getByText("Perbarui browser ini").waitFor();
    // The notice replaces the splash screen, which would otherwise cover it.
    expect(await splash(page).count()).toBe(0);
  });

  test('under "sistem" the app follows the device while it runs', async () => {
    const page = await app.open({
      records: { "kawung-ide.settings.v1": '{"themePreference":"sistem"}' },
    });
    const scheme = () => page.evaluate(() => document.documentElement.style.colorScheme);
    await splash(page).waitFor({ state: "detached" });
    expect(await scheme()).toBe("dark");
    await page.emulateMedia({ colorScheme: "light" });
    // No reload in between: the running app has to notice the change itself.
    await expect.poll(scheme).toBe("light");
  });

  test("a font that does not arrive holds nothing up", async () => {
    const page = await app.open({ lost: /jetbrains/ });
    // This wait is the whole check: if the start hung on the font, no tab would come and the time
    // would run out.
    await page.getByRole("tab").first().waitFor();
  });

  test("settings that never arrive hold the app up for two seconds", async () => {
    const page = await app.open({
      // A promise that never settles keeps the settings from arriving, while all other requests go
      // through.
      onRequest: (_method, parameters) =>
        isSettings(parameters) ? new Promise(() => {}) : undefined,
      heldTimers: SPLASH_LIMIT_MS,
    });
    await page.getByRole("tab").first().waitFor();
    expect(await splash(page).isVisible()).toBe(true);
    // Sets off the held timer at once, so the test need not sit through the two seconds. Before
    // that the splash screen must still be up.
    await fireTimers(page);
    await splash(page).waitFor({ state: "detached" });
  });

  test("a failed start says why and can be tried again, also on a low window", async () => {
    // 760 characters, enough to push the button out of a window 300 high if the text did not give
    // way.
    const reason = "Penyimpanan penuh. ".repeat(40);
    let full = true;
    const page = await app.open({
      width: 740,
      height: 300,
      onRequest: (method) => {
        // Only file requests fail, and only while `full` is true, so the second attempt can
        // succeed.
        if (full && method.startsWith("file.")) throw new Error(reason);
      },
    });
    await page.getByRole("heading", { name: "Gagal memulai Kawung IDE" }).waitFor();
    expect(await page.getByRole("alert").textContent()).toBe(reason);
    const again = page.getByRole("button", { name: "Coba lagi memulai workspace" });
    // Without a box the sum is 999, so a button that is not shown fails the check.
    const { y, height } = (await again.boundingBox()) ?? { y: 0, height: 999 };
    expect(y + height).toBeLessThan(300);
    // Has to come before the tap, or the new attempt would meet the same error.
    full = false;
    await again.tap();
    await page.getByRole("tab", { name: "Editor", selected: true }).waitFor();
  });
});
