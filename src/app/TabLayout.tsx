/** Five tabs over a bar. A tab's screen is made when it is first selected and then kept. */
import { useState } from "react";
import { useInsets } from "../platform/insets.ts";
import { selectTab, type TabPath, useNavigation } from "../platform/navigation.ts";
import { useWindowSize } from "../platform/window.ts";
import { Icon, type IconName } from "../ui/controls/Icon.tsx";
import { Pressable } from "../ui/controls/Pressable.tsx";
import { barLabelSize } from "../ui/layout/bar-labels.ts";
import { useKeyboardHeight } from "../ui/layout/keyboard.ts";
import { isCompactHeight } from "../ui/layout/metrics.ts";
import { BARS } from "../ui/layout/room.ts";
import { styleFactory, useIdeStyles } from "../ui/theme/theme.ts";
import { Freezable, Screen, useAllScreens } from "./router.tsx";

interface Tab {
  path: TabPath;
  /**
   * Names the panel for screen readers, so it may be longer than the label.
   */
  title: string;
  /**
   * Drawn under the icon, and also the button's accessible name, which is all that names it once a
   * low window drops the drawn text.
   */
  label: string;
  icon: IconName;
}

/**
 * The order here is the order in the bar, and the number of entries goes into the width left for
 * the labels.
 */
const TABS: readonly Tab[] = [
  { path: "/projects", title: "Proyek", label: "Proyek", icon: "folder" },
  { path: "/", title: "Editor", label: "Editor", icon: "edit" },
  { path: "/console", title: "Konsol", label: "Konsol", icon: "terminal" },
  {
    path: "/terminal",
    title: "Terminal sistem",
    label: "Terminal",
    icon: "computer",
  },
  { path: "/docs", title: "Dokumentasi", label: "Dokumentasi", icon: "menu-book" },
];

/** CSS pixels. */
const LABEL_MARGIN = 4;
/** All labels beside each other, as a multiple of their size. */
const LABELS_WIDTH = 24;

export default function TabLayout() {
  const { styles } = useIdeStyles(createStyles);
  const { tab: selected } = useNavigation();
  // Only grows, so a screen that was once opened keeps its state when another tab is selected.
  const [created, setCreated] = useState<readonly TabPath[]>([selected]);
  const keyboardShown = useKeyboardHeight() > 0;
  // Set while rendering, so React renders again before it draws and no empty panel shows in
  // between; the check ends the repetition. From "/" a first tap on "/docs" gives ["/", "/docs"].
  if (!created.includes(selected)) setCreated([...created, selected]);
  // Fetches the modules only. A screen is still mounted no sooner than its tab is selected.
  useAllScreens();
  return (
    <div style={styles.layout}>
      <div style={styles.scenes}>
        {TABS.filter(({ path }) => created.includes(path)).map(({ path, title }) => (
          <Freezable key={path} frozen={path !== selected}>
            <section role="tabpanel" aria-label={title} style={styles.scene}>
              <Screen path={path} />
            </section>
          </Freezable>
        ))}
      </div>
      {keyboardShown ? null : <TabBar selected={selected} />}
    </div>
  );
}

function TabBar({ selected }: { selected: TabPath }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const { width, height } = useWindowSize();
  const compact = isCompactHeight(height);
  // Serves as padding of the bar and as hitSlop of the buttons, so that a tap on the padding
  // counts too.
  const space = compact ? 2 : 6;
  // Each tab has a margin on both sides: 5 * 2 * 4 = 40, so a window of 360 without insets leaves
  // 320. Labels of size 13 need 24 * 13 = 312 of that.
  const room = width - insets.left - insets.right - TABS.length * 2 * LABEL_MARGIN;
  const fontSize = barLabelSize(room, LABELS_WIDTH);
  // The height grows by the bottom inset, and the padding keeps the buttons out of it. The larger
  // value wins rather than the sum: an inset of 34 gives 34, none gives 6, or 2 when compact.
  const place = {
    height: BARS[compact ? "compact" : "normal"].appTabs + insets.bottom,
    padding: `${space}px ${insets.right}px ${Math.max(insets.bottom, space)}px ${insets.left}px`,
  };
  return (
    <div role="tablist" aria-label="Layar" style={{ ...styles.bar, ...place }}>
      {TABS.map(({ path, label, icon }) => {
        // Given to the icon directly and to the label through the button's style, so both change
        // together.
        const color = path === selected ? colors.accent : colors.muted;
        return (
          <Pressable
            key={path}
            role="tab"
            aria-selected={path === selected}
            aria-label={label}
            onPress={() => selectTab(path)}
            hitSlop={{ top: space, bottom: space }}
            style={{ ...styles.item, color }}
          >
            <Icon name={icon} size={24} color={color} />
            {compact ? null : <span style={{ ...styles.label, fontSize }}>{label}</span>}
          </Pressable>
        );
      })}
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  layout: { position: "absolute", inset: 0, display: "flex", flexDirection: "column" },
  scenes: { position: "relative", flex: 1, minHeight: 0 },
  scene: { position: "absolute", inset: 0, overflow: "hidden", backgroundColor: colors.canvas },
  bar: {
    display: "flex",
    flex: "none",
    boxSizing: "border-box",
    borderTop: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  item: {
    display: "flex",
    flexDirection: "column",
    alignItems: "center",
    justifyContent: "center",
    flex: 1,
    boxSizing: "border-box",
    // On a narrow phone the longest label takes a little from the others.
    minWidth: "max-content",
    padding: `0 ${LABEL_MARGIN}px`,
  },
  label: { lineHeight: 1.35, fontWeight: 700, whiteSpace: "nowrap" },
}));
