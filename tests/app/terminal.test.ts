// @test browser
/** The built app with a real shell behind it, as a phone shows them. */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { BrowserContext, CDPSession, Frame, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { buildHost, Host, isAlive, temporaryFolder } from "../device/host.ts";
import { fireTimers, holdTimers, openContext, sharedBrowser } from "./browser.ts";
import { moveKeyboard, prepareKeyboard } from "./soft-keyboard.ts";

/** After it a finger that rests counts as held. */
const LONG_PRESS_MS = 450;

/**
 * The tests share one host, one page and at first one shell, and run in order. Each therefore has
 * to leave the shell ready for a command, the soft keyboard hidden and the page at 412 by 915.
 */
let built: Awaited<ReturnType<typeof buildHost>>;
let host: Host;
let context: BrowserContext;
let page: Page;
/**
 * Sends single touch, key and composition events, which the page's own tap and keyboard calls
 * don't offer step by step.
 */
let fingers: CDPSession;
let workspace: string;

beforeAll(async () => {
  built = await buildHost("index.html");
  const data = temporaryFolder();
  workspace = join(data, "documents/kawung-ide/workspace");
  // The shell and its prompt are fixed because many patterns below look for "$" at the start of a
  // line or the end of the screen.
  host = await Host.start(built.programs, data, { environment: { SHELL: "/bin/sh", PS1: "$ " } });
  context = await openContext(await sharedBrowser(), {
    viewport: { width: 412, height: 915 },
    isMobile: true,
    hasTouch: true,
    permissions: ["clipboard-read", "clipboard-write"],
  });
  page = await context.newPage();
  fingers = await context.newCDPSession(page);
  // Init scripts run in documents opened after this, so both have to be added before goto. They
  // run in frames as well, which is where longPress fires the timer.
  await page.addInitScript(prepareKeyboard);
  await page.addInitScript(holdTimers, LONG_PRESS_MS);
  await page.goto(`${host.origin}/?kunci=${host.secret}`);
  await page.getByRole("tab", { name: "Terminal" }).tap();
  await page.getByRole("button", { name: "Mulai sesi Sesi 1" }).tap();
  await terminalBox().contentFrame().locator(".xterm-rows").getByText("$").waitFor();
}, 90_000);

// When the start fails halfway, the later ones are still undefined, and what has been started is
// cleaned up all the same.
afterAll(async () => {
  await context?.close();
  await host?.stop();
  built?.remove();
});

let lastFrame: Frame | null = null;
/** Whoever looks for it through its element has the browser send its whole page each time. */
async function terminalFrame(): Promise<Frame> {
  // A reload or a change of screen can detach the frame; then it is looked up anew by its title.
  if (lastFrame && !lastFrame.isDetached()) return lastFrame;
  for (const frame of page.frames()) {
    if ((await frame.title()) === "Terminal sistem") {
      lastFrame = frame;
      return frame;
    }
  }
  // Within expect.poll a throw just leads to the next try, so callers may ask before the terminal
  // is there.
  throw new Error("The terminal isn't shown.");
}

/**
 * Gives the rows in view, one per line, without the history above them. That is why patterns can
 * use ^ for the top of the screen.
 */
const screenText = async () => (await terminalFrame()).locator(".xterm-rows").innerText();
const screenShows = (text: RegExp) => expect.poll(screenText).toMatch(text);
/** The frame's element; programs of the app have a frame, too. */
const terminalBox = () => page.locator("iframe[title^='Terminal sistem']");
/**
 * Exact, since "Tutup tab" would otherwise match "Tutup tab Sesi 4" as well.
 */
const key = (name: string) => page.getByRole("button", { name, exact: true });

/** The frame gets it a moment after the tap that gives it back. */
const hasKeyboard = () =>
  expect
    .poll(async () =>
      (await terminalFrame()).evaluate(
        () => document.hasFocus() && document.activeElement?.tagName === "TEXTAREA",
      ),
    )
    .toBe(true);

/** In one step: a letter takes as long. */
async function enter(line: string): Promise<void> {
  // Text goes to whatever has the focus, so without this wait it could end up beside the terminal.
  await hasKeyboard();
  await page.keyboard.insertText(line);
  await page.keyboard.press("Enter");
}

/**
 * Clears the screen until the pattern no longer matches, then sends the command and waits for the
 * pattern. The typed line is echoed for a moment, so its words must not match either: "echo
 * kem''bali" doesn't contain "kembali", but the shell joins the parts and prints it. A pattern
 * that fits a bare prompt would never get past the first wait.
 */
async function run(command: string, shows: RegExp): Promise<void> {
  // What the command before has left is no answer.
  await enter("clear");
  await expect.poll(screenText).not.toMatch(shows);
  await enter(`clear; ${command}`);
  await screenShows(shows);
}

/** What is typed before the shell is back the system drops. */
async function interrupt(): Promise<void> {
  await page.keyboard.press("Control+C");
  await screenShows(/\$\s*$/);
}

/**
 * The end of a touch has to list no points, so x and y don't count there.
 */
async function touch(type: "touchStart" | "touchMove" | "touchEnd", x = 0, y = 0): Promise<void> {
  const touchPoints = type === "touchEnd" ? [] : [{ x, y }];
  await fingers.send("Input.dispatchTouchEvent", { type, touchPoints });
}

async function longPress(x: number, y: number): Promise<void> {
  const frame = await terminalFrame();
  await touch("touchStart", x, y);
  // The timer exists once the frame has handled the touch. Polling until one has fired covers that
  // delay and spares the real wait.
  await expect.poll(() => fireTimers(frame)).toBe(1);
  await touch("touchEnd");
}

test("the shell works in the project's folder and survives a look at another screen", async () => {
  await run("ls", /rute\.kwg/);
  await page.keyboard.type("(sleep 0.3; echo selesai > hasil.txt; echo sel''esai) &\n");
  await page.getByRole("tab", { name: "Konsol" }).tap();
  // The terminal isn't on screen now, so the file tells when the job has got this far.
  await expect.poll(() => existsSync(join(workspace, "hasil.txt"))).toBe(true);
  await page.getByRole("tab", { name: "Terminal" }).tap();
  await screenShows(/selesai/);
  // A tap gives the keyboard back to the shell.
  await terminalBox().tap();
  await run("echo kem''bali", /kembali/);
});

test("a key leads out of the terminal, to a button that has its output read", async () => {
  // Goes the whole round: the key moves the focus to the named button, Enter presses it, and a tap
  // gives the keyboard back to the terminal.
  const press = async (name: string) => {
    await hasKeyboard();
    await page.keyboard.press("Control+F6");
    await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe(name);
    await page.keyboard.press("Enter");
    await terminalBox().tap();
  };
  // These items exist while the output is being read out, so their number shows whether the button
  // has switched that on or off.
  const read = (await terminalFrame()).locator(".xterm-accessibility [role=listitem]");
  expect(await read.count()).toBe(0);
  await press("Bacakan keluaran terminal");
  await hasKeyboard();
  await page.keyboard.type("clear; echo ter''baca\n");
  // Being attached is enough, as the list is meant for screen readers and not for the eye.
  await read.getByText("terbaca", { exact: true }).waitFor({ state: "attached" });
  await press("Bacakan keluaran terminal");
  await expect.poll(() => read.count()).toBe(0);
});

/**
 * Key code 229 is what browsers report when an input method handles the key, so the page can't
 * learn from it which letter is meant. The change itself comes as a command or as inserted text.
 */
const softKey = (type: "rawKeyDown" | "keyUp", commands: string[] = []) =>
  fingers.send("Input.dispatchKeyEvent", { type, windowsVirtualKeyCode: 229, commands });
/**
 * Returns the sends without awaiting them, so that several keys can queue up in order while the
 * page is busy. An empty text stands for the backspace key.
 */
const press = (text: string) =>
  text === ""
    ? [softKey("rawKeyDown", ["deleteBackward"]), softKey("keyUp")]
    : [softKey("rawKeyDown"), fingers.send("Input.insertText", { text }), softKey("keyUp")];

test("what a soft keyboard types arrives once and in order, also while the page is busy", async () => {
  // Leaves the word unfinished, with the cursor behind it: no text has been inserted for good yet.
  const compose = (text: string) => {
    const word = { text, selectionStart: text.length, selectionEnd: text.length };
    return [softKey("rawKeyDown"), fingers.send("Input.imeSetComposition", word)];
  };
  // A key beside the keyboard doesn't overtake the word that is still being composed.
  await Promise.all(compose("salah"));
  // Ctrl+U erases the line, so "salah" has to reach the shell before it. Arriving later, the word
  // would stay in front of the next command.
  await key("Kirim Ctrl+U").tap();
  // Now the keyboard confirms the word that has been sent and erased already. Were it sent again,
  // the line would start with "salah" and the screen not with "kawung".
  await Promise.all(press("salah "));
  await page.keyboard.type("clear; ");
  // Composed first and then confirmed with the same letters, "echo" must still arrive once.
  await Promise.all([...compose("echo"), ...press("echo"), ...press(" ")]);
  // Blocks the terminal's frame for 300 ms, so that the keys below pile up and are handled in one
  // go.
  const busy = (await terminalFrame()).evaluate(() => {
    const end = performance.now() + 300;
    while (performance.now() < end);
  });
  // The last is what the keyboard offers from its clipboard.
  const pressed = ["k", "a", "w", "x", "", "u", "ng\necho lagi"];
  // Traced: k, a, w, x, a backspace that takes the x, u, and then "ng" make "kawung". The line
  // break in the last text sends that command off, and Enter sends the second.
  await Promise.all([busy, ...pressed.flatMap(press)]);
  await page.keyboard.press("Enter");
  await screenShows(/^kawung\n\$\s+lagi\n\$/);

  // What the browser's menu found selected there is not what the keyboard typed.
  await page.keyboard.type("clear; echo a");
  await (await terminalFrame()).evaluate(() => {
    const field = document.querySelector("textarea");
    if (field) field.value = "lama";
    field?.select();
  });
  // The letter replaces the selected "lama" in the field. Just the b may go to the shell, which
  // turns "echo a" into "echo ab".
  await Promise.all(press("b"));
  await page.keyboard.press("Enter");
  await screenShows(/^ab\n\$/);
});

test("a key beside the keyboard doesn't overtake letters while the page is busy", async () => {
  await run("echo si''ap; cat", /^siap/);
  await key("Kirim Escape").scrollIntoViewIfNeeded();
  // Measured beforehand, because a locator's tap would have to ask the page, which is about to be
  // blocked. The raw touch below needs nothing but the coordinates.
  const { x = 0, y = 0, width = 0, height = 0 } = (await key("Kirim Escape").boundingBox()) ?? {};
  // This time the app's own page is blocked, where the button is, and not the terminal's frame.
  const busy = page.evaluate(() => {
    const end = performance.now() + 300;
    while (performance.now() < end);
  });
  const tap = [touch("touchStart", x + width / 2, y + height / 2), touch("touchEnd")];
  await Promise.all([busy, ...["x", "y", "z"].flatMap(press), ...tap]);
  // The echo shows Escape as ^[, so its place behind xyz proves the order.
  await screenShows(/^siap\nxyz\^\[/);
  await page.keyboard.press("Control+C");
});

test("a copied text cannot leave its own paste, whichever way it comes", async () => {
  // A program that asks for marks around pasted text, and shows what it gets.
  await run("printf '\\033[?2004h'; stty -icanon -echo; cat -v", /^\s*$/);
  const mark = "\x1b[201~";
  const keys = "\x03\x1a\x1c";
  // One end mark sits inside another. Taking out the inner one joins "\x1b[2" and "01~" to a new
  // mark, so the Escape has to go as well. What is left of it is the harmless text "[201~", and
  // the three control keys before it vanish.
  const copied = `aman${keys}${mark.slice(0, 3)}${mark}${mark.slice(3)}\ntouch jahat\n`;
  await page.evaluate((text) => navigator.clipboard.writeText(text), copied);
  // The outer marks are those the terminal itself sets. The "touch jahat" line has to stand
  // between them, where a program takes it for pasted text.
  const pasted = "\\^\\[\\[200~aman\\[201~\\s+touch jahat\\s+\\^\\[\\[201~\\s*";
  await key("Tempel teks dari clipboard ke terminal").tap();
  await screenShows(new RegExp(`^${pasted}$`));
  // As the browser's own menu does it.
  await fingers.send("Input.dispatchKeyEvent", { type: "rawKeyDown", commands: ["paste"] });
  // Anchored at both ends, the pattern grows by one paste for each way, so a paste that arrives
  // twice or not at all fails.
  await screenShows(new RegExp(`^${pasted}${pasted}$`));
  // As keyboards offer it.
  await Promise.all(press(copied));
  await screenShows(new RegExp(`^${pasted}${pasted}${pasted}$`));
  await interrupt();
  // Far longer than what the page may tell the app at once.
  await run("echo si''ap; cat > /dev/null", /siap/);
  await page.evaluate(() => navigator.clipboard.writeText("a".repeat(300_000)));
  for (const paste of [
    () => key("Tempel teks dari clipboard ke terminal").tap(),
    () => fingers.send("Input.dispatchKeyEvent", { type: "rawKeyDown", commands: ["paste"] }),
  ]) {
    await paste();
    const notice = page.getByText("Tempelan dipotong ke batas aman 32.768 karakter.");
    await notice.waitFor();
    // Typing makes the notice go. Otherwise the second way of pasting would find the notice of the
    // first.
    await page.keyboard.press("b");
    await notice.waitFor({ state: "detached" });
  }
  await interrupt();
  // Until then the shell would read the next line half in this way and half in that.
  await run("stty sane; printf '\\033[?2004l'; echo ber''es", /beres/);
});

test("characters take as many cells as the shell counts", async () => {
  // The shell's side counts each code point by itself. The thumb, its skin tone, the woman and the
  // girl take 2 cells each and the joiner none, which makes 8; the heart takes 1 and its variation
  // selector none.
  const cells = { a文é: 4, "😀": 2, "👍🏽👩‍👧": 8, "❤️": 1 };
  const texts = Object.keys(cells).join(" ");
  // After each text the terminal answers in which row and column its cursor stands.
  const ask = `for t in ${texts}; do printf "$t\\033[6n"; head -c 6 | cat -v; printf '\\r\\n'; done`;
  // Columns count from 1, so after 4 cells in the first row the cursor stands at 1;5, and after 8
  // cells in the third at 3;9.
  const places = Object.values(cells).map((count, row) => `${row + 1};${count + 1}R`);
  // Raw mode hands the answer to head at once instead of holding it back until a line ends.
  await run(`stty raw -echo; ${ask}; stty sane`, new RegExp(places.join(".*"), "s"));
});

test("text stays readable on whatever ground a program gives it", async () => {
  // The codes of the coloured and white backgrounds. Code 97 writes in bright white, which on 107
  // would be white on white if the terminal didn't step in.
  const grounds = [41, 42, 43, 44, 45, 46, 47, 107];
  await run(`for g in ${grounds.join(" ")}; do printf "\\033[97;\${g}mx$g\\033[0m"; done`, /x107/);
  const colors = await (await terminalFrame()).evaluate(() =>
    [...document.querySelectorAll(".xterm-rows span")]
      .filter((span) => /^x\d/.test(span.textContent ?? ""))
      .map((span) => {
        const { color, backgroundColor } = getComputedStyle(span);
        return [color, backgroundColor];
      }),
  );
  // Relative luminance as the WCAG define it: each channel is made linear and then weighted, from
  // 0 for black to 1 for white.
  const luminance = (color = "") => {
    const [r = 0, g = 0, b = 0] = (color.match(/\d+/g) ?? []).map((part) => {
      const share = Number(part) / 255;
      return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * r + 0.7152 * g + 0.0722 * b;
  };
  // Without this, a filter that finds no spans would let the loop below pass unseen.
  expect(colors).toHaveLength(grounds.length);
  for (const pair of colors) {
    const [dark = 0, light = 0] = pair.map(luminance).sort((a, b) => a - b);
    // The WCAG contrast ratio, which runs from 1 for equal colours to 21 for black on white.
    expect((light + 0.05) / (dark + 0.05), String(pair)).toBeGreaterThanOrEqual(4.4);
  }
});

test("a flood of output doesn't lose its end, and an endless one can be stopped", async () => {
  // The end must follow directly on the last "y", so neither the flood's tail nor what comes after
  // it may be dropped.
  await run("yes | head -n 200000; echo ak''hir", /y\nakhir\n\$/);
  await run("yes lagi", /^(lagi\n){5}/);
  await key("Kirim Ctrl+C").tap();
  await run("echo ber''henti", /^berhenti\n\$/);
});

test("the keyboard takes its room from the terminal, and programs learn the new size", async () => {
  for (const [width, height, covered, leastRows] of [
    [412, 915, 330, 16],
    [360, 568, 280, 8],
    [915, 412, 200, 5],
  ] as const) {
    await page.setViewportSize({ width, height });
    await moveKeyboard(page, covered);
    await expect
      .poll(async () => {
        const toolbar = await page.getByRole("toolbar").boundingBox();
        return toolbar && Math.round(toolbar.y + toolbar.height);
      })
      .toBe(height - covered);
    // Whatever the height, the last line is whole.
    const frame = await terminalFrame();
    // Five heights, 5 pixels apart, leave different remainders when divided into rows.
    for (let more = 0; more < 22; more += 5) {
      await moveKeyboard(page, covered + more);
      const below = () =>
        frame
          .locator(".xterm-screen")
          .evaluate((lines) => innerHeight - lines.getBoundingClientRect().bottom);
      await expect.poll(below).toBeGreaterThanOrEqual(0);
    }
    await moveKeyboard(page, covered);
    const size = async () => /(\d+)×(\d+)/.exec(await page.getByText("berjalan ·").innerText());
    await expect
      .poll(async () => {
        // Asked again on each try, because the shell may learn the new size later than the page
        // does.
        await enter("clear; stty size");
        await page.waitForTimeout(200);
        const [, cols, rows] = (await size()) ?? [];
        // The app shows columns×rows, while stty prints rows first. As long as the two disagree
        // this is false, which is no number and so keeps the poll going.
        return (await screenText()).includes(`${rows} ${cols}`) && Number(rows);
      })
      .toBeGreaterThanOrEqual(leastRows);
    await moveKeyboard(page, 0);
  }
  await page.setViewportSize({ width: 412, height: 915 });
});

test("on a small phone pasting and copying are at hand, and messages take no room from typing", async () => {
  await page.setViewportSize({ width: 360, height: 568 });
  for (const name of ["Salin teks terminal", "Tempel teks dari clipboard"]) {
    const place = await page.getByRole("button", { name }).boundingBox();
    expect((place?.x ?? 360) + (place?.width ?? 0)).toBeLessThanOrEqual(360);
  }
  await moveKeyboard(page, 280);
  await page.getByRole("tablist", { name: "Sesi terminal" }).waitFor({ state: "detached" });
  const height = async () => (await terminalBox().boundingBox())?.height;
  // The terminal's height with the keyboard out; neither a message nor the search field may change
  // it.
  const before = await height();
  await key("Salin teks terminal yang terpilih").tap();
  await page.getByRole("status").getByText("Tidak ada teks terpilih.").waitFor();
  expect(await height()).toBe(before);
  await key("Cari teks di riwayat keluaran terminal").tap();
  await page.getByRole("textbox", { name: /Teks pencarian/ }).waitFor();
  expect(await height()).toBe(before);
  await key("Tutup pencarian terminal").tap();
  await hasKeyboard();
  await moveKeyboard(page, 0);
  await page.setViewportSize({ width: 412, height: 915 });
});

test("another frame can neither type nor paste, nor silence the terminal", async () => {
  await page.evaluate(async () => {
    // Sent to the frame as source text, so it can't use anything from outside its own body.
    const attack = () => {
      const typed = btoa("touch jahat\n");
      const orders = ["reset-view", "stdin", "paste", "output", "focus"].map((type, i) =>
        JSON.stringify({ type, data: typed, enabled: true, seq: 1e9 + i }),
      );
      for (let i = 0; i < parent.frames.length; i++) {
        for (const order of orders) parent.frames[i]?.postMessage(order, "*");
      }
      parent.postMessage(JSON.stringify({ type: "input", data: typed }), "*");
      parent.postMessage("done", "*");
    };
    const frame = document.createElement("iframe");
    // Without allow-same-origin the frame has an origin of its own, but it can still post messages
    // to its parent and to the frames beside it.
    frame.setAttribute("sandbox", "allow-scripts");
    frame.srcdoc = `<script>(${attack})()</script>`;
    // Listens before the frame is added, so "done" can't be missed. It is posted last, so the
    // forged input has reached the page by then.
    const done = new Promise((resolve) => {
      addEventListener("message", ({ data }) => data === "done" && resolve(null));
    });
    document.body.append(frame);
    await done;
    frame.remove();
  });
  // Had one of the orders come through, ls would list a file named jahat.
  await run("ls; echo ha''bis", /habis/);
  expect(await screenText()).not.toMatch(/jahat/);
});

test("a finger scrolls back, a long press selects a word, and it can be copied", async () => {
  await run("seq -f 'baris-%g nomor' 1 99", /baris-99/);
  const frame = await terminalBox().boundingBox();
  const { x, y } = frame ?? { x: 0, y: 0 };
  await touch("touchStart", x + 100, y + 100);
  // The finger moves down in steps of 20 pixels, 200 in all, which brings older lines into view
  // and with them the button that leads back.
  for (let moved = 20; moved <= 200; moved += 20) {
    await touch("touchMove", x + 100, y + 100 + moved);
  }
  await touch("touchEnd");
  const jump = page.getByRole("button", { name: /Kembali ke keluaran terbaru/ });
  await jump.tap();
  await jump.waitFor({ state: "detached" });
  // The terminal's page hears of it later than of the next touch.
  await screenShows(/baris-99/);
  await longPress(x + 20, y + 40);
  await (await terminalFrame()).locator(".xterm-selection div").first().waitFor();
  await key("Salin teks terminal yang terpilih").tap();
  await page.getByText("Teks terpilih disalin.").waitFor();
  // The lines read "baris-7 nomor", so the copy has to end at the space.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^baris-\d+$/);
});

test("a word of a running log can be copied, and the message takes no room from the log", async () => {
  await run("i=0; while :; do i=$((i+1)); echo baris-$i; sleep 0.05; done", /baris-9\n/);
  const before = await terminalBox().boundingBox();
  await longPress((before?.x ?? 0) + 20, (before?.y ?? 0) + 40);
  const newest = Number(/(\d+)\s*$/.exec(await screenText())?.[1]);
  // Waits until nine more lines have come since the press: if 30 was the newest, until 39 is
  // there. The selection has to outlast them.
  await screenShows(new RegExp(`baris-${newest + 9}\\n`));
  // Emptied, or the word copied by the test before would pass for this one.
  await page.evaluate(() => navigator.clipboard.writeText(""));
  await key("Salin teks terminal yang terpilih").tap();
  await page.getByText("Teks terpilih disalin.").waitFor();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^baris-\d+$/);
  expect(await terminalBox().boundingBox()).toEqual(before);
  // A shell that is just beginning a command can miss it.
  const interrupt = async () => {
    await key("Kirim Ctrl+C").tap();
    return screenText();
  };
  // Ctrl+C is sent again every half second until the prompt is back.
  await expect.poll(interrupt, { interval: 500 }).toMatch(/\$\s*$/);
  await page.getByText("berjalan ·").waitFor();
});

test("the cursor blinks, and the page rests in between", async () => {
  const states = await (await terminalFrame()).evaluate(async () => {
    const colors = new Set<string>();
    // Looks every 50 ms until the cursor has shown two colours; one that doesn't blink runs into
    // the test's time limit.
    for (;;) {
      const [cursor] = document.getElementsByClassName("xterm-cursor");
      if (cursor) colors.add(getComputedStyle(cursor).backgroundColor);
      if (colors.size > 1) return cursor?.getAnimations().map(({ playState }) => playState);
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  });
  expect(states).not.toContain("running");
});

test("a full-screen program gets the page keys, and leaves the screen as it was", async () => {
  await run("echo sebelum; seq 1 300 | less", /^1\n2\n/);
  await key("Gulir riwayat keluaran ke bawah").tap();
  await expect.poll(screenText).not.toMatch(/^1\n/);
  await page.keyboard.type("q");
  // The text from before is back above the prompt, and none of the program's numbers are left.
  await screenShows(/^sebelum\n\$/);
});

test("a mouse's wheel scrolls a full-screen program, and keys copy what is selected", async () => {
  await run("seq -f 'baris-%g' 1 300 | less", /^baris-1\n/);
  const { x, y } = (await terminalBox().boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x + 20, y + 8);
  await page.mouse.wheel(0, 120);
  // The program is the one that has to scroll here: its first line moves on by three, from baris-1
  // to baris-4. The pointer stays on that row, so the double click picks the same word.
  await screenShows(/^baris-4\n/);
  await page.mouse.dblclick(x + 20, y + 8);
  await page.keyboard.press("Control+Shift+C");
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe("baris-4");
  await page.keyboard.type("q");
});

test("text is found in the history, and the keyboard goes back to the shell", async () => {
  await run("seq -f 'baris %g' 1 50", /baris 50/);
  await key("Cari teks di riwayat keluaran terminal").tap();
  await page.getByRole("textbox", { name: /Teks pencarian/ }).waitFor();
  await page.keyboard.type("BARIS 4\n");
  await page.getByText(/^1\/\d+$/).waitFor();
  await key("Kemunculan sebelumnya").tap();
  // Going back from the first hit wraps around to the last, where both numbers are equal, whatever
  // their count.
  await page.getByText(/^(\d+)\/\1$/).waitFor();
  await key("Tutup pencarian terminal").tap();
  await hasKeyboard();
  await run("echo kem''bali", /kembali/);
});

test("a new tab comes into view, and closing it leads back", async () => {
  await run("echo per''tama", /pertama/);
  const add = "Tab terminal baru, maks 4 tab";
  for (const name of [/Sesi 2/, /Sesi 3/, /Sesi 4/]) {
    await key(add).tap();
    await page.getByRole("tab", { name, selected: true }).waitFor();
  }
  const close = await key("Tutup tab Sesi 4").boundingBox();
  const end = await key(add).boundingBox();
  // The new tab's close button has to end before the button for adding starts. The defaults make
  // the check fail if either isn't found.
  expect((close?.x ?? 999) + (close?.width ?? 0)).toBeLessThan(end?.x ?? 0);
  for (const title of ["Sesi 4", "Sesi 3", "Sesi 2"]) {
    await key(`Tutup tab ${title}`).tap();
    // The first tap asks, and this one confirms.
    await key("Tutup tab").tap();
    await key(`Tutup tab ${title}`).waitFor({ state: "detached" });
  }
  await page.getByRole("tab", { name: /Sesi 1/, selected: true }).waitFor();
  await screenShows(/pertama/);
});

test("a session that the user ends says so, and a new one goes on below it", async () => {
  await key("Akhiri sesi Sesi 1").tap();
  await page.getByText("Sesi dihentikan.", { exact: true }).waitFor();
  await screenShows(/— sesi dihentikan —/);
  await key("Mulai ulang sesi Sesi 1").tap();
  await screenShows(/— sesi dihentikan —\s+\$/);
});

test("a shell that is killed below a full-screen program leaves a plain screen to the next", async () => {
  await run("echo tera''khir", /terakhir/);
  // Switches to the alternate screen, turns on focus reports and then kills its own shell, so that
  // nobody is left to undo either.
  await enter("printf '\\033[?1049h\\033[?1004h\\033[Hpenuh'; kill -9 $$");
  await screenShows(/terakhir.*— sesi berakhir —/s);
  await key("Mulai ulang sesi Sesi 1").tap();
  await page.getByRole("tab", { name: /Sesi 1, berjalan/ }).waitFor();
  // Leaving and coming back changes the focus. If focus reports were still on, their characters
  // would land in front of the command typed below.
  await page.getByRole("tab", { name: "Editor" }).tap();
  await page.getByRole("tab", { name: "Terminal" }).tap();
  await terminalBox().tap();
  await enter("echo ber''sih");
  await screenShows(/\$ echo ber''sih\s+bersih/);
});

test("a reload keeps the shells with their text and tabs, and leads back to where it was", async () => {
  // The variable lives in this shell process alone, so "lama-masih" further down proves that the
  // reload has kept the same one.
  await run("x=lama; echo seb''elum", /sebelum/);
  await key("Tab terminal baru, maks 4 tab").tap();
  await page.getByRole("tab", { name: /Sesi 2, berjalan/, selected: true }).waitFor();
  await run("printf '\\033[?1049h\\033[Hbelum disimpan'; cat", /^belum disimpan/);
  await page.reload();
  await page.getByRole("tab", { name: /Sesi 2, berjalan/, selected: true }).waitFor();
  await screenShows(/^belum disimpan/);
  await page.getByRole("tab", { name: /Sesi 1/ }).tap();
  await screenShows(/sebelum/);
  await terminalBox().tap();
  await run("echo $x-masih", /lama-masih/);

  // The phone loads the page again only when its user comes back, and a shell can end before.
  const address = page.url();
  // Notes the shell's process number, then waits for a file that the test writes once the page is
  // gone, and ends with code 5.
  await enter("echo $$ > nomor; until [ -e pergi ]; do sleep 0.1; done; exit 5");
  const shell = () => Number(readFileSync(join(workspace, "nomor"), "utf8"));
  // The file may be missing or still empty at first. Reading it then throws or gives 0, and the
  // poll goes on.
  await expect.poll(shell).toBeGreaterThan(0);
  await page.goto("about:blank");
  writeFileSync(join(workspace, "pergi"), "");
  await expect.poll(() => isAlive(shell())).toBe(false);
  await page.goto(address);
  await page.getByText("Sesi berakhir (kode keluar 5).").waitFor();
  await screenShows(/lama-masih.*— sesi berakhir —/s);
  await key("Tutup tab Sesi 2").tap();
  await key("Tutup tab").tap();
  await key("Mulai ulang sesi Sesi 1").tap();
  await page.getByRole("tab", { name: /Sesi 1, berjalan/ }).waitFor();
});

test("every button is large enough for a finger", async () => {
  const small = await page.getByRole("tabpanel", { name: "Terminal sistem" }).evaluate((panel) =>
    [...panel.querySelectorAll("button")]
      .filter((button) => {
        const { width, height } = button.getBoundingClientRect();
        // Buttons that close a tab may be 44 pixels wide, the others need 48; the height has to be
        // 44 for both. The labels are returned so that a failure names the buttons.
        const least = button.ariaLabel?.startsWith("Tutup tab") ? 44 : 48;
        return width < least || height < 44;
      })
      .map((button) => button.ariaLabel),
  );
  expect(small).toEqual([]);
});
