import { expect, test } from "vitest";
import { headingsOf } from "../../../src/screens/docs/document.ts";
import { docById } from "../../../src/screens/docs/documents.ts";
import { type Hit, searchDocs } from "../../../src/screens/docs/search/search-docs.ts";
import { QUESTIONS } from "./questions.ts";

/** "id" and "id#anchor" of the place where a hit leads. */
function placesOf({ docId, blockIndex }: Hit): string[] {
  const doc = docById(docId);
  const above = doc ? headingsOf(doc).filter((heading) => heading.blockIndex <= blockIndex) : [];
  const section = above.findLastIndex(({ level }) => level === 2);
  return [docId, ...above.slice(section).map(({ anchor }) => `${docId}#${anchor}`)];
}

test.each(QUESTIONS)("“%s” leads to %s with one of the first three answers", (question, answer) => {
  const places = searchDocs(question).hits.slice(0, 3).map(placesOf);
  expect(places.flat(), JSON.stringify(places)).toContain(answer);
});

test("three of four questions are answered at once", () => {
  const later = QUESTIONS.filter(([question, answer]) => {
    const [first] = searchDocs(question).hits;
    return !first || !placesOf(first).includes(answer);
  });
  expect(later.length, JSON.stringify(later)).toBeLessThan(QUESTIONS.length / 4);
});
