/** Answers for `node:crypto` inside the app: SHA-1 and SHA-256. */
import { bytesToBase64 } from "../../platform/base64.ts";
import { type DigestName, digest as hitung, toHex } from "../../platform/digest.ts";

export interface Hash {
  update(data: string | Uint8Array): Hash;
  digest(): Uint8Array;
  digest(bentuk: "hex" | "base64"): string;
}

const ALGORITMA = new Map<string, DigestName>([
  ["sha1", "sha1"],
  ["sha256", "sha256"],
]);

export function createHash(nama: string): Hash {
  const algoritma = ALGORITMA.get(nama.toLowerCase());
  if (!algoritma) throw new Error(`Algoritma hash tidak didukung di IDE: ${nama}`);
  const bagian: Uint8Array[] = [];
  function digest(): Uint8Array;
  function digest(bentuk: "hex" | "base64"): string;
  function digest(bentuk?: "hex" | "base64"): Uint8Array | string {
    const byte = hitung(algoritma as DigestName, bagian);
    if (bentuk === "hex") return toHex(byte);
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

export default { createHash };
