// @test browser
/** Previewed pages in a real browser, in the frame that shows them: no origin, no network. */
import type { Frame, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { dataUri } from "../../src/screens/preview/assets.ts";
import { parseFormMessage } from "../../src/screens/preview/forms.ts";
import { handlerLines } from "../../src/screens/preview/handler-lines.ts";
import { attributeValue, escapeAttribute, scanTags } from "../../src/screens/preview/markup.ts";
import { PREVIEW_ORIGIN, parsePreviewNavigation } from "../../src/screens/preview/navigation.ts";
import type { PageSettings } from "../../src/screens/preview/page/page-window.ts";
import { parsePageErrorMessage } from "../../src/screens/preview/page-errors.ts";
import { SETTINGS_ATTRIBUTE } from "../../src/screens/preview/page-message.ts";
import { FIRST_SCRIPT } from "../../src/screens/preview/page-scripts.ts";
import { parsePerfMessage } from "../../src/screens/preview/performance.ts";
import {
  buildPreviewDocument,
  injectClientScript,
  prependToHead,
} from "../../src/screens/preview/preview-document.ts";
import { pengacak } from "../bantuan/acak.ts";
import { sharedBrowser } from "./browser.ts";

/**
 * preview() sets both lists anew. The callbacks below read the variables when they are called, so
 * they add to the lists of the current test.
 */
let page: Page;
let messages: string[];
let requests: string[];

beforeAll(async () => {
  page = await (await sharedBrowser()).newPage();
  // Nothing reaches a network. The empty host page is answered here, and any other request is
  // noted and gets a 404. The route must stand before the page is opened, since that address is
  // served by it as well.
  await page.route("**", (route) => {
    const url = route.request().url();
    if (url === "http://localhost/") return route.fulfill({ contentType: "text/html", body: "" });
    requests.push(url);
    return route.fulfill({ status: 404 });
  });
  // Makes a function in the browser that adds to the list in the test. The frame's messages take
  // this way.
  await page.exposeFunction("note", (text: string) => messages.push(text));
  await page.goto("http://localhost/");
});
// Closes the page's own context and leaves the browser, which is shared, alone.
afterAll(() => page.context().close());

interface PreviewOptions {
  /** The workspace. */
  files?: Record<string, string>;
  language?: string;
  /**
   * Laid over the defaults in preview(), so a test names only what it changes.
   */
  settings?: Partial<PageSettings>;
  /** Runs before the app's own script. */
  before?: string;
}

/** Notes the page's messages and requests. */
async function preview(
  html: string,
  { files = {}, language = "HTML", settings, before = "" }: PreviewOptions = {},
): Promise<Frame> {
  // Emptied before the frame is built, since a page may send or request something while it loads.
  messages = [];
  requests = [];
  // The page counts as "a/b.indo", so "gaya.css" in it means "a/gaya.css" among the files. A path
  // that isn't there gives null.
  const text = buildPreviewDocument("a/b.indo", language, html, 360, (path) => files[path] ?? null);
  const address = `${PREVIEW_ORIGIN}/`;
  const all = { address, scroll: { x: 0, y: 0 }, isMeasured: false, ...settings };
  // Both parts are one script, with the test's part first. Whatever it replaces, such as
  // setTimeout, is already replaced when the app's part starts.
  const script = dataUri("text/javascript", `${before}\n${FIRST_SCRIPT}`);
  const layer = `<script ${SETTINGS_ATTRIBUTE}="${escapeAttribute(JSON.stringify(all))}" src="${script}"></script>`;
  await page.evaluate(
    (srcdoc) =>
      new Promise((resolve) => {
        const frame = document.createElement("iframe");
        const note = Reflect.get(window, "note");
        // Messages from other windows, such as an earlier frame, are dropped. A message that
        // brings a port opens the channel on which strings are noted from then on. One without a
        // port is noted itself, as the word "akhir" is.
        window.onmessage = ({ source, data, ports: [port] }) => {
          if (source !== frame.contentWindow) return;
          if (port) port.onmessage = ({ data }) => typeof data === "string" && note(data);
          else note(data);
        };
        // Without allow-same-origin the frame has an origin of its own that matches no other, so
        // it can't reach into the host page or its storage.
        frame.setAttribute("sandbox", "allow-scripts allow-forms");
        frame.srcdoc = srcdoc;
        frame.onload = resolve;
        // Replaces the frame of the previous test. The load handler is set before this line,
        // because loading starts once the frame is in the document.
        document.body.replaceChildren(frame);
      }),
    prependToHead(text, layer),
  );
  // The newest frame is the last one. If none was added, this would be the main frame, which has
  // no parent, and the check tells the two apart.
  const frame = page.frames().at(-1);
  if (!frame?.parentFrame()) throw new Error("The frame is missing.");
  return frame;
}

/**
 * The list holds messages of several kinds. What a parser doesn't take for its own becomes an
 * empty array and drops out.
 */
const forms = () => messages.flatMap((message) => parseFormMessage(message) ?? []);
const errors = () => messages.flatMap((message) => parsePageErrorMessage(message) ?? []);

/** Ends scripts, attributes and strings, and tells when it became markup. */
const HOSTILE = `</script></style>--><img src=x onerror="parent.postMessage('jebol','*')">"'\`\u2028\u2029\\&amp;`;

describe("document", () => {
  test("texts of files and pages stay texts", async () => {
    // The same hostile text goes into an attribute, a style, a script file and the client block.
    // If it breaks out of one of them, its image or its function sends "jebol".
    const frame = await preview(
      injectClientScript(
        `<!doctype html><html><head><base href='https://luar.invalid/' title="${HOSTILE.replaceAll('"', "&quot;")}">
        <link rel="stylesheet" href="gaya.css" title='a > b'>
        <script src="../a/skrip.js" data-x=">"></script></head>
        <body><img id="ikon" src='ikon.svg#x'><p title="<script src='skrip.js'>">a</p><p title="> <i>">b</p>
        <script>window.dalam = "</body><meta name='viewport' content='x'><img src='ikon.svg'>";
          function jebol() { parent.postMessage("jebol", "*") }
          window.gambar = '<img src="ikon.svg">';</script>`,
        { js: `window.klien = ${JSON.stringify(HOSTILE)};`, peta: [1] },
      ),
      {
        files: {
          "a/gaya.css": `p::after { content: "${HOSTILE.replaceAll('"', '\\"').replaceAll("\\&", "&")}"; }\np { color: rgb(1, 2, 3) }`,
          "a/skrip.js": `window.berkas = ${JSON.stringify(HOSTILE)};`,
          "a/ikon.svg": `<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"><text>'-jebol()-'</text></svg>`,
        },
      },
    );
    // What the page has sent before arrives before it.
    await frame.evaluate(() => parent.postMessage("akhir", "*"));
    await expect.poll(() => messages).toContain("akhir");
    // The string "dalam" is compared up to just before the image's address, which is 47
    // characters.
    const found = await frame.evaluate(() => ({
      klien: Reflect.get(window, "klien"),
      berkas: Reflect.get(window, "berkas"),
      dalam: Reflect.get(window, "dalam").slice(0, 47),
      color: getComputedStyle(document.querySelector("p") ?? document.body).color,
      width: document.querySelector("img")?.naturalWidth,
      elements: [...document.body.children].map(({ localName }) => localName).join(" "),
    }));
    // A width of 7 is that of the SVG file, so the icon was put into the page. The elements are
    // one image, two paragraphs and two scripts; a further image would have come from the hostile
    // text.
    expect(found).toEqual({
      klien: HOSTILE,
      berkas: HOSTILE,
      dalam: "</body><meta name='viewport' content='x'><img s",
      color: "rgb(1, 2, 3)",
      width: 7,
      elements: "img p p script script",
    });
    // The word was sent last, so a "jebol" sent before it would stand in this list.
    expect(messages).toEqual(["akhir"]);
  });

  // These beginnings test where the head starts. For instance, a comment may end at once or with
  // --!>, and a no-break space isn't white space to the HTML parser, so it opens the body before
  // the doctype is read.
  test.each([
    "<!doctype html>",
    "\ufeff <!-- > --> <!DOCTYPE html>",
    "<!--><!doctype html>",
    "<!--> --><!doctype html>",
    "<!-- --!>x--><!doctype html>",
    "\u00a0<!doctype html>",
    "<?xml version='1.0'?><!doctype html>",
    "",
  ])("nothing leaves a page that begins with %j", async (start) => {
    const frame = await preview(
      `${start}<html><head></head><img src="https://luar.invalid/a.png"><script>fetch("https://luar.invalid/b").catch(() => {}).then(() => parent.postMessage("akhir", "*"))</script>`,
    );
    // The page sends the word only when its fetch has ended, whichever way. Both the image and the
    // fetch have been tried by then.
    await expect.poll(() => messages).toContain("akhir");
    expect(requests).toEqual([]);
    // Elsewhere the policy wouldn't count.
    const policy = frame.locator("head > meta[http-equiv='Content-Security-Policy']");
    expect(await policy.count()).toBe(1);
  });

  test("tags are found where the browser finds them", async () => {
    const pieces =
      "<p>|<p |<!--|-->|--!>|<!-->|<!--->|-|!|\"|'|=| |/|>|<|<base>|<base x=|<base x='|</base>|x|\n|<!x|<?|</|</>|<title>|</title>|</title |<script>|</script>|<style>|</style>".split(
        "|",
      );
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    const random = pengacak(11);
    // The length is cut to a whole number, so a text has from 3 to 14 pieces. They are chosen to
    // open and close comments, quotes, titles, scripts and styles at odd places.
    const texts = Array.from({ length: 20_000 }, () =>
      Array.from(
        { length: 3 + random() * 12 },
        () => pieces[Math.floor(random() * pieces.length)],
      ).join(""),
    );
    // The browser's own parser gives the right answer. All texts go over in one call, since 20,000
    // calls would be slow.
    const expected = await page.evaluate(
      (all) =>
        all.map((text) => {
          const parsed = new DOMParser().parseFromString(text, "text/html");
          return [...parsed.querySelectorAll("base")].map((base) => base.getAttribute("x"));
        }),
      texts,
    );
    // For each text this lists the x attribute of every base start tag, in order. A tag found
    // inside a comment or a script would make the list too long.
    const found = texts.map((text) =>
      [...scanTags(text)]
        .filter(({ kind, name }) => kind === "start" && name === "base")
        .map(({ attributes }) => attributeValue(attributes, "x")),
    );
    // Without a difference the index is -1, and texts[-1] is undefined. With one, the failure
    // shows the very text that was read differently.
    const difference = texts.findIndex(
      (_, i) => JSON.stringify(found[i]) !== JSON.stringify(expected[i]),
    );
    expect(texts[difference]).toBeUndefined();
    // Guards against a test that compares empty lists: the random texts must really contain base
    // elements.
    expect(expected.flat().length).toBeGreaterThan(1000);
  });

  test("a stylesheet and a script show themselves", async () => {
    // The sheet is shown on a page with sample elements. The button's colour comes from the
    // imported file, so the import is resolved beside the sheet.
    const sheet = await preview("@import 'a.css';\nh1 { color: rgb(1, 2, 3) }", {
      language: "CSS",
      files: { "a/a.css": "button { color: rgb(4, 5, 6) }" },
    });
    const colorOf = (selector: string) =>
      sheet.locator(selector).evaluate((element) => getComputedStyle(element).color);
    expect([await colorOf("h1"), await colorOf("button")]).toEqual([
      "rgb(1, 2, 3)",
      "rgb(4, 5, 6)",
    ]);
    // The closing tag inside the string must not end the script, and it arrives as plain text.
    const script = await preview('app.append("</script>jalan")', { language: "JavaScript" });
    expect(await script.locator("#app").textContent()).toBe("Pratinjau JavaScript</script>jalan");
  });
});

describe("forms", () => {
  test("a submitted form arrives, and the page stays", async () => {
    // Fields named action, method and enctype hide the form's properties of the same name:
    // form.action would then be the input. The values sent must still be those of the form itself.
    const frame = await preview(`<form method="post" action="/kirim?x=1">
      <input name="action" value="a b"><input name="method" value='${HOSTILE.replaceAll("'", "&#39;")}'>
      <input name="enctype" value="é"><input type="file" name="f">
      <button name="aksi" value="simpan">Simpan</button></form>`);
    await frame.locator("input[type=file]").setInputFiles({
      name: "x.txt",
      mimeType: "text/plain",
      buffer: Buffer.from("x"),
    });
    await frame.getByText("Simpan").click();
    // The parser has turned the entity in the value into a plain ampersand, hence the replacement.
    // The chosen file isn't among the entries, but berkas tells that there was one.
    await expect.poll(forms).toEqual([
      {
        metode: "POST",
        action: `${PREVIEW_ORIGIN}/kirim?x=1`,
        enctype: "application/x-www-form-urlencoded",
        entries: [
          ["action", "a b"],
          ["method", HOSTILE.replace("&amp;", "&")],
          ["enctype", "é"],
          ["aksi", "simpan"],
        ],
        berkas: true,
      },
    ]);
    expect(await frame.getByText("Simpan").isVisible()).toBe(true);
    expect(requests).toEqual([]);
  });

  // A missing or empty action arrives as an empty string, a relative one is resolved against the
  // page's origin, and one that can't be parsed arrives as written. The button's own formaction
  // and formmethod win over the form's.
  test.each([
    ["<form>", "<button>", "GET", ""],
    ['<form action="">', "<button>", "GET", ""],
    ['<form action="cari">', "<button>", "GET", `${PREVIEW_ORIGIN}/cari`],
    ['<form action="https://luar.invalid/">', "<button>", "GET", "https://luar.invalid/"],
    ['<form action="http://[">', "<button>", "GET", "http://["],
    [
      '<form action="/a">',
      '<button formaction="/b" formmethod="POST">',
      "POST",
      `${PREVIEW_ORIGIN}/b`,
    ],
    ['<form method="post" action="/a">', '<button formmethod="get">', "GET", `${PREVIEW_ORIGIN}/a`],
  ])("%s sent by %s", async (form, button, metode, action) => {
    const frame = await preview(`${form}${button}Kirim</button></form>`);
    await frame.getByText("Kirim").click();
    await expect.poll(forms).toMatchObject([{ metode, action, entries: [], berkas: false }]);
  });

  test("a form that the page or a dialog handles is not sent", async () => {
    const frame = await preview(`
      <form onsubmit="event.preventDefault()"><button>Sendiri</button></form>
      <form id="bersama"><button>Bersama</button></form>
      <script>document.addEventListener("submit", (event) => {
        if (event.target.id === "bersama") event.preventDefault();
      })</script>
      <dialog open><form method="dialog"><button>Tutup</button></form></dialog>
      <form id="akhir"><button>Kirim</button></form>`);
    // Three forms are dealt with in the page: by their own handler, by one on the document, and by
    // the dialog that they close. The fourth has no handler and is the one to arrive.
    await frame.getByText("Sendiri").click();
    await frame.getByText("Bersama").click();
    await frame.getByText("Tutup").click();
    expect(await frame.locator("dialog").isVisible()).toBe(false);
    await frame.getByText("Kirim").click();
    await expect.poll(forms).toHaveLength(1);
  });

  test("long forms are cut in the page, and too long ones refused", async () => {
    // The first form has 250 fields, of which 200 are kept, and its value of 30,000 characters is
    // cut to 20,000. In the second no value is over that length, but 20 times 15,000 makes 300,000
    // characters.
    const field = (length: number) => `<input name="n" value="${"x".repeat(length)}">`;
    const frame =
      await preview(`<form>${field(30_000)}${field(1).repeat(249)}<button>Satu</button></form>
      <form>${field(15_000).repeat(20)}<button>Dua</button></form>`);
    await frame.getByText("Satu").click();
    await frame.getByText("Dua").click();
    // Both forms leave a message, but the parser accepts one. Counting the raw messages first
    // makes sure that the second has arrived and was refused, not just late.
    const sent = () => messages.filter((message) => message.includes('"form-submit"'));
    await expect.poll(sent).toHaveLength(2);
    const [form, ...others] = forms();
    expect(others).toEqual([]);
    expect(form?.entries).toHaveLength(200);
    expect(form?.entries[0]?.[1]).toHaveLength(20_000);
  });
});

test.each([
  ["where it is thrown", "\n\nthrow new Error('habis');", "Uncaught Error: habis"],
  [
    "where it calls what fails",
    "const f = () => { throw new Error('habis'); };\n\nf();",
    "Uncaught Error: habis",
  ],
  [
    "where a promise fails",
    "\n\nPromise.reject(new Error('habis'));",
    "Promise ditolak tanpa penanganan: habis",
  ],
])("an error of a client block names the line of the page's own file: %s", async (_, js, text) => {
  await preview(injectClientScript("<!doctype html><p>a</p>", { js, peta: [0, 0, 7] }));
  await expect.poll(errors).toEqual([`${text} (baris 7)`]);
});

test("an error inside a library names its file and line", async () => {
  const peta = [{ berkas: 'a "b", c.indo', baris: 3 }, 7];
  const js = "const f = () => { throw new Error('habis'); };\nf();";
  await preview(injectClientScript("<!doctype html><p>a</p>", { js, peta }));
  await expect.poll(errors).toEqual(['Uncaught Error: habis (a "b", c.indo baris 3)']);
});

test("what a previewed page does not have says where to try it", async () => {
  const where = "coba dengan kwg run";
  const frame = await preview(`<!doctype html><img src="/foto/a.jpg"><script>
try { localStorage.a = 1; } catch { }
try { sessionStorage.a = 1; } catch { }
</script><script>fetch("/a"); alert("Betul!");</script>`);
  // Sorted, because the order of arrival isn't part of what is tested. The two kinds of storage
  // fail separately but give one message together.
  await expect
    .poll(() => errors().sort())
    .toEqual([
      `Kotak pesan "Betul!" tidak tampil di Pratinjau: ${where}`,
      `Pratinjau tidak menyimpan data di browser: ${where}`,
      `Promise ditolak tanpa penanganan: Pratinjau tidak memakai jaringan: ${where}`,
    ]);
  await expect.poll(() => frame.getByAltText("Foto tidak tampil di Pratinjau").count()).toBe(1);
});

test("an error of a handler names the line on which its author wrote it", async () => {
  const source = `tetap nama = "Sari";
kembalikan html {
  <p>{{ nama }}</p>
  <button onclick="hitung()">Hitung {{ nama }}</button>
  <button onclick="sapa()">Sapa</button>
};`;
  const html = `<p>Sari</p>
<button onclick="hitung()">Hitung Sari</button>
<button onclick="sapa()">Sapa</button>`;
  const frame = await preview(injectClientScript(html, null, handlerLines(html, source)));
  await frame.getByText("Hitung").click();
  await frame.getByText("Sapa").click();
  await expect
    .poll(errors)
    .toEqual([
      "Uncaught ReferenceError: hitung is not defined (baris 4)",
      "Uncaught ReferenceError: sapa is not defined (baris 5)",
    ]);
});

test("errors of scripts arrive, and the page's own console keeps them", async () => {
  const shown: string[] = [];
  const frame = await preview("<!doctype html><script src='galat.js'></script>", {
    files: { "a/galat.js": "\n\nthrow new Error('</script>\"');" },
  });
  page.on("console", (message) => shown.push(message.text()));
  // With the script file there are eight errors, but six arrive: the call without arguments and
  // the one with newlines alone have nothing to say and are left out.
  await frame.evaluate(() => {
    Promise.reject("gagal");
    Promise.reject();
    Promise.reject(new TypeError("tipe"));
    console.error("teks", new Error("isi"), null, Object.create(null), 7);
    console.error();
    console.error("\n".repeat(400));
    console.error(`${'"'.repeat(400)}`);
  });
  await expect.poll(() => errors().length).toBe(6);
  expect(errors().slice(0, 1)).toEqual(['Uncaught Error: </script>" (baris 3)']);
  expect(errors()).toContain("Promise ditolak tanpa penanganan: gagal");
  expect(errors()).toContain("Promise ditolak tanpa penanganan: tanpa alasan");
  expect(errors()).toContain("Promise ditolak tanpa penanganan: tipe");
  // An object without a prototype can't be turned into a string. It leaves an empty place, hence
  // the two spaces before the 7.
  expect(errors()).toContain("teks isi null  7");
  // A quotation mark takes two characters in JSON. Long runs may be cut, but at least 300 of the
  // 400 must arrive.
  expect(errors().some((error) => /^"{300,}$/.test(error))).toBe(true);
  // Passing errors to the app must not take them from the browser's own console.
  await expect.poll(() => shown.some((text) => text.startsWith("teks Error: isi"))).toBe(true);
});

test("the page's own times arrive once", async () => {
  // The page waits for its first paint, however long a busy machine takes for it.
  const timers = `const late = [];
    window.setTimeout = (work) => late.push(work);
    window.fireTimers = () => late.splice(0).forEach((work) => work());`;
  const frame = await preview("<!doctype html><h1>Halo</h1>", {
    before: timers,
    settings: { isMeasured: true },
  });
  const times = () => messages.flatMap((message) => parsePerfMessage(message) ?? []);
  await expect.poll(() => times().length).toBe(1);
  const [first] = times();
  expect(first?.loadMs).toBeGreaterThan(0);
  // If there are no times, the comparison is with NaN and fails instead of passing by accident.
  expect(first?.loadMs).toBeGreaterThanOrEqual(first?.domContentLoadedMs ?? Number.NaN);
  expect(first?.fcpMs).toBeGreaterThan(0);
  // Now the work that was put off runs. If it sent the times again, they would come before
  // "akhir", and the count below would be 2.
  await frame.evaluate('fireTimers(); parent.postMessage("akhir", "*")');
  await expect.poll(() => messages).toContain("akhir");
  expect(times()).toHaveLength(1);
});

test("links lead on from the page's address where the browser keeps it from taking that", async () => {
  const frame = await preview('<a href="?halaman=2">Lanjut</a><a href="#sini">Ke sini</a>', {
    settings: { address: "/toko/cari?halaman=1" },
  });
  // The fragment link is clicked first and must send no message. The one message that arrives is
  // for the link with a query.
  await frame.getByText("Ke sini").click();
  await frame.getByText("Lanjut").click();
  const links = () => messages.filter((message) => message.includes('"link"'));
  await expect.poll(links).toHaveLength(1);
  // The query replaces the one in the given address and keeps its path, although the frame's real
  // address is that of a srcdoc document.
  expect(links()[0]).toContain(`${PREVIEW_ORIGIN}/toko/cari?halaman=2`);
});

test("addresses of links as the page resolves them", async () => {
  const frame = await preview(`<a href="#atas"></a><a href="/kirim?a=1#x"></a><a href="x/../y"></a>
    <a href="mailto:a@b.id"></a><a href="javascript:void 0"></a>`);
  // The href property gives the address as the browser has resolved it, not as it is written in
  // the attribute.
  const links = await frame
    .locator("a")
    .evaluateAll((all) => all.flatMap((a) => (a instanceof HTMLAnchorElement ? a.href : [])));
  // A route's jalur is the path without its query, and its url leaves out the fragment:
  // "/kirim?a=1#x" gives "/kirim" and "/kirim?a=1". The browser has already shortened "x/../y" to
  // "/y".
  expect(links.map(parsePreviewNavigation)).toMatchObject([
    { kind: "anchor" },
    { kind: "route", jalur: "/kirim", url: "/kirim?a=1" },
    { kind: "route", jalur: "/y" },
    { kind: "blocked", label: "mailto://a@b.id" },
    { kind: "blocked", label: "javascript://void 0" },
  ]);
});
