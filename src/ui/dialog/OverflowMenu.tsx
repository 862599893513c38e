/** The menu that drops down from the top right corner, below the header. */
import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { useInsets } from "../../platform/insets.ts";
import { Modal } from "../../platform/modal.tsx";
import { useWindowSize } from "../../platform/window.ts";
import { Icon, type IconName } from "../controls/Icon.tsx";
import { Pressable } from "../controls/Pressable.tsx";
import { RADIUS, styleFactory, useIdeStyles } from "../theme/theme.ts";
import { entryForKey } from "./menu-keys.ts";

export interface OverflowMenuItem {
  icon: IconName;
  /** Tells the items of one menu apart. */
  label: string;
  hint?: string;
  onPress: () => void;
}

interface OverflowMenuProps {
  visible: boolean;
  items: readonly OverflowMenuItem[];
  onClose: () => void;
}

export function OverflowMenu({ visible, items, onClose }: OverflowMenuProps) {
  return (
    <Modal visible={visible} onBack={onClose}>
      <MenuPanel items={items} onClose={onClose} />
    </Modal>
  );
}

function MenuPanel({ items, onClose }: Omit<OverflowMenuProps, "visible">) {
  const { colors, styles } = useIdeStyles(createStyles);
  const insets = useInsets();
  const window = useWindowSize();
  const place = {
    top: insets.top + 44,
    right: Math.max(8, insets.right + 4),
    width: Math.min(300, window.width - 16),
    maxHeight: Math.max(112, window.height - insets.top - 60),
  };
  // Closing first: the action may open another layer or change the screen.
  const choose = (item: OverflowMenuItem) => {
    onClose();
    item.onPress();
  };
  const menu = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const isOpenedByKey = document.activeElement?.matches(":focus-visible");
    if (isOpenedByKey) entriesOf(menu.current)[0]?.focus();
  }, []);
  const moveByKey = (event: KeyboardEvent) => {
    const { key, repeat, ctrlKey, altKey, metaKey } = event;
    if (ctrlKey || altKey || metaKey) return;
    const entries = entriesOf(menu.current);
    const { activeElement } = document;
    const current = activeElement instanceof HTMLElement ? entries.indexOf(activeElement) : -1;
    const labels = items.map(({ label }) => label);
    const next = entryForKey(key, current, labels);
    if (next !== null) entries[next]?.focus();
    // The Enter that has opened the menu may still be down.
    if (next !== null || (key === "Enter" && repeat)) event.preventDefault();
  };
  return (
    <div
      ref={menu}
      role="menu"
      tabIndex={-1}
      aria-label="Menu lainnya"
      onKeyDown={moveByKey}
      style={{ ...styles.panel, ...place }}
    >
      {items.map((item, index) => (
        <Pressable
          key={item.label}
          role="menuitem"
          onPress={() => choose(item)}
          once
          pressedBackground={colors.panel}
          style={index === 0 ? styles.row : { ...styles.row, ...styles.divided }}
        >
          <Icon name={item.icon} size={20} color={colors.text} />
          <span style={styles.texts}>
            <span style={styles.label}>{item.label}</span>
            {item.hint ? <span style={styles.hint}>{item.hint}</span> : null}
          </span>
        </Pressable>
      ))}
    </div>
  );
}

function entriesOf(menu: HTMLElement | null): HTMLElement[] {
  return [...(menu?.querySelectorAll<HTMLElement>("[role=menuitem]") ?? [])];
}

const createStyles = styleFactory((colors) => ({
  panel: {
    position: "absolute",
    boxSizing: "border-box",
    overflowY: "auto",
    borderRadius: RADIUS.control,
    border: `1px solid ${colors.line}`,
    backgroundColor: colors.panelRaised,
    boxShadow:
      "0 7px 8px -4px rgba(0,0,0,0.2), 0 12px 17px 2px rgba(0,0,0,0.14), 0 5px 22px 4px rgba(0,0,0,0.12)",
  },
  row: {
    display: "flex",
    alignItems: "center",
    gap: 12,
    boxSizing: "border-box",
    width: "100%",
    minHeight: 56,
    padding: "8px 14px",
    textAlign: "start",
  },
  divided: { borderTop: `1px solid ${colors.line}` },
  texts: { display: "flex", flexDirection: "column", flex: 1, minWidth: 0 },
  label: { fontSize: 13, lineHeight: "18px", fontWeight: 700, color: colors.text },
  hint: { fontSize: 11, lineHeight: "16px", color: colors.muted },
}));
