import type { CDPSession, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { parseMarked, showMarked } from "../editor/marked-text.ts";
import { type BuiltPage, buildPage, type PageOptions } from "./browser.ts";

let built: BuiltPage;
beforeAll(async () => {
  built = await buildPage("tests/app/code-editor.html");
}, 120_000);
afterEach(() => built.closePages());
afterAll(() => built.close());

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

  /** "ka|ta" is the text with its caret. The colours must show the very text of the field. */
  async expectText(marked: string) {
    await expect.poll(() => this.read()).toEqual({ marked, drawn: marked.replaceAll("|", "") });
  }

  async read() {
    const { text, start, end, drawn } = await this.page.evaluate(() => {
      const field = document.querySelector("textarea:focus");
      if (!(field instanceof HTMLTextAreaElement)) throw new Error("The text has no focus.");
      const lines = document.querySelectorAll("[translate=no][aria-hidden] > div > div");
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
  const page = await built.open(options);
  const { text, selection } = parseMarked(marked);
  await page.waitForFunction(() => window.editorStage.workspace.getState().ready);
  await page.evaluate(
    ([file, content]) => {
      const { createFile, setContent, openFile } = window.editorStage.workspace;
      createFile(file);
      setContent(file, content);
      openFile(file);
    },
    [path, text] as const,
  );
  const field = page.getByLabel(`Editor ${path}`).first();
  await field.evaluate((element: HTMLTextAreaElement, { start, end }) => {
    element.focus();
    element.setSelectionRange(start, end);
  }, selection);
  await page.waitForTimeout(50);
  return new Typist(page, await page.context().newCDPSession(page));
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
    ["a bracket around a selection", "a |kata| b", (typist) => typist.commit("("), "a (|kata|) b"],
  ])("%s", async (_name, before, type, after) => {
    const typist = await open(before);
    await type(typist);
    await typist.expectText(after);
    await expect.poll(() => typist.stored()).toBe(after.replaceAll("|", ""));
  });
});
