// @test stateless
import { describe, expect, test } from "vitest";
import { expandSnippet, type StopRange } from "../../../src/editor/completion/snippet-expansion.ts";
import {
  adjustSnippetSession,
  advanceSnippetSession,
  applySnippetEdit,
  retreatSnippetSession,
  type SnippetSession,
  snippetProgress,
  snippetSessionAt,
} from "../../../src/editor/completion/snippet-session.ts";

/** "1:0-3" is stop 1 over the offsets 0 to 3. */
const show = (ranges: readonly StopRange[]) =>
  ranges.map(({ n, start, end }) => `${n}:${start}-${end}`).join(" ");

/**
 * The offset is where the snippet's text begins in the document, and it is added to each stop. The
 * body needs at least one numbered stop, otherwise the helper throws.
 */
function sessionOf(body: string, offset = 0): { text: string; session: SnippetSession } {
  const expansion = expandSnippet(body);
  const session = snippetSessionAt(expansion, offset);
  if (session === null) throw new Error("no session");
  return { text: expansion.text, session };
}

describe("session", () => {
  // Each "after" is the text as typed, before mirrors catch up. From "n + n", typing "m" in the
  // stop gives "nm + n", and the edit then rewrites the mirror to "nm + nm". Where two empty stops
  // touch, the current one takes the typed text and the other moves behind it. A line break or 257
  // characters end the mirroring and leave the text as typed.
  test.each([
    {
      body: "${1:n} + ${1:n}",
      after: "nm + n",
      text: "nm + nm",
      stops: "1:0-2",
      mirrors: "1:5-7",
      cursor: 2,
    },
    {
      body: "${1:ab} = ${1:ab}$0",
      after: "a = ab",
      text: "a = a",
      stops: "1:0-1",
      mirrors: "1:4-5",
      cursor: 1,
      final: 5,
    },
    {
      body: "<$1></$1>",
      after: "<a></>",
      text: "<a></a>",
      stops: "1:1-2",
      mirrors: "1:5-6",
      cursor: 2,
    },
    {
      body: "<$1$2></$1>",
      after: "<a></>",
      text: "<a></a>",
      stops: "1:1-2 2:2-2",
      mirrors: "1:5-6",
      cursor: 2,
    },
    {
      body: "$1-${2:b}-$1$0",
      after: "x-b-",
      text: "x-b-x",
      stops: "1:0-1 2:2-3",
      mirrors: "1:4-5",
      cursor: 1,
      final: 5,
    },
    {
      body: "${2:b}-${1:a}-$1",
      after: "b-ac-a",
      text: "b-ac-ac",
      stops: "1:2-4 2:0-1",
      mirrors: "1:5-7",
      cursor: 4,
    },
    { body: "${1:x}-$1", after: "x\n-x", text: "x\n-x", stops: "1:0-1", mirrors: "", cursor: null },
    {
      body: "${1:x}-$1",
      after: `${"y".repeat(257)}-x`,
      text: `${"y".repeat(257)}-x`,
      stops: "1:0-257",
      mirrors: "",
      cursor: null,
    },
    {
      body: "${1:x}-$1",
      after: "x-x!",
      text: "x-x!",
      stops: "1:0-1",
      mirrors: "1:2-3",
      cursor: null,
    },
  ])("$body becomes $after", ({ body, after, text, stops, mirrors, cursor, final = null }) => {
    const before = sessionOf(body);
    const edit = applySnippetEdit(before.session, before.text, after);
    // The cursor is set only when a mirror was rewritten, and then it stands behind the typed
    // text. Null means the text stayed as typed.
    expect([edit.text, edit.cursor]).toEqual([text, cursor]);
    expect(edit.session).toMatchObject({ finalStop: final });
    expect([show(edit.session?.stops ?? []), show(edit.session?.mirrors ?? [])]).toEqual([
      stops,
      mirrors,
    ]);
  });

  // Replacing all of "foo" keeps its stop, but "f bar" differs from "foo bar" only by the missing
  // "oo", and there stop 1 is dropped. Index -1 then means that no stop is current. When no stop
  // is left, the session ends with null.
  test.each([
    { body: "${1:foo} ${2:bar}", steps: ["x bar", "xy bar"], stops: "1:0-1 2:3-6", index: 0 },
    { body: "${1:foo} ${2:bar}", steps: ["f bar"], stops: "2:2-5", index: -1 },
    { body: "${1:outer ${2:inner}}", steps: ["z"], stops: "1:0-1 2:0-1", index: 0 },
    { body: "${1:foo}", steps: ["f"], stops: null, index: null },
  ])("$body through $steps", ({ body, steps, stops, index }) => {
    let { text, session }: { text: string; session: SnippetSession | null } = sessionOf(body);
    for (const after of steps) {
      session = session && adjustSnippetSession(session, text, after);
      // Each step is compared with the text just before it, so the text has to move on together
      // with the session.
      text = after;
    }
    expect([session && show(session.stops), session?.index ?? null]).toEqual([stops, index]);
  });

  test("moves from stop to stop and ends at the final position", () => {
    // With offset 10, stop 2 covers 10 to 13, stop 1 covers 14 to 17 and the final position is 18.
    // The session begins at stop 1, so there is nothing to go back to.
    const { session } = sessionOf("${2:two} ${1:one} $0", 10);
    expect(retreatSnippetSession(session)).toBeNull();
    const second = advanceSnippetSession(session);
    expect([second.selectStart, second.selectEnd]).toEqual([10, 13]);
    const back = second.session && retreatSnippetSession(second.session);
    expect([back?.selectStart, back?.selectEnd]).toEqual([14, 17]);
    // Moving on from the last stop ends the session and leaves an empty selection at the final
    // position.
    expect(second.session && advanceSnippetSession(second.session)).toEqual({
      session: null,
      selectStart: 18,
      selectEnd: 18,
    });
  });

  test("snippets with too many stops get none", () => {
    const stops = (count: number) => Array.from({ length: count }, (_, i) => `$${i + 1}`).join("");
    expect(snippetSessionAt(expandSnippet(stops(100)), 0)).not.toBeNull();
    expect(snippetSessionAt(expandSnippet(stops(101)), 0)).toBeNull();
    // One stop with 501 mirrors is refused too, so repeated places are limited as well as distinct
    // stops.
    expect(snippetSessionAt(expandSnippet("$1".repeat(502)), 0)).toBeNull();
    // A final position alone needs no session.
    expect(snippetSessionAt(expandSnippet("a$0"), 0)).toBeNull();
  });

  // The index counts from 0 and the display from 1. The next number stops at the total, and index
  // -1 shows 1 for both current and next.
  test.each([
    [0, 3, { current: 1, next: 2, total: 3, isLast: false }],
    [2, 3, { current: 3, next: 3, total: 3, isLast: true }],
    [-1, 3, { current: 1, next: 1, total: 3, isLast: false }],
  ])("progress at %d of %d", (index, total, expected) => {
    expect(snippetProgress(index, total)).toEqual(expected);
  });
});
