// @test browser
import type { AddressInfo } from "node:net";
import { createServer } from "node:net";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { KASUS_PROGRAM } from "../bantuan/kasus-program.ts";
import { type BuiltPage, buildPage } from "./browser.ts";
import type {} from "./pages/program-host.ts";

let halaman: BuiltPage;
let page: Page;
beforeAll(async () => {
  halaman = await buildPage("tests/app/program-host.html");
  page = await halaman.open();
  // The functions on `window` exist only once the page's module has run, so no test may call into
  // the page before this.
  await page.waitForFunction(() => "jalankanDiHalaman" in window);
}, 60_000);
afterAll(() => halaman.close());

// The case goes into the page and its result comes back by value, so both must be plain data. The
// comparison happens here, outside the page.
test.each(KASUS_PROGRAM)("$nama", async (kasus) => {
  expect(await page.evaluate((k) => window.jalankanDiHalaman(k), kasus)).toEqual(kasus.harapan);
});

/** Each way out gives what it got hold of, or throws or rejects. `here` is a server that listens. */
const WAYS_OUT = `onmessage = async ({ ports: [port] }) => {
  const here = "http://127.0.0.1:PORT/";
  const event = (target, good, bad) =>
    new Promise((resolve, reject) => { target[good] = resolve; target[bad] = reject; });
  const script = (code) => URL.createObjectURL(new Blob([code], { type: "text/javascript" }));
  const ways = {
    fetch: () => fetch(here, { mode: "no-cors" }),
    request: () => {
      const request = new XMLHttpRequest();
      request.open("GET", here, false);
      request.send();
    },
    socket: () => event(new WebSocket(here.replace("http", "ws")), "onopen", "onerror"),
    events: () => event(new EventSource(here), "onopen", "onerror"),
    transport: () => new WebTransport(here.replace("http", "https")).ready,
    peer: () => new RTCPeerConnection({ iceServers: [{ urls: "stun:127.0.0.1:PORT" }] }),
    script: () => importScripts(here),
    module: () => import(here),
    thread: () => event(new Worker(here), "onmessage", "onerror"),
    threadInside: async () => {
      const code = "fetch('" + here + "').then(() => postMessage(1), () => postMessage(0))";
      if ((await event(new Worker(script(code)), "onmessage", "onerror")).data === 0) throw 0;
    },
    font: () => new FontFace("a", "url(" + here + ")").load(),
    database: () => event(indexedDB.open("a"), "onsuccess", "onerror"),
    caches: () => caches.open("a"),
    storage: () => localStorage.length,
    files: () => navigator.storage.getDirectory(),
    oldFiles: () => webkitRequestFileSystemSync(0, 1),
    cookies: () => cookieStore.getAll(),
    background: () => navigator.serviceWorker.register(here),
    locks: () => navigator.locks.request("a", () => 1),
    app: () => parent.document,
    opener: () => opener.postMessage("a", "*"),
  };
  const open = [];
  for (const [name, way] of Object.entries(ways)) {
    try { open.push(name + ": " + await way()); } catch {}
  }
  port.postMessage(open);
};`;

// Two checks complete each other. The script posts the names of the ways that gave something, so
// an empty list means that each one threw or rejected. The server counts connections, which also
// catches a request that got out and then failed: a `fetch` whose socket is destroyed rejects and
// is missing from the list, yet `visitors` would be 1.
test("no way leads out of the thread of a program", async () => {
  let visitors = 0;
  const server = createServer((socket) => {
    visitors++;
    // Hanging up at once makes a request that got here fail instead of waiting for an answer.
    socket.destroy();
  });
  // Port 0 lets the system choose a free port, which `address()` knows only once the server
  // listens.
  await new Promise<void>((listening) => server.listen(0, "127.0.0.1", listening));
  const { port } = server.address() as AddressInfo;
  // The placeholder stands both in `here` and in the address for `peer`. The match heeds case, so
  // the variable `port` is left alone.
  const script = WAYS_OUT.replaceAll("PORT", String(port));
  expect(await page.evaluate((text) => window.runInThread(text), script)).toEqual([]);
  expect(visitors).toBe(0);
  server.close();
});

test("a program finds neither the network nor storage, however it asks", async () => {
  // The program gets `Function` from an array and the global object from that, without naming
  // either. `found` keeps the names that exist there: if `fetch` were left, the result would be
  // `["fetch"]`.
  const berkas = {
    "utama.indo": `js_asli {
  const all = [].constructor.constructor("return globalThis")();
  const names = "fetch XMLHttpRequest WebSocket Worker importScripts indexedDB postMessage navigator";
  var found = names.split(" ").filter((name) => name in all);
}
kembalikan found;`,
  };
  const kasus = { nama: "", berkas, harapan: {} };
  expect(await page.evaluate((k) => window.jalankanDiHalaman(k), kasus)).toEqual({ nilai: [] });
});
