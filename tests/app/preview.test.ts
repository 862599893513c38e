// @test browser
/** The live preview as its user has it: a small guest book with a database, on a phone's screen. */
import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import type { Browser, Locator, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { penggerakSqlite } from "../../src/engine/basisdata/sqlite.ts";
import { startWholeBrowser } from "./browser.ts";
import { openRealApp, type RealApp } from "./real-app.ts";
import { moveKeyboard, prepareKeyboard } from "./soft-keyboard.ts";

const PAGE = "halaman/tamu.indo";
/**
 * Each test starts from these files. The start page makes its table if it is missing, lists the
 * guests and posts to "/catat", which inserts a row and redirects to "/". The paragraph 2000
 * pixels down gives the page something to scroll.
 */
const FILES = {
  "rute.kwg": `rute.halaman("/", "${PAGE}");
rute.halaman("/tentang", "halaman/tentang.indo");
rute.kirim("/catat", "halaman/catat.indo");
`,
  "pustaka/sapa.indo": `ekspor fungsi sapa() {
  kembalikan "salam";
}
`,
  [PAGE]: `pakai { sapa } dari "pustaka/sapa.indo";
tetap db = basisData.buka("utama");

asinkron fungsi tampilkan() {
  tunggu db.jalankan("CREATE TABLE IF NOT EXISTS tamu (nama TEXT)");
  tetap tamu = tunggu db.tanya("SELECT nama FROM tamu");
  kembalikan html {
    <!doctype html>
    <html><head><link rel="stylesheet" href="../gaya.css"></head><body>
      <h1>Buku tamu</h1><i>{{ sapa() }}</i>
      <ul>{{ tamu.petakan(t => html { <li>{{ t.nama }}</li> }) }}</ul>
      <form method="post" action="/catat"><input name="nama"><button>Catat</button></form>
      <a href="/tentang?halaman=1">Tentang</a> <a href="/tentang?halaman=1#ada">Ke sini</a>
      <p style="margin-top: 2000px" id="bawah">Bawah</p>
    </body></html>
  };
}

kembalikan tampilkan();
`,
  "halaman/catat.indo": `asinkron fungsi catat() {
  tetap isi = tunggu permintaan.form();
  tunggu basisData.buka("utama").jalankan("INSERT INTO tamu VALUES (?)", [isi.nama]);
  kembalikan respons.alihkan("/");
}

kembalikan catat();
`,
  "halaman/tentang.indo": `kembalikan html {
  <h1 id="judul">{{ permintaan.url }}</h1>
  <a href="?halaman=2">Berikutnya</a> <a href="#ada">Jangkar</a> <b id="ada">di sini</b>
  <button onclick="location = '/'">Pulang</button>
  <button onclick="location = 'https://luar.invalid/x'">Luar</button>
};
`,
  "gaya.css": "h1 { color: rgb(1, 2, 3); }\n",
};

/**
 * All tests share one browser, one app and one page. What a test changes outside the workspace,
 * such as the size of the viewport, stays for the next one unless it is put back.
 */
let browser: Browser;
let app: RealApp;
let page: Page;
/**
 * A function, because page has no value until beforeAll has run. The helpers below are functions
 * for the same reason.
 */
const panel = () => page.getByRole("region", { name: "Panel" });

beforeAll(async () => {
  // It shows a page of its own for an address that is forbidden.
  // On phones the frames of pages have no processes of their own, either.
  browser = await startWholeBrowser({ args: ["--disable-site-isolation-trials"] });
  app = await openRealApp(prepareKeyboard, browser);
  page = app.page;
  // The button helper is declared further down. That works because this runs only after the whole
  // module has been evaluated.
  await button("Tutup pengenalan pertama kali").tap();
}, 120_000);
// Closes a panel that the previous test left open, puts the files back and opens the preview anew.
// Waiting for the heading at the end lets a test act on the frame at once.
beforeEach(async () => {
  // This looks once and doesn't wait, so a panel that is already closed costs no time.
  const isOpen = await page.getByRole("tab", { name: "Pratinjau" }).isVisible();
  if (isOpen) await button("Tutup panel").tap();
  await page.evaluate(async (files) => {
    const { workspace } = window.app;
    await workspace.replaceWorkspace(files, "toko");
    workspace.trustWorkspace();
    await workspace.openFile("halaman/tamu.indo");
  }, FILES);
  await button("Pratinjau").tap();
  await heading("Buku tamu").waitFor();
});
afterAll(async () => {
  // The app goes first, while the browser that it was opened in is still running.
  await app.close();
  await browser.close();
});

/**
 * A search from page doesn't reach into frames, so this finds buttons of the app, while those of
 * the previewed page are sought through shown().
 */
const button = (name: string | RegExp) => page.getByRole("button", { name });
/** Two of them stand there while one page takes the other's place; the new one comes first. */
const shown = () => page.frameLocator("iframe[title='Halaman Pratinjau']").first();
/**
 * A name given as a string matches any part of the heading, so "/tentang" also finds
 * "/tentang?halaman=1".
 */
const heading = (name: string | RegExp) => shown().getByRole("heading", { name });
const editor = () => page.getByRole("textbox", { name: /^Editor / });
/**
 * Reads the database file on disk through a connection of its own, past the app and its preview. A
 * change that the preview shows but doesn't store is therefore missing here.
 */
function guests(): unknown[] {
  const database = penggerakSqlite().buka(join(app.root, "data", "utama.sqlite"));
  try {
    // The rows are gathered into an array before the database is closed in the finally block.
    // Afterwards a row such as { nama: "Ayu" } becomes just "Ayu".
    const rows = Array.from(database.siapkan("SELECT nama FROM tamu").baris([]));
    return rows.flatMap((row) => Object.values(row));
  } finally {
    database.tutup();
  }
}

/** A page that nobody has touched has no keyboard. */
async function fillIn(text: string): Promise<void> {
  const field = shown().getByRole("textbox");
  await field.tap();
  await field.fill(text);
}

/**
 * Focus is set without a tap, since a tap would also place the caret somewhere in the text.
 */
async function goToStart(): Promise<void> {
  await editor().focus();
  await page.keyboard.press("Control+Home");
}

/**
 * Goes key by key, so the app sees the half-typed states on the way.
 */
async function type(text: string): Promise<void> {
  await goToStart();
  await page.keyboard.type(text);
}

test("shows what is typed, and keeps nothing that a half-typed program does to the database", async () => {
  await fillIn("Ayu");
  await shown().getByRole("button", { name: "Catat" }).tap();
  await shown().getByRole("listitem").getByText("Ayu").waitFor();
  expect(guests()).toEqual(["Ayu"]);

  // After the form's redirect there is one step to go back. Once the button is gone, the list must
  // still hold a single Ayu, so going back didn't send the form a second time.
  await button("Kembali ke halaman Pratinjau sebelumnya").tap();
  await button("Kembali ke halaman Pratinjau sebelumnya").waitFor({ state: "detached" });
  await shown().getByRole("listitem").getByText("Ayu").waitFor();
  expect(guests()).toEqual(["Ayu"]);

  await goToStart();
  // In one go: a machine that pauses between keys would show the page, and its notice, too early.
  await page.keyboard.insertText('basisData.buka("utama").jalankan("DELETE FROM tamu");\n');
  // The typed line runs against the database, and the page then lists nobody. The file keeps Ayu,
  // so the deletion reached what the preview showed and not what is stored.
  await panel().getByText("Perubahan basis data dari pratinjau ketikan tidak disimpan.").waitFor();
  await expect.poll(() => shown().getByRole("listitem").count()).toBe(0);
  expect(guests()).toEqual(["Ayu"]);
});

test("a page comes back from an error as it was, and with a new style where it stood", async () => {
  await fillIn("setengah");
  await shown().getByText("Bawah").scrollIntoViewIfNeeded();
  // The missing value makes the program invalid, which brings up the alert.
  await type("tetap x = ;\n");
  await page.getByRole("alert").waitFor();
  await editor().press("Control+Home");
  // The typed text has 12 characters with its newline, so 12 deletions from the start give back
  // exactly the former program. One more or less would leave a different page.
  for (let i = 0; i < "tetap x = ;\n".length; i++) await editor().press("Delete");
  // Comparing texts rather than a count makes a failure show which alert is still there.
  await expect.poll(() => page.getByRole("alert").allInnerTexts()).toEqual([]);
  // The word was never sent to the program, so it can be here only if the state of the page
  // outlived the error.
  expect(await shown().getByRole("textbox").inputValue()).toBe("setengah");

  // The first new style comes through the workspace store, the second straight from the disk. Both
  // must reach the page that is already in view.
  await page.evaluate(() =>
    window.app.workspace.setContent("gaya.css", "h1 { color: rgb(9, 9, 9); }"),
  );
  const colour = () => heading("Buku tamu").evaluate((element) => getComputedStyle(element).color);
  await expect.poll(colour).toBe("rgb(9, 9, 9)");
  // As the terminal writes it, or git.
  writeFileSync(join(app.root, "gaya.css"), "h1 { color: rgb(8, 8, 8); }");
  await expect.poll(colour).toBe("rgb(8, 8, 8)");
  // The page was scrolled down to its last paragraph before the error. A page loaded afresh would
  // stand at 0, so a value above 1000 shows that the place survived the error and both styles.
  const scrolled = () => heading("Buku tamu").evaluate(() => window.scrollY);
  await expect.poll(scrolled).toBeGreaterThan(1000);
});

test("a program without a page says where its output is", async () => {
  await page.evaluate(async (path) => {
    // The program now writes a line and returns nothing, so there is no page to show. The panel
    // has to point to the Jalankan button instead.
    await window.app.workspace.setContent(path, 'konsol.catat("halo");\n');
  }, PAGE);
  await panel()
    .getByText(/tidak mengembalikan halaman. Ketuk Jalankan/)
    .waitFor();
});

test("links lead through the project and nowhere else", async () => {
  await shown().getByRole("link", { name: "Tentang" }).tap();
  await heading("/tentang?halaman=1").waitFor();
  await shown().getByRole("link", { name: "Berikutnya" }).tap();
  await heading("/tentang?halaman=2").waitFor();
  // The fragment link is followed before the outside one. Neither may replace the page, which is
  // why the heading with halaman=2 is looked for again afterwards.
  await shown().getByRole("link", { name: "Jangkar" }).tap();
  await shown().getByRole("button", { name: "Luar" }).tap();
  await panel().getByText("Tautan ke luar.invalid tidak dibuka.").waitFor();
  await heading("/tentang?halaman=2").waitFor();
  await shown().getByRole("button", { name: "Pulang" }).tap();
  await heading("Buku tamu").waitFor();
  // One step back from the start page leads to halaman=2. The refused address has taken no place
  // in between.
  await button("Kembali ke halaman Pratinjau sebelumnya").tap();
  await heading("/tentang?halaman=2").waitFor();
});

test("a page lives at its own address, with its fragments", async () => {
  const place = () =>
    heading("/tentang").evaluate(() => {
      // This runs inside the frame, so location is the page's own. The result joins the address
      // and the text of the element that the fragment points to, as in "/tentang?halaman=1#ada di
      // sini".
      const { pathname, search, hash } = location;
      return `${pathname}${search}${hash} ${document.querySelector(":target")?.textContent}`;
    });
  await shown().getByRole("link", { name: "Ke sini" }).tap();
  await heading("/tentang?halaman=1").waitFor();
  // The heading is there before the page is read to its end.
  await expect.poll(place).toBe("/tentang?halaman=1#ada di sini");
  // Now a script sets the fragment. The target is the heading, whose text is the requested
  // address, so the address appears twice in the expected string.
  await heading("/tentang").evaluate(() => {
    location.href = "#judul";
  });
  await expect.poll(place).toBe("/tentang?halaman=1#judul /tentang?halaman=1");
  // A new query is a new request, unlike a new fragment: the heading is written by the program and
  // must change to halaman=7.
  await heading("/tentang").evaluate(() => {
    location.search = "?halaman=7";
  });
  await heading("/tentang?halaman=7").waitFor();
});

test("a project in a folder has its own root, and its pages their own addresses", async () => {
  await page.evaluate(async () => {
    const { workspace } = window.app;
    // Both the workspace and the folder toko have a route file and a gaya.css, with different
    // colours. The colour in the page thus tells which of the two roots "/gaya.css" was taken
    // from.
    const files = {
      "rute.kwg": 'rute.halaman("/", "beranda.indo");\n',
      "beranda.indo": "kembalikan html { <h1>Contoh</h1> };\n",
      "gaya.css": "h1 { color: rgb(1, 1, 1); }\n",
      "toko/gaya.css": "h1 { color: rgb(2, 2, 2); }\n",
      "toko/rute.kwg":
        'rute.halaman("/", "halaman/beranda.indo");\nrute.halaman("/cari", "halaman/cari.indo");\n',
      "toko/halaman/beranda.indo": "kembalikan html { <h1>Toko</h1> };\n",
      "toko/halaman/cari.indo": `kembalikan html {
  <link rel="stylesheet" href="/gaya.css"><h1>{{ permintaan.url }}</h1><a href="?kata=teh">Teh</a>
};
`,
    };
    await workspace.replaceWorkspace(files, "toko");
    workspace.trustWorkspace();
    await workspace.openFile("toko/halaman/cari.indo");
  });
  const colour = () => heading("/cari").evaluate((element) => getComputedStyle(element).color);
  // The 2, 2, 2 comes from toko/gaya.css. With the outer folder as root it would be 1, 1, 1.
  await expect.poll(colour).toBe("rgb(2, 2, 2)");
  await shown().getByRole("link", { name: "Teh" }).tap();
  await heading("/cari?kata=teh").waitFor();
  // Opening a route file shows the start page of its own project, here "Toko" and not "Contoh"
  // from the outer route file.
  await page.evaluate(() => window.app.workspace.openFile("toko/rute.kwg"));
  await heading("Toko").waitFor();
});

/** Shows a page of its own. */
async function write(html: string): Promise<void> {
  await page.evaluate(async (text) => {
    const { createFile, getState, setContent } = window.app.workspace;
    // The files are replaced before each test, so the first call in a test creates this one and
    // later calls only change its text.
    if (!getState().files.includes("luar.html")) await createFile("luar.html");
    await setContent("luar.html", text);
  }, html);
}

/** The page says "tetap di sini". */
async function show(html: string): Promise<void> {
  // Tests whose page doesn't hold the awaited words, or that wait for something else, call write
  // directly.
  await write(html);
  await shown().getByText("tetap di sini").waitFor();
}

test("a page cannot leave its place, neither by itself nor with the user's tap", async () => {
  // First a script tries to leave by itself, and further down a tap opens a window. Each attempt
  // must be named in the panel while the page's text stays in view.
  await show("<p>tetap di sini</p><script>location = 'https://satu.invalid/'</script>");
  await panel().getByText("Tautan ke satu.invalid tidak dibuka.").waitFor();
  await shown().getByText("tetap di sini").waitFor();
  await show("<button onclick=\"window.open('https://dua.invalid/')\">tetap di sini</button>");
  await shown().getByRole("button").tap();
  await panel().getByText("Tautan ke dua.invalid tidak dibuka.").waitFor();
});

test("a page has no keyboard before it is touched, and then it has", async () => {
  await show("<p>tetap di sini</p>");
  await editor().focus();
  // The field also has autofocus, so each round tries two ways at once: the attribute and the call
  // in the script.
  for (const way of ["isian.focus()", "isian.select()", "dialog.showModal()", "window.focus()"]) {
    // The error is written one frame after loading and carries the name of the way. When it shows
    // up in the app, the attempt has already been made, and the focus can be checked.
    await write(`<dialog id="dialog"><input></dialog><input id="isian" value="x" autofocus>
      <script>${way}; onload = () => requestAnimationFrame(() => console.error("${way}"))</script>`);
    // Not asked in the page itself: to the browser that would be the user's touch.
    await page.getByRole("region", { name: "Galat halaman" }).getByText(way).waitFor();
    const hasFocus = () => editor().evaluate((field) => field === document.activeElement);
    await expect.poll(hasFocus).toBe(true);
  }
  // The same call to focus must work once it follows a tap, so the page isn't simply barred from
  // the keyboard for good.
  await show('<input id="isian"><button onclick="isian.focus()">tetap di sini</button>');
  await shown().getByRole("button").tap();
  const field = shown().getByRole("textbox");
  // An element can be the active one of a frame that has no focus itself. Both conditions are
  // needed to say that keys will arrive in the field.
  const isFocused = () =>
    field.evaluate((input) => document.hasFocus() && input === document.activeElement);
  await expect.poll(isFocused).toBe(true);
  await page.keyboard.type("halo");
  await expect.poll(() => field.inputValue()).toBe("halo");
});

test("whoever follows a link by keyboard goes on in the page that it leads to", async () => {
  // Each round of the poll presses Tab once and then looks, so the test needn't know how many
  // stops lie before the link.
  const tabTo = async (name: string) => {
    const link = shown().getByRole("link", { name });
    const hasFocus = () =>
      link.evaluate((link) => document.hasFocus() && link === document.activeElement);
    await expect
      .poll(async () => {
        await page.keyboard.press("Tab");
        return hasFocus();
      })
      .toBe(true);
  };
  await button("Layar penuh").focus();
  await tabTo("Tentang");
  await page.keyboard.press("Enter");
  await heading("/tentang?halaman=1").waitFor();
  // The page before lies over it for a moment.
  await expect.poll(() => page.locator("iframe[title='Halaman Pratinjau']").count()).toBe(1);
  // Nothing sets the focus in between, so Tab goes on from wherever following the link has left
  // it.
  await tabTo("Berikutnya");
});

test("nobody outside hears of a page, not even that it wanted to go there", async () => {
  // A plain TCP server counts connections, not requests. A preconnect that opens a socket and
  // sends nothing would therefore be counted too.
  let calls = 0;
  // With port 0 the system picks a free one, which is read from address() below.
  const outside = createServer(() => calls++).listen(0, "127.0.0.1");
  await once(outside, "listening");
  const address = outside.address();
  const port = typeof address === "object" && address?.port;
  const target = `http://127.0.0.1:${port}/x`;
  await show(`<p>tetap di sini</p><link rel="preconnect" href="${target}">
    <script>location.href = "${target}"</script>`);
  await panel().getByText(`Tautan ke 127.0.0.1:${port} tidak dibuka.`).waitFor();
  await shown().getByText("tetap di sini").waitFor();
  outside.close();
  // Checked only after the refusal was reported and the page's text was in view, so both the
  // preconnect and the script have had their turn.
  expect(calls).toBe(0);
});

test("a page has no frame in it and no link to a resource, whatever way its scripts try", async () => {
  // Some of these become frames only after a step of processing: cutting out the base tag would
  // join the pieces around it into an iframe tag, and the two calls of document.write split a tag
  // between them.
  await show(`<p>tetap di sini</p><iframe srcdoc="x"></iframe><IFRAME src="https://a.invalid/"></IFRAME>
    <object data="https://b.invalid/"><b>cadangan</b></object><embed src="https://c.invalid/">
    <<base>iframe srcdoc="x"></iframe><link rel="preconnect" href="https://d.invalid/">
    <script>document.write("<ifr"); document.write("ame srcdoc=x></iframe>")</script>`);
  const found = await shown()
    .locator("body")
    .evaluate((body) => {
      const { prototype } = RegExp;
      // What a page changes of the browser changes nothing for the app's own script.
      const { exec } = prototype;
      prototype.exec = () => null;
      const markup = "<iframe srcdoc='x'></iframe><link rel=preconnect>";
      const xhtml = "xmlns:a='http://www.w3.org/1999/xhtml'";
      // In an HTML document createElement lowers the case of the name, so "IFrame" makes an
      // ordinary iframe.
      body.append(...["IFrame", "object", "link"].map((name) => document.createElement(name)));
      // The qualified name is "a:iframe", but the local name and the namespace make it a real
      // iframe. A check of the tag's full name would miss it.
      body.append(document.createElementNS("http://www.w3.org/1999/xhtml", "a:iframe"));
      // The first part is only text that looks like a tag. It must come through unchanged, which
      // the list of texts below checks.
      body.insertAdjacentHTML("beforeend", `<b>&lt;iframe></b>${markup}`);
      body.append(document.createRange().createContextualFragment(markup));
      body.append(new DOMParser().parseFromString(markup, "text/html").body);
      // The first text hides the element behind a prefix. In the second, an entity supplies it and
      // &#102; stands for the letter f, so the word iframe isn't written out anywhere in the text.
      const texts = [
        `<a:iframe ${xhtml}/>`,
        "<!DOCTYPE a [<!ENTITY f '<i&#102;rame xmlns=\"http://www.w3.org/1999/xhtml\"/>'>]><a>&f;</a>",
      ];
      for (const text of texts) {
        body.append(new DOMParser().parseFromString(text, "text/xml").documentElement ?? "");
      }
      // Neither piece is a whole tag. The iframe exists only once the second call has completed
      // the first.
      const written = document.implementation.createHTMLDocument();
      written.write("<ifra");
      written.write("me srcdoc=x></iframe>");
      body.append(written.body);
      class Own extends HTMLIFrameElement {}
      // The definition or the constructor may throw, and that is fine. What counts is the number
      // of frames found at the end.
      try {
        customElements.define("bingkai-sendiri", Own, { extends: "iframe" });
        body.append(new Own());
      } catch {}
      prototype.exec = exec;
      // window.length counts living child frames, and the query counts elements, including those
      // that loaded nothing. The sum is 0 only if both are absent.
      return {
        frames:
          window.length + document.querySelectorAll("iframe, frame, object, embed, link").length,
        text: [...body.querySelectorAll("b")].map(({ textContent }) => textContent),
        tools: ["RTCPeerConnection", "webkitRTCPeerConnection", "XSLTProcessor"].filter(
          (name) => name in window,
        ),
      };
    });
  // The word "cadangan" stood inside the object element, so the fallback content must outlast the
  // element around it.
  expect(found).toEqual({ frames: 0, text: ["cadangan", "<iframe>"], tools: [] });
});

test("a page cannot say that its user has touched it, so its forms change nothing", async () => {
  await show("<p>tetap di sini</p>");
  // The page tries invented messages to its parent, a replaced postMessage and events that it
  // dispatches itself, and then submits its form without anyone touching it.
  await write(`<form method="post" action="/catat"><input name="nama" value="palsu"></form>
    <script>
      MessagePort.prototype.postMessage = function () { console.error("jebol"); };
      for (const kind of ["begin", "touch"]) {
        parent.postMessage(JSON.stringify({ __kwgPreview: 1, kind }), "*", [new MessageChannel().port1]);
      }
      for (const type of ["pointerdown", "keydown", "focus"]) dispatchEvent(new Event(type));
      onload = () => document.forms[0].requestSubmit();
    </script>`);
  // The form is still answered: "/catat" redirects to "/", and the guest book appears. But the
  // name "palsu" must not be in the database file.
  await heading("Buku tamu").waitFor();
  expect(guests()).toEqual([]);
});

test("a page that takes the keyboard again and again goes on without its scripts", async () => {
  await show("<p>tetap di sini</p>");
  await editor().focus();
  // Clicking a label focuses its field. The blur before it makes every round take the focus anew,
  // about 25 times a second.
  await write(`<p>tetap di sini</p><label id="nama">Nama <input></label>
    <script>setInterval(() => { document.activeElement.blur(); nama.click(); }, 40)</script>`);
  await panel().getByText("terus merebut papan ketik").waitFor();
  const hasFocus = () => editor().evaluate((field) => field === document.activeElement);
  await expect.poll(hasFocus).toBe(true);
  await shown().getByText("tetap di sini").waitFor();
});

test("a page is heard also where the browser tells of its end before it brings its first word", async () => {
  await show("<p>tetap di sini</p>");
  await page.evaluate(() => {
    // Load events don't bubble, so they are noted in the capture phase. The set tells later
    // whether a frame had already loaded when its first message came.
    const loaded = new Set<EventTarget | null>();
    document.addEventListener("load", ({ target }) => loaded.add(target), true);
    // Holds back the first message that brings a port from a frame, and hands it on after that
    // frame's load event. This forces an order that browsers produce only now and then.
    const hold = (event: MessageEvent) => {
      const { data, source, ports } = event;
      const frames = [...document.querySelectorAll("iframe")];
      const frame = frames.find(({ contentWindow }) => contentWindow === source);
      if (!frame || ports.length === 0) return;
      // Removed before anything else, so the copy sent later isn't caught again and later messages
      // pass freely.
      window.removeEventListener("message", hold, true);
      // The load event has already come before the message, so the order is the wanted one and the
      // message may go on.
      if (loaded.has(frame)) return;
      // Keeps the app's listeners from seeing the message now. They get a new event with the same
      // data, source and ports once the frame has loaded.
      event.stopImmediatePropagation();
      const word = new MessageEvent("message", { data, source, ports: [...ports] });
      frame.addEventListener("load", () => window.dispatchEvent(word));
    };
    window.addEventListener("message", hold, true);
  });
  await write("<script>console.error('sudah dimuat')</script>");
  await page.getByRole("region", { name: "Galat halaman" }).getByText("sudah dimuat").waitFor();
});

test("a page that floods the app is ended, and one with many errors stays in view", async () => {
  // Nine long errors, of which the app is to show five and count the other four. Each text is
  // repeated 20 times, so the list would be tall enough to crowd out the page.
  const errors = Array.from({ length: 9 }, (_, i) => `console.error("galat ${i} ".repeat(20));`);
  await show(`<p>tetap di sini</p><script>${errors.join("")}</script>`);
  await page.getByText("… dan 4 galat halaman lain tidak ditampilkan.").waitFor();
  const heightOf = async (place: Locator) => (await place.boundingBox())?.height ?? 0;
  const list = page.getByRole("region", { name: "Galat halaman" });
  const frame = page.locator("iframe[title='Halaman Pratinjau']").first();
  expect(await heightOf(frame)).toBeGreaterThan(await heightOf(list));
  // 6000 messages in one go bring the app to end the scripts. The text is expected in view again
  // afterwards, and the editor must still take the focus.
  await show(
    "<p>tetap di sini</p><script>for (let i = 0; i < 6000; i++) parent.postMessage(i + '', '*')</script>",
  );
  await panel().getByText("Skrip halaman dihentikan").waitFor();
  await shown().getByText("tetap di sini").waitFor();
  await editor().focus();
});

test.each([
  [
    "a loop around others",
    "fungsi f() { untuk (ubah i = 0; i < 99; i += 1) { } }\nselama (benar) {\n  f();\n}",
    4,
  ],
  ["timers that double", "fungsi f() {\n  setTimeout(f);\n  setTimeout(f);\n}\nf();", 3],
  [
    "a page that grows",
    "selama (benar) {\n  dokumen.body.append(dokumen.createElement('p'));\n}",
    3,
  ],
])("the app goes on beside %s, which is told with its line", async (_, code, line) => {
  await page.evaluate(([path, text]) => window.app.workspace.setContent(path, text), [
    PAGE,
    `kembalikan html { <h1>Macet</h1> };\nklien {\n${code}\n}\n`,
  ] as const);
  await panel().getByText(`Skrip dihentikan di baris ${line}:`).waitFor();
  await heading("Macet").waitFor();
  // The stopped page must not hold up the next one, so a changed program has to appear as usual.
  await page.evaluate(
    (path) => window.app.workspace.setContent(path, "kembalikan html { <h1>Pulih</h1> };\n"),
    PAGE,
  );
  await heading("Pulih").waitFor();
});

test.each([
  ["of the page", PAGE, "<h1>Buku", "<h1>{{ hilang }} Buku", 10],
  ["of a library that doesn't compile", "pustaka/sapa.indo", '"salam"', '"salam" +', 2],
])("a tap on an error shows its line %s in the editor", async (_, path, from, to, expected) => {
  await page.evaluate(
    async ([path, from, to]) => {
      // Replaces the first match only. If the searched text is changed in FILES, nothing is
      // replaced and no error appears.
      const { getText, setContent } = window.app.workspace;
      await setContent(path, getText(path).replace(from, to));
    },
    [path, from, to] as const,
  );
  const jump = button(`Buka ${path} baris ${expected}`);
  await jump.waitFor();
  // The tap lands near the upper left corner of the alert instead of being aimed at the button by
  // its name.
  await page.getByRole("alert").tap({ position: { x: 20, y: 8 } });
  const field = page.getByRole("textbox", { name: `Editor ${path}` });
  // The text before the caret is split at its newlines, and the number of pieces is the line: nine
  // newlines before it give 10.
  const line = () =>
    field.evaluate((editor) =>
      editor instanceof HTMLTextAreaElement
        ? editor.value.slice(0, editor.selectionStart).split("\n").length
        : null,
    );
  await expect.poll(line).toBe(expected);
});

test("the page takes the width of a device, and the whole screen", async () => {
  // Measured inside the frame, where 1200 must hold although the phone's screen is far narrower.
  const width = () => heading("Buku tamu").evaluate(() => window.innerWidth);
  for (const [name, expected] of [
    ["Tablet", 768],
    ["Desktop", 1200],
    ["Ponsel", 360],
  ] as const) {
    await page.getByRole("radio", { name: `Preset ${name}` }).tap();
    await expect.poll(width).toBe(expected);
  }
  await button("Layar penuh").tap();
  const dialog = page.getByRole("dialog", { name: "Pratinjau layar penuh" });
  await dialog.waitFor();
  await heading("Buku tamu").waitFor();
  // Going back in the browser closes the full screen and leaves the app, with its page, where it
  // was.
  await page.goBack();
  await dialog.waitFor({ state: "detached" });
  await heading("Buku tamu").waitFor();
});

test("on a small phone the page has the room of the lines that only tell", async () => {
  const size = page.getByText("Ponsel lebar 360px");
  await size.waitFor();
  await page.setViewportSize({ width: 360, height: 568 });
  await size.waitFor({ state: "hidden" });
  // Later tests use the same page, so the larger viewport is put back, and the line is awaited as
  // proof that it returns.
  await page.setViewportSize({ width: 412, height: 915 });
  await size.waitFor();
});

test("a field of the page that is typed into stays in view above the keyboard", async () => {
  await page.setViewportSize({ width: 360, height: 568 });
  const field = shown().getByRole("textbox");
  await field.tap();
  // With 268 of 568 pixels taken by the keyboard, 300 are left. The top of the frame must
  // therefore lie above 300.
  await moveKeyboard(page, 268);
  const place = () => page.locator("iframe[title='Halaman Pratinjau']").boundingBox();
  // A frame that has no box yet counts as being at 568, the lower edge, so the poll goes on
  // instead of passing.
  await expect.poll(async () => (await place())?.y ?? 568).toBeLessThan(300);
  await page.keyboard.type("Sari");
  await expect.poll(() => field.inputValue()).toBe("Sari");
  // Typing in the editor with the keyboard up leaves no room for the preview: its frame has no box
  // at all.
  await editor().focus();
  await expect.poll(place).toBe(null);
  await moveKeyboard(page, 0);
  await page.setViewportSize({ width: 412, height: 915 });
});

test("loads are measured", async () => {
  await button("Analisis performa Pratinjau").tap();
  await button("Muat ulang dingin tanpa cache dan ukur").tap();
  await panel()
    .getByText(/^Sampel dingin \(cold\) tersimpan: total .* ms\.$/)
    .waitFor();
  // nth counts from 0, so this waits for the eighth line with a median of one sample.
  await page
    .getByText(/^median .* n=1$/)
    .nth(7)
    .waitFor();
});
