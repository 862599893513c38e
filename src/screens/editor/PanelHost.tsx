/** One panel at a time, below the editor or beside it. A panel begins afresh each time it is opened. */
import { type ComponentType, useEffect, useLayoutEffect } from "react";
import { useBackLayer } from "../../platform/back.ts";
import { hasOwnKeys } from "../../platform/input-devices.ts";
import { closeKeyboard, isKeyboardShown } from "../../platform/window.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { useFocusBack } from "../../ui/layout/use-focus-back.ts";
import { useKeptInView } from "../../ui/layout/use-kept-in-view.ts";
import { tellOfTyping, useOpenPart } from "../../ui/layout/use-room.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { WORKBENCH_PANELS, type WorkbenchPanel } from "../../workspace/model/command-palette.ts";
import { useWorkspace } from "../../workspace/store.ts";
import { ConsolePane } from "../console/ConsolePane.tsx";
import { GitPane } from "../git/GitPane.tsx";
import { PreviewPane } from "../preview/PreviewPane.tsx";
import { ProblemsPane } from "../problems/ProblemsPane.tsx";
import { chooseFile, jumpTo, show, useEditorView } from "./editor-view.ts";

interface PanelHostProps {
  panel: WorkbenchPanel;
  problems: number;
  isSide: boolean;
  /** Width beside the editor, height below it; 0 while there is no room for it. */
  size: number;
}

const PANELS: Record<WorkbenchPanel, { title: string; Body: ComponentType }> = {
  konsol: { title: "Konsol", Body: ConsolePane },
  masalah: { title: "Masalah", Body: Problems },
  git: { title: "Git", Body: Git },
  pratinjau: { title: "Pratinjau", Body: Preview },
};

/** Lower, only a part of the panel is in view, and it scrolls as a whole. */
const LEAST_HEIGHT = 150;
/** So that a field that is typed into can be in view whole. */
const FIELD_HEIGHT = 64;

export function PanelHost({ panel, problems, isSide, size }: PanelHostProps) {
  const { styles } = useIdeStyles(createStyles);
  useBackLayer(true, closePanel, "beside");
  const asked = useEditorView((view) => view.panels);
  useOpenPart("panel", asked);
  const part = useFocusBack<HTMLElement>();
  const selected = useKeptInView<HTMLButtonElement>(panel);
  const isEntered = useEditorView((view) => view.entersPanel);
  useLayoutEffect(() => {
    if (!isEntered) return;
    selected.current?.focus();
    show({ entersPanel: false });
  }, [isEntered, selected]);
  const { Body } = PANELS[panel];
  // Without the keyboard there is room for what was asked for.
  // biome-ignore lint/correctness/useExhaustiveDependencies: hidden later, it makes room for the code
  useEffect(() => {
    if (size === 0 && isKeyboardShown()) closeKeyboard();
  }, [asked]);
  const scrolls = !isSide && size < LEAST_HEIGHT;
  const place = isSide ? { ...styles.side, width: size } : { ...styles.below, height: size };
  return (
    <section
      ref={part}
      {...tellOfTyping("panel")}
      aria-label="Panel"
      hidden={size === 0}
      style={{ ...styles.panel, ...place, overflow: scrolls ? "hidden auto" : undefined }}
    >
      <div style={styles.bar}>
        <div role="tablist" aria-label="Panel" style={styles.tabs}>
          {WORKBENCH_PANELS.map((id) => (
            <Pressable
              key={id}
              ref={id === panel ? selected : undefined}
              role="tab"
              aria-selected={id === panel}
              onPress={() => show({ panel: id })}
              keepFocus
              style={id === panel ? { ...styles.tab, ...styles.selected } : styles.tab}
            >
              {PANELS[id].title}
              {id === "masalah" && problems > 0 ? ` (${problems})` : ""}
            </Pressable>
          ))}
        </div>
        <Button icon="keyboard-arrow-down" label="Tutup panel" keepFocus onPress={closePanel} />
      </div>
      <div style={{ ...styles.body, minHeight: scrolls ? FIELD_HEIGHT : 0 }}>
        <Body />
      </div>
    </section>
  );
}

function closePanel(): void {
  show({ panel: null });
}

function Problems() {
  return <ProblemsPane onJump={jumpToProblem} />;
}

/** Whoever has a keyboard goes on in the text. Without one the code keeps its height, and the list stays in view. */
function jumpToProblem(path: string, line: number, column: number): void {
  jumpTo(path, { line, column, focus: hasOwnKeys() });
}

function Git() {
  return <GitPane onOpenFile={chooseFile} />;
}

function Preview() {
  const { activePath, textVersion } = useWorkspace(({ activePath, textVersion }) => ({
    activePath,
    textVersion,
  }));
  if (activePath === null) return null;
  return (
    <PreviewPane
      path={activePath}
      textVersion={textVersion}
      onJump={(path, line, column) => jumpTo(path, { line, column })}
    />
  );
}

const createStyles = styleFactory((colors) => ({
  panel: {
    display: "flex",
    flexDirection: "column",
    flex: "none",
    boxSizing: "border-box",
    backgroundColor: colors.panel,
  },
  side: { borderLeft: `1px solid ${colors.line}` },
  below: { flexShrink: 1, minHeight: 0, borderTop: `1px solid ${colors.line}` },
  bar: {
    display: "flex",
    flex: "none",
    boxSizing: "border-box",
    height: 45,
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  body: { display: "flex", flexDirection: "column", flex: 1 },
  tabs: { display: "flex", flex: 1, minWidth: 0, overflowX: "auto", scrollbarWidth: "none" },
  tab: {
    flex: "none",
    padding: "0 12px",
    borderWidth: "0 0 2px",
    borderStyle: "solid",
    borderColor: "transparent",
    color: colors.muted,
    fontSize: 13,
    fontWeight: 700,
    whiteSpace: "nowrap",
  },
  selected: { borderColor: colors.accent, color: colors.text },
}));
