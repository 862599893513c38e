/**
 * Who may speak with the host. Behind it are the user's files and a shell, while every page and
 * every app on the device can reach its port, so a request must prove four things:
 *
 * - `Host` names this address: a foreign domain that was pointed at the device is refused.
 * - `Origin`, which browsers add and pages cannot change, is this address: no foreign page.
 * - The cookie, which a page gets for the one-time secret in the address that the host prints.
 * - The key, for all that does something. Browsers hand a cookie to every port of the same host,
 *   so a cookie alone could have been collected by another app's server. The key lies in storage
 *   that belongs to this port only.
 */
import { createHash, randomBytes, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";

/**
 * Phones end browsers that are out of sight, and the tab that comes back must still be let in, so the
 * cookie may not end with the browser. It is worth nothing once `npm start` has ended, so it doesn't stay
 * for long after the page was loaded last.
 */
const COOKIE_SECONDS = 30 * 24 * 60 * 60;

/** By which this host knows its browsers. */
export interface Secrets {
  readonly key: string;
  readonly cookie: string;
  /** Those that a browser has taken come first; only the last one may still be open to any. */
  readonly once: readonly string[];
  readonly lastIsUsed: boolean;
}

export class Access {
  private readonly address: string;
  private readonly cookieName: string;
  private known: Secrets;
  /** Hears of each change. */
  private readonly keep: (secrets: Secrets) => void;

  /**
   * `address` is host and port. Browsers send cookies to all ports, and some devices have only one
   * host, so the cookie is named after the folder that is served: each start replaces the one before,
   * and hosts of two folders don't take each other's place.
   */
  constructor(
    address: string,
    folder: string,
    secrets: Secrets | null = null,
    keep: (secrets: Secrets) => void = () => {},
  ) {
    this.address = address;
    this.known = {
      key: randomText(),
      cookie: randomText(),
      once: [randomText()],
      lastIsUsed: false,
      ...secrets,
    };
    this.keep = keep;
    this.cookieName = `kawung-${digest(folder).toString("hex").slice(0, 8)}`;
  }

  get secrets(): Secrets {
    return this.known;
  }

  get origin(): string {
    return `http://${this.address}`;
  }

  /** What the user opens: works once, and again only in the browser that used it. */
  giveAddress(): string {
    const { once, lastIsUsed } = this.known;
    if (lastIsUsed) this.change({ once: [...once, randomText()], lastIsUsed: false });
    return `${this.origin}/?kunci=${this.known.once.at(-1)}`;
  }

  /** False when the secret is wrong or was used elsewhere. */
  exchange(secret: string, request: IncomingMessage): boolean {
    const { once, lastIsUsed } = this.known;
    const place = once.findIndex((known) => sameText(secret, known));
    if (place === -1) return false;
    const isOpen = place === once.length - 1 && !lastIsUsed;
    if (isOpen) this.change({ lastIsUsed: true });
    return isOpen || this.hasCookie(request);
  }

  /** The value for `Set-Cookie`, for each load of a page that was let in. */
  get cookie(): string {
    return `${this.cookieName}=${this.known.cookie}; Path=/; Max-Age=${COOKIE_SECONDS}; HttpOnly; SameSite=Strict; Priority=High`;
  }

  /** `Host` and, where the browser tells it, `Origin` are right. */
  isAddressedHere({ headers }: IncomingMessage): boolean {
    return (
      headers.host === this.address &&
      (headers.origin === undefined || headers.origin === this.origin)
    );
  }

  hasCookie({ headers }: IncomingMessage): boolean {
    return (headers.cookie ?? "").split("; ").some((pair) => {
      const equals = pair.indexOf("=");
      return (
        pair.slice(0, equals) === this.cookieName &&
        sameText(pair.slice(equals + 1), this.known.cookie)
      );
    });
  }

  mayAct(request: IncomingMessage, key: unknown): boolean {
    return (
      this.isAddressedHere(request) &&
      request.headers.origin !== undefined &&
      this.hasCookie(request) &&
      typeof key === "string" &&
      sameText(key, this.known.key)
    );
  }

  private change(change: Partial<Secrets>): void {
    this.known = { ...this.known, ...change };
    this.keep(this.known);
  }
}

function randomText(): string {
  return randomBytes(32).toString("base64url");
}

/** Takes the same time wherever the texts differ. */
function sameText(given: string, expected: string): boolean {
  return timingSafeEqual(digest(given), digest(expected));
}

function digest(text: string): Buffer {
  return createHash("sha256").update(text).digest();
}
