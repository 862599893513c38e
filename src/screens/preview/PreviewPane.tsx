/** The page that the user is writing, beside the editor or over the whole screen. */
import { type ReactNode, useEffect, useState } from "react";
import { useInsets } from "../../platform/insets.ts";
import { Modal } from "../../platform/modal.tsx";
import { useStore } from "../../platform/store.ts";
import { useWindowSize } from "../../platform/window.ts";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { isCompactHeight } from "../../ui/layout/metrics.ts";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { subscribeEditorEdits, useWorkspace } from "../../workspace/store.ts";
import { PerfPanel } from "./PerfPanel.tsx";
import { PreviewToolbar } from "./PreviewToolbar.tsx";
import { buildPerfReport } from "./performance.ts";
import { PreviewSession } from "./preview-session.ts";
import { Viewport, type ViewportProps } from "./Viewport.tsx";

/**
 * Path and textVersion are handed on to the session, which outlives their changes. Without onJump,
 * no handler for jumps reaches the viewport.
 */
interface PreviewPaneProps {
  /** The editor's file. */
  path: string;
  /** Changes with every text of the workspace. */
  textVersion: number;
  /** Shows a line in the editor, for an error that names one. Lines and columns count from 1. */
  onJump?: (path: string, line: number, column?: number) => void;
}

/**
 * Owns the session, feeds it the file, the revision and the user's typing, and chooses where the
 * pane is drawn. Going to full screen puts the pane under another parent, so React mounts its
 * components anew. What must survive that belongs in the session, which is held here above both
 * places.
 */
export function PreviewPane({ path, textVersion, onJump }: PreviewPaneProps) {
  // Trust decides what may be shown, like a text.
  const revision = `${textVersion}:${useWorkspace(({ trusted }) => trusted)}`;
  // Made for the first path and revision only. Later ones don't make a new session but reach this
  // one through edit().
  const [session] = useState(() => new PreviewSession(path, revision));
  const { isFullScreen } = useStore(session.store);
  // Effects run in the order they are written, so the session is opened before its first edit().
  // What open() returns is handed to React as the cleanup.
  useEffect(() => session.open(), [session]);
  // Runs after mounting too, with the same path and revision that the constructor got. After that
  // it runs when one of them changes: with trust given, "7:false" becomes "7:true" although no
  // text is different.
  useEffect(() => session.edit(path, revision), [session, path, revision]);
  useEffect(() => subscribeEditorEdits(() => session.noteTyping()), [session]);

  const pane = (
    <Pane
      session={session}
      onJump={
        onJump &&
        (({ path: file, line, column }) => {
          // Comes before the jump, because the modal would otherwise still cover the editor.
          session.leaveFullScreen();
          onJump(file, line, column);
        })
      }
    />
  );
  if (!isFullScreen) return pane;
  return (
    <Modal visible fade onBack={() => session.leaveFullScreen()}>
      <FullFrame>{pane}</FullFrame>
    </Modal>
  );
}

/**
 * The same column serves beside the editor and in full screen. The viewport takes the height that
 * the toolbar, the open analysis and the footnote leave.
 */
function Pane({ session, onJump }: ViewportProps) {
  const { styles } = useIdeStyles(createStyles);
  const { isOpen } = useStore(session.analysis.store);
  // A low window gives up the footnote in favour of the page.
  const isCompact = isCompactHeight(useWindowSize().height);
  return (
    <div className="box-of-lines" style={styles.pane}>
      <PreviewToolbar session={session} />
      {isOpen ? <Analysis session={session} /> : null}
      <Viewport session={session} onJump={onJump} />
      {isCompact ? null : (
        <p className="spare-note" style={styles.footnote}>
          Preset mengatur lebar. Pratinjau offline; hanya aset proyek yang dimuat.
        </p>
      )}
    </div>
  );
}

function Analysis({ session }: { session: PreviewSession }) {
  const { analysis } = session;
  const { samples, status, isMeasuring } = useStore(analysis.store);
  const { render, isBusy } = useStore(session.store);
  // Without a render the kind is undefined, so this is false and isStale() isn't asked. A page
  // that is out of date doesn't count either.
  const isWeb = render?.content.kind === "web" && !session.isStale(render);
  // A measurement needs a current web page, a session that isn't busy and no other measurement
  // under way. The cache is always reported as unavailable here, so its button is disabled and the
  // panel shows its note.
  return (
    <PerfPanel
      report={buildPerfReport(samples)}
      status={status}
      measuring={isMeasuring}
      canMeasure={isWeb && !isBusy && !isMeasuring}
      isWeb={isWeb}
      cacheAvailable={false}
      hasSamples={samples.length > 0}
      onReload={(mode) => session.measure(mode)}
      onCancel={() => analysis.cancel("Pengukuran dibatalkan oleh pengguna.")}
      onClearCache={() => analysis.tell("Cache tidak bisa dibersihkan dari aplikasi ini.")}
      onClearSamples={() => analysis.clearSamples("Semua sampel analisis dihapus.")}
    />
  );
}

function FullFrame({ children }: { children: ReactNode }) {
  const { styles } = useIdeStyles(createStyles);
  // Becomes the bottom padding of the dialog, so that the pane ends above the keyboard.
  const keyboard = useKeyboardHeight(useInsets().bottom);
  return (
    <SafeArea edges={["top", "right", "bottom", "left"]} style={styles.full}>
      <section
        role="dialog"
        aria-modal="true"
        aria-label="Pratinjau layar penuh"
        style={{ ...styles.pane, paddingBottom: keyboard }}
      >
        {children}
      </section>
    </SafeArea>
  );
}

/**
 * A flex item doesn't get smaller than its content by default. The minHeight of 0 lifts that, so a
 * tall page can't push the pane beyond its parent.
 */
const createStyles = styleFactory((colors) => ({
  pane: { display: "flex", flexDirection: "column", flex: 1, minHeight: 0 },
  full: { backgroundColor: colors.sunken },
  footnote: {
    flex: "none",
    padding: "0 8px 4px",
    backgroundColor: colors.sunken,
    fontSize: 11,
    lineHeight: "15px",
    color: colors.muted,
  },
}));
