import { Component, type ReactNode } from "react";
import { hideSplash } from "../platform/splash.ts";
import { Button } from "../ui/controls/Button.tsx";
import { editsSaved } from "../workspace/store.ts";
import { Message } from "./Message.tsx";

/**
 * Says so when something in it could not be drawn; React would else leave an empty page. The store lives on
 * and goes on saving.
 */
export class CrashGuard extends Component<{ children: ReactNode }, { hasCrashed: boolean }> {
  override state = { hasCrashed: false };

  static getDerivedStateFromError() {
    return { hasCrashed: true };
  }

  override componentDidCatch(): void {
    hideSplash();
    void editsSaved();
  }

  override render(): ReactNode {
    return this.state.hasCrashed ? <Crashed /> : this.props.children;
  }
}

function Crashed() {
  return (
    <Message
      title="Ada kesalahan di Kawung IDE"
      text="Layar ini tidak dapat ditampilkan. Yang sudah Anda ketik tetap disimpan."
      error
    >
      <Button once keepFocus kind="primary" onPress={() => location.reload()}>
        Muat ulang
      </Button>
    </Message>
  );
}
