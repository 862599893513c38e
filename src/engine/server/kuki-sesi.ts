/** The cookies by which a site knows its visitors. */
import type { IncomingHttpHeaders } from "node:http";
import { KUKI_SESI } from "../runtime/permintaan-lingkungan.ts";

/** Much longer than anything is kept for a visitor: without his cookie, the form that he has open is refused. */
const UMUR_KUKI_DETIK = 365 * 24 * 60 * 60;

/**
 * Browsers send a cookie to all sites of a device, whatever their port is: each has its own name. What counts is the
 * port that the browser knows. Behind a proxy the site's own one may be another after each start.
 */
export function namaKukiSesi({
  host,
  "x-forwarded-host": depan = host,
}: IncomingHttpHeaders): string {
  return KUKI_SESI + (/:\d+$/.exec(String(depan))?.[0].replace(":", "_") ?? "");
}

/** Of the cookie in which his browser keeps when it has shown the last answer to a form. */
export function namaKukiDilihat(headers: IncomingHttpHeaders): string {
  return `${namaKukiSesi(headers)}_dilihat`;
}

export function susunKuki(nama: string, nilai: string, aman: boolean): string {
  const kuki = `${nama}=${nilai}; Path=/; Max-Age=${UMUR_KUKI_DETIK}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
