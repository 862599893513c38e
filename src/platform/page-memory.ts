/**
 * What the next load of the page should find as it was. Phones discard a page while its user looks
 * elsewhere, or end the whole browser, and load the page anew when he comes back.
 *
 * Each start of the device host has an address of its own, and the browser keeps this by address.
 */
import { devicePlace } from "./device.ts";

const PREFIX = "kawung-ide.";

export const pageMemory = {
  /** Null when nothing is known; whoever asks checks what he gets. */
  get(name: string): unknown {
    try {
      return JSON.parse(localStorage.getItem(PREFIX + name) ?? "null");
    } catch {
      return null;
    }
  },

  set(name: string, value: unknown): void {
    // Another page has gone on from here.
    if (devicePlace.get() === "elsewhere") return;
    try {
      localStorage.setItem(PREFIX + name, JSON.stringify(value));
    } catch {
      // Then the next load begins at the start.
    }
  },
};
