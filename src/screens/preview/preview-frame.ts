/**
 * The frame that shows a previewed page. The page lives at the device host's port for frames, at the
 * address that it has, and cannot leave it: links come as messages. Where a script sends the page is
 * heard from the host, whose empty answer makes the browser keep the page; all other addresses are
 * forbidden, and the page is then loaded again.
 */
import { callDevice, deviceInformation } from "../../platform/device.ts";
import { subscribeDeviceEvent } from "../../platform/device-channel.ts";
import { FRAME_PAGE_PATH } from "../../platform/device-protocol.ts";
import { openWebFrame, type WebFrame } from "../../platform/web-frame.ts";
import { dataUri } from "./assets.ts";
import { createFloodGuard } from "./flood-guard.ts";
import { keepFocus } from "./focus-keeper.ts";
import { PREVIEW_ORIGIN } from "./navigation.ts";
import type { PageSettings, ScrollPosition } from "./page/page-window.ts";
import { parseRecord } from "./page-message.ts";
import { CONNECT_SNIPPET, FORM_SNIPPET, PAGE_ERROR_SNIPPET, PERF_SNIPPET } from "./page-scripts.ts";
import { prependToHead } from "./preview-document.ts";

export interface PreviewedPage {
  document: string;
  /** The path with its query under which the page is shown. */
  url: string;
  /** The place in the page that it shows first, with its "#", or "". */
  fragment: string;
  /** The page tells how long it took to load. */
  isMeasured: boolean;
}

export interface PageLink {
  /** Without a fragment. */
  address: string;
  /** With its "#". */
  fragment?: string;
}

export interface PreviewFrameEvents {
  /** Once, however often the page loads itself again. */
  onLoad: () => void;
  /** `isWish`: the user has touched the page, so what it does is what he wants. */
  onNavigate: (link: PageLink, isWish: boolean) => void;
  onMessage: (text: string, isWish: boolean) => void;
  /** The page sent messages without end, and stands there without its scripts. */
  onFlood: () => void;
  /** The page cannot be shown. */
  onFail: (reason: string) => void;
}

export interface PreviewFrame {
  readonly scroll: ScrollPosition;
  remove(): void;
}

/** Lies at most between the page's word that it wants to leave and the device host's, where to. */
const LEAVING_MS = 2000;
const MAX_MESSAGE_CHARS = 10_000;
/** What the browser doesn't name: a page that a script has written into its own address. */
const NAMELESS = "alamat data";
const TOP: ScrollPosition = { x: 0, y: 0 };

