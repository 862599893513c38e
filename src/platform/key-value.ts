/**
 * Small records that outlive the page: settings, histories, sessions. One text per key, kept by the
 * device host. Every failure reaches the caller.
 */
import { callDevice, callDeviceSync } from "./device.ts";

export const keyValue = {
  get(key: string): Promise<string | null> {
    return callDevice("kv.get", { key });
  },

  set(key: string, value: string): Promise<void> {
    return callDevice("kv.set", { key, value });
  },

  remove(key: string): Promise<void> {
    return callDevice("kv.remove", { key });
  },

  /** Returns when the record is on disk: for what must be kept before the next step happens. */
  setSync(key: string, value: string): void {
    callDeviceSync("kv.set", { key, value });
  },
};
