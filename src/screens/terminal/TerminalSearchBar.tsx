import { TextField } from "../../ui/controls/TextField.tsx";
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
      <TextField
        autoFocus
        mono
        inBar
        label="Teks pencarian riwayat keluaran terminal"
        placeholder="Cari di riwayat keluaran…"
        enterKeyHint="search"
        maxLength={MAX_TERMINAL_SEARCH_QUERY}
        value={query}
        onChange={(query) => pane.editQuery(query)}
        onSubmit={() => pane.search(1)}
        onSubmitBack={() => pane.search(-1)}
        onKeyDown={(event) => {
          if (event.key !== "Escape") return;
          event.preventDefault();
          pane.closeSearch();
        }}
      />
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
  count: { flex: "none", color: colors.muted, fontSize: 12, whiteSpace: "nowrap" },
}));
