/**
 * Who may speak with the host. Behind it are the user's files and a shell, while every page and
 * every app on the device can reach its port, so a request must prove four things:
 *
 * - `Host` names this address: a foreign domain that was pointed at the device is refused.
 * - `Origin`, which browsers add and pages cannot change, is this address: no foreign page.
 * - The cookie, which a page gets for the secret in the address that the host prints.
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
  /** Stands in the address that the user opens. */
  readonly invitation: string;
}

export class Access {
  readonly secrets: Secrets;
  private readonly address: string;
  private readonly cookieName: string;

  /**
   * `address` is host and port. Browsers send cookies to all ports, and some devices have only one
   * host, so the cookie is named after the folder that is served: each start replaces the one before,
   * and hosts of two folders don't take each other's place.
   */
  constructor(address: string, folder: string, secrets: Secrets | null = null) {
    this.address = address;
    this.secrets = {
      key: randomText(),
      cookie: randomText(),
      invitation: randomText(),
      ...secrets,
    };
    this.cookieName = `kawung-${digest(folder).toString("hex").slice(0, 8)}`;
  }

  get origin(): string {
    return `http://${this.address}`;
  }

  /** What the user opens, in any browser of this device. */
  get invitation(): string {
    return `${this.origin}/?kunci=${this.secrets.invitation}`;
  }

  isInvited(secret: string): boolean {
    return sameText(secret, this.secrets.invitation);
  }

  /** The value for `Set-Cookie`, for each load of a page that was let in. */
  get cookie(): string {
    return `${this.cookieName}=${this.secrets.cookie}; Path=/; Max-Age=${COOKIE_SECONDS}; HttpOnly; SameSite=Strict; Priority=High`;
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
        sameText(pair.slice(equals + 1), this.secrets.cookie)
      );
    });
  }

  mayAct(request: IncomingMessage, key: unknown): boolean {
    return (
      this.isAddressedHere(request) &&
      request.headers.origin !== undefined &&
      this.hasCookie(request) &&
      typeof key === "string" &&
      sameText(key, this.secrets.key)
    );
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
