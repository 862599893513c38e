/**
 * A record to which only what is new is added: to write all of it again for every change would wear out the
 * device's memory. Its first line holds everything as it was once, each further line what has changed since,
 * behind the number of the line.
 *
 * Additions can overtake each other on their way, and a crash can cut the last one. So they are read in the
 * order of their numbers, as far as none is missing, and a record with a gap is written anew.
 *
 * What a page leaves to the next one: undo steps, earlier versions and console lines are such records, stored within
 * a second and at once when the page is left (`operations/visit.ts`). Tabs, carets and settings are small and written
 * whole. One that is damaged is set aside and named once (`platform/kept-record.ts`).
 */
import { parseJson } from "../../../platform/json.ts";
import { setDamagedAside } from "../../../platform/kept-record.ts";
import { keyValue } from "../../../platform/key-value.ts";

/** Whoever reads a record goes through all of it, so it is written anew when so many lines were added … */
const MAX_LINES = 1500;
/** … or so many UTF-16 units, or a quarter of the first line if that is more. */
const MIN_ADDED = 100_000;

export class GrowingRecord<Change> {
  readonly #key: string;
  readonly #title: string;
  readonly #writeWhole: () => string;
  /** What is on the device tells everything but the next changes. */
  #isTrue = false;
  /** Under way. Changes wait for it, since it would take their place. */
  #renewal: Promise<void> | null = null;
  #waiting: Change[] = [];
  /** Lines behind the first, and their units. */
  #lines = 0;
  #added = 0;
  #maxAdded = MIN_ADDED;

  /** `title` is for the user, and `writeWhole` gives the first line as it has to be now. */
  constructor(key: string, title: string, writeWhole: () => string) {
    this.#key = key;
    this.#title = title;
    this.#writeWhole = writeWhole;
  }

  /**
   * `parseWhole` gives null for a damaged text, and `apply` false for a change that makes no sense. Null without
   * a sound record; rejects when storage cannot be read.
   */
  async read<State>(
    parseWhole: (text: string) => State | null,
    apply: (state: State, change: unknown) => boolean,
  ): Promise<State | null> {
    const text = await keyValue.get(this.#key);
    if (text === null) return null;
    const [whole = "", ...lines] = text.split("\n");
    const state = parseWhole(whole);
    this.#begin(whole);
    if (state !== null) {
      const changes = new Map(lines.map(parseJson).filter(isNumbered));
      while (changes.has(this.#lines) && apply(state, changes.get(this.#lines))) this.#lines++;
    }
    const lost = lines.length - this.#lines;
    this.#added = text.length - whole.length;
    this.#isTrue = state !== null && lost === 0;
    // A crash cuts no more than the last line.
    if (state === null || lost > 1) await setDamagedAside(this.#key, this.#title);
    return state;
  }

  /** Settles when the changes are stored, or could not be: the next ones then bring everything anew. */
  async add(changes: readonly Change[]): Promise<void> {
    if (this.#renewal) {
      this.#waiting.push(...changes);
      return this.#renewal;
    }
    const isLong = this.#lines > MAX_LINES || this.#added > this.#maxAdded;
    if (!this.#isTrue || isLong) return this.#renew();
    if (changes.length === 0) return;
    const lines = changes.map((change) => `\n${JSON.stringify([this.#lines++, change])}`).join("");
    this.#added += lines.length;
    try {
      await keyValue.append(this.#key, lines);
    } catch {
      this.#isTrue = false;
    }
  }

  /** What the record tells is over: the next changes bring everything anew. */
  outdate(): void {
    this.#isTrue = false;
  }

  async remove(): Promise<void> {
    this.outdate();
    this.#waiting = [];
    await keyValue.remove(this.#key).catch(() => {});
  }

  #renew(): Promise<void> {
    const whole = this.#writeWhole();
    this.#isTrue = true;
    this.#renewal = keyValue
      .set(this.#key, whole)
      .then(
        () => this.#begin(whole),
        () => this.outdate(),
      )
      .then(() => {
        this.#renewal = null;
        const changes = this.#waiting.splice(0);
        return changes.length > 0 ? this.add(changes) : undefined;
      });
    return this.#renewal;
  }

  #begin(whole: string): void {
    this.#lines = 0;
    this.#added = 0;
    this.#maxAdded = Math.max(MIN_ADDED, whole.length / 4);
  }
}

function isNumbered(line: unknown): line is [number, unknown] {
  return Array.isArray(line) && typeof line[0] === "number";
}
