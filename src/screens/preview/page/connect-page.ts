/**
 * Ties a previewed page to the IDE. The page must never leave its document: the IDE hears where a link
 * leads and shows that page itself.
 */

import { PING } from "../../../platform/web-frame.ts";
import { buildPageMessage } from "../page-message.ts";
import { resolveAddress } from "./page-address.ts";
import type { PageSettings, ScrollPosition } from "./page-window.ts";

const SCROLL_PAUSE_MS = 100;

type Send = (text: string) => void;

export function connectPage({ address, scroll }: PageSettings, send: Send): void {
  takeAddress(address);
  answerPings(send);
  followLinks(send);
  keepScroll(scroll, send);
  // A script that changes the location cannot be heard, only that the page wants to leave.
  window.addEventListener("beforeunload", () => send(buildPageMessage("leave", {})));
}

/** The page was fetched under a name that nobody can guess. From here on it is where its links lead. */
function takeAddress(address: string): void {
  try {
    history.replaceState(null, "", address + location.hash);
  } catch {
    // Older browsers let such a page change no more than its fragment. Its links lead on from the address even so.
    const base = document.createElement("base");
    base.href = address;
    document.head.prepend(base);
  }
}

/** Through both ways of messages, since each question asks what is still waiting there. */
function answerPings(send: Send): void {
  const { parent: app } = window;
  window.addEventListener(
    "message",
    (event) => {
      const { source, data } = event;
      if (source !== app || typeof data !== "string" || !data.startsWith(PING)) return;
      event.stopImmediatePropagation();
      send(data);
      app.postMessage(data, "*");
    },
    true,
  );
}

/** The page's own handlers run first and may have dealt with the link. */
function followLinks(send: Send): void {
  window.addEventListener("click", (event) => {
    if (event.defaultPrevented) return;
    const link = event
      .composedPath()
      .find((place) => place instanceof Element && place.matches("a, area"));
    if (!(link instanceof Element)) return;
    const reference =
      link.getAttribute("href") ?? link.getAttributeNS("http://www.w3.org/1999/xlink", "href");
    if (reference === null || resolveAddress(reference).startsWith("javascript:")) return;
    event.preventDefault();
    follow(reference, send);
  });
  window.open = (address) => {
    if (address) follow(String(address), send);
    return null;
  };
}

function follow(reference: string, send: Send): void {
  const [address = "", fragment] = resolveAddress(reference).split(/#(.*)/s);
  const [own] = resolveAddress("").split("#");
  // An entry more in the browser's history would be in the way of the back button.
  if (fragment !== undefined && address === own) {
    const [here] = location.href.split("#");
    location.replace(`${here}#${fragment}`);
  } else send(buildPageMessage("link", { address, fragment: fragment && `#${fragment}` }));
}

/** A page that is loaded anew while its program is edited stays where it was. */
function keepScroll(start: ScrollPosition, send: Send): void {
  if (start.x !== 0 || start.y !== 0) window.addEventListener("load", () => scrollBack(start));
  let pause: ReturnType<typeof setTimeout> | undefined;
  window.addEventListener(
    "scroll",
    () => {
      clearTimeout(pause);
      pause = setTimeout(() => {
        send(buildPageMessage("scroll", { x: window.scrollX, y: window.scrollY }));
      }, SCROLL_PAUSE_MS);
    },
    { passive: true },
  );
}

/** The page may get its height later than its content: from the frame, or from its own scripts. */
function scrollBack({ x, y }: ScrollPosition): void {
  const observer = new ResizeObserver(() => {
    window.scrollTo({ left: x, top: y, behavior: "instant" });
    if (Math.abs(window.scrollY - y) < 1) observer.disconnect();
  });
  observer.observe(document.documentElement);
  observer.observe(document.body);
  // From then on the user decides what he looks at.
  for (const type of ["pointerdown", "keydown", "wheel"]) {
    window.addEventListener(type, () => observer.disconnect(), { once: true, passive: true });
  }
}
