/**
 * Where in the results the user is. A result's number changes with every text that is written, its place
 * seldom; so the place is what is remembered.
 */
import type { FlatResult } from "./search-panel-model.ts";

export interface ResultPlace {
  path: string;
  start: number;
}

/** The result that stands exactly there; -1 when it is gone or has moved. */
export function indexAtPlace(results: readonly FlatResult[], place: ResultPlace | null): number {
  return results.findIndex(
    ({ path, match }) => path === place?.path && match.start === place.start,
  );
}

/**
 * The first result from the place on; -1 when there is none up to the end. Who puts a ";" at the end of one line
 * after the other ("$" by ";") finds that line's end again, right behind his ";": he wants the next one. `paths` is
 * the files' order.
 */
export function indexFromPlace(
  results: readonly FlatResult[],
  { path, start }: ResultPlace,
  paths: readonly string[],
): number {
  const order = new Map(paths.map((other, i) => [other, i]));
  const rank = order.get(path) ?? 0;
  return results.findIndex((result) =>
    result.path === path
      ? result.match.start >= start && result.match.end > start
      : (order.get(result.path) ?? 0) > rank,
  );
}
