import { useEffect, useRef } from "react";
import { afterEarlierMessages } from "../../platform/web-frame.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import type { IdeColors } from "../../ui/theme/palettes.ts";
import { RADIUS, styleFactory, useBarTouch, useIdeStyles } from "../../ui/theme/theme.ts";
import type { TerminalPaneState, TerminalTab } from "./pane-state.ts";
import { useKeyWidth } from "./ToolbarButton.tsx";
import { MAX_TERMINAL_TABS, type TerminalTabStatus } from "./tab-rules.ts";
import type { TerminalPane } from "./terminal-pane.ts";

export const TERMINAL_STATUS_LABELS: Record<TerminalTabStatus, string> = {
  idle: "belum dimulai",
  starting: "memulai…",
  running: "berjalan",
  stopping: "menghentikan…",
  exited: "berakhir",
  error: "galat",
};

export function TerminalTabBar({ pane, state }: { pane: TerminalPane; state: TerminalPaneState }) {
  const { styles } = useIdeStyles(createStyles);
  const touch = useBarTouch();
  const minWidth = useKeyWidth();
  const canAdd = state.available === true && state.pageReady;
  return (
    <div style={styles.bar}>
      <div role="tablist" aria-label="Sesi terminal" style={styles.chips}>
        {state.tabs.map((tab) => (
          <TabChip
            key={tab.id}
            tab={tab}
            active={tab.id === state.activeId}
            height={touch}
            pane={pane}
          />
        ))}
      </div>
      <Button
        kind="toggle"
        icon="add"
        label={`Tab terminal baru, maks ${MAX_TERMINAL_TABS} tab`}
        disabled={!canAdd}
        onPress={() => afterEarlierMessages(() => pane.addTerminalTab())}
        keepFocus
        style={{ ...styles.add, minWidth }}
      />
    </div>
  );
}

interface TabChipProps {
  tab: TerminalTab;
  active: boolean;
  height: number;
  pane: TerminalPane;
}

function TabChip({ tab, active, height, pane }: TabChipProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const news = tab.unseen ? ", ada keluaran baru" : "";
  const chip = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (active) chip.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [active]);
  return (
    <div
      ref={chip}
      role="presentation"
      style={{ ...styles.chip, ...(active && styles.activeChip) }}
    >
      <Pressable
        role="tab"
        aria-label={`Tab ${tab.title}, ${TERMINAL_STATUS_LABELS[tab.status]}${news}`}
        aria-selected={active}
        onPress={() => afterEarlierMessages(() => pane.activateTab(tab.id))}
        keepFocus
        style={{ ...styles.select, minHeight: height, color: active ? colors.text : colors.muted }}
      >
        <span style={{ ...styles.dot, backgroundColor: colors[dotColor(tab)] }} />
        {tab.title}
      </Pressable>
      <Button
        icon="close"
        label={`Tutup tab ${tab.title}`}
        onPress={() => void pane.closeTerminalTab(tab.id)}
        once
        keepFocus
        style={{ color: colors.muted }}
      />
    </div>
  );
}

function dotColor({ unseen, status }: TerminalTab): keyof Omit<IdeColors, "terminal"> {
  if (unseen) return "amber";
  if (status === "error") return "coral";
  return status === "running" ? "accent" : "muted";
}

const createStyles = styleFactory((colors) => ({
  bar: {
    display: "flex",
    flex: "none",
    gap: 6,
    padding: "0 8px",
    backgroundColor: colors.bar,
  },
  chips: {
    display: "flex",
    flex: 1,
    minWidth: 0,
    gap: 6,
    // What scrolls also cuts off the touch areas that reach beyond their buttons.
    padding: "5px 6px 5px 0",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
  chip: {
    display: "flex",
    flex: "none",
    boxSizing: "border-box",
    borderRadius: RADIUS.control,
    borderWidth: 1,
    borderStyle: "solid",
    borderColor: colors.line,
  },
  activeChip: { borderColor: colors.accent, backgroundColor: colors.panelRaised },
  select: {
    display: "flex",
    alignItems: "center",
    gap: 8,
    padding: "0 2px 0 12px",
    fontSize: 13,
    fontWeight: 700,
    whiteSpace: "nowrap",
  },
  add: { margin: "5px 0" },
  dot: { width: 8, height: 8, borderRadius: 4 },
}));
