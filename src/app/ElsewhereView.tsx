import { takeDeviceOver } from "../platform/device.ts";
import { Button } from "../ui/controls/Button.tsx";
import { Message } from "./Message.tsx";

/** The device serves one page at a time, and it is not this one. */
export function ElsewhereView() {
  return (
    <Message
      title="Kawung IDE"
      text="Kawung IDE sedang dipakai di tab lain. Ketuk Lanjutkan di sini untuk pindah ke tab ini."
    >
      <Button once keepFocus kind="primary" onPress={takeDeviceOver}>
        Lanjutkan di sini
      </Button>
    </Message>
  );
}
