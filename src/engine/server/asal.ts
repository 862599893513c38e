/**
 * Which requests a site on the developer's own device answers. Every website that is open in the same
 * browser can send requests to it, and must neither read its pages nor send its forms.
 */
import type { IncomingHttpHeaders } from "node:http";
import { isIP } from "node:net";

const PORT_HTTP = 80;
const POLA_HOST = /^(\[[^\]]*\]|[^:]*)(?::(\d+))?$/;
/** Browsers leave it out of an address, and some proxies put it back. */
const PORT_BAWAAN: Readonly<Record<string, string>> = { http: ":80", https: ":443" };
const POLA_ASAL = /^(https?):\/\/([\w.:[\]-]{1,200})$/;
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
  const [, skema, alamat] = POLA_ASAL.exec(origin) ?? [];
  return alamat !== undefined && (host === alamat || host === alamat + PORT_BAWAAN[skema]);
}

/**
 * Whether the browser says that one of the site's own pages has sent a request that `asalSendiri` lets in. For who has
 * saved nothing, and so can do no more than anybody, that is enough: the token in his form may be that of another name.
 * He gets two when he opens his first two pages at once, and none that stays when his browser takes no cookies.
 */
export function dariHalamanSendiri({
  "sec-fetch-site": situs,
  origin,
}: IncomingHttpHeaders): boolean {
  return situs === undefined ? origin !== undefined : situs === "same-origin";
}

/**
 * What the owner should know about a form that was refused: many proxies name the site as they reach it themselves,
 * or without its port, unless they are told otherwise. Null when that cannot be the reason.
 */
export function kekeliruanProxy(header: IncomingHttpHeaders): string | null {
  // The browser knows better, and has said that another site sends the form.
  if (header["sec-fetch-site"] !== undefined) return null;
  const [, , situs] = POLA_ASAL.exec(header.origin ?? "") ?? [];
  const [host] = /^[\w.:[\]-]{1,200}$/.exec(header.host ?? "") ?? [];
  if (situs === undefined || host === undefined) return null;
  return `Formulir dari ${situs} ditolak, karena permintaannya ditujukan ke ${host}. Bila ${situs} situs Anda, proxy di depannya harus meneruskan nama itu; di nginx dengan: proxy_set_header Host $http_host;`;
}
