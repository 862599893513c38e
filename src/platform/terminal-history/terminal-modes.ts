/**
 * Which modes a terminal is in after a stretch of output: alternate screen, application cursor keys,
 * mouse, hidden cursor. A full-screen program sets them once, when it starts.
 */

const ESC = 0x1b;
const RESET = "c";
/** Longer ones set no mode. */
const MAX_SEQUENCE_BYTES = 64;
const MODE_SEQUENCE = /^\[\?([\d;]+)([hl])$/;
/** Line wrapping and the cursor are on in a new terminal, every other mode is off. */
const ON_AT_START = new Set(["7", "25"]);

/** Modes that are one in the emulator: the alternate screen, what the mouse reports, and how. */
const SAME = [
  ["47", "1047", "1049"],
  ["9", "1000", "1002", "1003"],
  ["1006", "1016"],
];

export class TerminalModes {
  /** Modes that are not as in a new terminal, with the letter that made them so; the last change last. */
  private readonly changed: Map<string, string>;
  /** A sequence whose end is still to come. */
  private unfinished: string;

  constructor(from?: TerminalModes) {
    this.changed = new Map(from?.changed);
    this.unfinished = from?.unfinished ?? "";
  }

  /** Takes the next bytes of the output. Costs little more than a search for each ESC. */
  feed(bytes: Uint8Array): void {
    let start = 0;
    if (this.unfinished !== "") start = this.readSequence(bytes, 0);
    for (let at = bytes.indexOf(ESC, start); at >= 0; at = bytes.indexOf(ESC, start)) {
      start = this.readSequence(bytes, at);
    }
  }

  /** Brings a new terminal to where the output has left this one. */
  toSequence(): string {
    const modes = Array.from(this.changed, ([mode, letter]) => `\x1b[?${mode}${letter}`);
    return modes.join("") + this.unfinished;
  }

  /** Brings the terminal from where the output has left it back to the modes of a new one. */
  toUndoSequence(): string {
    const undone = Array.from(
      this.changed,
      ([mode, letter]) => `\x1b[?${mode}${letter === "h" ? "l" : "h"}`,
    );
    return undone.reverse().join("");
  }

  /** Returns the index behind what it has read. */
  private readSequence(bytes: Uint8Array, start: number): number {
    let sequence = this.unfinished;
    this.unfinished = "";
    for (let at = start; at < bytes.length; at++) {
      const byte = bytes[at] ?? 0;
      if (byte === ESC && sequence !== "") return at;
      sequence += String.fromCharCode(byte);
      if (isLast(byte, sequence.length)) {
        this.apply(sequence.slice(1));
        return at + 1;
      }
    }
    this.unfinished = sequence;
    return bytes.length;
  }

  private apply(sequence: string): void {
    if (sequence === RESET) this.changed.clear();
    const [, modes, letter] = MODE_SEQUENCE.exec(sequence) ?? [];
    if (!modes || !letter) return;
    for (const mode of modes.split(";")) {
      for (const other of SAME.find((one) => one.includes(mode)) ?? [mode]) {
        this.changed.delete(other);
      }
      if ((letter === "h") !== ON_AT_START.has(mode)) this.changed.set(mode, letter);
    }
  }
}

/** ESC, "[", and the parameters up to "?" go on. */
function isLast(byte: number, length: number): boolean {
  if (length === 1) return false;
  if (length === 2) return byte !== 0x5b;
  return byte > 0x3f || length > MAX_SEQUENCE_BYTES;
}
