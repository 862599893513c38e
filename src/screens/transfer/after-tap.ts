import { isTapFresh } from "../../platform/device-picker.ts";
import { showAppDialog } from "../../ui/dialog/queue.ts";

/**
 * Opens a chooser. The browser refuses when the last tap was some seconds ago, as when terminal
 * sessions had to end first; then this asks for another one. Null when the user closes that question.
 */
export function pickAfterTap<Picked>(pick: () => Promise<Picked | null>): Promise<Picked | null> {
  if (isTapFresh()) return pick();
  return new Promise((resolve) => {
    showAppDialog({
      title: "Pilih folder",
      message: "Ketuk sekali lagi. Browser membuka pemilih folder hanya tepat setelah ketukan.",
      buttons: [
        { text: "Batal", style: "cancel", onPress: () => resolve(null) },
        { text: "Pilih folder", onPress: () => resolve(pick()) },
      ],
    });
  });
}
