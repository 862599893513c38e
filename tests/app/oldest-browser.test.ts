// @test stateless
/** What the built files use, and what the oldest browser has of it that README.md promises. */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { type AnyNode, type Options, parse } from "acorn";
import { expect, test } from "vitest";
import { buildOnce, PROJECT } from "../bantuan/build-once.ts";

const OLDEST = "Chrome 102";
const SYNTAX: Options = { ecmaVersion: 2022, sourceType: "module", allowHashBang: true };
/** In characters; other texts are not worth a look. */
const SHORTEST_SCRIPT = 500;

/**
 * Chrome has them since a later version; found by asking both for all their names. Left out are those that
 * objects of the app could have as well, and whole fields that no part of it is about, such as graphics.
 */
const YOUNGER_GLOBALS = words(`
  AsyncDisposableStack CaretPosition CloseWatcher CommandEvent DisposableStack EditContext
  FileSystemObserver Float16Array Highlight HighlightRegistry Iterator Navigation SuppressedError Temporal
  ToggleEvent documentPictureInPicture fetchLater launchQueue navigation queryLocalFonts
`);
const YOUNGER_FUNCTIONS = words(`
  AbortSignal.any AbortSignal.timeout Array.fromAsync ClipboardItem.supports Document.parseHTML
  Document.parseHTMLUnsafe Error.isError JSON.isRawJSON JSON.rawJSON Map.groupBy Math.sumPrecise
  Object.groupBy Promise.try Promise.withResolvers RegExp.escape Response.json Symbol.asyncDispose
  Symbol.dispose URL.canParse URL.parse Uint8Array.fromBase64 Uint8Array.fromHex
`);
const YOUNGER_MEMBERS = words(`
  activeViewTransition caretPositionFromPoint checkVisibility closedBy commandForElement currentCSSZoom
  currentEntry disposeAsync editContext getComposedRanges getHTML getOrInsert getOrInsertComputed
  getSetCookie getTextInfo getWeekInfo hasStorageAccess hidePopover highlightsFromPoint isDisjointFrom
  isSubsetOf isSupersetOf isWellFormed moveBefore popoverTargetElement requestClose requestStorageAccess
  setFromBase64 setFromHex setHTML setHTMLUnsafe showPopover startViewTransition symmetricDifference
  toBase64 toReversed toSorted toSpliced toWellFormed togglePopover transferToFixedLength traverseTo
  unicodeSets windowControlsOverlay writingSuggestions
`);
/** What only younger ones take as a format. */
const YOUNGER_FORMATS = words("deflate-raw");

/** Whoever uses these asks first whether they are there. */
const ASKED_FOR = {
  "@noble/hashes": ["Uint8Array.fromHex"],
  React: ["currentEntry", "navigation", "startViewTransition"],
  xterm: ["windowControlsOverlay"],
  "src/platform/back.ts": ["currentEntry", "navigation", "traverseTo"],
};

test(`the built files run in ${OLDEST}`, async () => {
  const assets = join(await buildOnce(), "app", "assets");
  const used = new Set<string>();
  for (const file of readdirSync(assets)) {
    if (file.endsWith(".js")) collect(readFileSync(join(assets, file), "utf8"), used);
  }
  expect([...used].sort()).toEqual([...new Set(Object.values(ASKED_FOR).flat())].sort());
});

test("an older one understands the script that says so", () => {
  const page = readFileSync(join(PROJECT, "index.html"), "utf8");
  const scripts = page.split("<script>").map((part) => part.split("</script>")[0]);
  const script = scripts.find((text) => text.includes('"inert" in')) ?? "There is none.";
  expect(() => parse(script, { ecmaVersion: 3 })).not.toThrow();
  for (const text of [script, readFileSync(join(PROJECT, "README.md"), "utf8")]) {
    expect(text).toContain(OLDEST);
  }
});

/** Of a program and of the scripts that it carries as text, all minified: only what is global keeps its name. */
function collect(program: string, used: Set<string>): void {
  const note = (name: string, younger: ReadonlySet<string>) => {
    if (younger.has(name)) used.add(name);
  };
  const read = (text: string) => {
    note(text, YOUNGER_FORMATS);
    if (isScript(text)) collect(text, used);
  };
  const visit = (node: AnyNode): void => {
    let parts = Object.values(node).flat();
    switch (node.type) {
      case "Identifier":
        note(node.name, YOUNGER_GLOBALS);
        break;
      case "MemberExpression":
        if (node.computed || node.property.type !== "Identifier") break;
        note(node.property.name, YOUNGER_MEMBERS);
        if (node.object.type === "Identifier") {
          note(`${node.object.name}.${node.property.name}`, YOUNGER_FUNCTIONS);
        }
        parts = [node.object];
        break;
      case "Property":
      case "PropertyDefinition":
      case "MethodDefinition":
        if (!node.computed) parts = [node.value];
        break;
      case "Literal":
        if (typeof node.value === "string") read(node.value);
        break;
      case "TemplateElement":
        read(node.value.cooked ?? "");
    }
    for (const part of parts) if (typeof part?.type === "string") visit(part);
  };
  visit(parse(program, SYNTAX));
}

/** Of any syntax. What runs on Node.js is none for browsers. */
function isScript(text: string): boolean {
  if (text.length < SHORTEST_SCRIPT || text.includes('require("node:')) return false;
  try {
    parse(text, { ...SYNTAX, ecmaVersion: "latest" });
    return true;
  } catch {
    return false;
  }
}

function words(text: string): ReadonlySet<string> {
  return new Set(text.trim().split(/\s+/));
}
