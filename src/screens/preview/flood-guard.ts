/**
 * Notices a page that sends messages without end, in a loop for instance: the app would do nothing but read them.
 * Now and then it asks the page something. Messages arrive in order, so with the answer all that was sent before it
 * has been read, however slow the device is.
 */
import { PING } from "../../platform/web-frame.ts";

/** So many unread ones are no reason to ask. Few pages ever say so much. */
const CALM_MESSAGES = 500;
/** A page with a mistake in a loop reports thousands of errors in one go, and then is calm. */
const MAX_MESSAGES = 5000;

interface Listener {
  /** The page answers this text with the same one. */
  ask: (question: string) => void;
  /** Is told of every message but the answers. */
  receive: (text: string) => void;
  onFlood: () => void;
}

/** Returns what is to be told of every message. */
export function guardFlood({ ask, receive, onFlood }: Listener): (text: string) => void {
  let unread = 0;
  /** Cannot be guessed, so that nobody answers it who has not read it. */
  let question: string | null = null;
  return (text) => {
    if (text === question) {
      question = null;
      unread = 0;
      return;
    }
    unread++;
    if (unread === CALM_MESSAGES) {
      question = `${PING} ${crypto.randomUUID()}`;
      ask(question);
    }
    if (unread > MAX_MESSAGES) onFlood();
    else receive(text);
  };
}
