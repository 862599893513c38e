/** The keys that a soft keyboard lacks, and what can be done with the console. */
import { useEffect, useState } from "react";
import { clipboard } from "../../platform/clipboard.ts";
import { useStore } from "../../platform/store.ts";
import { Icon, type IconName } from "../../ui/controls/Icon.tsx";
import { type HitSlop, Pressable, type PressableProps } from "../../ui/controls/Pressable.tsx";
import { SideScroll } from "../../ui/controls/SideScroll.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { SETTINGS, useSetting } from "../../ui/settings.ts";
import { RADIUS, styleFactory, useIdeStyles, useIdeTheme } from "../../ui/theme/theme.ts";
import { clearConsole, getState, pushInfo } from "../../workspace/store.ts";
import type { ConsoleInput } from "./console-input.ts";

type CopyState = "idle" | "copied" | "failed";

const COPY_KEYS: Record<CopyState, { icon: IconName; label: string }> = {
  idle: { icon: "content-copy", label: "Salin keluaran" },
  copied: { icon: "check", label: "Keluaran tersalin" },
  failed: { icon: "error-outline", label: "Gagal menyalin keluaran" },
};
const COPY_NOTICE_MS = 1500;

export function ConsoleKeys({ input }: { input: ConsoleInput }) {
  const { styles } = useIdeStyles(createStyles);
  const { ctrl, alt } = useStore(input.modifiers);
  return (
    <SideScroll role="toolbar" aria-label="Tombol konsol" style={styles.strip}>
      <ToolButton
        icon="keyboard-tab"
        label="Lengkapi perintah (Tab)"
        onPress={() => input.complete()}
      />
      <ToolButton
        icon="keyboard-arrow-up"
        label="Perintah sebelumnya"
        onPress={() => input.browse(-1)}
      />
      <ToolButton
        icon="keyboard-arrow-down"
        label="Perintah berikutnya"
        onPress={() => input.browse(1)}
      />
      <KeyButton label="Esc" name="Batalkan baris" onPress={() => input.dropLine()} />
      <ModifierButton label="Ctrl" active={ctrl} onPress={() => input.toggle("ctrl")} />
      <ModifierButton label="Alt" active={alt} onPress={() => input.toggle("alt")} />
      <KeyButton label="Home" name="Awal baris" onPress={() => input.move("home")} />
      <KeyButton label="End" name="Akhir baris" onPress={() => input.move("end")} />
      <ToolButton
        icon="keyboard-arrow-left"
        label="Kiri (Ctrl/Alt: per kata)"
        onPress={() => input.move("left")}
      />
      <ToolButton
        icon="keyboard-arrow-right"
        label="Kanan (Ctrl/Alt: per kata)"
        onPress={() => input.move("right")}
      />
      <KeyButton label="/" name="Sisipkan garis miring" onPress={() => input.insert("/")} />
      <KeyButton label="-" name="Sisipkan tanda minus" onPress={() => input.insert("-")} />
      <span aria-hidden="true" style={styles.divider} />
      <CopyButton onPress={() => input.release()} />
      <ToolButton
        icon="delete-sweep"
        label="Bersihkan konsol (Ctrl+L)"
        onPress={() => {
          input.release();
          clearConsole();
        }}
      />
    </SideScroll>
  );
}

function CopyButton({ onPress }: { onPress: () => void }) {
  const [state, setState] = useState<CopyState>("idle");
  useEffect(() => {
    if (state === "idle") return;
    const timer = setTimeout(() => setState("idle"), COPY_NOTICE_MS);
    return () => clearTimeout(timer);
  }, [state]);
  const copy = async () => {
    onPress();
    try {
      await clipboard.writeText(
        getState()
          .consoleLines.map(({ text }) => text)
          .join("\n"),
      );
      setState("copied");
    } catch {
      setState("failed");
      pushInfo("Gagal menyalin keluaran konsol.");
    }
  };
  return <ToolButton {...COPY_KEYS[state]} onPress={() => void copy()} />;
}

interface ToolButtonProps {
  icon: IconName;
  /** What a screen reader says. */
  label: string;
  onPress: () => void;
}

function ToolButton({ icon, label, onPress }: ToolButtonProps) {
  const { colors } = useIdeTheme();
  return (
    <StripKey
      aria-label={label}
      onPress={onPress}
      hitSlop={{ top: 5, bottom: 5, left: 4, right: 4 }}
      width={40}
      height={38}
    >
      <Icon name={icon} size={20} color={colors.text} />
    </StripKey>
  );
}

interface KeyButtonProps {
  label: string;
  /** What a screen reader says. */
  name: string;
  onPress: () => void;
}

function KeyButton({ label, name, onPress }: KeyButtonProps) {
  return (
    <StripKey aria-label={name} onPress={onPress} hitSlop={KEY_SLOP} width={38} height={32}>
      {label}
    </StripKey>
  );
}

interface ModifierButtonProps {
  label: string;
  active: boolean;
  onPress: () => void;
}

function ModifierButton({ label, active, onPress }: ModifierButtonProps) {
  const { colors } = useIdeTheme();
  return (
    <StripKey
      aria-label={`${label} (${active ? "aktif" : "nonaktif"})`}
      aria-pressed={active}
      onPress={onPress}
      hitSlop={KEY_SLOP}
      width={38}
      height={32}
      background={active ? colors.accent : undefined}
      color={active ? colors.onAccent : undefined}
    >
      {label}
    </StripKey>
  );
}

const KEY_SLOP: HitSlop = { top: 8, bottom: 8, left: 4, right: 4 };

interface StripKeyProps extends PressableProps {
  /** At least, in CSS pixels. */
  width: number;
  height: number;
  background?: string;
  color?: string;
}

/** Never takes the focus: that would close the soft keyboard. */
function StripKey({ width, height, background, color, ...rest }: StripKeyProps) {
  const { styles } = useIdeStyles(createStyles);
  const large = useSetting(SETTINGS.largeTargets);
  return (
    <Pressable
      {...rest}
      keepFocus
      style={{
        ...styles.key,
        minWidth: large ? 48 : width,
        minHeight: large ? 48 : height,
        fontFamily: `${monoFamily()}, monospace`,
        ...(background !== undefined && { backgroundColor: background }),
        ...(color !== undefined && { color }),
      }}
    />
  );
}

const createStyles = styleFactory((colors) => ({
  strip: { borderTop: 0 },
  key: {
    display: "flex",
    flex: "none",
    alignItems: "center",
    justifyContent: "center",
    boxSizing: "border-box",
    padding: "0 6px",
    borderRadius: RADIUS.control,
    color: colors.text,
    fontSize: 13,
    fontWeight: 700,
  },
  divider: { flex: "none", width: 1, height: 22, margin: "0 4px", backgroundColor: colors.line },
}));
