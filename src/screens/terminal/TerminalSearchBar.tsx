import { PLAIN_INPUT } from "../../ui/controls/plain-input.ts";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { TerminalSearch } from "./pane-state.ts";
import { MAX_TERMINAL_SEARCH_QUERY } from "./scrollback-search.ts";
import { ToolbarButton } from "./ToolbarButton.tsx";
import type { TerminalPane } from "./terminal-pane.ts";

interface TerminalSearchBarProps {
  pane: TerminalPane;
  search: TerminalSearch;
}

export function TerminalSearchBar({ pane, search: { query, result } }: TerminalSearchBarProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <search style={styles.bar}>
      <form
        style={styles.form}
        onSubmit={(event) => {
          event.preventDefault();
          pane.search(1);
        }}
      >
        <input
          // biome-ignore lint/a11y/noAutofocus: the bar is opened to type into it
          autoFocus
          aria-label="Teks pencarian riwayat keluaran terminal"
          placeholder="Cari di riwayat keluaran…"
          {...PLAIN_INPUT}
          enterKeyHint="search"
          maxLength={MAX_TERMINAL_SEARCH_QUERY}
          value={query}
          onChange={(event) => pane.editQuery(event.target.value)}
          style={{ ...styles.field, fontFamily: `${monoFamily()}, monospace` }}
        />
      </form>
      <span role="status" style={styles.count}>
        {countText(result)}
      </span>
      <ToolbarButton
        label="↑"
        accessibilityLabel="Kemunculan sebelumnya"
        disabled={query === ""}
        onPress={() => pane.search(-1)}
      />
      <ToolbarButton
        label="↓"
        accessibilityLabel="Kemunculan berikutnya"
        disabled={query === ""}
        onPress={() => pane.search(1)}
      />
      <ToolbarButton
        label="✕"
        accessibilityLabel="Tutup pencarian terminal"
        disabled={false}
        onPress={() => pane.closeSearch()}
      />
    </search>
  );
}

function countText(result: TerminalSearch["result"]): string {
  if (!result) return "";
  const { index, total, capped } = result;
  return total === 0 ? "0 hasil" : `${index + 1}/${total}${capped ? "+" : ""}`;
}

const createStyles = styleFactory((colors) => ({
  bar: {
    display: "flex",
    flex: "none",
    alignItems: "center",
    gap: 6,
    padding: "4px 8px",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  form: { display: "flex", flex: 1, minWidth: 0 },
  field: {
    boxSizing: "border-box",
    width: "100%",
    minHeight: 44,
    padding: "0 10px",
    borderRadius: 8,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.canvas,
    color: colors.text,
    fontSize: 14,
  },
  count: { flex: "none", color: colors.muted, fontSize: 12, whiteSpace: "nowrap" },
}));
