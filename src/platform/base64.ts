/** Bytes as base64 text, the form in which they travel in messages and in addresses of data. */

/** Characters that one call takes as arguments without filling the stack. */
const SLICE = 8192;

export function bytesToBase64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += SLICE) {
    // Spreading the bytes into arguments would take ten times as long.
    binary += Reflect.apply(String.fromCharCode, null, bytes.subarray(start, start + SLICE));
  }
  return btoa(binary);
}

/** Of the text's UTF-8 bytes; half of a surrogate pair becomes U+FFFD. */
export function textToBase64(text: string): string {
  return bytesToBase64(new TextEncoder().encode(text));
}

/** White space is skipped. Throws when the rest is no base64. */
export function base64ToBytes(base64: string): Uint8Array {
  const text = base64.replace(/\s+/g, "");
  if (text.length % 4 !== 0 || /[^A-Za-z0-9+/=]/.test(text)) {
    throw new Error("Data base64 terminal tidak valid");
  }
  const padding = text.endsWith("==") ? 2 : text.endsWith("=") ? 1 : 0;
  // "=" inside a group stands for zero bits.
  const binary = atob(text.replace(/=/g, "A"));
  const bytes = new Uint8Array(binary.length - padding);
  for (let i = 0; i < bytes.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes;
}
