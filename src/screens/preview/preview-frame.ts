/**
 * The frame that shows a previewed page. The page lives at the device host's port for frames, at the
 * address that it has, and cannot leave it: links come as messages, `departure.ts` finds out where a script
 * sends the page, and a page that something else has taken the place of is loaded again.
 */
import { callDevice, deviceInformation } from "../../platform/device.ts";
import { FRAME_PAGE_PATH } from "../../platform/device-protocol.ts";
import { reasonOf } from "../../platform/failure.ts";
import { openWebFrame, type WebFrame } from "../../platform/web-frame.ts";
import { dataUri } from "./assets.ts";
import { Departure } from "./departure.ts";
import { createFloodGuard } from "./flood-guard.ts";
import { type FocusKeeper, keepFocus } from "./focus-keeper.ts";
import { escapeAttribute } from "./markup.ts";
import type { PageSettings, ScrollPosition } from "./page/page-window.ts";
import { parseRecord, SETTINGS_ATTRIBUTE, TOUCHES } from "./page-message.ts";
import { FIRST_SCRIPT } from "./page-scripts.ts";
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
  /** It took the keyboard again and again, and stands there without its scripts, too. */
  onGrab: () => void;
  /** The page stopped answering, and was taken away. */
  onGone: () => void;
  /** The page cannot be shown. */
  onFail: (reason: string) => void;
}

/**
 * The life of a previewed page: preparing → loading → begun → shown → gone. One that has left its place or
 * floods the app is prepared once more, and gets a new frame.
 */
type FrameState =
  /** The page's text is on its way to the device host. There is no frame yet. */
  | { phase: "preparing" }
  /** The frame fetches the page from there. */
  | { phase: "loading"; frame: WebFrame; runsScripts: boolean }
  /** Its first script has run, which is the app's own. */
  | { phase: "begun"; frame: WebFrame }
  | { phase: "shown"; frame: WebFrame }
  /** Whoever showed the page has removed it, or it stopped answering. */
  | { phase: "gone" };

const MAX_MESSAGE_CHARS = 10_000;
/** Pages take the focus when they have loaded, and perhaps once more. */
const MAX_THEFTS = 5;
const TOP: ScrollPosition = { x: 0, y: 0 };

export class PreviewFrame {
  private readonly container: HTMLElement;
  private readonly page: PreviewedPage;
  private readonly events: PreviewFrameEvents;
  private readonly focus: FocusKeeper;
  private readonly departure: Departure;
  private state: FrameState = { phase: "preparing" };
  private lastScroll: ScrollPosition;
  /** Perhaps in an earlier frame. */
  private hasLoaded = false;
  private isTouched = false;
  /** How often the page has taken the focus. */
  private thefts = 0;

  constructor(
    container: HTMLElement,
    page: PreviewedPage,
    events: PreviewFrameEvents,
    startScroll = TOP,
  ) {
    this.container = container;
    this.page = page;
    this.events = events;
    this.lastScroll = startScroll;
    this.focus = keepFocus(container, () => this.noteTheft());
    // Never the user's wish: the address could still be another's.
    this.departure = new Departure((address) => events.onNavigate({ address }, false));
    this.prepare(true);
  }

  get scroll(): ScrollPosition {
    return this.lastScroll;
  }

  /**
   * To be called once the pages before it are gone. One that stands still holds up the process that they
   * share, and the browser ends that only when none of them is left.
   */
  freeFromOthers(): void {
    if (this.state.phase === "loading") this.prepare(this.state.runsScripts);
  }

  remove(): void {
    this.departure.end();
    this.focus.end();
    this.enter({ phase: "gone" });
  }

  private prepare(runsScripts: boolean): void {
    if (this.state.phase === "gone") return;
    const preparing: FrameState = { phase: "preparing" };
    this.enter(preparing);
    const name = crypto.randomUUID();
    const text = prependToHead(this.page.document, layerOf(this.page, this.scroll));
    callDevice("frame.show", { name, page: text }).then(
      () => {
        if (this.state === preparing) this.load(name, runsScripts);
      },
      (error: unknown) => {
        if (this.state === preparing) this.events.onFail(reasonOf(error));
      },
    );
  }

