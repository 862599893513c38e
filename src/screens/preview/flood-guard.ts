/**
 * Notices a page that says more than the app can read. Messages arrive in order, so the answer to a
 * question comes behind all that was waiting by then, however fast or slow the device is.
 */
import { PING } from "../../platform/web-frame.ts";

export interface FloodGuard {
  /** To be told of every message. True for an answer, which is for nobody else. */
  hear(text: string): boolean;
  readonly isFlooded: boolean;
}

/** Few pages ever say so much. */
const CALM_MESSAGES = 500;
/** Of errors that a page reports in one go, most are no news. */
const MAX_MESSAGES = 5000;

export function createFloodGuard(ask: (question: string) => void): FloodGuard {
  let heard = 0;
  /** Nobody can answer it before he has read it. */
  let question: string | null = null;
  return {
    hear(text) {
      if (text === question) {
        question = null;
        heard = 0;
        return true;
      }
      heard++;
      if (heard === CALM_MESSAGES) {
        question = `${PING} ${crypto.randomUUID()}`;
        ask(question);
      }
      return false;
    },
    get isFlooded() {
      return heard > MAX_MESSAGES;
    },
  };
}
