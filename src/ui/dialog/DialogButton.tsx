import type { CSSProperties } from "react";
import { Pressable } from "../controls/Pressable.tsx";
import type { IdeColors } from "../theme/palettes.ts";
import { useIdeTheme } from "../theme/theme.ts";
import type { AppDialogButtonKind } from "./queue.ts";

interface DialogButtonProps {
  text: string;
  /** What a screen reader says, where the text alone is too short. */
  label?: string;
  kind: AppDialogButtonKind;
  onPress: () => void;
  style?: CSSProperties;
}

type Look = { fill: keyof IdeColors; border: keyof IdeColors; label: keyof IdeColors };

const LOOKS = {
  primary: { fill: "accent", border: "accent", label: "onAccent" },
  destructive: { fill: "coral", border: "coral", label: "onAccent" },
  choice: { fill: "panelRaised", border: "line", label: "text" },
  destructiveChoice: { fill: "coralSoft", border: "coral", label: "coral" },
  cancel: { fill: "panelRaised", border: "line", label: "muted" },
} as const satisfies Record<AppDialogButtonKind, Look>;

/** A button of a dialog or prompt. A press leaves the soft keyboard as it is. */
export function DialogButton({ text, label, kind, onPress, style }: DialogButtonProps) {
  const { colors } = useIdeTheme();
  const look = LOOKS[kind];
  return (
    <Pressable
      aria-label={label}
      onPress={onPress}
      once
      keepFocus
      pressedOpacity={0.65}
      style={{
        flex: 1,
        minWidth: 0,
        minHeight: 48,
        padding: "8px 12px",
        borderRadius: 9,
        border: `1px solid ${colors[look.border]}`,
        backgroundColor: colors[look.fill],
        color: colors[look.label],
        fontSize: 13,
        fontWeight: 800,
        textAlign: "center",
        overflowWrap: "anywhere",
        ...style,
      }}
    >
      {text}
    </Pressable>
  );
}
