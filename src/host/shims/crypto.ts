/** Answers for `node:crypto` inside the app: SHA-1 and SHA-256. */
import { sha1 } from "@noble/hashes/legacy.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import { bytesToBase64 } from "../../platform/base64.ts";

export interface Hash {
  update(data: string | Uint8Array): Hash;
  digest(): Uint8Array;
  digest(bentuk: "hex" | "base64"): string;
}

const ALGORITMA = new Map([
  ["sha1", sha1],
  ["sha256", sha256],
]);

export function createHash(nama: string): Hash {
  const algoritma = ALGORITMA.get(nama.toLowerCase());
  if (!algoritma) throw new Error(`Algoritma hash tidak didukung di IDE: ${nama}`);
  const hitungan = algoritma.create();
  function digest(): Uint8Array;
  function digest(bentuk: "hex" | "base64"): string;
  function digest(bentuk?: "hex" | "base64"): Uint8Array | string {
    const byte = hitungan.digest();
    if (bentuk === "hex") return bytesToHex(byte);
    if (bentuk === "base64") return bytesToBase64(byte);
    return byte;
  }
  const hash: Hash = {
    update(data) {
      hitungan.update(typeof data === "string" ? new TextEncoder().encode(data) : data);
      return hash;
    },
    digest,
  };
  return hash;
}

export default { createHash };
