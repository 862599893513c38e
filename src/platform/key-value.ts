/**
 * Small records that outlive the page: settings, histories, sessions. One text per key, kept by the
 * device host. Every failure reaches the caller.
 *
 * Requests can overtake each other on their way. No change waits for the ones before, since a page that is
 * being left gets no more answers: each has a number, by which the host passes over those that come late.
 */
import { callDevice, callDeviceSync, nextChange } from "./device.ts";

/** The last change of each key that has some under way. */
const changes = new Map<string, Promise<void>>();

export const keyValue = {
  async get(key: string): Promise<string | null> {
    await changes.get(key)?.catch(() => {});
    return callDevice("kv.get", { key });
  },

  set(key: string, value: string): Promise<void> {
    return follow(key, callDevice("kv.set", { key, value, ...nextChange() }));
  },

  /** At the end of a record that is there. It fails without one. */
  append(key: string, value: string): Promise<void> {
    return follow(key, callDevice("kv.append", { key, value, ...nextChange() }));
  },

  /** Keeps the record under another name, as it is on disk. */
  setAside(key: string, as: string): Promise<void> {
    return follow(key, callDevice("kv.setAside", { key, as, ...nextChange() }));
  },

  remove(key: string): Promise<void> {
    return follow(key, callDevice("kv.remove", { key, ...nextChange() }));
  },

  /** Returns when the record is on disk: for what must be kept before the next step happens. */
  setSync(key: string, value: string): void {
    callDeviceSync("kv.set", { key, value, ...nextChange() });
  },
};

function follow(key: string, change: Promise<void>): Promise<void> {
  changes.set(key, change);
  const leave = () => {
    if (changes.get(key) === change) changes.delete(key);
  };
  change.then(leave, leave);
  return change;
}