  private load(name: string, runsScripts: boolean): void {
    this.isTouched = false;
    this.thefts = 0;
    this.departure.reset();
    const ask = (question: string) => frame.post(question);
    /** Ends a page that says more than the app can read, which costs as much where nobody listens. */
    const guarded = (receive: (text: string) => void) => {
      const guard = createFloodGuard(ask);
      return (text: string) => {
        if (guard.hear(text)) return;
        if (guard.isFlooded) this.endFlood();
        else receive(text);
      };
    };
    const receive = guarded((text) => this.receive(text));
    const frame: WebFrame = openWebFrame(this.container, {
      title: "Halaman Pratinjau",
      source: { address: deviceInformation().frames + FRAME_PAGE_PATH + name + this.page.fragment },
      sandbox: runsScripts ? "allow-scripts allow-forms" : "",
      // Anything in the page can say it.
      onMessage: guarded(() => {}),
      onPort: (port) => {
        // A busy browser may tell of the whole page before it brings this message from the page's beginning.
        if (this.state.phase === "loading") this.enter({ phase: "begun", frame });
        port.onmessage = ({ data }: MessageEvent<unknown>) => {
          if (!("frame" in this.state) || this.state.frame !== frame) return;
          if (typeof data === "string") receive(data);
          else this.noteTouch(data);
        };
      },
      onLoad: () => this.noteLoad(),
      // Without scripts it answers to nothing.
      onGone: runsScripts ? (whileAway) => this.noteSilence(whileAway) : () => {},
      isWatched: runsScripts,
    });
    this.enter({ phase: "loading", frame, runsScripts });
  }

  /** Something else may have loaded in the page's place, if only the page itself once more. */
  private noteLoad(): void {
    if (!("frame" in this.state)) return;
    const { phase, frame } = this.state;
    const { forbidden, isOpen } = this.departure;
    this.enter({ phase: "shown", frame });
    if (!this.hasLoaded) this.events.onLoad();
    this.hasLoaded = true;
    if (forbidden !== null) {
      this.events.onNavigate({ address: forbidden }, this.isTouched);
      this.bringBack();
    } else if (phase === "shown" || isOpen) {
      frame.check(() => this.bringBack());
    }
  }

  /** A page that the browser has ended to save memory comes back. Any other would only fall silent again. */
  private noteSilence(whileAway: boolean): void {
    if (whileAway) {
      this.bringBack();
    } else {
      this.remove();
      this.events.onGone();
    }
  }

  /** A page that leaves by itself would do so again, so it comes back without its scripts. */
  private bringBack(): void {
    this.prepare(this.isTouched || !this.departure.isOpen);
  }

  private endFlood(): void {
    this.prepare(false);
    this.events.onFlood();
  }

  private noteTheft(): void {
    this.thefts++;
    if (this.thefts <= MAX_THEFTS) return;
    this.prepare(false);
    this.events.onGrab();
  }

  /** Before it, nothing that the page does is the user's wish. */
  private noteTouch(touch: unknown): void {
    if (touch === TOUCHES.finger) this.focus.welcome();
    // A key may have been meant for the editor.
    else if (touch !== TOUCHES.key || !this.focus.isInPage) return;
    this.isTouched = true;
  }

  private receive(text: string): void {
    const fields = text.length <= MAX_MESSAGE_CHARS ? parseRecord(text) : null;
    switch (fields?.__kwgPreview === 1 ? fields.kind : null) {
      case "link":
        if (typeof fields?.address === "string") {
          const link = { address: fields.address, fragment: readFragment(fields) };
          this.events.onNavigate(link, this.isTouched);
        }
        break;
      case "leave":
        this.departure.noteLeaving();
        break;
      case "scroll":
        this.lastScroll = readScroll(fields) ?? this.lastScroll;
        break;
      default:
        this.events.onMessage(text, this.isTouched);
    }
  }

  /** The only way from one state to the next. A frame that the next one doesn't have is taken away. */
  private enter(next: FrameState): void {
    if ("frame" in this.state && !("frame" in next)) this.state.frame.remove();
    this.state = next;
  }
}

/**
 * Stands in front of the page's own head, where its policy does not count yet. Without a line break:
 * errors of the page name their lines.
 */
function layerOf({ url, isMeasured }: PreviewedPage, scroll: ScrollPosition): string {
  const settings: PageSettings = { address: url, scroll, isMeasured };
  const written = escapeAttribute(JSON.stringify(settings));
  return `<script ${SETTINGS_ATTRIBUTE}="${written}" src="${dataUri("text/javascript", FIRST_SCRIPT)}"></script>`;
}

function readFragment({ fragment }: Readonly<Record<string, unknown>>): string | undefined {
  return typeof fragment === "string" && fragment.startsWith("#") ? fragment : undefined;
}

function readScroll(fields: Readonly<Record<string, unknown>> | null): ScrollPosition | null {
  const { x, y } = fields ?? {};
  return typeof x === "number" && typeof y === "number" ? { x, y } : null;
}
