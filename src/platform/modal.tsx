/**
 * A transparent layer over the whole page. What lies below can neither be tapped nor reached by a
 * screen reader, and the back button belongs to the topmost layer.
 */
import { type MouseEvent, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { isAnnouncer } from "./announcer.ts";
import { useBackLayer } from "./back.ts";
import { leadBackFrom, rememberFocus } from "./focus-place.ts";
import { comeUp, tapOrder } from "./presses.ts";

interface ModalProps {
  visible: boolean;
  /** Fades in; otherwise the layer is there at once. */
  fade?: boolean;
  /** The back button, and a tap beside what the layer holds. */
  onBack: () => void;
  children: ReactNode;
}

/** Open layers, the topmost last. */
const open: HTMLElement[] = [];

export function Modal({ visible, fade = false, onBack, children }: ModalProps) {
  useBackLayer(visible, onBack);
  if (!visible) return null;
  return createPortal(
    <Layer fade={fade} onBack={onBack}>
      {children}
    </Layer>,
    document.body,
  );
}

function Layer({ fade, onBack, children }: Omit<ModalProps, "visible">) {
  const element = useRef<HTMLDivElement>(null);
  const [returnFocus] = useState(rememberFocus);
  const [since] = useState(comeUp);

  useLayoutEffect(() => {
    const layer = element.current;
    if (!layer) return;
    open.push(layer);
    leadBackFrom(layer, returnFocus);
    updateReach();
    if (!layer.contains(document.activeElement)) focusContent(layer);
    return () => {
      open.splice(open.indexOf(layer), 1);
      updateReach();
      returnFocus();
    };
  }, [returnFocus]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the keyboard open
    <div
      ref={element}
      className={fade ? "modal modal-fade" : "modal"}
      tabIndex={-1}
      onMouseDown={keepFocus}
    >
      <div
        aria-hidden="true"
        className="modal-outside"
        onClick={({ nativeEvent, currentTarget }) => {
          if (tapOrder(nativeEvent, currentTarget, since) === "single") onBack();
        }}
      />
      {children}
    </div>
  );
}

/** On the dialog or menu itself, whose name a screen reader says then. */
function focusContent(layer: HTMLElement): void {
  const content = layer.querySelector<HTMLElement>("[role=dialog], [role=menu]") ?? layer;
  content.tabIndex = -1;
  content.focus({ preventScroll: true });
}

/**
 * A tap beside a field, such as the second one of a double tap that has changed what stands there,
 * leaves the keyboard open.
 */
export function keepFocus(event: MouseEvent): void {
  const { target } = event;
  if (target instanceof Element && !target.closest("input, textarea, button, .selectable")) {
    event.preventDefault();
  }
}

/** Leaves only the topmost layer within reach. */
function updateReach(): void {
  const top = open.at(-1);
  for (const element of document.body.children) {
    if (!(element instanceof HTMLElement) || isAnnouncer(element)) continue;
    // A layer that opens just as another one closes is about to take the focus, and on top of all.
    const isOpening = element.classList.contains("modal") && !open.includes(element);
    element.inert = top !== undefined && element !== top && !isOpening;
  }
}
