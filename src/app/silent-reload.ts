/**
 * A page that is loaded anew stays on the screen until the device host answers. Phones end that again and again
 * while memory is short, or freeze it, and then the browser alone would show that something is awaited.
 */
import { holdHistory } from "../platform/back.ts";
import { callDevice, devicePlace } from "../platform/device.ts";
import { subscribePageLeaving } from "../platform/page-leaving.ts";
import { noticeAppDialog } from "../ui/dialog/queue.ts";

const SILENT_MS = 4000;

export const WHAT_HELPS =
  "Ponsel mungkin sedang menghentikannya untuk menghemat memori atau baterai. Tutup aplikasi lain, lalu buka sebentar terminal tempat «npm start» berjalan.";

export function sayWhyNothingLoads(): void {
  let takeBack = () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;
  subscribePageLeaving(async () => {
    const releaseHistory = holdHistory();
    clearTimeout(timer);
    // Another page is served, and who asks would take its place.
    if (devicePlace.get() !== "elsewhere") {
      timer = setTimeout(() => {
        takeBack();
        takeBack = noticeAppDialog(
          "Kawung IDE belum menjawab",
          `${WHAT_HELPS} Halaman ini dimuat ulang begitu ada jawaban.`,
        );
      }, SILENT_MS);
      await callDevice("device.ping").catch(() => {});
      clearTimeout(timer);
    }
    // For whoever stays after all, since the browser has asked.
    timer = setTimeout(() => {
      takeBack();
      releaseHistory();
    }, SILENT_MS);
  });
}
