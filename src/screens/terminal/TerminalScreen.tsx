/** The screen of the Terminal tab: keeps the pane clear of the device's bars and of the keyboard. */
import { terminalFontSize } from "../../editor/editor-metrics.ts";
import { fontScale } from "../../platform/font-scale.ts";
import { useInsets } from "../../platform/insets.ts";
import { useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { isCompactHeight } from "../../ui/layout/metrics.ts";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { SETTINGS, useSetting } from "../../ui/settings.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { SystemTerminalPane } from "./SystemTerminalPane.tsx";

/** In CSS pixels: room for the terminal's whole introduction and some twenty lines below it. */
const HEIGHT_FOR_ALL = 720;

export default function TerminalScreen() {
  const { styles } = useIdeStyles(createStyles);
  const keyboard = useKeyboardHeight(useInsets().bottom);
  const height = useWindowSize().height - keyboard;
  const compact = isCompactHeight(height);
  const fontSize = terminalFontSize(useSetting(SETTINGS.editorFontSize), fontScale());
  return (
    <SafeArea style={styles.screen}>
      {compact ? null : (
        <header style={styles.header}>
          <h1 style={styles.title}>Terminal sistem</h1>
          <p style={styles.subtitle}>Shell Android di folder proyek</p>
        </header>
      )}
      <div style={{ ...styles.body, paddingBottom: keyboard }}>
        <SystemTerminalPane
          fontSize={fontSize}
          compact={compact}
          isLow={height < HEIGHT_FOR_ALL * fontScale()}
          compactKeyboard={compact && keyboard > 0}
        />
      </div>
    </SafeArea>
  );
}

const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  header: {
    display: "flex",
    flexDirection: "column",
    justifyContent: "center",
    flex: "none",
    boxSizing: "border-box",
    minHeight: 56,
    padding: "6px 12px",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  title: { fontSize: 17, fontWeight: 900, color: colors.text },
  subtitle: { fontSize: 12, color: colors.muted },
  body: { display: "flex", flexDirection: "column", flex: 1, minHeight: 0 },
}));
