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
  /** Low window and keyboard: only the essential stays. */
  compactEditing: boolean;
  /** The panel stands beside the editor, not below it. */
  isSide: boolean;
  /** Width beside the editor, height below it. */
  panelSize: number;
  editorMinHeight: number;
}

/** Heights of the bars around the editor, which the screen's parts take from here. */
export const BARS = {
  normal: { top: 52, tabs: 38, actions: 56 },
  compact: { top: 44, tabs: 38, actions: 48 },
} as const;
/** The app's own tab bar below the screen. */
const APP_TABS = { normal: 56, compact: 44 };

export function useEditorLayout(): EditorLayout {
  const { width, height } = useWindowSize();
  const keyboard = useKeyboardHeight(useInsets().bottom);
  return editorLayout(width, height, keyboard);
}

export function editorLayout(width: number, height: number, keyboard: number): EditorLayout {
  const compact = isCompactHeight(height);
  const size = compact ? "compact" : "normal";
  const isTyping = keyboard > 0;
  const compactEditing = compact && isTyping;
  const isSide = isSidePanelLayout(width, height);
  const { top, tabs, actions } = BARS[size];
  // In a low window the action bar gives its place to an open panel.
  const reserved =
    top + (compactEditing ? 0 : tabs) + (compact ? 0 : actions) + (isTyping ? 0 : APP_TABS[size]);
  const editorMin = compact ? (isTyping ? 112 : 128) : isTyping ? 60 : 120;
  const room = { windowHeight: height, keyboard, reserved, editorMin };
  return {
    keyboard,
    compact,
    compactEditing,
    isSide,
    panelSize: isSide ? sidePanelWidth(width) : bottomPanelHeight(room),
    editorMinHeight: compact ? (isTyping ? 48 : 72) : isTyping ? 60 : 120,
  };
}
