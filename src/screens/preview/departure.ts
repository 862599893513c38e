/**
 * Finds out where a script sends a previewed page. The page itself can only say that it wants to leave. An
 * address of the project is heard from the device host, whose empty answer makes the browser keep the page;
 * all others are forbidden, and the browser tells of them.
 */
import { subscribeDeviceEvent } from "../../platform/device-channel.ts";
import { PREVIEW_ORIGIN } from "./navigation.ts";

/**
 * The address can be heard before the page's word that it wants to leave, but not so long before it: then somebody
 * else has asked for it.
 */
const OVERTAKEN_MS = 2000;
/** What the browser doesn't name: a page that a script has written into its own address. */
const NAMELESS = "alamat data";

export class Departure {
  /** The page wants to leave, and nobody knows yet where to. */
  isLeaving = false;
  /** The forbidden address to which the page wanted to go. In its place the browser shows an error. */
  forbidden: string | null = null;
  private readonly onAddress: (address: string) => void;
  /** The last address that somebody has asked of the host's port for frames. */
  private asked: { address: string; at: number } | null = null;
  private readonly unsubscribe: () => void;

  /** `onAddress` is told where in the project the page wants to go. */
  constructor(onAddress: (address: string) => void) {
    this.onAddress = onAddress;
    document.addEventListener("securitypolicyviolation", this.noteForbidden);
    this.unsubscribe = subscribeDeviceEvent("onFrameNavigation", ({ address }) => {
      this.asked = { address, at: performance.now() };
      this.tellIfKnown();
    });
  }

  noteLeaving(): void {
    this.isLeaving = true;
    if (this.asked && performance.now() - this.asked.at > OVERTAKEN_MS) this.asked = null;
    this.tellIfKnown();
  }

  /** The page loads anew. */
  reset(): void {
    this.isLeaving = false;
    this.forbidden = null;
  }

  end(): void {
    this.unsubscribe();
    document.removeEventListener("securitypolicyviolation", this.noteForbidden);
  }

  /** Any site can ask the host's port for frames, so an address counts only beside the page's own word. */
  private tellIfKnown(): void {
    const { asked } = this;
    if (!this.isLeaving || asked === null) return;
    this.isLeaving = false;
    this.asked = null;
    this.onAddress(PREVIEW_ORIGIN + asked.address);
  }

  private readonly noteForbidden = (event: SecurityPolicyViolationEvent): void => {
    if (event.effectiveDirective === "frame-src") this.forbidden = event.blockedURI || NAMELESS;
  };
}
