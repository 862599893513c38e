import { takeDeviceOver } from "../platform/device.ts";
import { Button } from "../ui/controls/Button.tsx";
import { Message } from "./Message.tsx";

/** The device serves one page at a time, and it is not this one. */
export function ElsewhereView() {
  return (
    <Message
      title="Kawung IDE terbuka di halaman lain"
      text="Halaman ini berhenti menyimpan. Lanjutkan di sini untuk mengakhiri pekerjaan halaman yang lain."
    >
      <Button once keepFocus kind="primary" onPress={takeDeviceOver}>
        Lanjutkan di sini
      </Button>
    </Message>
  );
}