export function openPreviewFrame(
  container: HTMLElement,
  page: PreviewedPage,
  { onLoad, onNavigate, onMessage, onFlood, onFail }: PreviewFrameEvents,
  startScroll = TOP,
): PreviewFrame {
  const focus = keepFocus();
  let frame: WebFrame | null = null;
  /** Name of the page that was left at the host last; null once the frame is gone. */
  let latest: string | null = null;
  let guard = createFloodGuard(() => {});
  let scroll = startScroll;
  let hasLoaded = false;
  let isTouched = false;
  /** When the page last wanted to leave; null once it is known where to. */
  let leftAt: number | null = null;
  /** The last address that somebody has asked of the host's port for frames. */
  let asked: { address: string; at: number } | null = null;
  let forbidden: string | null = null;

  /**
   * Any site can ask that port, so an address counts only beside the page's own word. Nor does it ever
   * stand for the user's wish: it could still be another's.
   */
  const leaveIfAsked = () => {
    if (leftAt === null || asked === null || Math.abs(asked.at - leftAt) > LEAVING_MS) return;
    const address = PREVIEW_ORIGIN + asked.address;
    leftAt = null;
    asked = null;
    onNavigate({ address }, false);
  };

  const receive = (text: string) => {
    if (guard.hear(text)) return;
    if (guard.isFlooded) {
      open(false);
      onFlood();
      return;
    }
    const fields = text.length <= MAX_MESSAGE_CHARS ? parseRecord(text) : null;
    switch (fields?.__kwgPreview === 1 ? fields.kind : null) {
      case "link":
        if (typeof fields?.address === "string") {
          onNavigate({ address: fields.address, fragment: readFragment(fields) }, isTouched);
        }
        break;
      case "touch":
        isTouched = true;
        break;
      case "focus":
        // Its tap would have been told before.
        if (!isTouched) focus.takeBack();
        break;
      case "leave":
        leftAt = performance.now();
        leaveIfAsked();
        break;
      case "scroll":
        scroll = readScroll(fields) ?? scroll;
        break;
      default:
        onMessage(text, isTouched);
    }
  };

  const open = (runsScripts: boolean) => {
    frame?.remove();
    frame = null;
    const name = crypto.randomUUID();
    latest = name;
    const text = prependToHead(page.document, layerOf(page, scroll));
    callDevice("frame.show", { name, page: text }).then(
      () => {
        if (latest === name) load(name, runsScripts);
      },
      (error: unknown) => {
        if (latest === name) onFail(error instanceof Error ? error.message : String(error));
      },
    );
  };

  const load = (name: string, runsScripts: boolean) => {
    isTouched = false;
    leftAt = null;
    forbidden = null;
    guard = createFloodGuard((question) => frame?.post(question));
    let isOwnLoad = true;
    const address = deviceInformation().frames + FRAME_PAGE_PATH + name + page.fragment;
    frame = openWebFrame(container, {
      title: "Halaman Pratinjau",
      source: { address },
      sandbox: runsScripts ? "allow-scripts allow-forms" : "",
      onMessage: receive,
      onLoad: () => {
        const hasLeft = !isOwnLoad || forbidden !== null || leftAt !== null;
        isOwnLoad = false;
        if (!hasLoaded) onLoad();
        hasLoaded = true;
        if (hasLeft) findOut();
      },
      // Without scripts it answers to nothing.
      onGone: runsScripts ? reopen : () => {},
    });
  };

  /** A page that leaves by itself would do so again, so it comes back without its scripts. */
  const reopen = () => open(isTouched || leftAt === null);

  /** Something else may have loaded in the page's place, if only the page itself once more. */
  const findOut = () => {
    if (forbidden === null) return frame?.check();
    onNavigate({ address: forbidden }, isTouched);
    reopen();
  };

  open(true);

  const noteForbidden = ({ effectiveDirective, blockedURI }: SecurityPolicyViolationEvent) => {
    if (effectiveDirective === "frame-src") forbidden = blockedURI || NAMELESS;
  };
  document.addEventListener("securitypolicyviolation", noteForbidden);
  const unsubscribe = subscribeDeviceEvent("onFrameNavigation", ({ address }) => {
    asked = { address, at: performance.now() };
    leaveIfAsked();
  });
  return {
    get scroll() {
      return scroll;
    },
    remove() {
      latest = null;
      unsubscribe();
      focus.end();
      document.removeEventListener("securitypolicyviolation", noteForbidden);
      frame?.remove();
    },
  };
}

/**
 * Stands in front of the page's own head, where its policy does not count yet. Without a line break:
 * errors of the page name their lines.
 */
function layerOf({ url, isMeasured }: PreviewedPage, scroll: ScrollPosition): string {
  const settings: PageSettings = { address: url, scroll };
  const scripts = [
    `window.__kwgPreviewPage=${JSON.stringify(settings)};`,
    CONNECT_SNIPPET,
    PAGE_ERROR_SNIPPET,
    FORM_SNIPPET,
    isMeasured ? PERF_SNIPPET : "",
  ];
  return `<script src="${dataUri("text/javascript", scripts.join("\n"))}"></script>`;
}

function readFragment({ fragment }: Readonly<Record<string, unknown>>): string | undefined {
  return typeof fragment === "string" && fragment.startsWith("#") ? fragment : undefined;
}

function readScroll(fields: Readonly<Record<string, unknown>> | null): ScrollPosition | null {
  const { x, y } = fields ?? {};
  return typeof x === "number" && typeof y === "number" ? { x, y } : null;
}
