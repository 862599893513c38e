/** The cookies by which a site knows its visitors. */
import type { IncomingHttpHeaders } from "node:http";
import { KUKI_SESI } from "../runtime/permintaan-lingkungan.ts";

export interface KukiSitus {
  sesi: string;
  /** What the visitor has seen of his forms. */
  tahap: string;
}

/** Nearly all visitors know a site by one address. */
let terakhir: { depan?: string | string[]; kuki: KukiSitus } = { kuki: { sesi: "", tahap: "" } };

/** Much longer than anything is kept for a visitor: without his cookie, the form that he has open is refused. */
const UMUR_KUKI_DETIK = 365 * 24 * 60 * 60;

/**
 * Browsers send a cookie to all sites of a device, whatever their port is: each has its own names. What counts is the
 * port that the browser knows. Behind a proxy the site's own one may be another after each start.
 */
export function kukiSitus({
  host = "",
  "x-forwarded-host": depan = host,
}: IncomingHttpHeaders): KukiSitus {
  if (terakhir.depan === depan) return terakhir.kuki;
  const [, port = ""] = /(:\d+)$/.exec(String(depan)) ?? [];
  const sesi = KUKI_SESI + port.replace(":", "_");
  const kuki = { sesi, tahap: `${sesi}_formulir` };
  terakhir = { depan, kuki };
  return kuki;
}

export function susunKuki(nama: string, nilai: string, aman: boolean): string {
  const kuki = `${nama}=${nilai}; Path=/; Max-Age=${UMUR_KUKI_DETIK}; SameSite=Lax; HttpOnly`;
  return aman ? `${kuki}; Secure` : kuki;
}
