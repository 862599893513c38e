/**
 * Serves the built app. Every path that names no file is one of the app's screens. Each start of the host has an
 * address of its own, so whatever browsers kept from here would never be of use again.
 */
import { createReadStream, realpathSync, statSync } from "node:fs";
import type { OutgoingHttpHeaders, ServerResponse } from "node:http";
import { extname, join } from "node:path";
import { pipeline } from "node:stream";

const TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".map": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".ttf": "font/ttf",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
  ".webmanifest": "application/manifest+json",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
};

/** `headersOfPage` adds what only pages get. */
export function serveAppFile(
  root: string,
  urlPath: string,
  response: ServerResponse,
  headersOfPage: () => OutgoingHttpHeaders,
): void {
  const file = findFile(root, urlPath) ?? findFile(root, "/index.html");
  if (file === null) {
    response.writeHead(404, { "Content-Type": TYPES[".txt"] });
    response.end("Aplikasi belum dibangun. Jalankan «npm start».\n");
    return;
  }
  const isPage = file.endsWith(".html");
  response.writeHead(200, {
    "Content-Type": TYPES[extname(file)] ?? "application/octet-stream",
    "Content-Length": statSync(file).size,
    "Cache-Control": "no-store",
    "X-Content-Type-Options": "nosniff",
    "Referrer-Policy": "no-referrer",
    ...(isPage && {
      // No other page may hold this one, or it could send messages to the terminal in it.
      "X-Frame-Options": "DENY",
      "Cross-Origin-Opener-Policy": "same-origin",
      ...headersOfPage(),
    }),
  });
  // Closes the file, too, when the browser breaks off.
  pipeline(createReadStream(file), response, () => {});
}

function findFile(root: string, urlPath: string): string | null {
  try {
    const place = realpathSync(root);
    const file = realpathSync(join(place, decodeURIComponent(urlPath)));
    return file.startsWith(`${place}/`) && statSync(file).isFile() ? file : null;
  } catch {
    return null;
  }
}
