/** How the Editor tab divides the window. All sizes are CSS pixels. */
import { useInsets } from "../../platform/insets.ts";
import { useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import {
  bottomPanelHeight,
  isCompactHeight,
  isSidePanelLayout,
  sidePanelWidth,
} from "../../ui/layout/metrics.ts";

export interface EditorLayout {
  /** 0 while the soft keyboard is hidden. */
  keyboard: number;
  compact: boolean;
  /** Keyboard and little room: only the essential stays. */
  compactEditing: boolean;
  /** The tools between text and keys give their place to the panel. */
  compactTools: boolean;
  /** The panel stands beside the editor, not below it. */
  isSide: boolean;
  /** Width beside the editor, height below it. */
  panelSize: number;
  /** Of the editor above a panel, which gives way to it. */
  editorHeight: number;
  /** Of editor and panel. The tabs and banners above them give way, and are then scrolled. */
  workHeight: number;
}

/** Heights of the bars around the editor, which the screen's parts take from here. */
export const BARS = {
  normal: { top: 52, tabs: 38, actions: 56 },
  compact: { top: 44, tabs: 38, actions: 48 },
} as const;
/** The app's own tab bar below the screen. */
const APP_TABS = { normal: 56, compact: 44 };
/** The row of tools below the text, which a panel needs more in a window that shows less than this. */
const TOOL_STRIP = 44;
const TOOLS_ROOM = 720;
/** A line of text, the keys and the edge of a bar between them. */
const LEAST_EDITOR = 98;
/** A line of text, the keys and a whole bar; with room to spare in a window that has it. */
const LEAST_WORK = { normal: 180, compact: 126 };
const LEAST_WORK_WITH_PANEL = { normal: 276, compact: 174 };

/** `hasPanel` tells whether a panel is open. */
export function useEditorLayout(hasPanel: boolean): EditorLayout {
  const { width, height } = useWindowSize();
  const keyboard = useKeyboardHeight(useInsets().bottom);
  return editorLayout(width, height, keyboard, hasPanel);
}

export function editorLayout(
  width: number,
  height: number,
  keyboard: number,
  hasPanel: boolean,
): EditorLayout {
  const compact = isCompactHeight(height);
  const size = compact ? "compact" : "normal";
  const isTyping = keyboard > 0;
  const isSide = isSidePanelLayout(width, height);
  const isShared = hasPanel && !isSide;
  // On a small phone, keyboard and panel leave as little as a low window does.
  const compactEditing = isTyping && (compact || (isShared && isCompactHeight(height - keyboard)));
  const compactTools = compactEditing || (isShared && height - keyboard < TOOLS_ROOM);
  const { top, tabs, actions } = BARS[size];
  // In a low window the action bar gives its place to an open panel.
  const reserved =
    top +
    (compactEditing ? 0 : tabs) +
    (compact || compactEditing ? 0 : actions) +
    (isTyping ? 0 : APP_TABS[size]);
  const editorMin = compact ? (isTyping ? 112 : 128) : isTyping ? 60 : 120;
  const room = { windowHeight: height, keyboard, reserved, editorMin };
  return {
    keyboard,
    compact,
    compactEditing,
    compactTools,
    isSide,
    panelSize: isSide
      ? sidePanelWidth(width)
      : bottomPanelHeight(room) + (compactTools && !compactEditing ? TOOL_STRIP : 0),
    editorHeight: compact || isTyping ? LEAST_EDITOR : 120,
    workHeight: (isShared ? LEAST_WORK_WITH_PANEL : LEAST_WORK)[size],
  };
}
