import type { CSSProperties } from "react";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { useLargeTargets } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { TerminalPaneState, TerminalTab } from "./pane-state.ts";
import { TERMINAL_STATUS_LABELS } from "./TerminalTabBar.tsx";
import type { TerminalPane } from "./terminal-pane.ts";

interface TerminalStatusRowProps {
  pane: TerminalPane;
  state: TerminalPaneState;
  tab: TerminalTab;
  compact: boolean;
  /** The tab's message takes the place of the status: there is no line of its own for it. */
  showsMessage: boolean;
}

/** What the active tab's session does, and the button that starts or ends it. */
export function TerminalStatusRow({
  pane,
  state,
  tab,
  compact,
  showsMessage,
}: TerminalStatusRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { available, pageReady, pageSize } = state;
  const { status, title } = tab;
  const busy = status === "running" || status === "stopping";
  const label = available === null ? "memeriksa modul…" : TERMINAL_STATUS_LABELS[status];
  const size = pageReady ? ` · ${pageSize.cols}×${pageSize.rows}` : "";
  return (
    <div style={{ ...styles.row, minHeight: compact ? 44 : 52 }}>
      <span role="status" style={{ ...styles.status, color: busy ? colors.accent : colors.muted }}>
        {(showsMessage && tab.message) || label + size}
      </span>
      {!pageReady && available ? (
        <SessionButton
          text="Muat ulang"
          label="Muat ulang tampilan terminal"
          look={styles.plain}
          onPress={() => pane.reloadWeb()}
        />
      ) : null}
      {busy ? (
        <SessionButton
          text={status === "stopping" ? "Menghentikan…" : "Akhiri sesi"}
          label={`Akhiri sesi ${title}`}
          look={styles.stop}
          disabled={status === "stopping"}
          onPress={() => void pane.sessions.requestStop(tab.id)}
        />
      ) : (
        <SessionButton
          text={startText(status)}
          label={`${hasEnded(status) ? "Mulai ulang" : "Mulai"} sesi ${title}`}
          look={styles.start}
          disabled={!available || !pageReady || status === "starting"}
          onPress={() => void pane.sessions.startSession(tab.id)}
        />
      )}
    </div>
  );
}

interface SessionButtonProps {
  text: string;
  label: string;
  look: CSSProperties;
  disabled?: boolean;
  onPress: () => void;
}

function SessionButton({ text, label, look, disabled = false, onPress }: SessionButtonProps) {
  const { styles } = useIdeStyles(createStyles);
  const large = useLargeTargets();
  return (
    <Pressable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      once
      keepFocus
      pressedOpacity={0.65}
      style={{
        ...styles.button,
        ...look,
        minHeight: large ? 48 : 44,
        opacity: disabled ? 0.4 : 1,
      }}
    >
      {text}
    </Pressable>
  );
}

function hasEnded(status: TerminalTab["status"]): boolean {
  return status === "exited" || status === "error";
}

function startText(status: TerminalTab["status"]): string {
  if (status === "starting") return "Memulai…";
  return hasEnded(status) ? "Mulai lagi" : "Mulai terminal";
}

const createStyles = styleFactory((colors) => ({
  row: {
    display: "flex",
    flex: "none",
    alignItems: "center",
    gap: 8,
    padding: "0 12px",
    backgroundColor: colors.bar,
  },
  status: {
    flex: 1,
    minWidth: 0,
    overflow: "hidden",
    fontSize: 13,
    fontWeight: 700,
    whiteSpace: "nowrap",
    textOverflow: "ellipsis",
  },
  button: {
    flex: "none",
    boxSizing: "border-box",
    minWidth: 48,
    padding: "0 14px",
    borderRadius: 8,
    borderWidth: 1,
    borderStyle: "solid",
    fontSize: 13,
    fontWeight: 800,
    textAlign: "center",
  },
  plain: { borderColor: colors.line, color: colors.text },
  stop: { borderColor: colors.coral, color: colors.coral },
  start: { borderColor: colors.accent, backgroundColor: colors.accent, color: colors.onAccent },
}));
