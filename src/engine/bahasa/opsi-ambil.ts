/** The options of `jaringan.ambil`, by their Indonesian names too. */
import { bacaOpsi, type NamaOpsi } from "./baca-opsi.ts";

const OPSI: NamaOpsi = new Map([
  ["metode", "method"],
  ["badan", "body"],
  ["header", "headers"],
  ..."method body headers redirect signal mode credentials cache referrer referrerPolicy integrity keepalive priority"
    .split(" ")
    .map((nama): [string, string] => [nama, nama]),
]);
const CONTOH_OPSI =
  'jaringan.ambil(alamat, { metode: "POST", header: { "content-type": "application/json" }, badan: json.ke_teks(data) })';

export function bacaOpsiAmbil(opsi: unknown): RequestInit {
  const dibaca = bacaOpsi(opsi, OPSI, CONTOH_OPSI);
  if (typeof dibaca.method === "string") dibaca.method = dibaca.method.toUpperCase();
  const { method = "GET", body } = dibaca;
  if (body === undefined || body === null) return dibaca;
  if (method === "GET" || method === "HEAD") {
    throw new Error('Badan hanya dapat dikirim dengan metode lain, mis. { metode: "POST", badan }');
  }
  if (Array.isArray(body) || Object.prototype.toString.call(body) === "[object Object]") {
    throw new Error("Badan harus berupa teks: tulis badan: json.ke_teks(data)");
  }
  return dibaca;
}
