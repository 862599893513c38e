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
      message: "Browser hanya membuka pemilih folder tepat setelah ketukan.",
      buttons: [
        { text: "Batal", style: "cancel", onPress: () => resolve(null) },
        { text: "Buka pemilih folder", onPress: () => resolve(pick()) },
      ],
    });
  });
}
