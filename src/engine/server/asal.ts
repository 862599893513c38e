/**
 * Which requests a site on the developer's own device answers. Every website that is open in the same
 * browser can send requests to it, and must neither read its pages nor send its forms.
 */
import type { IncomingHttpHeaders } from "node:http";
import { isIP } from "node:net";

const PORT_HTTP = 80;
const POLA_HOST = /^(\[[^\]]*\]|[^:]*)(?::(\d+))?$/;
/** These change nothing, and a foreign site cannot read what they bring. */
const METODE_BACA = new Set(["GET", "HEAD"]);

/**
 * Only "localhost" and plain addresses: a foreign site can let its own name point to this device, and
 * its pages would then count as pages of this server.
 */
export function hostSendiri(host: string | undefined, port: number): boolean {
  const [, nama, portTertulis] = POLA_HOST.exec(host ?? "") ?? [];
  if (nama === undefined || Number(portTertulis ?? PORT_HTTP) !== port) return false;
  return nama.toLowerCase() === "localhost" || isIP(nama.replace(/^\[|\]$/g, "")) !== 0;
}

/**
 * Whether the site's own pages have sent the request, or no page at all. Behind a proxy the server may
 * know itself by another name than its visitors do, so what the browser says about it comes first.
 */
export function asalSendiri(metode: string | undefined, header: IncomingHttpHeaders): boolean {
  if (METODE_BACA.has(metode ?? "")) return true;
  const situs = header["sec-fetch-site"];
  if (situs !== undefined) return situs === "same-origin" || situs === "none";
  const { origin } = header;
  if (origin === undefined) return true;
  const host = header["x-forwarded-host"] ?? header.host;
  return /^https?:\/\//.test(origin) && origin.replace(/^https?:\/\//, "") === host;
}

/**
 * What the owner should know about a form that was refused: most proxies name the site as they reach it themselves,
 * unless they are told otherwise. Null when that is not the reason.
 */
export function kekeliruanProxy(header: IncomingHttpHeaders): string | null {
  const { host = "", origin = "" } = header;
  // The browser knows better, and has said that another site sends the form.
  if (header["sec-fetch-site"] !== undefined) return null;
  const [, situs] = /^https?:\/\/([\w.:-]{1,200})$/.exec(origin) ?? [];
  const [, nama = ""] = POLA_HOST.exec(host) ?? [];
  const hanyaDikenalProxy = !nama.includes(".") || isIP(nama) !== 0;
  if (situs === undefined || !hanyaDikenalProxy) return null;
  return `Formulir dari ${situs} ditolak, karena permintaannya ditujukan ke ${host}. Bila ${situs} situs Anda, proxy di depannya harus meneruskan nama itu; di nginx dengan: proxy_set_header Host $host;`;
}
