/** Runs in the frame in which programs have their threads: starts and ends them as the app says. */
import { PING } from "../../platform/web-frame.ts";

/** `open` comes with the thread's end of a channel to the app. */
export type FrameOrder = { open: number; script: string } | { end: number } | typeof PING;

const app = window.parent;
const threads = new Map<number, Worker>();
let address: { script: string; url: string } | null = null;

window.addEventListener("message", ({ source, data, ports }: MessageEvent<FrameOrder>) => {
  // Previewed pages reach this window, too.
  if (source !== app) return;
  if (data === PING) {
    app.postMessage(PING, "*");
  } else if ("open" in data) {
    const thread = new Worker(addressOf(data.script));
    threads.set(data.open, thread);
    thread.postMessage(null, [...ports]);
  } else {
    threads.get(data.end)?.terminate();
    threads.delete(data.end);
  }
});
// Before this the frame hears nothing.
app.postMessage("loaded", "*");

/** All threads run the same script, until another engine is chosen. */
function addressOf(script: string): string {
  if (address?.script !== script) {
    if (address) URL.revokeObjectURL(address.url);
    const url = URL.createObjectURL(new Blob([script], { type: "text/javascript" }));
    address = { script, url };
  }
  return address.url;
}
