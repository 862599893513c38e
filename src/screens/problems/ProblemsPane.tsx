/** Every problem that the language server has found in the open files, and the way to each. */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useAnnouncement, useFoundAnnouncement } from "../../platform/announcer.ts";
import { formatCount } from "../../platform/numbers.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { FilterField } from "../../ui/controls/FilterField.tsx";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import {
  capProblemGroups,
  groupProblems,
  type ProblemCounts,
  type ProblemRow,
  problemCounts,
  problemKey,
  type Severity,
  stepProblem,
} from "../../workspace/model/problems.ts";
import { useWorkspace } from "../../workspace/store.ts";
import { ProblemList } from "./ProblemList.tsx";
import { SEVERITIES, SEVERITY_LOOKS } from "./severity-looks.ts";

interface ProblemsPaneProps {
  /** Line and column count from 1. */
  onJump: (path: string, line: number, column: number) => void;
}

/** Both find room beside the count with large text, too. */
const STEP = { gap: 2, padding: "6px 4px" } as const;
const NOTHING = "Tidak ada masalah pada berkas yang dibuka.";

export function ProblemsPane({ onJump }: ProblemsPaneProps) {
  const { styles } = useIdeStyles(createStyles);
  const { diagnostics, openPath } = useWorkspace((state) => ({
    diagnostics: state.diagnostics,
    openPath: state.activePath,
  }));
  const [severity, setSeverity] = useState<Severity | null>(null);
  const [query, setQuery] = useState("");
  const [onlyActive, setOnlyActive] = useState(false);
  const [current, setCurrent] = useState<string | null>(null);
  const activePath = onlyActive ? openPath : null;

  // Whoever types a filter wants to see what it leaves: the chips above it make room.
  const pane = useRef<HTMLDivElement>(null);
  const isTyping = useKeyboardHeight() > 0;
  useEffect(() => {
    const { activeElement } = document;
    if (isTyping && activeElement && pane.current?.contains(activeElement)) {
      activeElement.scrollIntoView({ block: "start" });
    }
  }, [isTyping]);

  const counts = useMemo(() => problemCounts(diagnostics), [diagnostics]);
  // A low pane opens on the first problems, with the filters out of view.
  const hasProblems = counts.total > 0;
  useLayoutEffect(() => {
    if (!hasProblems || isTyping) return;
    // By then the panel has its height, and nothing has been seen of it yet.
    const frame = requestAnimationFrame(() => pane.current?.scrollTo(0, pane.current.scrollHeight));
    return () => cancelAnimationFrame(frame);
  }, [hasProblems, isTyping]);
  const groups = useMemo(
    () => groupProblems(diagnostics, { severity, query, activePath }),
    [diagnostics, severity, query, activePath],
  );
  const shown = useMemo(() => capProblemGroups(groups), [groups]);
  const found =
    shown.total === 0
      ? `Tidak ada masalah yang cocok dengan saringan (${counts.total} total).`
      : `${formatCount(shown.total)} cocok`;
  const isFiltered = severity !== null || onlyActive || query.trim() !== "";
  useFoundAnnouncement(isFiltered && counts.total > 0 ? found : null);
  // What comes while it is open is told wherever its user types.
  const [atOpening] = useState(() => summaryOf(counts));
  useAnnouncement(atOpening);

  const goTo = (row: ProblemRow | null) => {
    if (!row) return;
    const { line, character } = row.diagnostic.range.start;
    setCurrent(problemKey(row));
    onJump(row.path, line + 1, character + 1);
  };
  const step = (direction: 1 | -1) => {
    const rows = groups.flatMap((group) => group.rows);
    goTo(stepProblem(rows, current, direction));
  };

  if (counts.total === 0) {
    return <p style={styles.nothing}>{NOTHING}</p>;
  }
  return (
    <div ref={pane} className="problems" style={styles.pane}>
      <div style={styles.chips}>
        <Button
          kind="chip"
          selected={severity === null}
          onPress={() => setSeverity(null)}
        >{`Semua ${counts.total}`}</Button>
        <SeverityChips counts={counts} selected={severity} onSelect={setSeverity} />
        {openPath === null ? null : (
          <Button kind="chip" selected={onlyActive} onPress={() => setOnlyActive(!onlyActive)}>
            Berkas aktif
          </Button>
        )}
      </div>
      <div style={styles.filter}>
        <FilterField
          value={query}
          onChange={setQuery}
          placeholder="Saring pesan, berkas, atau kode"
          label="Saring masalah"
          clearLabel="Hapus saringan"
        />
      </div>
      <div className="problems-found" style={styles.found}>
        <div style={styles.steps}>
          <span style={styles.matching}>{formatCount(shown.total)} cocok</span>
          <Button
            kind="quiet"
            inBar
            icon="keyboard-arrow-up"
            label="Masalah sebelumnya"
            disabled={shown.total === 0}
            onPress={() => step(-1)}
            style={STEP}
          >
            Sebelumnya
          </Button>
          <Button
            kind="quiet"
            inBar
            icon="keyboard-arrow-down"
            label="Masalah berikutnya"
            disabled={shown.total === 0}
            onPress={() => step(1)}
            style={STEP}
          >
            Berikutnya
          </Button>
        </div>
        {shown.total === 0 ? (
          <p style={styles.nothing}>{found}</p>
        ) : (
          <ProblemList problems={shown} current={current} onPress={goTo} />
        )}
      </div>
    </div>
  );
}

function summaryOf(counts: ProblemCounts): string {
  if (counts.total === 0) return NOTHING;
  return SEVERITIES.filter((severity) => counts[severity] > 0)
    .map((severity) => `${counts[severity]} ${SEVERITY_LOOKS[severity].label}`)
    .join(", ");
}

interface SeverityChipsProps {
  counts: ProblemCounts;
  selected: Severity | null;
  onSelect: (severity: Severity | null) => void;
}

function SeverityChips({ counts, selected, onSelect }: SeverityChipsProps) {
  return SEVERITIES.filter((severity) => counts[severity] > 0).map((severity) => (
    <Button
      kind="chip"
      key={severity}
      selected={severity === selected}
      onPress={() => onSelect(severity === selected ? null : severity)}
    >{`${SEVERITY_LOOKS[severity].label} ${counts[severity]}`}</Button>
  ));
}

const createStyles = styleFactory((colors) => ({
  pane: {
    display: "flex",
    flexDirection: "column",
    flex: 1,
    minHeight: 0,
    overflow: "hidden auto",
    scrollbarWidth: "none",
  },
  nothing: { padding: 16, fontSize: 13, lineHeight: "19px", color: colors.muted },
  chips: {
    display: "flex",
    flex: "none",
    gap: 8,
    // What scrolls also cuts off the touch areas that reach beyond their buttons.
    padding: "8px 12px 6px",
    overflowX: "auto",
    scrollbarWidth: "none",
  },
  filter: { flex: "none", padding: "2px 12px 0" },
  found: { display: "flex", flexDirection: "column", flex: "1 0 0" },
  steps: {
    display: "flex",
    alignItems: "center",
    flex: "none",
    padding: "2px 4px 2px 12px",
    borderBottom: `1px solid ${colors.line}`,
  },
  matching: { flex: 1, whiteSpace: "nowrap", fontSize: 12, color: colors.muted },
}));
