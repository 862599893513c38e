/**
 * SHA-1 and SHA-256, computed at once: the browser's own hashing only answers later, and not at every
 * address.
 */

export type DigestName = "sha1" | "sha256";

type Compress = (words: Uint32Array, state: Uint32Array) => void;

const BLOCK_BYTES = 64;
const START = {
  sha1: [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0],
  sha256: [
    0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19,
  ],
};
const COMPRESS: Record<DigestName, Compress> = { sha1: compressSha1, sha256: compressSha256 };
/** Made for the first text that needs them, which takes a phone a while. */
let roots: Uint32Array | null = null;

/** The message, one 1 bit, zeros, and the length in bits fill whole blocks of 64 bytes. */
export function digest(name: DigestName, parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  const message = new Uint8Array(Math.ceil((length + 9) / BLOCK_BYTES) * BLOCK_BYTES);
  let end = 0;
  for (const part of parts) {
    message.set(part, end);
    end += part.length;
  }
  message[length] = 0x80;
  const view = new DataView(message.buffer);
  view.setUint32(message.length - 8, Math.floor(length / 0x20000000));
  view.setUint32(message.length - 4, length << 3);

  const state = Uint32Array.from(START[name]);
  const words = new Uint32Array(80);
  for (let block = 0; block < message.length; block += BLOCK_BYTES) {
    for (let i = 0; i < 16; i++) words[i] = view.getUint32(block + i * 4);
    COMPRESS[name](words, state);
  }
  const result = new Uint8Array(state.length * 4);
  const output = new DataView(result.buffer);
  for (const [i, value] of state.entries()) output.setUint32(i * 4, value);
  return result;
}

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

const rotateLeft = (x: number, n: number): number => (x << n) | (x >>> (32 - n));
const rotateRight = (x: number, n: number): number => (x >>> n) | (x << (32 - n));

function compressSha1(w: Uint32Array, state: Uint32Array): void {
  for (let i = 16; i < 80; i++) w[i] = rotateLeft(w[i - 3] ^ w[i - 8] ^ w[i - 14] ^ w[i - 16], 1);
  let [a, b, c, d, e] = state;
  for (let i = 0; i < 80; i++) {
    const f =
      i < 20 ? (b & c) | (~b & d) : i < 40 || i >= 60 ? b ^ c ^ d : (b & c) | (b & d) | (c & d);
    const k = i < 20 ? 0x5a827999 : i < 40 ? 0x6ed9eba1 : i < 60 ? 0x8f1bbcdc : 0xca62c1d6;
    const t = (rotateLeft(a, 5) + f + e + k + w[i]) | 0;
    e = d;
    d = c;
    c = rotateLeft(b, 30);
    b = a;
    a = t;
  }
  add(state, [a, b, c, d, e]);
}

function compressSha256(w: Uint32Array, state: Uint32Array): void {
  roots ??= rootsOfPrimes();
  for (let i = 16; i < 64; i++) {
    const s0 = rotateRight(w[i - 15], 7) ^ rotateRight(w[i - 15], 18) ^ (w[i - 15] >>> 3);
    const s1 = rotateRight(w[i - 2], 17) ^ rotateRight(w[i - 2], 19) ^ (w[i - 2] >>> 10);
    w[i] = w[i - 16] + s0 + w[i - 7] + s1;
  }
  let [a, b, c, d, e, f, g, h] = state;
  for (let i = 0; i < 64; i++) {
    const s1 = rotateRight(e, 6) ^ rotateRight(e, 11) ^ rotateRight(e, 25);
    const t1 = (h + s1 + ((e & f) ^ (~e & g)) + roots[i] + w[i]) | 0;
    const s0 = rotateRight(a, 2) ^ rotateRight(a, 13) ^ rotateRight(a, 22);
    const t2 = (s0 + ((a & b) ^ (a & c) ^ (b & c))) | 0;
    h = g;
    g = f;
    f = e;
    e = (d + t1) | 0;
    d = c;
    c = b;
    b = a;
    a = (t1 + t2) | 0;
  }
  add(state, [a, b, c, d, e, f, g, h]);
}

function add(state: Uint32Array, values: readonly number[]): void {
  values.forEach((value, i) => {
    state[i] += value;
  });
}

/** The first 32 fraction bits of the cube roots of the first 64 primes. */
function rootsOfPrimes(): Uint32Array {
  const found = new Uint32Array(64);
  for (let n = 2, i = 0; i < 64; n++) {
    let isPrime = true;
    for (let p = 2; p * p <= n; p++) if (n % p === 0) isPrime = false;
    if (isPrime) found[i++] = (Math.cbrt(n) % 1) * 0x100000000;
  }
  return found;
}
