/**
 * The contents of many files in one piece, as the device host sends them to whoever goes through a whole
 * project: a line with the length of each, then all bytes one after the other.
 */

/** Null is a file that cannot be read. */
export function packFiles(files: readonly (Uint8Array | null)[]): Uint8Array<ArrayBuffer> {
  const lengths = JSON.stringify(files.map((bytes) => bytes?.length ?? null));
  const head = new TextEncoder().encode(`${lengths}\n`);
  const packed = new Uint8Array(files.reduce((sum, f) => sum + (f?.length ?? 0), head.length));
  packed.set(head);
  let end = head.length;
  for (const bytes of files) {
    if (!bytes) continue;
    packed.set(bytes, end);
    end += bytes.length;
  }
  return packed;
}

export function unpackFiles(packed: Uint8Array<ArrayBuffer>): (Uint8Array<ArrayBuffer> | null)[] {
  let start = packed.indexOf(LINE_BREAK) + 1;
  const lengths: (number | null)[] = JSON.parse(
    new TextDecoder().decode(packed.subarray(0, start)),
  );
  return lengths.map((length) => {
    if (length === null) return null;
    start += length;
    return packed.subarray(start - length, start);
  });
}

const LINE_BREAK = 10;
