/**
 * Watches a session's output for the two sequences with which a program erases the scrollback: full
 * reset (ESC c) and erase of the saved lines (ESC [ 3 J).
 */

export interface PurgePoint {
  /** Position of the sequence's last byte in the chunk. */
  endIndex: number;
  sequence: Uint8Array;
}

type ScannerState = "ground" | "esc" | "esc-intermediate" | "csi" | "string" | "string-esc";

const ESC = 0x1b;
const BEL = 0x07;
const BACKSLASH = 0x5c;
const BRACKET = 0x5b;
const OSC = 0x5d;
/** "]", "P", "X", "^" and "_" open a control string. */
const STRING_OPENERS = new Set([OSC, 0x50, 0x58, 0x5e, 0x5f]);
const SMALL_C = 0x63;
const CAPITAL_J = 0x4a;
const MAX_PARAMETER_CHARS = 32;
const MAX_SEQUENCE_BYTES = 128;
const ERASE_SAVED_LINES = [ESC, BRACKET, 0x33, CAPITAL_J];

export class ScrollbackPurgeScanner {
  private state: ScannerState = "ground";
  /** The byte that opened the current control string. */
  private stringKind = 0;
  private csiParams = "";
  /** The current sequence from its ESC on; one byte more than allowed tells that it is too long. */
  private sequence: number[] = [];

  /** Scans the next bytes of the stream, each once; returns the last purge point among them. */
  feed(chunk: Uint8Array): PurgePoint | null {
    let purge: PurgePoint | null = null;
    for (let i = 0; i < chunk.length; i++) {
      if (this.state === "ground") {
        i = chunk.indexOf(ESC, i);
        if (i < 0) break;
        this.begin();
        continue;
      }
      const sequence = this.step(chunk[i] ?? 0);
      if (sequence) purge = { endIndex: i, sequence: Uint8Array.from(sequence) };
    }
    return purge;
  }

  private begin(): void {
    this.sequence = [ESC];
    this.state = "esc";
  }

  /** Returns the sequence that the byte completes when it is a purging one. */
  private step(byte: number): number[] | null {
    switch (this.state) {
      case "esc":
        return this.afterEscape(byte);
      case "csi":
        return this.inCsi(byte);
      case "esc-intermediate":
        if (!isIntermediate(byte)) this.state = "ground";
        return null;
      case "string":
        if (byte === ESC) this.state = "string-esc";
        else if (byte === BEL && this.stringKind === OSC) this.state = "ground";
        return null;
      case "string-esc":
        if (byte === BACKSLASH) {
          this.state = "ground";
          return null;
        }
        // The string is over without its terminator, and its ESC begins a new sequence.
        this.begin();
        return this.afterEscape(byte);
      default:
        return null;
    }
  }

  private afterEscape(byte: number): number[] | null {
    this.sequence.push(byte);
    if (byte === BRACKET) {
      this.csiParams = "";
      this.state = "csi";
    } else if (STRING_OPENERS.has(byte)) {
      this.stringKind = byte;
      this.state = "string";
    } else {
      this.state = isIntermediate(byte) ? "esc-intermediate" : "ground";
      if (byte === SMALL_C) return this.sequence;
    }
    return null;
  }

  private inCsi(byte: number): number[] | null {
    if (this.sequence.length <= MAX_SEQUENCE_BYTES) this.sequence.push(byte);
    if (byte >= 0x30 && byte <= 0x3f) {
      if (this.csiParams.length < MAX_PARAMETER_CHARS) this.csiParams += String.fromCharCode(byte);
      return null;
    }
    if (isIntermediate(byte)) return null;
    this.state = "ground";
    if (byte !== CAPITAL_J || this.csiParams.split(";", 1)[0] !== "3") return null;
    return this.sequence.length <= MAX_SEQUENCE_BYTES ? this.sequence : ERASE_SAVED_LINES;
  }
}

function isIntermediate(byte: number): boolean {
  return byte >= 0x20 && byte <= 0x2f;
}
