import { takeDeviceOver } from "../platform/device.ts";
import { DialogButton } from "../ui/dialog/DialogButton.tsx";
import { Message } from "./Message.tsx";

/** The device serves one page at a time, and it is not this one. */
export function ElsewhereView() {
  return (
    <Message
      title="Kawung IDE terbuka di halaman lain"
      text="Halaman ini berhenti menyimpan. Lanjutkan di sini untuk mengakhiri pekerjaan halaman yang lain."
    >
      <DialogButton text="Lanjutkan di sini" kind="primary" onPress={takeDeviceOver} />
    </Message>
  );
}
