/*
 * Shows the session's choices and commands as one bar: the width of the page, page or HTML,
 * reload, analysis and full screen. It keeps nothing itself. Each press calls a method of the
 * session, and the bar is drawn again from the two stores it follows. The selected segment, the
 * icons and the labels therefore show the session's state and not the last press.
 */
import { useStore } from "../../platform/store.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { PREVIEW_PRESETS, type PreviewPreset } from "./presets.ts";
import type { PreviewSession } from "./preview-session.ts";

/**
 * Object.keys is typed as plain strings, hence the cast. The segments appear in the order of these
 * keys, so a new preset gets its button without a change here.
 */
const PRESETS = Object.keys(PREVIEW_PRESETS) as PreviewPreset[];
/**
 * The first of each pair is what the session stores and compares, the second is what the user
 * reads. The const assertion keeps the names as literal types for setView().
 */
const VIEWS = [
  ["tampilan", "Tampilan"],
  ["html", "HTML"],
] as const;

export function PreviewToolbar({ session }: { session: PreviewSession }) {
  const { styles } = useIdeStyles(createStyles);
  // The render decides about reloading together with isBusy. A current page of kind "web" or
  // "error" can be loaded again. A text, an outdated render or none at all can't.
  const { preset, view, isFullScreen, isBusy, render } = useStore(session.store);
  // The analysis has a store of its own, so opening it is followed separately from the session.
  const { isOpen } = useStore(session.analysis.store);
  // A page that failed may work the next time: its database can have changed.
  const canReload =
    !isBusy && render !== null && render.content.kind !== "text" && !session.isStale(render);
  // The two groups of segments share the flexible part of the bar, and the three buttons follow at
  // its end. Two of these change their label with the state, so that it names what the next press
  // does.
  return (
    <div role="toolbar" aria-label="Pratinjau" style={styles.bar}>
      <div className="sideways" style={styles.segments}>
        <div role="radiogroup" aria-label="Lebar halaman" style={styles.segment}>
          {PRESETS.map((name) => (
            <Segment
              key={name}
              text={name}
              label={`Preset ${name}, lebar ${PREVIEW_PRESETS[name].width} piksel CSS, tinggi mengikuti panel`}
              isSelected={name === preset}
              onPress={() => session.setPreset(name)}
            />
          ))}
        </div>
        <div role="radiogroup" aria-label="Yang ditampilkan" style={styles.segment}>
          {VIEWS.map(([name, text]) => (
            <Segment
              key={name}
              text={text}
              isSelected={name === view}
              onPress={() => session.setView(name)}
            />
          ))}
        </div>
      </div>
      <Button
        once
        icon="refresh"
        label="Muat ulang Pratinjau"
        disabled={!canReload}
        onPress={() => session.reload()}
      />
      <Button
        once
        icon="speed"
        label={isOpen ? "Tutup analisis performa" : "Analisis performa Pratinjau"}
        selected={isOpen}
        onPress={() => session.toggleAnalysis()}
      />
      <Button
        once
        icon={isFullScreen ? "fullscreen-exit" : "fullscreen"}
        label={isFullScreen ? "Tutup layar penuh" : "Layar penuh"}
        onPress={() => session.toggleFullScreen()}
      />
    </div>
  );
}

/**
 * One choice of a radio group. It doesn't know its neighbours, so the caller sees to it that one
 * of them is selected.
 */
interface SegmentProps {
  text: string;
  /**
   * Read out in place of the text. Left out, as for the views, the visible text names the choice.
   */
  label?: string;
  isSelected: boolean;
  onPress: () => void;
}

/**
 * Drawn 34 pixels high but meant to be hit more easily: with 7 more above and 7 below, 34 + 14
 * makes 48, the least height of the bar.
 */
function Segment({ text, label, isSelected, onPress }: SegmentProps) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      aria-label={label}
      onPress={onPress}
      hitSlop={{ top: 7, bottom: 7 }}
      style={isSelected ? { ...styles.choice, ...styles.selected } : styles.choice}
    >
      {text}
    </Pressable>
  );
}

/**
 * The segments' part has a minWidth of 0, so on a narrow screen it gives way before the buttons
 * are pushed out.
 */
const createStyles = styleFactory((colors) => ({
  bar: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    minHeight: 48,
    padding: "0 4px 0 8px",
    borderBottom: `1px solid ${colors.line}`,
  },
  segments: {
    display: "flex",
    alignItems: "center",
    flex: 1,
    gap: 6,
    minWidth: 0,
    // Also above and below the buttons, which are lower than a finger.
    alignSelf: "stretch",
  },
  segment: {
    display: "flex",
    flex: "none",
    borderRadius: RADIUS.control,
    border: `1px solid ${colors.line}`,
  },
  choice: {
    minHeight: 34,
    padding: "0 6px",
    borderRadius: RADIUS.mark,
    color: colors.muted,
    fontSize: 12,
    fontWeight: 700,
  },
  selected: { backgroundColor: colors.panelRaised, color: colors.text },
}));
