import { fontScale } from "../../platform/font-scale.ts";

/** CSS pixels. */
const LABEL_SIZE = 11;

/**
 * The text size of a bar's labels: smaller only where the user has larger text than all of them have
 * room for. `width` is how wide they are beside each other, as a multiple of their size, in the widest
 * of the usual fonts.
 */
export function barLabelSize(room: number, width: number): number {
  return Math.min(LABEL_SIZE, room / (width * fontScale()));
}

/** Whether labels of that width keep their size. */
export function hasLabelRoom(room: number, width: number): boolean {
  return barLabelSize(room, width) === LABEL_SIZE;
}
