import { Button } from "../../ui/controls/Button.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { TerminalPaneState, TerminalTab } from "./pane-state.ts";
import { TERMINAL_STATUS_LABELS } from "./TerminalTabBar.tsx";
import type { TerminalPane } from "./terminal-pane.ts";

interface TerminalStatusRowProps {
  pane: TerminalPane;
  state: TerminalPaneState;
  tab: TerminalTab;
  compact: boolean;
}

/**
 * What the active tab's session does, and the button that starts or ends it. A message takes the place
 * of the status: a line of its own would make the terminal smaller, and the program in it draw anew. Without a
 * program it has all the lines that it needs.
 */
export function TerminalStatusRow({ pane, state, tab, compact }: TerminalStatusRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { available, pageReady, pageSize } = state;
  const { status, title, message } = tab;
  const busy = status === "running" || status === "stopping";
  const label = available === null ? "memeriksa modul…" : TERMINAL_STATUS_LABELS[status];
  const size = pageReady ? ` · ${pageSize.cols}×${pageSize.rows}` : "";
  return (
    <div style={{ ...styles.row, minHeight: compact ? 48 : 52 }}>
      <span
        role="status"
        className={message === null ? undefined : "selectable"}
        style={{
          ...(message === null ? styles.status : styles.message),
          WebkitLineClamp: busy ? 3 : undefined,
          color: busy ? colors.accent : colors.muted,
        }}
      >
        {message ?? label + size}
      </span>
      {!pageReady && available ? (
        <Button
          inBar
          once
          keepFocus
          label="Muat ulang tampilan terminal"
          kind="choice"
          onPress={() => pane.reloadWeb()}
        >
          Muat ulang
        </Button>
      ) : null}
      {busy ? (
        <Button
          inBar
          once
          keepFocus
          label={`Akhiri sesi ${title}`}
          kind="destructiveChoice"
          disabled={status === "stopping"}
          onPress={() => void pane.sessions.requestStop(tab.id)}
        >
          {status === "stopping" ? "Menghentikan…" : "Akhiri sesi"}
        </Button>
      ) : (
        <Button
          inBar
          once
          keepFocus
          label={`${hasEnded(status) ? "Mulai ulang" : "Mulai"} sesi ${title}`}
          kind="primary"
          disabled={!available || !pageReady || status === "starting"}
          onPress={() => void pane.sessions.startSession(tab.id)}
        >
          {startText(status)}
        </Button>
      )}
    </div>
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
  message: {
    display: "-webkit-box",
    WebkitBoxOrient: "vertical",
    flex: 1,
    minWidth: 0,
    overflow: "hidden",
    fontSize: 11,
    lineHeight: "14px",
    overflowWrap: "anywhere",
  },
}));
