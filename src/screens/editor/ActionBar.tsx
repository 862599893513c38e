/** The most used commands, within reach of the thumb. */
import { useInsets } from "../../platform/insets.ts";
import { useWindowSize } from "../../platform/window.ts";
import { Icon, type IconName } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { barLabelSize } from "../../ui/layout/bar-labels.ts";
import { BARS } from "../../ui/layout/room.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import type { WorkbenchPanel } from "../../workspace/model/command-palette.ts";
import { gateActive, useWorkspace } from "../../workspace/store.ts";
import { format, run } from "./commands.ts";
import { show, togglePanel, useEditorView } from "./editor-view.ts";

interface ActionProps {
  icon: IconName;
  label: string;
  onPress: () => void;
  /** The one that stands out. */
  primary?: boolean;
  /** The panel that it opens is the open one. */
  active?: boolean;
  disabled?: boolean;
  /** A number on the icon. */
  badge?: number;
  /** Why it is disabled. */
  hint?: string;
  /** A press that shows why nothing happens. */
  onDisabledPress?: () => void;
}

interface ActionBarProps {
  height: number;
  problems: number;
  /** The open one makes room for the code that is typed. */
  isPanelHidden: boolean;
}

/** CSS pixels. */
const GAP = 2;
const BAR_MARGIN = 4;
/** All buttons beside each other, in a large window. On a phone held sideways they fill the bar. */
const MOST_WIDTH = 640;
const LABEL_MARGIN = 2;
/** All labels beside each other, as a multiple of their size. */
const LABELS_WIDTH = 26.5;

export function ActionBar({ height, problems, isPanelHidden }: ActionBarProps) {
  const { styles } = useIdeStyles(createStyles);
  const { activePath, running } = useWorkspace(({ activePath, running }) => ({
    activePath,
    running,
  }));
  const panel = useEditorView((view) => view.panel);
  const toggle = isPanelHidden ? (hidden: WorkbenchPanel) => show({ panel: hidden }) : togglePanel;
  const gate = gateActive();
  const insets = useInsets();
  const margins = 2 * BAR_MARGIN + 5 * GAP + 12 * LABEL_MARGIN;
  const room = useWindowSize().width - insets.left - insets.right - margins;
  const fontSize = barLabelSize(room, LABELS_WIDTH);
  const isLarge = height === BARS.normal.actions;
  return (
    <nav
      aria-label="Tindakan editor"
      style={{ ...styles.bar, ...(isLarge && styles.large), fontSize, height }}
    >
      <Action icon="folder-open" label="Berkas" onPress={() => show({ drawer: true })} />
      <Action icon="auto-fix-high" label="Format" disabled={activePath === null} onPress={format} />
      <Action
        icon="play-arrow"
        label="Jalankan"
        primary
        disabled={!gate.ok || running}
        hint={gate.ok ? undefined : gate.reason}
        onPress={run}
        onDisabledPress={run}
      />
      <Action
        icon="error-outline"
        label="Masalah"
        active={panel === "masalah"}
        badge={problems}
        onPress={() => toggle("masalah")}
      />
      <Action
        icon="terminal"
        label="Konsol"
        active={panel === "konsol"}
        onPress={() => toggle("konsol")}
      />
      <Action
        icon="visibility"
        label="Pratinjau"
        active={panel === "pratinjau"}
        disabled={activePath === null}
        onPress={() => toggle("pratinjau")}
      />
    </nav>
  );
}

export function Action({
  icon,
  label,
  onPress,
  primary = false,
  active,
  disabled = false,
  badge = 0,
  hint,
  onDisabledPress,
}: ActionProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const iconColor = primary ? colors.onAccent : active ? colors.accent : colors.text;
  const labelColor = primary ? colors.onAccent : active ? colors.accent : colors.muted;
  const spoken = hint
    ? `${label} (nonaktif: ${hint})`
    : badge > 0
      ? `${label}, ${badge} masalah`
      : label;
  return (
    <Pressable
      aria-label={spoken}
      aria-pressed={active}
      disabled={disabled && !onDisabledPress}
      onPress={disabled ? onDisabledPress : onPress}
      once
      keepFocus
      style={{
        ...styles.action,
        ...(active && styles.active),
        ...(primary && styles.primary),
        opacity: disabled ? 0.45 : 1,
      }}
    >
      <span style={styles.icon}>
        <Icon name={icon} size={22} color={iconColor} />
        {badge > 0 ? <span style={styles.badge}>{badge > 99 ? "99+" : badge}</span> : null}
      </span>
      <span style={{ ...styles.label, color: labelColor }}>{label}</span>
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  bar: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    boxSizing: "border-box",
    gap: GAP,
    padding: `0 ${BAR_MARGIN}px`,
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  large: { padding: `0 max(${BAR_MARGIN}px, calc(50% - ${MOST_WIDTH / 2}px))` },
  action: {
    display: "flex",
    flexDirection: "column",
    alignItems: "center",
    justifyContent: "center",
    flex: 1,
    boxSizing: "border-box",
    // On a narrow phone the longest labels take a little from the others.
    minWidth: "max-content",
    height: 48,
    padding: `0 ${LABEL_MARGIN}px`,
    // A low bar is no higher than the touch area: its colour ends before the bar's edges.
    border: "solid transparent",
    borderWidth: "2px 0",
    backgroundClip: "padding-box",
    borderRadius: RADIUS.control,
  },
  active: { backgroundColor: colors.panelRaised },
  primary: { backgroundColor: colors.accent },
  icon: { position: "relative" },
  badge: {
    position: "absolute",
    top: -4,
    left: 12,
    boxSizing: "border-box",
    minWidth: 16,
    padding: "0 4px",
    borderRadius: RADIUS.control,
    backgroundColor: colors.coral,
    color: colors.onAccent,
    fontSize: 10,
    lineHeight: "16px",
    fontWeight: 800,
    textAlign: "center",
  },
  label: { lineHeight: 1.35, fontWeight: 700, whiteSpace: "nowrap" },
}));
