/** The screen of the Konsol tab. */
import { useInsets } from "../../platform/insets.ts";
import { useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { isCompactHeight } from "../../ui/layout/metrics.ts";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { useEngineState } from "../../workspace/store.ts";
import { ConsolePane } from "./ConsolePane.tsx";
import { useRunning } from "./use-running.ts";

/**
 * Stacks a header bar above one console pane and holds no state of its own. Window height,
 * keyboard height, run state and engine details come from hooks, so a change in them renders the
 * header or the padding anew. The command line and its output stay the business of the pane, which
 * gets no props.
 */
export default function ConsoleScreen() {
  const { colors, styles } = useIdeStyles(createStyles);
  // On a low window the header shrinks from 44 to 56 pixels' counterpart: 44 instead of 56,
  // without the subtitle, which leaves the output more room.
  const compact = isCompactHeight(useWindowSize().height);
  // Becomes the bottom padding of the body, so the pane gets shorter and its command line moves up
  // by that much.
  const keyboard = useKeyboardHeight(useInsets().bottom);
  const running = useRunning();
  const { source, version } = useEngineState();
  return (
    <SafeArea style={styles.screen}>
      <header style={{ ...styles.header, minHeight: compact ? 44 : 56 }}>
        <div style={styles.heading}>
          <h1 style={styles.title}>Konsol</h1>
          {compact ? null : (
            <p style={styles.subtitle}>
              Perintah kwg · engine {source} {version}
            </p>
          )}
        </div>
        <p role="status" style={{ ...styles.state, color: running ? colors.amber : colors.accent }}>
          {running ? "berjalan" : "siap"}
        </p>
      </header>
      <div style={{ ...styles.body, paddingBottom: keyboard }}>
        <ConsolePane />
      </div>
    </SafeArea>
  );
}

/**
 * `minHeight: 0` lets the body shrink below its content; without it the pane would grow past the
 * screen instead of scrolling inside.
 */
const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  header: {
    display: "flex",
    flex: "none",
    alignItems: "center",
    gap: 12,
    boxSizing: "border-box",
    padding: "6px 12px",
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.bar,
  },
  heading: { flex: 1, minWidth: 0 },
  title: { fontSize: 17, fontWeight: 900, color: colors.text },
  subtitle: { fontSize: 12, color: colors.muted },
  state: { flex: "none", fontSize: 12, fontWeight: 700 },
  body: { display: "flex", flexDirection: "column", flex: 1, minHeight: 0 },
}));
