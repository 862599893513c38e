/** Answers for `node:url` inside the app: file URLs and absolute POSIX paths, one into the other. */

export interface UrlBerkas {
  href: string;
  pathname: string;
  protocol: "file:";
  toString(): string;
}

const SKEMA = "file://";

class KesalahanUrl extends TypeError {
  readonly code: string;
  constructor(code: string, pesan: string) {
    super(pesan);
    this.code = code;
  }
}

export function fileURLToPath(url: string | { href: string }): string {
  const teks = typeof url === "string" ? url : url.href;
  if (!teks.startsWith(SKEMA)) {
    throw new KesalahanUrl("ERR_INVALID_URL_SCHEME", "URL harus berskema file:");
  }
  const sisa = teks.slice(SKEMA.length);
  const garis = sisa.indexOf("/");
  const host = garis < 0 ? sisa : sisa.slice(0, garis);
  if (host !== "" && host !== "localhost") {
    throw new KesalahanUrl(
      "ERR_INVALID_FILE_URL_HOST",
      "URL file: host harus kosong atau localhost",
    );
  }
  const jalur = (garis < 0 ? "/" : sisa.slice(garis)).split("?")[0].split("#")[0];
  if (/%2f/i.test(jalur)) {
    throw new KesalahanUrl("ERR_INVALID_FILE_URL_PATH", "URL file: mengandung %2F");
  }
  return decodeURIComponent(jalur);
}

export function pathToFileURL(jalur: string): UrlBerkas {
  const pathname = (jalur.startsWith("/") ? jalur : `/${jalur}`)
    .split("/")
    .map((segmen) => encodeURIComponent(segmen).replace(/%40/g, "@").replace(/%3A/g, ":"))
    .join("/");
  const href = SKEMA + pathname;
  return { href, pathname, protocol: "file:", toString: () => href };
}

export default { fileURLToPath, pathToFileURL };
