/**
 * Joins a terminal's output. A pseudo-terminal hands it out by a few bytes at a time, and each piece
 * costs the page more than its bytes do. After a pause the first piece goes on at once, so typed text
 * echoes without delay.
 */
const GATHER_MS = 4;

export class OutputGatherer {
  private readonly pass: (bytes: Buffer) => void;
  private readonly maxBytes: number;
  private pieces: Buffer[] = [];
  private size = 0;
  private timer: ReturnType<typeof setTimeout> | null = null;

  /** `pass` gets at most `maxBytes` at a time. */
  constructor(maxBytes: number, pass: (bytes: Buffer) => void) {
    this.maxBytes = maxBytes;
    this.pass = pass;
  }

  add(bytes: Buffer): void {
    if (this.size + bytes.length > this.maxBytes) this.flush();
    this.pieces.push(bytes);
    this.size += bytes.length;
    if (this.timer === null) this.flushAndWait();
  }

  flush(): void {
    const bytes = Buffer.concat(this.pieces, this.size);
    this.pieces = [];
    this.size = 0;
    for (let start = 0; start < bytes.length; start += this.maxBytes) {
      this.pass(bytes.subarray(start, start + this.maxBytes));
    }
  }

  private flushAndWait(): void {
    const isQuiet = this.size === 0;
    this.flush();
    this.timer = isQuiet ? null : setTimeout(() => this.flushAndWait(), GATHER_MS);
  }
}
