/**
 * The frame that shows a previewed page, and keeps it there. The page may be a stranger's, or have a mistake. So the
 * browser lets it reach nothing of the app, and what else it may do is answered here:
 *
 * | the page | what becomes of it |
 * |---|---|
 * | has a link that is tapped | the app is told, and decides which page it shows next |
 * | goes to another page by a script | the same, once `departure.ts` has found out where to |
 * | goes to an address outside the project | the app is told, and the page is loaded again |
 * | takes the keyboard from the editor | `focus-keeper.ts` gives it back |
 * | does so again and again, or sends messages without end | it is loaded again without its scripts |
 * | hangs | it is taken away |
 */
import { callDevice, deviceInformation } from "../../platform/device.ts";
import { FRAME_PAGE_PATH } from "../../platform/device-protocol.ts";
import { reasonOf } from "../../platform/failure.ts";
import { openWebFrame, type WebFrame } from "../../platform/web-frame.ts";
import { dataUri } from "./assets.ts";
import { Departure } from "./departure.ts";
import { guardFlood } from "./flood-guard.ts";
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
 * One time that the page is loaded. It is loaded again, in a new frame, after it has left its place or was ended; what
 * is still heard of an earlier time then counts for nothing.
 */
interface Load {
  readonly runsScripts: boolean;
  /** Null until the device host has the page's text. */
  frame: WebFrame | null;
  /** The page has said its first word, or has loaded. */
  isAlive: boolean;
  hasLoaded: boolean;
  /** The user has touched the page: what it does from then on is what he wants. */
  isTouched: boolean;
  /** How often it has taken the keyboard from the user. */
  thefts: number;
}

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
  /** The latest. Null once the page was removed. */
  private current: Load | null = null;
  private hasToldOfLoad = false;
  private lastScroll: ScrollPosition;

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
    // Any site may have asked for this address in the same moment, so it is never taken for the user's wish.
    this.departure = new Departure((address) => events.onNavigate({ address }, false));
    this.loadPage({ runsScripts: true });
  }

  get scroll(): ScrollPosition {
    return this.lastScroll;
  }

  /**
   * To be called once the page before it is gone. If that one stood still in an endless loop, this one could not
   * begin: pages share a process, which the browser ends with the last of them. So it is loaded again.
   */
  freeFromOthers(): void {
    const { current } = this;
    if (current?.frame && !current.isAlive) this.loadPage(current);
  }

  remove(): void {
    this.departure.end();
    this.focus.end();
    this.current?.frame?.remove();
    this.current = null;
  }

  /** Gives the page's text to the device host, and then has a frame fetch it from there. */
  private loadPage({ runsScripts }: Pick<Load, "runsScripts">): void {
    this.current?.frame?.remove();
    const load: Load = {
      runsScripts,
      frame: null,
      isAlive: false,
      hasLoaded: false,
      isTouched: false,
      thefts: 0,
    };
    this.current = load;
    const name = crypto.randomUUID();
    const text = prependToHead(this.page.document, layerOf(this.page, this.scroll));
    callDevice("frame.show", { name, page: text }).then(
      () => {
        if (this.current === load) this.openFrame(load, name);
      },
      (error: unknown) => {
        if (this.current === load) this.events.onFail(reasonOf(error));
      },
    );
  }

  private openFrame(load: Load, name: string): void {
    this.departure.reset();
    const guard = (receive: (text: string) => void) =>
      guardFlood({
        ask: (question) => frame.post(question),
        receive,
        onFlood: () => {
          this.loadPage({ runsScripts: false });
          this.events.onFlood();
        },
      });
    const receive = guard((text) => this.receive(text, load));
    const frame = openWebFrame(this.container, {
      title: "Halaman Pratinjau",
      source: { address: deviceInformation().frames + FRAME_PAGE_PATH + name + this.page.fragment },
      sandbox: load.runsScripts ? "allow-scripts allow-forms" : "",
      // The page's own scripts can send messages here. Nobody listens, but a flood of them would hold up the app.
      onMessage: guard(() => {}),
      // Here speaks the app's own script in the page, which runs before all others.
      onPort: (port) => {
        load.isAlive = true;
        port.onmessage = ({ data }: MessageEvent<unknown>) => {
          if (this.current !== load) return;
          if (typeof data === "string") receive(data);
          else this.noteTouch(data, load);
        };
      },
      onLoad: () => this.noteLoaded(load, frame),
      // A page without scripts never answers, and cannot stand still either.
      onGone: load.runsScripts ? (whileAway) => this.noteSilence(whileAway) : () => {},
      isWatched: load.runsScripts,
    });
    load.frame = frame;
  }

  /** Something has loaded in the frame: the page, the page once more, or what it has left for. */
  private noteLoaded(load: Load, frame: WebFrame): void {
    if (this.current !== load) return;
    const isFirst = !load.hasLoaded;
    load.isAlive = true;
    load.hasLoaded = true;
    const { forbidden, isLeaving } = this.departure;
    if (!this.hasToldOfLoad) this.events.onLoad();
    this.hasToldOfLoad = true;
    if (forbidden !== null) {
      // The page wanted to go to another site, and the frame shows the browser's error instead.
      this.events.onNavigate({ address: forbidden }, load.isTouched);
      this.bringBack();
    } else if (!isFirst || isLeaving) {
      // The page may have loaded itself again. If it is another one, nobody answers, as the app's script is not in it.
      frame.check(() => this.bringBack());
    }
  }

  /** A page that its script has sent away, without a touch of the user, would go again: it comes back without scripts. */
  private bringBack(): void {
    if (!this.current) return;
    this.loadPage({ runsScripts: this.current.isTouched || !this.departure.isLeaving });
  }

  /** Browsers end pages of an app in the background to save memory. Any other one hangs, and would hang again. */
  private noteSilence(whileAway: boolean): void {
    if (whileAway) {
      this.bringBack();
    } else {
      this.remove();
      this.events.onGone();
    }
  }

  /** The user already has the keyboard back. A page that takes it again and again goes on without its scripts. */
  private noteTheft(): void {
    if (!this.current || ++this.current.thefts <= MAX_THEFTS) return;
    this.loadPage({ runsScripts: false });
    this.events.onGrab();
  }

  private noteTouch(touch: unknown, load: Load): void {
    if (touch === TOUCHES.finger) {
      this.focus.welcome();
      load.isTouched = true;
    }
    // Other keys were meant for the editor, from which the page has taken the keyboard.
    if (touch === TOUCHES.key && this.focus.isInPage) load.isTouched = true;
  }

  private receive(text: string, { isTouched }: Load): void {
    const fields = text.length <= MAX_MESSAGE_CHARS ? parseRecord(text) : null;
    switch (fields?.__kwgPreview === 1 ? fields.kind : null) {
      case "link":
        if (typeof fields?.address === "string") {
          const link = { address: fields.address, fragment: readFragment(fields) };
          this.events.onNavigate(link, isTouched);
        }
        break;
      case "leave":
        this.departure.noteLeaving();
        break;
      case "scroll":
        this.lastScroll = readScroll(fields) ?? this.lastScroll;
        break;
      default:
        this.events.onMessage(text, isTouched);
    }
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
