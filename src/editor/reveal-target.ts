/** A wish to show a place in the code; the editor carries it out. */

export interface RevealTarget {
  readonly path: string;
  /** Lines and columns count from 1. Null asks only that the file be shown. */
  readonly line: number | null;
  readonly column: number | null;
  /** Just past the end of what is selected on the line. */
  readonly endColumn: number | null;
  /** Tells a repeated wish from a redraw. */
  readonly nonce: number;
  /** False leaves the focus where it is: in the search field, in the list of problems. */
  readonly focus: boolean;
}

export interface RevealPlace {
  line?: number | null;
  column?: number | null;
  endColumn?: number | null;
  nonce?: number;
  focus?: boolean;
}

let nextNonce = 1;

/** Takes what makes sense of the place: an end without a column, or a column without a line, is dropped. */
export function createRevealTarget(path: string, place: RevealPlace = {}): RevealTarget {
  if (path === "") throw new TypeError("createRevealTarget: path tidak boleh kosong");
  const line = positive(place.line);
  const column = line === null ? null : positive(place.column);
  const end = column === null ? null : positive(place.endColumn);
  return {
    path,
    line,
    column,
    endColumn: column !== null && end !== null && end > column ? end : null,
    nonce: takeNonce(place.nonce),
    focus: place.focus ?? true,
  };
}

function positive(value: number | null | undefined): number | null {
  return Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : null;
}

function takeNonce(given: number | undefined): number {
  if (given === undefined || !Number.isSafeInteger(given)) return nextNonce++;
  nextNonce = Math.max(nextNonce, given + 1);
  return given;
}
