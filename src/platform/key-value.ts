/**
 * Small records that outlive the page: settings, histories, sessions. One text per key, kept by the
 * device host. Every failure reaches the caller.
 *
 * Requests can overtake each other on their way, so those for one key wait for the ones before.
 */
import { callDevice, callDeviceSync } from "./device.ts";

/** The last request for each key that has some under way. */
const turns = new Map<string, Promise<unknown>>();

export const keyValue = {
  get(key: string): Promise<string | null> {
    return inTurn(key, () => callDevice("kv.get", { key }));
  },

  set(key: string, value: string): Promise<void> {
    return inTurn(key, () => callDevice("kv.set", { key, value }));
  },

  remove(key: string): Promise<void> {
    return inTurn(key, () => callDevice("kv.remove", { key }));
  },

  /** Returns when the record is on disk: for what must be kept before the next step happens. */
  setSync(key: string, value: string): void {
    callDeviceSync("kv.set", { key, value });
    // An older value that is still on its way would replace this one.
    if (turns.has(key)) keyValue.set(key, value).catch(() => {});
  },
};

function inTurn<T>(key: string, request: () => Promise<T>): Promise<T> {
  const before = turns.get(key);
  const answer = before ? before.then(request, request) : request();
  turns.set(key, answer);
  const leave = () => {
    if (turns.get(key) === answer) turns.delete(key);
  };
  answer.then(leave, leave);
  return answer;
}
