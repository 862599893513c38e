/** The open files. The active one is always in view. */
import { useLayoutEffect, useMemo, useRef } from "react";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { PushOn } from "../../ui/controls/PushOn.tsx";
import { BARS } from "../../ui/layout/room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { baseName } from "../../workspace/model/path-name.ts";
import { tabLabels, tabScrollOffset } from "../../workspace/model/tab-strip.ts";
import { closeTab, useWorkspace } from "../../workspace/store.ts";
import { chooseFile } from "./editor-view.ts";

export function FileTabs() {
  const { colors, styles } = useIdeStyles(createStyles);
  const { openTabs, activePath } = useWorkspace((state) => ({
    openTabs: state.openTabs,
    activePath: state.activePath,
  }));
  const labels = useMemo(() => tabLabels(openTabs), [openTabs]);
  const row = useRef<HTMLDivElement>(null);

  // Tabs and row change their widths with the labels, the font and the window. The observer begins with
  // the sizes of now, once they are known: whoever asks sooner has the page laid out for it alone.
  useLayoutEffect(() => {
    const strip = row.current;
    const active = activePath === null ? undefined : strip?.children[openTabs.indexOf(activePath)];
    if (!strip || !active) return;
    const observer = new ResizeObserver(() => scrollIntoView(strip, active));
    observer.observe(strip);
    observer.observe(active);
    return () => observer.disconnect();
  }, [openTabs, activePath]);

  if (openTabs.length === 0) return null;
  return (
    <div style={styles.bar}>
      <div ref={row} role="tablist" aria-label="Berkas terbuka" style={styles.row}>
        {openTabs.map((path) => (
          <FileTab
            key={path}
            path={path}
            label={labels.get(path) ?? baseName(path)}
            active={path === activePath}
          />
        ))}
      </div>
      <PushOn forMouse row={row} background={colors.sunken} />
    </div>
  );
}

function scrollIntoView(row: HTMLElement, tab: Element): void {
  if (!(tab instanceof HTMLElement)) return;
  const place = { x: tab.offsetLeft, width: tab.offsetWidth };
  const left = tabScrollOffset(place, row.clientWidth, row.scrollWidth, row.scrollLeft);
  if (left !== null) row.scrollTo({ left, behavior: "smooth" });
}

function FileTab({ path, label, active }: { path: string; label: string; active: boolean }) {
  const { colors, styles } = useIdeStyles(createStyles);
  return (
    <div role="presentation" style={active ? { ...styles.tab, ...styles.active } : styles.tab}>
      <Pressable
        role="tab"
        aria-label={`Tab ${path}`}
        aria-selected={active}
        onPress={() => chooseFile(path)}
        keepFocus
        style={styles.select}
      >
        {label}
      </Pressable>
      <Pressable
        aria-label={`Tutup tab ${path}`}
        onPress={() => closeTab(path)}
        once
        keepFocus
        style={styles.close}
      >
        <Icon name="close" size={16} color={colors.muted} />
      </Pressable>
    </div>
  );
}

const createStyles = styleFactory((colors) => ({
  bar: { position: "relative", flex: "none" },
  row: {
    position: "relative",
    display: "flex",
    height: BARS.normal.tabs,
    overflowX: "auto",
    overscrollBehavior: "contain",
    scrollbarWidth: "none",
    backgroundColor: colors.sunken,
  },
  tab: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    boxSizing: "border-box",
    height: BARS.normal.tabs,
    borderWidth: "0 0 2px",
    borderStyle: "solid",
    borderColor: "transparent",
    color: colors.muted,
  },
  active: {
    borderColor: colors.accent,
    backgroundColor: colors.editor,
    color: colors.text,
    fontWeight: 700,
  },
  select: {
    maxWidth: 162,
    height: "100%",
    paddingLeft: 12,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    fontSize: 13,
  },
  close: {
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    width: 44,
    height: "100%",
  },
}));
