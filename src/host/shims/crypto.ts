/**
 * Answers for `node:crypto` inside the app: SHA-1 and SHA-256, computed at once, since the
 * browser's own hashing only answers asynchronously.
 */
import { bytesToBase64 } from "../../platform/base64.ts";

export interface Hash {
  update(data: string | Uint8Array): Hash;
  digest(): Uint8Array;
  digest(bentuk: "hex" | "base64"): string;
}

type Ringkas = (kata: Uint32Array, keadaan: Uint32Array) => void;

interface Algoritma {
  awal: readonly number[];
  ringkas: Ringkas;
}

const BYTE_BLOK = 64;
/** Made for the first text that needs them, which takes a phone a while. */
let k256: Uint32Array | null = null;

const ALGORITMA = new Map<string, Algoritma>([
  [
    "sha1",
    { awal: [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0], ringkas: ringkasSha1 },
  ],
  [
    "sha256",
    {
      awal: [
        0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab,
        0x5be0cd19,
      ],
      ringkas: ringkasSha256,
    },
  ],
]);

export function createHash(nama: string): Hash {
  const algoritma = ALGORITMA.get(nama.toLowerCase());
  if (!algoritma) throw new Error(`Algoritma hash tidak didukung di IDE: ${nama}`);
  const bagian: Uint8Array[] = [];
  function digest(): Uint8Array;
  function digest(bentuk: "hex" | "base64"): string;
  function digest(bentuk?: "hex" | "base64"): Uint8Array | string {
    const byte = hitung(bagian, algoritma as Algoritma);
    if (bentuk === "hex") return Array.from(byte, (b) => b.toString(16).padStart(2, "0")).join("");
    if (bentuk === "base64") return bytesToBase64(byte);
    return byte;
  }
  const hash: Hash = {
    update(data) {
      bagian.push(typeof data === "string" ? new TextEncoder().encode(data) : data.slice());
      return hash;
    },
    digest,
  };
  return hash;
}

/** The message, one 1 bit, zeros, and the length in bits fill whole blocks of 64 bytes. */
function hitung(bagian: readonly Uint8Array[], { awal, ringkas }: Algoritma): Uint8Array {
  const panjang = bagian.reduce((n, b) => n + b.length, 0);
  const isi = new Uint8Array(Math.ceil((panjang + 9) / BYTE_BLOK) * BYTE_BLOK);
  let letak = 0;
  for (const b of bagian) {
    isi.set(b, letak);
    letak += b.length;
  }
  isi[panjang] = 0x80;
  const lihat = new DataView(isi.buffer);
  lihat.setUint32(isi.length - 8, Math.floor(panjang / 0x20000000));
  lihat.setUint32(isi.length - 4, panjang << 3);

  const keadaan = Uint32Array.from(awal);
  const kata = new Uint32Array(80);
  for (let blok = 0; blok < isi.length; blok += BYTE_BLOK) {
    for (let i = 0; i < 16; i++) kata[i] = lihat.getUint32(blok + i * 4);
    ringkas(kata, keadaan);
  }
  const hasil = new Uint8Array(keadaan.length * 4);
  const tulis = new DataView(hasil.buffer);
  for (const [i, nilai] of keadaan.entries()) tulis.setUint32(i * 4, nilai);
  return hasil;
}

const putarKiri = (x: number, n: number): number => (x << n) | (x >>> (32 - n));
const putarKanan = (x: number, n: number): number => (x >>> n) | (x << (32 - n));

function ringkasSha1(w: Uint32Array, h: Uint32Array): void {
  for (let i = 16; i < 80; i++) w[i] = putarKiri(w[i - 3] ^ w[i - 8] ^ w[i - 14] ^ w[i - 16], 1);
  let [a, b, c, d, e] = h;
  for (let i = 0; i < 80; i++) {
    const f =
      i < 20 ? (b & c) | (~b & d) : i < 40 || i >= 60 ? b ^ c ^ d : (b & c) | (b & d) | (c & d);
    const k = i < 20 ? 0x5a827999 : i < 40 ? 0x6ed9eba1 : i < 60 ? 0x8f1bbcdc : 0xca62c1d6;
    const t = (putarKiri(a, 5) + f + e + k + w[i]) | 0;
    e = d;
    d = c;
    c = putarKiri(b, 30);
    b = a;
    a = t;
  }
  tambahkan(h, [a, b, c, d, e]);
}

function ringkasSha256(w: Uint32Array, keadaan: Uint32Array): void {
  k256 ??= konstantaSha256();
  for (let i = 16; i < 64; i++) {
    const s0 = putarKanan(w[i - 15], 7) ^ putarKanan(w[i - 15], 18) ^ (w[i - 15] >>> 3);
    const s1 = putarKanan(w[i - 2], 17) ^ putarKanan(w[i - 2], 19) ^ (w[i - 2] >>> 10);
    w[i] = w[i - 16] + s0 + w[i - 7] + s1;
  }
  let [a, b, c, d, e, f, g, h] = keadaan;
  for (let i = 0; i < 64; i++) {
    const s1 = putarKanan(e, 6) ^ putarKanan(e, 11) ^ putarKanan(e, 25);
    const t1 = (h + s1 + ((e & f) ^ (~e & g)) + k256[i] + w[i]) | 0;
    const s0 = putarKanan(a, 2) ^ putarKanan(a, 13) ^ putarKanan(a, 22);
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
  tambahkan(keadaan, [a, b, c, d, e, f, g, h]);
}

function tambahkan(keadaan: Uint32Array, nilai: readonly number[]): void {
  nilai.forEach((n, i) => {
    keadaan[i] += n;
  });
}

/** The first 32 fraction bits of the cube roots of the first 64 primes. */
function konstantaSha256(): Uint32Array {
  const hasil = new Uint32Array(64);
  for (let n = 2, i = 0; i < 64; n++) {
    let prima = true;
    for (let p = 2; p * p <= n; p++) if (n % p === 0) prima = false;
    if (prima) hasil[i++] = (Math.cbrt(n) % 1) * 0x100000000;
  }
  return hasil;
}

export default { createHash };
