// @test browser
import type { CDPSession, Locator, Page } from "playwright-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { parseMarked, showMarked } from "../editor/marked-text.ts";
import { type BuiltPage, buildPage, doubleTap, type PageOptions } from "./browser.ts";
import { sharePage } from "./shared-page.ts";

let built: BuiltPage;
beforeAll(async () => {
  built = await buildPage("tests/app/code-editor.html");
}, 120_000);
afterAll(() => built.close());
const openPage = sharePage(() => built);

const FILE = "coba.js";

/** Two thumbs on a phone: what they do, and what is to be seen afterwards. */
class Typist {
  readonly page: Page;
  readonly #session: CDPSession;

  constructor(page: Page, session: CDPSession) {
    this.page = page;
    this.#session = session;
  }

  /** A keyboard that composes: the word as it stands now; `replaced` is the older word, in the field. */
  async compose(word: string, replaced?: [number, number]) {
    await this.#session.send("Input.imeSetComposition", {
      text: word,
      selectionStart: word.length,
      selectionEnd: word.length,
      ...(replaced && { replacementStart: replaced[0], replacementEnd: replaced[1] }),
    });
  }

  /** Ends the word, or types a character that belongs to none. */
  async commit(text: string) {
    await this.#session.send("Input.insertText", { text });
  }

  /** Words are composed, and signs typed; "⌫" takes one away. */
  async write(text: string) {
    for (const part of text.match(/[\p{L}\p{N}]+|./gsu) ?? []) {
      const key = { "\n": "Enter", "⌫": "Backspace" }[part];
      if (/\p{L}/u.test(part)) await this.compose(part);
      if (key) await this.page.keyboard.press(key);
      else await this.commit(part);
    }
  }

  async tap(name: string | RegExp) {
    await this.page.getByRole("button", { name, exact: true }).first().tap();
  }

  /** As some people do. */
  async tapTwice(name: string | RegExp) {
    await doubleTap(this.page, this.page.getByRole("button", { name }).first());
  }

  /** The editor has asked for completions by then, and answers come in the order of the questions. */
  async completionsAnswered() {
    await this.page.evaluate(async () => {
      await new Promise((asked) => setTimeout(asked, 300));
      await window.editorStage.workspace.complete("coba.indo", 0, 0);
    });
  }

  /** "ka|ta" is the text with its caret. The colours must show the very text of the field. */
  async expectText(marked: string) {
    await expect.poll(() => this.read()).toEqual({ marked, drawn: marked.replaceAll("|", "") });
  }

  async read() {
    const { text, start, end, drawn } = await this.page.evaluate(() => {
      const field = document.querySelector("textarea:focus");
      if (!(field instanceof HTMLTextAreaElement)) throw new Error("The text has no focus.");
      const lines = document.querySelectorAll(".code-block > div");
      return {
        text: field.value,
        start: field.selectionStart,
        end: field.selectionEnd,
        drawn: [...lines].map((line) => line.textContent).join("\n"),
      };
    });
    return { marked: showMarked(text, { start, end }), drawn };
  }

  stored(path = FILE): Promise<string> {
    return this.page.evaluate((file) => window.editorStage.workspace.getText(file), path);
  }
}

/** Opens a file that holds the marked text, with the caret or selection where the marks are. */
async function open(marked: string, path = FILE, options?: PageOptions): Promise<Typist> {
  const page = await openPage(options);
  const { text, selection } = parseMarked(marked);
  await page.evaluate(([file, content]) => window.editorStage.beginAnew(file, content), [
    path,
    text,
  ] as const);
  const field = page.locator(`textarea[aria-label="Editor ${path}"]:visible`);
  await field.evaluate((element: HTMLTextAreaElement, { start, end }) => {
    element.focus();
    element.setSelectionRange(start, end);
  }, selection);
  // Nobody types or scrolls before he has seen the file.
  await page.evaluate(() => new Promise((seen) => requestAnimationFrame(() => setTimeout(seen))));
  return new Typist(page, await page.context().newCDPSession(page));
}

/** Whether all of it can be seen without a push of the row that it stands in. */
async function isInView(key: Locator): Promise<boolean> {
  const { x = -1, width = 0 } = (await key.boundingBox()) ?? {};
  return x >= 0 && x + width <= (key.page().viewportSize()?.width ?? 0);
}

