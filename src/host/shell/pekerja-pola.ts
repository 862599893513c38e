/** Runs in a worker of its own, which can be ended while a pattern keeps it busy for ever. */
import { cocokkanBaris, type PermintaanPola } from "./cocok-baris.ts";

addEventListener("message", ({ data }: MessageEvent<PermintaanPola>) => {
  postMessage(cocokkanBaris(data));
});
