/** The way through the results, and where on it the user is. */
import { useMemo } from "react";
import { Button } from "../../ui/controls/Button.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { isReadyToAct, type SearchPanelState } from "./panel-state.ts";
import { openPreview, replaceCurrent } from "./replace-actions.ts";
import { indexAtPlace } from "./result-place.ts";
import { flattenResults, resultLabel } from "./search-panel-model.ts";
import type { SearchSession } from "./search-session.ts";

interface ResultStepsProps {
  session: SearchSession;
  state: SearchPanelState;
}

export function ResultSteps({ session, state }: ResultStepsProps) {
  const { styles } = useIdeStyles(createStyles);
  const ready = isReadyToAct(state);
  return (
    <div style={styles.steps}>
      <div style={styles.buttons}>
        <Button
          icon="arrow-upward"
          label="Hasil sebelumnya"
          disabled={!ready}
          keepFocus
          onPress={() => void session.submit(-1)}
        />
        <Button
          icon="arrow-downward"
          label="Hasil berikutnya"
          disabled={!ready}
          keepFocus
          onPress={() => void session.submit()}
        />
        <span style={styles.gap} />
        <Button
          once
          keepFocus
          label="Ganti hasil yang terpilih"
          disabled={!ready}
          onPress={() => void replaceCurrent(session)}
        >
          Ganti
        </Button>
        <Button
          once
          keepFocus
          label="Ganti semua hasil, tampilkan pratinjau dulu"
          disabled={!ready}
          kind="primary"
          onPress={() => void openPreview(session)}
        >
          Ganti semua
        </Button>
      </div>
      <Position state={state} />
      <Notes state={state} onCancel={() => session.cancelSearch()} />
    </div>
  );
}

function Position({ state: { settled, results, place, scope } }: { state: SearchPanelState }) {
  const { styles } = useIdeStyles(createStyles);
  const { perFile, totalCount, skipped } = results;
  const current = useMemo(() => indexAtPlace(flattenResults(perFile), place), [perFile, place]);
  const counts = {
    current,
    total: totalCount,
    files: perFile.length,
    skipped: skipped.length,
  };
  return (
    <p role="status" style={styles.position}>
      <span>{settled.query === "" ? "Belum ada pencarian" : resultLabel(counts)}</span>
      {/* The card may cover the name of the file that "Ganti" would change. */}
      {place && current >= 0 && scope !== "aktif" ? (
        <span className="path-line" style={styles.path}>
          <bdi>{place.path}</bdi>
        </span>
      ) : null}
    </p>
  );
}

/** One line that is always there, so that nothing below it moves when a note comes or goes. */
function Notes({ state, onCancel }: { state: SearchPanelState; onCancel: () => void }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { wrapNote, status, searching, progress } = state;
  const end = endNote(progress);
  const statusColors = { info: colors.muted, error: colors.coral, success: colors.accent };
  return (
    <div role="status" style={styles.notes}>
      {wrapNote === null ? null : <span>{wrapNote}</span>}
      {progress && searching ? (
        // A search that is done at once says nothing about itself.
        <span className="appear-late" style={styles.progress}>
          Mencari… {progress.scanned}/{progress.total} berkas
          <Pressable
            aria-label="Batalkan pencarian"
            onPress={onCancel}
            keepFocus
            hitSlop={14}
            style={styles.cancel}
          >
            Batal
          </Pressable>
        </span>
      ) : null}
      {searching || end === null ? null : <span>{end}</span>}
      {status ? <span style={{ color: statusColors[status.kind] }}>{status.text}</span> : null}
    </div>
  );
}

function endNote(progress: SearchPanelState["progress"]): string | null {
  if (progress?.cancelled) return "Pencarian dibatalkan; hasil sebagian.";
  return progress?.truncated ? "Hasil dipotong. Persempit kata/filter." : null;
}

const createStyles = styleFactory((colors) => ({
  steps: { display: "flex", flexDirection: "column", flex: "none" },
  // Large text has no room for all of them in one row.
  buttons: {
    display: "flex",
    flexWrap: "wrap",
    alignItems: "center",
    justifyContent: "end",
    gap: 8,
    marginTop: 8,
  },
  gap: { flex: 1 },
  position: {
    display: "flex",
    flexWrap: "wrap",
    columnGap: 10,
    marginTop: 8,
    fontSize: 12,
    lineHeight: "17px",
    color: colors.text,
  },
  path: { flex: "1 1 8em", minWidth: 0 },
  notes: {
    display: "flex",
    flexWrap: "wrap",
    columnGap: 10,
    minHeight: 18,
    fontSize: 12,
    lineHeight: "18px",
    color: colors.muted,
  },
  progress: { display: "flex", gap: 10 },
  cancel: { color: colors.blue, fontWeight: 800 },
}));
