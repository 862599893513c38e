/** The keys that a soft keyboard lacks, and what can be done with the text on the screen. */
import { useEffect, useRef } from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { changeSetting, SETTINGS, useSetting } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { TerminalPaneState } from "./pane-state.ts";
import { ToolbarButton } from "./ToolbarButton.tsx";
import { terminalStatusCountsAsRunning } from "./tab-rules.ts";
import { ctrlByte, type TerminalKey } from "./terminal-keys.ts";
import type { TerminalPane } from "./terminal-pane.ts";

interface ToolbarKey {
  key: TerminalKey;
  label: string;
  accessibilityLabel: string;
  /** Also works on the text that an ended session has left. */
  scrolls?: boolean;
}

const TOOLBAR_KEYS: readonly ToolbarKey[] = [
  { key: "escape", label: "Esc", accessibilityLabel: "Kirim Escape" },
  { key: "tab", label: "Tab", accessibilityLabel: "Kirim Tab" },
  { key: "up", label: "↑", accessibilityLabel: "Panah atas" },
  { key: "down", label: "↓", accessibilityLabel: "Panah bawah" },
  { key: "left", label: "←", accessibilityLabel: "Panah kiri" },
  { key: "right", label: "→", accessibilityLabel: "Panah kanan" },
  { key: "home", label: "Home", accessibilityLabel: "Kirim Home" },
  { key: "end", label: "End", accessibilityLabel: "Kirim End" },
  {
    key: "pageup",
    label: "Pg↑",
    accessibilityLabel: "Gulir riwayat keluaran ke atas",
    scrolls: true,
  },
  {
    key: "pagedown",
    label: "Pg↓",
    accessibilityLabel: "Gulir riwayat keluaran ke bawah",
    scrolls: true,
  },
  { key: "delete", label: "Del", accessibilityLabel: "Kirim Delete" },
];
const CTRL_LETTERS = ["C", "Z", "R", "L", "U", "K", "W", "A", "E", "D"];

export function TerminalToolbar({ pane, state }: { pane: TerminalPane; state: TerminalPaneState }) {
  const { styles } = useIdeStyles(createStyles);
  const { modifiers, search, pageReady } = state;
  const isReadAloud = useSetting(SETTINGS.terminalReadAloud);
  const first = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    pane.store.focusToolbar = () => first.current?.focus();
    return () => {
      pane.store.focusToolbar = null;
    };
  }, [pane]);
  const tab = pane.store.activeTab;
  const busy = tab?.status === "running" || tab?.status === "stopping";
  const hasHistory = tab?.hasHistory === true;
  const viewable = pageReady && (busy || hasHistory);
  const clearable =
    pageReady && hasHistory && !terminalStatusCountsAsRunning(tab?.status ?? "idle");
  return (
    <div role="toolbar" aria-label="Tombol terminal" style={styles.toolbar}>
      <Button
        ref={first}
        kind="toggle"
        inBar
        className="heard-only"
        label="Bacakan keluaran terminal"
        selected={isReadAloud}
        onPress={() => changeSetting(SETTINGS.terminalReadAloud, !isReadAloud)}
      >
        Bacakan
      </Button>
      <ToolbarButton
        label="Ctrl"
        accessibilityLabel="Modifier Ctrl untuk tombol berikutnya"
        selected={modifiers.ctrl}
        disabled={!busy}
        onPress={() => pane.toggleModifier("ctrl")}
      />
      <ToolbarButton
        label="Alt"
        accessibilityLabel="Modifier Alt untuk tombol berikutnya"
        selected={modifiers.alt}
        disabled={!busy}
        onPress={() => pane.toggleModifier("alt")}
      />
      <ToolbarButton
        label="Salin"
        accessibilityLabel="Salin teks terminal yang terpilih"
        disabled={!viewable}
        onPress={() => pane.copy()}
      />
      <ToolbarButton
        label="Tempel"
        accessibilityLabel="Tempel teks dari clipboard ke terminal"
        disabled={!busy}
        onPress={() => void pane.paste()}
      />
      {TOOLBAR_KEYS.map(({ key, label, accessibilityLabel, scrolls }) => (
        <ToolbarButton
          key={key}
          label={label}
          accessibilityLabel={accessibilityLabel}
          disabled={!(scrolls ? viewable : busy)}
          onPress={() => pane.pressKey(key)}
        />
      ))}
      {CTRL_LETTERS.map((letter) => (
        <ToolbarButton
          key={letter}
          label={`^${letter}`}
          accessibilityLabel={`Kirim Ctrl+${letter}`}
          disabled={!busy}
          onPress={() => pane.sendKey(ctrlByte(letter) ?? "")}
        />
      ))}
      <ToolbarButton
        label="Cari"
        accessibilityLabel="Cari teks di riwayat keluaran terminal"
        selected={search.open}
        disabled={!viewable}
        onPress={() => pane.toggleSearch()}
      />
      <ToolbarButton
        label="Hapus riwayat"
        accessibilityLabel={`Hapus riwayat ${tab?.title ?? ""}`}
        disabled={!clearable}
        onPress={() => pane.clearTabHistory()}
      />
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  toolbar: {
    display: "flex",
    flex: "none",
    gap: 6,
    padding: "4px 8px",
    overflowX: "auto",
    scrollbarWidth: "none",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
}));
