/** What browsers are told to be strict about. */
import type { OutgoingHttpHeaders } from "node:http";
import type { VariabelProses } from "../konfigurasi/env.ts";
import { KesalahanServer } from "./pendengar.ts";

/** As strict as the preview, which knows no site, and beside that the site's own addresses. */
const CSP_BAWAAN =
  "default-src 'self'; img-src 'self' data: blob:; media-src 'self' data: blob:; style-src 'self' 'unsafe-inline' data:; script-src 'self' 'unsafe-inline' data:; font-src 'self' data:; connect-src 'self'; frame-src 'self'; object-src 'none'; form-action 'self'; base-uri 'none'";

/** `KWG_CSP` takes the place of the usual policy. */
export function resolusiCsp({ KWG_CSP }: VariabelProses): string {
  const csp = KWG_CSP?.trim();
  if (!csp) return CSP_BAWAAN;
  if (/^[\x20-\x7e]*$/.test(csp)) return csp;
  throw new KesalahanServer(
    "KWG_CSP hanya boleh memuat huruf, angka, dan tanda baca ASCII dalam satu baris.",
  );
}

/** Of every answer. */
export function headerSitus(env: VariabelProses): OutgoingHttpHeaders {
  return { "content-security-policy": resolusiCsp(env), "x-content-type-options": "nosniff" };
}
