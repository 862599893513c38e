/** UTF-8 as files have it: what is not strict UTF-8 text is binary. */

const strict = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true });

/** Null when the bytes are no strict UTF-8 or hold a NUL. A byte-order mark stays in the text. */
export function decodeUtf8Strict(bytes: Uint8Array): string | null {
  if (bytes.includes(0)) return null;
  try {
    return strict.decode(bytes);
  } catch {
    return null;
  }
}

/** The number of bytes that the text takes in UTF-8; half of a surrogate pair counts 3. */
export function utf8ByteLength(text: string): number {
  let bytes = text.length;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    if (unit < 0x80) continue;
    if (unit < 0x800) {
      bytes += 1;
    } else {
      bytes += 2;
      if (isHighSurrogate(unit) && isLowSurrogate(text.charCodeAt(i + 1))) i++;
    }
  }
  return bytes;
}

function isHighSurrogate(unit: number): boolean {
  return unit >= 0xd800 && unit <= 0xdbff;
}

function isLowSurrogate(unit: number): boolean {
  return unit >= 0xdc00 && unit <= 0xdfff;
}
