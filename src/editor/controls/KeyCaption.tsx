import { Icon, type IconName } from "../../ui/controls/Icon.tsx";

/** How an icon has to be turned to look like the sign. */
type Turn = "rotate(180deg)" | "scaleX(-1)" | "rotate(-90deg)";

/** Signs that the code font lacks, and that phones draw in colour, tiny or not at all. */
const SIGNS = new Map<string, { icon: IconName; turn?: Turn }>([
  ["⇥", { icon: "keyboard-tab" }],
  ["⇤", { icon: "keyboard-tab", turn: "rotate(180deg)" }],
  ["⧉", { icon: "content-copy" }],
  ["⌦", { icon: "backspace", turn: "scaleX(-1)" }],
  ["⌫", { icon: "backspace" }],
  ["↵", { icon: "keyboard-return" }],
  ["⤴", { icon: "subdirectory-arrow-right", turn: "rotate(-90deg)" }],
  ["⇅", { icon: "swap-vert" }],
  ["␣", { icon: "space-bar" }],
  ["∅", { icon: "block" }],
  ["≣", { icon: "reorder" }],
]);

export function KeyCaption({ caption }: { caption: string }) {
  return [...caption].map((sign) => {
    const drawn = SIGNS.get(sign);
    if (!drawn) return sign;
    return (
      <Icon
        key={sign}
        name={drawn.icon}
        size={18}
        color="currentColor"
        style={{ transform: drawn.turn }}
      />
    );
  });
}