describe("a keyboard that composes words", () => {
  test.each<[string, string, (typist: Typist) => Promise<void>, string]>([
    [
      "a word in the middle of a line",
      "satu| dua",
      async (typist) => {
        await typist.compose(" t");
        await typist.compose(" ti");
        await typist.commit(" tiga");
      },
      "satu tiga| dua",
    ],
    [
      "an older word that is corrected",
      "kata salah| di sini",
      async (typist) => {
        await typist.compose("salah", [5, 10]);
        await typist.commit("benar");
      },
      "kata benar| di sini",
    ],
    [
      "brackets around and behind words",
      "panggil|",
      async (typist) => {
        await typist.commit("(");
        await typist.compose("nilai");
        await typist.commit("nilai");
        await typist.commit(")");
        await typist.compose("x");
        await typist.commit("x");
      },
      "panggil(nilai)x|",
    ],
    [
      "a line break that ends a word",
      "  a = |",
      async (typist) => {
        await typist.compose("b");
        await typist.page.keyboard.press("Enter");
        await typist.compose("c");
        await typist.commit("cd");
      },
      "  a = b\n  cd|",
    ],
    [
      "a letter where a caret would stand within an emoji",
      "a|bc\n😀",
      async (typist) => {
        await typist.tap("Hapus baris");
        await typist.commit("x");
      },
      "x|😀",
    ],
    ["a bracket around a selection", "a |kata| b", (typist) => typist.commit("("), "a (|kata|) b"],
    [
      "a key of the editor in the middle of a word",
      "a = |;",
      async (typist) => {
        await typist.compose("nilai");
        await typist.tap("Sisipkan .");
        await typist.compose("pan");
        await typist.commit("panjang");
      },
      "a = nilai.panjang|;",
    ],
    [
      "a line that is commented out and moved in the middle of a word",
      "satu\ndua|\ntiga",
      async (typist) => {
        await typist.compose("dua", [5, 8]);
        await typist.tap("Komentar baris");
        await typist.tap("Pindah baris ke atas");
        await typist.commit("!");
      },
      "// dua!|\nsatu\ntiga",
    ],
  ])("%s", async (_name, before, type, after) => {
    const typist = await open(before);
    await type(typist);
    await typist.expectText(after);
    await expect.poll(() => typist.stored()).toBe(after.replaceAll("|", ""));
  });

  test("a key that is held while completions arrive types its own sign", async () => {
    const typist = await open("|", "coba.indo");
    const { page } = typist;
    await page.getByRole("button", { name: "Sisipkan (" }).hover();
    await page.mouse.down();
    await typist.compose("unt");
    await typist.expectText("unt|");
    await typist.completionsAnswered();
    await page.mouse.up();
    await typist.expectText("unt(|)");
  });

  test("a completion that is held while the word goes on is not written into it", async () => {
    const typist = await open("|", "coba.indo");
    const { page } = typist;
    await typist.compose("unt");
    await page.getByRole("button", { name: /^Sisipkan untuk, / }).hover();
    await page.mouse.down();
    await typist.compose("untu");
    await typist.completionsAnswered();
    await page.mouse.up();
    await typist.expectText("untu|");
  });

  test("a mouse that is let go elsewhere leaves the row of keys to completions", async () => {
    const typist = await open("|", "coba.indo");
    const { page } = typist;
    await page.getByRole("button", { name: "Sisipkan (" }).hover();
    await page.mouse.down();
    await page.mouse.move(200, 300);
    await page.mouse.up();
    await typist.compose("unt");
    await page.getByRole("button", { name: /^Sisipkan untuk, / }).waitFor();
  });

  test("a completion takes the place of the word, and linked places follow each word", async () => {
    const typist = await open("|", "coba.indo");
    await typist.compose("unt");
    await typist.page.getByRole("button", { name: /^Sisipkan untuk, / }).waitFor();
    await typist.tapTwice(/^Sisipkan untuk, /);
    await typist.expectText("untuk (ubah |i| = 0; i < jumlah; i += 1) {\n  \n}");
    await typist.compose("no");
    await typist.commit("nomor");
    await typist.expectText("untuk (ubah nomor| = 0; nomor < jumlah; nomor += 1) {\n  \n}");
    await typist.tap(/^Penanda isian snippet berikutnya/);
    await typist.compose("5");
    await typist.commit("5");
    await typist.tap("Selesaikan snippet, ke posisi akhir");
    await typist.expectText("untuk (ubah nomor = 0; nomor < 5; nomor += 1) {\n  |\n}");
  });

  test("whoever goes on beside what a completion leaves to be filled in has bracket pairs again", async () => {
    const typist = await open("|", "coba.indo");
    await typist.compose("jik");
    await typist.tapTwice(/^Sisipkan jika, /);
    await typist.commit("(");
    await typist.expectText("jika ((|) {\n  \n}");
    await typist.page.keyboard.press("Control+End");
    await typist.commit("(");
    await typist.expectText("jika (() {\n  \n}(|)");
  });

  test.each([
    ["jika", 'kopi(a) === ")") {\nb', 'jika (kopi(a) === ")") {\n  b|\n}'],
    ["jika", "kopii⌫⇥b", "jika (kopi) {\n  b|\n}"],
    ["jika", "⌫⌫(a) {\nb", "jika (a) {\n  b|\n}"],
    ["untuk", "no = 0; no < 5; no += 1) {\nb", "untuk (ubah no = 0; no < 5; no += 1) {\n  b|\n}"],
    ["jika-melainkan", "a⇥b();\nc", "jika (a) {\n  b();\n  c|\n} melainkan {\n  \n}"],
    ["jika", 'a\nb = ["Teh\nc', 'jika (a) {\n  b = ["Teh"]\n  c|\n}'],
    ["untuk-dari", "k dari menu){\nb", "untuk (tetap k dari menu) {\n  b|\n}"],
    ["untuk-dari", "k\nmenu\nb", "untuk (tetap k dari menu) {\n  b|\n}"],
    ["untuk-dari", "k\n\nb", "untuk (tetap k dari daftar) {\n  b|\n}"],
    ["jika", "/^08[0-9]{8,}$/.uji(hp)) {\nb", "jika (/^08[0-9]{8,}$/.uji(hp)) {\n  b|\n}"],
    ["untuk-dari", "kk\n⌫⌫⌫\nmenu\nb", "untuk (tetap k dari menu) {\n  b|\n}"],
    ["fungsi", "nama2⇥\nc", "fungsi nama2() {\n  c|\n}"],
    ["fungsi", "nama2(a, b) {\nc", "fungsi nama2(a, b) {\n  c|\n}"],
    ["pakai", 'a⇥"./b.indo";', 'pakai { a } dari "./b.indo";|'],
  ])("%s is filled in, also by whoever writes its signs himself", async (label, written, after) => {
    const typist = await open("|", "coba.indo");
    await typist.compose(label.slice(0, 3));
    await typist.tap(new RegExp(`^Sisipkan ${label}, `));
    for (const [i, part] of written.split("⇥").entries()) {
      if (i > 0) await typist.tap("Sisipkan indentasi");
      await typist.write(part);
    }
    await typist.expectText(after);
  });

  test.each([
    ['kon[konsol].cat[catat]("Pagi!");', 'konsol.catat("Pagi!");|'],
    ['kon[konsol].cat[catat]"Pagi!\nb', 'konsol.catat("Pagi!")\nb|'],
    ['kon[konsol].cat[catat]"Pago\n⌫⌫i', 'konsol.catat("Pagi|")'],
    ['kon[konsol].cat[catat]"Pagi\n⌫")a⌫;', 'konsol.catat("Pagi");|'],
    ['kon[konsol].cat[catat]"Pagi\n⌫;', 'konsol.catat("Pagi");|'],
    ["jik[jika]a > 1\n⌫⌫2", "jika (a > 2|) {\n  \n}"],
    ["jik[jika]a > 1:\nb", "jika (a > 1:) {\n  b|\n}"],
    ["cek(() => {\nb();\n}\nc", "cek(() => {\n  b();\n})\nc|"],
    ["matematika.bul[bulatkan]((a + b) / 2)", "matematika.bulatkan((a + b) / 2)|"],
    [
      "fungsi sapa(n) {}\njik[jika]sap[sapa]3)) {\nb",
      "fungsi sapa(n) {}\njika (sapa(3)) {\n  b|\n}",
    ],
    ["jik[jika] (a > 3) {\nb", "jika (a > 3) {\n  b|\n}"],
    ["jik[jika](a > 3){\nb", "jika ((a > 3)) {\n  b|\n}"],
    ["jik[jika](a + b) > 3) {\nb", "jika ((a + b) > 3) {\n  b|\n}"],
    ["jik[jika]ada(fungsi(x) {", "jika (ada(fungsi(x) {|) {\n  \n}"],
    ["unt[untuk] (tetap k dari m) {\nb", "untuk (tetap k dari m) {\n  b|\n}"],
    ["unt[untuk](tetap k dari m) {\nb", "untuk (tetap k dari m) {\n  b|\n}"],
    ["unt[untuk-dari]x dari m) {\nb", "untuk (tetap x dari m) {\n  b|\n}"],
    ["jik[jika] a > 3) {\nb", "jika (a > 3) {\n  b|\n}"],
    ["jik[jika]a > 3\nb", "jika (a > 3) {\n  b|\n}"],
    ["jik[jika]a &&\nb", "jika (a &&\nb|) {\n  \n}"],
    ["jik[jika]a > 3 {\nb", "jika (a > 3 ) {\n  b|\n}"],
    ["jika (a) {\nb\n} mel[melainkan] {\nc\n}\nd", "jika (a) {\n  b\n} melainkan {\n  c\n}\nd|"],
    [
      "pem[pembangkit fungsi] a(b) {\nhasilkan b;\n}",
      "pembangkit fungsi a(b) {\n  hasilkan b;\n}|",
    ],
    ["kel[kelas] Menu {\nharga = 1;", "kelas Menu {\n  harga = 1;|\n}"],
    ["pil[pilih] (a) {\nkasus 1:", "pilih (a) {\n  kasus 1:|\n}"],
    ["pil[pilih] (a) {\nkas[kasus] 1:\nbaw[bawaan]:", "pilih (a) {\n  kasus 1:\n  bawaan:|\n}"],
    ['pak[pakai] Menu dar[dari] "./b.kwg";', 'pakai Menu dari "./b.kwg";|'],
    ['pak[pakai]rupiah } da[dari]./b.indo";', 'pakai { rupiah } dari "./b.indo";|'],
    ['pakai { rupiah } da[dari]"./b.indo";', 'pakai { rupiah } dari "./b.indo";|'],
  ])("a program is written off a page, with completions taken: %s", async (written, after) => {
    const typist = await open("|", "coba.indo");
    for (const [, text, label] of written.matchAll(/([^[]+)(?:\[([\w -]+)\])?/g)) {
      const word = label ? (/\w+$/.exec(text)?.[0] ?? "") : "";
      await typist.write(text.slice(0, text.length - word.length));
      if (!label) continue;
      await typist.compose(word);
      await typist.tap(new RegExp(`^Sisipkan ${label}, `));
    }
    await typist.expectText(after);
  });

  test.each([
    ["fungsi f() {\n  jika (a > 3|) {\n    b\n  }\n}", "0\nc", "jika (a > 30) {\n    c|\n    b\n"],
    ['fungsi f() {\n  a = { nama: "Budi|"}\n}', "\nc", 'a = { nama: "Budi"\n  c|}\n'],
    ['a("Halo|")\nb', "\nc⌫⌫;", 'a("Halo");|\nb'],
    // Whoever goes on like this has broken his line in the middle.
    ['a("Halo"|)\nb', "\n+ c", 'a("Halo"\n+ c|)\nb'],
    ["a = [1|]\nb", "\n];", "a = [1\n];|\nb"],
    ["a = [\n  [1|]\n]\nb", "\n];", "a = [\n  [1]\n];|\nb"],
    ["jika (a|) {\n  b\n}", "\ndan", "jika (a\ndan|) {\n  b\n}"],
  ])("Enter leads past the signs that wait there: %s", async (before, written, line) => {
    const typist = await open(before, "coba.indo");
    await typist.write(written);
    await expect.poll(async () => (await typist.read()).marked).toContain(line);
  });

  test("whoever goes to a mistake after Enter writes there", async () => {
    const typist = await open('a = [1 2];\nb("Halo|")', "coba.indo");
    await typist.write("\n");
    await typist.page.evaluate(() =>
      window.editorStage.reveal("coba.indo", { line: 1, column: 7, focus: true }),
    );
    await typist.expectText('a = [1| 2];\nb("Halo")\n');
    await typist.write(",");
    await typist.expectText('a = [1,| 2];\nb("Halo")\n');
  });

  test("Enter in a condition leads into its own block", async () => {
    const typist = await open("|", "coba.indo");
    await typist.compose("jik");
    await typist.tap(/^Sisipkan jika-melainkan, /);
    await typist.write("a) {\nb();");
    await typist.page.keyboard.press("ArrowUp");
    await typist.page.keyboard.press("End");
    for (const _ of ") {") await typist.page.keyboard.press("ArrowLeft");
    await typist.write("\nc");
    await typist.expectText("jika (a) {\n  c|\n  b();\n} melainkan {\n  \n}");
  });

  test("Enter takes away nothing that was written behind it in the line", async () => {
    const typist = await open("|", "coba.indo");
    await typist.compose("unt");
    await typist.tap(/^Sisipkan untuk-dari, /);
    await typist.write("k");
    for (const _ of " dari ") await typist.page.keyboard.press("ArrowRight");
    for (const _ of "daftar") await typist.page.keyboard.press("Shift+ArrowRight");
    await typist.write("menu\nb");
    await typist.expectText("untuk (tetap k dari menu) {\n  b|\n}");
  });

  test("a completion that was deleted leaves brackets their partners", async () => {
    const typist = await open("|", "coba.indo");
    await typist.compose("jik");
    await typist.tap(/^Sisipkan jika, /);
    await typist.page.keyboard.press("Control+a");
    await typist.write('⌫fungsi halo() {\nkonsol.catat("a");');
    await typist.expectText('fungsi halo() {\n  konsol.catat("a");|\n}');
  });

  test("the row of keys writes into what a completion leaves to be filled in", async () => {
    const typist = await open("|", "coba.indo");
    await typist.compose("jik");
    await typist.tap(/^Sisipkan jika, /);
    await typist.write("ada");
    await typist.tap("Sisipkan (");
    await typist.expectText("jika (ada(|) {\n  \n}");
    await typist.write("kopi");
    await typist.tap("Sisipkan )");
    await typist.expectText("jika (ada(kopi)|) {\n  \n}");
  });

  test("in a name with linked places the caret stays where the user has put it", async () => {
    const typist = await open("|", "coba.indo");
    const { page } = typist;
    await typist.compose("unt");
    await typist.tapTwice(/^Sisipkan untuk, /);
    await typist.commit("jumlah");
    for (let i = 0; i < 6; i++) await page.keyboard.press("Shift+ArrowLeft");
    await page.keyboard.type("hasil");
    await typist.expectText("untuk (ubah hasil| = 0; hasil < jumlah; hasil += 1) {\n  \n}");
    await typist.compose("2");
    const { x, y } = (await page.locator("textarea:focus").boundingBox()) ?? { x: 0, y: 0 };
    await page.touchscreen.tap(x + 100, y + 1.5 * 22);
    // Keyboards end a word when its field's caret has gone elsewhere.
    await page.locator("textarea:focus").dispatchEvent("compositionend");
    await typist.expectText("untuk (ubah hasil2 = 0; hasil2 < jumlah; hasil2 += 1) {\n  |\n}");
  });
});

describe("a keyboard with all keys", () => {
  test.each<[string, string, string[], string]>([
    ["Tab indents at the caret", "sa|tu", ["Tab"], "sa  |tu"],
    ["Tab indents the selected lines", "s|atu\ndua|", ["Tab"], "|  satu\n  dua|"],
    ["Shift+Tab takes the indentation back", "    sa|tu", ["Shift+Tab"], "  sa|tu"],
    [
      "a line is copied without a selection, and pasted as a line",
      "sa|tu\ndua",
      ["Control+c", "ArrowDown", "Control+v"],
      "satu\nsatu\ndu|a",
    ],
    ["a line is cut without a selection", "satu\nd|ua\ntiga", ["Control+x"], "satu\nt|iga"],
    ["Delete takes away one quote", "a = '|';", ["Delete"], "a = '|;"],
  ])("%s", async (_, marked, keys, expected) => {
    const typist = await open(marked);
    for (const key of keys) await typist.page.keyboard.press(key);
    await typist.expectText(expected);
  });

  test("Tab takes the first completion and goes through its places, Escape lets go", async () => {
    const typist = await open("|", "coba.indo");
    const { keyboard } = typist.page;
    await keyboard.type("unt");
    await typist.page.getByRole("button", { name: /^Sisipkan untuk, / }).waitFor();
    await keyboard.press("Tab");
    await typist.expectText("untuk (tetap |x| dari daftar) {\n  \n}");
    // No completions are thought of for a number.
    await keyboard.type("7");
    await keyboard.press("Tab");
    await typist.expectText("untuk (tetap 7 dari |daftar|) {\n  \n}");
    await keyboard.press("Shift+Tab");
    await typist.expectText("untuk (tetap |7| dari daftar) {\n  \n}");
    await keyboard.press("Escape");
    await keyboard.press("ArrowLeft");
    await keyboard.press("Tab");
    await typist.expectText("untuk (tetap   |7 dari daftar) {\n  \n}");
  });

  test("a pasted line that no browser gets done with stays out", async () => {
    const typist = await open("sa|tu");
    const isTaken = await typist.page.evaluate(() => {
      const clipboardData = new DataTransfer();
      clipboardData.setData("text/plain", `a${"\u0301".repeat(50_000)}`);
      const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
      return document.activeElement?.dispatchEvent(paste);
    });
    expect(isTaken).toBe(false);
    await typist.expectText("sa|tu");
  });

  test("a command that is repeated meets no completion", async () => {
    const typist = await open("|satu;\nuntuk|", "coba.indo");
    await typist.page.keyboard.press("Tab");
    await typist.completionsAnswered();
    await typist.page.keyboard.press("Tab");
    await typist.expectText("|    satu;\n    untuk|");
  });

  test("Escape and then Tab lead out of the text, which stays as it is", async () => {
    const typist = await open("sa|tu");
    for (const key of ["Escape", "Tab"]) await typist.page.keyboard.press(key);
    expect(await typist.page.locator("textarea:focus").count()).toBe(0);
    expect(await typist.stored()).toBe("satu");
  });
});

describe("the text and the workspace", () => {
  test("what comes from outside waits for typed text, and never disturbs a word", async () => {
    const typist = await open("satu|");
    const change = (text: string) =>
      typist.page.evaluate(
        ([file, after]) => window.editorStage.workspace.setContent(file, after),
        [FILE, text] as const,
      );
    await change("nol satu");
    await typist.expectText("nol satu|");
    await typist.compose("k");
    await expect.poll(() => typist.stored()).toBe("nol satuk");
    await change("dari luar");
    await typist.compose("ka");
    await typist.commit("kata");
    await typist.expectText("nol satukata|");
    await expect.poll(() => typist.stored()).toBe("nol satukata");
    await typist.page.keyboard.press("Control+z");
    await typist.expectText("dari luar|");
  });

  test("a file opens at the start of its lines, and follows the caret to the end of a long one and back", async () => {
    const typist = await open(`${"kata ".repeat(40)}|\n  dua`);
    const start = typist.page.getByText("dua", { exact: true });
    const left = async () => (await start.boundingBox())?.x;
    await expect.poll(left).toBeLessThan(-500);
    await typist.page.evaluate(async (file) => {
      const { createFile, openFile } = window.editorStage.workspace;
      await createFile("lain.js");
      await openFile(file);
    }, FILE);
    await expect.poll(left).toBeGreaterThan(0);
    await typist.commit("x");
    await expect.poll(left).toBeLessThan(-500);
    await typist.page.keyboard.press("ArrowDown");
    await expect.poll(left).toBeGreaterThan(0);
  });

  test("undo on a button takes back the word that is being composed", async () => {
    const typist = await open("satu|");
    await typist.compose(" d");
    await typist.compose(" du");
    await typist.page.evaluate(() => window.editorStage.workspace.undoContent());
    await typist.expectText("satu|");
    await typist.compose("!");
    await typist.commit("!");
    await typist.expectText("satu!|");
    await expect.poll(() => typist.stored()).toBe("satu!");
  });

  test("a text that could not be saved is there again when the file is opened anew", async () => {
    let isFull = false;
    const typist = await open("satu|", FILE, {
      onRequest: (method) => {
        if (isFull && /write/i.test(method)) throw new Error("Disk penuh");
      },
    });
    const { page } = typist;
    await page.evaluate(async (file) => {
      await window.editorStage.workspace.createFile("lain.css");
      window.editorStage.workspace.openFile(file);
    }, FILE);
    await page.getByLabel(`Editor ${FILE}`).first().waitFor();
    isFull = true;
    await typist.commit(" dua");
    await page.evaluate(() => window.editorStage.workspace.openFile("lain.css"));
    await page.getByLabel("Editor lain.css").first().waitFor();
    await page.evaluate((file) => window.editorStage.workspace.openFile(file), FILE);
    await page.getByLabel(`Editor ${FILE}`).first().focus();
    await typist.expectText("satu dua|");
    isFull = false;
    await typist.commit("!");
    await page.evaluate(() => window.editorStage.workspace.editsSaved());
    await expect
      .poll(() => page.evaluate(() => window.editorStage.workspace.getState().save.status))
      .toBe("saved");
  });

  test("another file takes the field, which keeps the keyboard, within one frame", async () => {
    const long = Array.from({ length: 500 }, (_, i) => `baris ${i + 1}`).join("\n");
    const typist = await open(`${long}|`, "panjang.txt");
    const { page } = typist;
    await page.evaluate(async () => {
      const { createFile, setContent, openFile } = window.editorStage.workspace;
      await createFile("lain.js");
      await setContent("lain.js", "satu\ndua");
      await openFile("panjang.txt");
    });
    /** What the first picture after the switch shows. */
    const show = (path: string) =>
      page.evaluate(async (file) => {
        let isLeft = false;
        addEventListener("focusout", () => (isLeft = true), { once: true, capture: true });
        window.editorStage.workspace.openFile(file);
        await new Promise(requestAnimationFrame);
        const field = document.activeElement;
        const surface = field?.closest("[style*='overflow: auto']");
        const lines = [...document.querySelectorAll(".code-block > div")];
        return {
          isLeft,
          label: field?.getAttribute("aria-label"),
          top: surface?.scrollTop,
          last: lines.at(-1)?.textContent,
          marks: document.querySelectorAll(".code-block > div > span").length,
        };
      }, path);

    await typist.commit("!");
    await expect.poll(async () => (await typist.read()).marked).toContain("baris 500!|");
    const there = { isLeft: false, marks: 0 };
    const first = await show("lain.js");
    expect(first).toEqual({ ...there, label: "Editor lain.js", top: 0, last: "dua" });
    await typist.expectText("|satu\ndua");
    await typist.commit("// ");
    // The word ends where it was begun.
    await typist.compose("nol");
    await typist.expectText("// nol|satu\ndua");
    const back = await show("panjang.txt");
    expect(back).toMatchObject({ label: "Editor panjang.txt", last: "baris 500!" });
    expect(back.top).toBeGreaterThan(400 * 22);
    await typist.commit("?");
    await expect.poll(() => typist.stored("panjang.txt")).toBe(`${long}!?`);
    expect(await typist.stored("lain.js")).toBe("// nolsatu\ndua");
    await page.keyboard.press("Control+z");
    await expect.poll(() => typist.stored("panjang.txt")).not.toContain("?");
    expect(await typist.stored("lain.js")).toBe("// nolsatu\ndua");
  });

  test("a key is heard of before the workspace has its text", async () => {
    const typist = await open("satu|");
    const heard = await typist.page.evaluateHandle((file) => {
      const { subscribeEditorEdits, getText } = window.editorStage.workspace;
      const texts: string[] = [];
      subscribeEditorEdits(() => texts.push(getText(file)));
      return texts;
    }, FILE);
    await typist.page.keyboard.type("x");
    expect(await heard.jsonValue()).toEqual(["satu"]);
  });

  test("lines keep their own ends", async () => {
    const typist = await open("|satu\r\ndua\ntiga\r\n");
    await typist.commit("x");
    await typist.page.keyboard.press("Enter");
    await expect.poll(() => typist.stored()).toBe("x\r\nsatu\r\ndua\ntiga\r\n");
  });
});

describe("a long file", () => {
  const lines = Array.from({ length: 3000 }, (_, i) => `baris ${i + 1}`);

  /** The caret's line in the whole text, with the caret. */
  const caretLine = async (typist: Typist) =>
    (await typist.read()).marked.split("\n").find((line) => line.includes("|"));
  const scrollTo = (typist: Typist, line: number) =>
    typist.page.evaluate((top) => {
      const surface = document.querySelector("textarea")?.closest("[style*='overflow: auto']");
      surface?.scrollTo(0, top);
    }, line * 22);
  const scrolled = (typist: Typist) =>
    typist.page.evaluate(
      () => document.querySelector("textarea")?.closest("[style*='overflow: auto']")?.scrollTop,
    );

  test("is typed into where the caret is, or where a finger has put it", async () => {
    const typist = await open(`|${lines.join("\n")}`, "panjang.txt");
    await typist.compose("A");
    await typist.commit("A");
    await scrollTo(typist, 2000);
    const far = typist.page.locator("textarea:not(:focus)");
    await far.waitFor();
    await typist.commit("B");
    await far.waitFor({ state: "hidden" });
    expect(await caretLine(typist)).toBe("AB|baris 1");

    await scrollTo(typist, 2000);
    await far.waitFor();
    await typist.page.touchscreen.tap(350, 200);
    await expect.poll(() => caretLine(typist)).toMatch(/^baris 20\d\d\|$/);
    const line = (await caretLine(typist))?.replace("|", "") ?? "";
    await typist.commit("C");
    await expect.poll(() => typist.stored("panjang.txt")).toContain(`${line}C\n`);
    const expected = lines.map((text) => (text === line ? `${text}C` : text)).join("\n");
    expect(await typist.stored("panjang.txt")).toBe(`AB${expected}`);
  });

  test("stays where it is when a finger finds a line that is in view whole", async () => {
    const typist = await open(`|${lines.slice(0, 1000).join("\n")}`, "panjang.txt");
    const { page } = typist;
    const surface = await page.locator("textarea:focus").evaluate((field) => {
      const { y, height } =
        field.closest("[style*='overflow: auto']")?.getBoundingClientRect() ?? {};
      return { y: y ?? 0, height: height ?? 0 };
    });
    const last = Math.floor((surface.height - 10) / 22);
    await page.touchscreen.tap(350, surface.y + 10 + (last - 0.5) * 22);
    await expect.poll(() => caretLine(typist)).toBe(`baris ${last}|`);
    await typist.commit("x");
    await expect.poll(() => typist.stored("panjang.txt")).toContain(`baris ${last}x\n`);
    expect(await scrolled(typist)).toBe(0);
  });

  test("is selected beyond the screen, whose end is then in view", async () => {
    const typist = await open(`|${lines.slice(0, 1000).join("\n")}`, "panjang.txt");
    for (let i = 0; i < 60; i++) await typist.page.keyboard.press("Shift+ArrowDown");
    const end = typist.page.getByText("baris 61", { exact: true });
    await expect.poll(async () => (await end.boundingBox())?.y).toBeGreaterThan(400);
    const below = await typist.page.getByRole("toolbar", { name: "Alat editor" }).boundingBox();
    await expect
      .poll(async () => {
        const { y, height } = (await end.boundingBox()) ?? { y: 0, height: 0 };
        return y + height;
      })
      .toBeLessThanOrEqual(below?.y ?? 0);
  });

  test("is selected, cut and pasted as a whole", async () => {
    const typist = await open(`${lines.join("\n")}|`, "panjang.txt");
    const { keyboard } = typist.page;
    await keyboard.press("Control+a");
    await expect
      .poll(async () => (await typist.read()).marked.length)
      .toBe(lines.join("\n").length + 2);
    // The lines in view stay there.
    expect(await scrolled(typist)).toBeGreaterThan(2900 * 22);
    await keyboard.press("Control+x");
    await expect.poll(() => typist.stored("panjang.txt")).toBe("");
    await keyboard.press("Control+v");
    await keyboard.press("Control+Home");
    for (let i = 0; i < 150; i++) await keyboard.press("ArrowDown");
    expect(await caretLine(typist)).toBe("|baris 151");
    await keyboard.press("Control+End");
    await expect.poll(() => caretLine(typist)).toBe("baris 3000|");
    await expect.poll(() => typist.stored("panjang.txt")).toBe(lines.join("\n"));
  });
});

describe("tools", () => {
  test("a name is changed in all files at once, and nowhere when one has changed since", async () => {
    const typist = await open("ekspor fungsi |lama() {}\n", "alat.indo");
    const { page } = typist;
    await page.evaluate(async () => {
      const { createFile, setContent, openFile } = window.editorStage.workspace;
      await createFile("pemakai.indo");
      await setContent("pemakai.indo", 'pakai { lama } dari "alat.indo";\nlama();\n');
      await openFile("alat.indo");
    });
    const preview = async (name: string) => {
      await typist.tap("Fitur bahasa: Ganti nama");
      await page.getByLabel("Nama simbol baru").fill(name);
      await typist.tap("Pratinjau ganti nama");
      await page.getByText("Terapkan ke 2 berkas").waitFor();
    };
    await preview("baru1");
    await page.evaluate(async () => {
      const { getText, setContent } = window.editorStage.workspace;
      await setContent("pemakai.indo", `// catatan\n${getText("pemakai.indo")}`);
    });
    await typist.tap("Terapkan perubahan");
    await page.getByText(/berubah sejak pencarian/).waitFor();
    expect(await typist.stored("alat.indo")).toContain("lama()");

    await preview("baru2");
    await typist.tap("Terapkan perubahan");
    await page.getByText("Diterapkan ke 2 berkas.").waitFor();
    expect(await typist.stored("pemakai.indo")).toBe(
      '// catatan\npakai { baru2 } dari "alat.indo";\nbaru2();\n',
    );
    await page.evaluate(() => window.editorStage.workspace.undoContent("alat.indo"));
    expect(await typist.stored("alat.indo")).toBe("ekspor fungsi lama() {}\n");
  });

  test("no tool moves while somebody types, and the keys of what he has taken stay in view", async () => {
    const typist = await open("|", "salah.indo");
    const { page } = typist;
    await typist.compose("fung");
    const place = page.getByRole("img", { name: /^Kawung, baris/ });
    await place.getByText("1 masalah").waitFor();
    await typist.tap(/^Sisipkan fungsi, /);
    const next = page.getByRole("button", { name: /^Penanda isian snippet berikutnya/ });
    await place.getByText("tanpa masalah").waitFor();
    expect(await isInView(next)).toBe(true);
    await typist.write("a b");
    await place.getByText("1 masalah").waitFor();
    expect(await isInView(next)).toBe(true);
    await next.tap();
    await page.getByRole("img", { name: /kolom 12,/ }).waitFor();
    expect(await isInView(page.getByRole("button", { name: /^Selesaikan snippet/ }))).toBe(true);
  });

  test("whoever goes to a line with a problem sees the key for the cure", async () => {
    const { page } = await open('|\nkonsol.catat("Halo";\n', "salah.indo");
    await page.getByText("1 masalah").waitFor();
    const cure = page.getByRole("button", { name: "Fitur bahasa: Perbaikan" });
    expect(await isInView(cure)).toBe(false);
    await page.keyboard.press("ArrowDown");
    await expect.poll(() => isInView(cure)).toBe(true);
  });

  test("the key that selects one line after the other stays under the thumb", async () => {
    const { page } = await open('|\nkonsol.catat("Halo";\n', "salah.indo");
    await page.getByText("1 masalah").waitFor();
    const key = page.getByRole("button", { name: "Pilih baris utuh" });
    await key.scrollIntoViewIfNeeded();
    const place = await key.boundingBox();
    await key.tap();
    await page.getByRole("img", { name: "baris 2," }).waitFor();
    expect(await key.boundingBox()).toEqual(place);
  });

  test("the news of a cure goes with the next key", async () => {
    const typist = await open('|konsol.catat("Halo";\n', "salah.indo");
    const { page } = typist;
    await typist.tap("Fitur bahasa: Perbaikan");
    const fix = page.getByRole("button", { name: /^Pratinjau perbaikan/ });
    await fix.waitFor();
    // The terminal may write another file meanwhile.
    await page.evaluate(() => window.editorStage.workspace.setContent("lain.indo", "1;"));
    await fix.tap();
    await typist.tap("Terapkan perubahan");
    const news = page.getByText("Diterapkan ke 1 berkas.");
    await news.waitFor();
    await typist.expectText('|konsol.catat("Halo");\n');
    await typist.commit(" ");
    await expect.poll(() => news.count()).toBe(0);
  });

  test("the key after a new name, and after taking it back, takes nothing away", async () => {
    const typist = await open("ubah jumlah = 1;\njum|lah = jumlah + 1;", "nama.indo");
    const { page } = typist;
    await typist.tap("Fitur bahasa: Ganti nama");
    await page.getByLabel("Nama simbol baru").waitFor();
    await typist.tap("Tutup panel fitur bahasa");
    await typist.expectText("ubah jumlah = 1;\njumlah| = jumlah + 1;");

    await typist.tap("Fitur bahasa: Ganti nama");
    await page.getByLabel("Nama simbol baru").fill("hasil");
    await typist.tap("Pratinjau ganti nama");
    await page.getByText("Terapkan ke 1 berkas").waitFor();
    await typist.tap("Terapkan perubahan");
    await typist.expectText("ubah hasil = 1;\nhasil| = hasil + 1;");
    await page.keyboard.press("Control+z");
    await typist.expectText("ubah jumlah = 1;\njumlah| = jumlah + 1;");
  });

  test.each([
    ["a line", "a;\nb|b;\nc;", "b|b;\na;\nc;", "a;\nb|b;\nc;"],
    ["what is selected", "a;\n|bb;|\nc;", "|bb;|\na;\nc;", "a;\n|bb;|\nc;"],
  ])("%s that was moved is where it was after undo", async (_, before, moved, undone) => {
    const typist = await open(before);
    await typist.tap("Pindah baris ke atas");
    await typist.expectText(moved);
    await typist.page.keyboard.press("Control+z");
    await typist.expectText(undone);
  });

  test("undo and redo lead to where the user typed", async () => {
    const typist = await open("a;|\nb;\nc;");
    await typist.commit("\nb2;");
    await typist.expectText("a;\nb2;|\nb;\nc;");
    await expect.poll(() => typist.stored()).toBe("a;\nb2;\nb;\nc;");
    await typist.page.keyboard.press("Control+End");
    await typist.page.keyboard.press("Control+z");
    await typist.expectText("a;|\nb;\nc;");
    await typist.page.keyboard.press("Control+y");
    await typist.expectText("a;\nb2;\nb;\nc;|");
  });

  test("redo leads behind a block that was ended by hand", async () => {
    const typist = await open("jika (a) |", "coba.indo");
    await typist.write("{\nb();\n}");
    await typist.page.keyboard.press("Control+z");
    await typist.page.keyboard.press("Control+y");
    await typist.expectText("jika (a) {\n  b();\n}|");
  });

  test("a definition that is found late leads nobody away from another file", async () => {
    const typist = await open("ekspor fungsi ada() {}\n", "alat.indo");
    const active = await typist.page.evaluate(async () => {
      const { createFile, setContent, openFile, lspDefinition, getState } =
        window.editorStage.workspace;
      await createFile("lain.js");
      await createFile("pemakai.indo");
      setContent("pemakai.indo", 'pakai { ada } dari "alat.indo";\n');
      openFile("pemakai.indo");
      window.editorStage.reveal("pemakai.indo", { line: 1, column: 10 });
      await new Promise((shown) => setTimeout(shown, 100));
      document.querySelector<HTMLElement>("[aria-label='Fitur bahasa: Definisi']")?.click();
      openFile("lain.js");
      // Answers come in the order of the questions.
      await lspDefinition("pemakai.indo", 0, 9);
      await new Promise((followed) => setTimeout(followed, 100));
      return getState().activePath;
    });
    expect(active).toBe("lain.js");
  });

  test("what is found behind tabs comes into view", async () => {
    const typist = await open(`|${"\t".repeat(15)}${"x".repeat(20)}ini`);
    await typist.tap("Cari di berkas ini");
    await typist.page.getByLabel("Cari teks di berkas ini").fill("ini");
    const found = typist.page.locator("[aria-hidden] > div > span[style*=background]");
    await expect.poll(async () => (await found.boundingBox())?.x).toBeLessThan(380);
  });

  test("the text shows what is found while the search field has the focus", async () => {
    const typist = await open("satu dua\ndua| Dua");
    const { page } = typist;
    await typist.tap("Cari di berkas ini");
    const field = page.getByLabel("Cari teks di berkas ini");
    expect(await field.inputValue()).toBe("dua");
    const count = page.getByRole("status");
    const found = () => page.locator("[aria-hidden] > div > span[style*=background]").boundingBox();
    expect(await count.innerText()).toBe("2/3");
    const first = await found();
    await field.press("Enter");
    expect(await count.innerText()).toBe("3/3");
    expect((await found())?.x).toBeGreaterThan(first?.x ?? 0);
    await typist.tap("Peka huruf besar kecil");
    expect(await count.innerText()).toBe("1/2");
    await typist.tap("Tutup pencarian berkas");
    await typist.expectText("satu |dua|\ndua Dua");
  });
});
