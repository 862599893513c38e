import type { Ref } from "react";
import { formatCount } from "../../platform/numbers.ts";
import { Icon } from "../../ui/controls/Icon.tsx";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { useKeptInView } from "../../ui/layout/use-kept-in-view.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import {
  type CappedProblemGroup,
  type CappedProblems,
  type ProblemRow,
  problemKey,
  severityOf,
} from "../../workspace/model/problems.ts";
import { SEVERITY_LOOKS } from "./severity-looks.ts";

interface ProblemListProps {
  problems: CappedProblems;
  /** Key of the problem that was shown last. */
  current: string | null;
  onPress: (row: ProblemRow) => void;
}

export function ProblemList({ problems, current, onPress }: ProblemListProps) {
  const { styles } = useIdeStyles(createStyles);
  const { groups, rendered, total } = problems;
  const chosen = useKeptInView<HTMLButtonElement>(current);
  return (
    <div style={styles.list}>
      {groups.map((group) => (
        <section key={group.path}>
          <GroupHeader group={group} />
          {group.rows.map((row, index) => (
            <Problem
              // Equal problems can stand at one place.
              // biome-ignore lint/suspicious/noArrayIndexKey: rows of one file have a fixed order
              key={index}
              ref={problemKey(row) === current ? chosen : undefined}
              row={row}
              selected={problemKey(row) === current}
              onPress={onPress}
            />
          ))}
        </section>
      ))}
      {rendered < total ? (
        <p style={styles.rest}>
          Menampilkan {formatCount(rendered)} dari {formatCount(total)} masalah yang cocok. Gunakan
          saringan tingkat/teks/berkas aktif untuk mempersempit.
        </p>
      ) : null}
    </div>
  );
}

function GroupHeader({ group: { path, rows, worst, totalRows } }: { group: CappedProblemGroup }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { icon, color } = SEVERITY_LOOKS[worst];
  return (
    <div style={styles.group}>
      <Icon name={icon} size={16} color={colors[color]} />
      <h3
        className="path-line"
        style={{ ...styles.path, fontFamily: `${monoFamily()}, monospace` }}
      >
        <bdi>{path}</bdi>
      </h3>
      <span style={styles.count}>
        {rows.length < totalRows ? `${rows.length}/${totalRows}` : totalRows}
      </span>
    </div>
  );
}

interface ProblemProps {
  ref?: Ref<HTMLButtonElement>;
  row: ProblemRow;
  selected: boolean;
  onPress: (row: ProblemRow) => void;
}

function Problem({ ref, row, selected, onPress }: ProblemProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { message, source, code, range } = row.diagnostic;
  const { label, icon, color } = SEVERITY_LOOKS[severityOf(row.diagnostic)];
  const line = range.start.line + 1;
  const column = range.start.character + 1;
  return (
    <Pressable
      ref={ref}
      aria-label={`Ke ${row.path} baris ${line} kolom ${column}, ${label}: ${message}`}
      aria-current={selected ? "location" : undefined}
      onPress={() => onPress(row)}
      pressedBackground={colors.panelRaised}
      style={selected ? { ...styles.problem, ...styles.selected } : styles.problem}
    >
      <Icon name={icon} size={18} color={colors[color]} />
      <span style={styles.texts}>
        <span style={styles.message}>{message}</span>
        <span style={{ ...styles.meta, fontFamily: `${monoFamily()}, monospace` }}>
          <span style={{ color: colors[color] }}>{label}</span>
          {source ? ` · ${source}` : ""}
          {code === undefined || code === "" ? "" : ` · ${code}`}
          {" · "}
          <span style={styles.place}>{`baris ${line}:${column}`}</span>
        </span>
      </span>
    </Pressable>
  );
}

const createStyles = styleFactory((colors) => ({
  list: { flex: 1, minHeight: 0, paddingBottom: 12, overflowY: "auto", scrollbarWidth: "none" },
  group: { display: "flex", alignItems: "center", gap: 8, padding: "10px 12px 4px" },
  path: {
    flex: 1,
    minWidth: 0,
    fontSize: 12,
    fontWeight: 700,
    color: colors.text,
  },
  count: { flex: "none", fontSize: 12, color: colors.muted },
  problem: {
    display: "flex",
    gap: 10,
    boxSizing: "border-box",
    width: "100%",
    minHeight: 52,
    padding: "8px 12px 8px 9px",
    borderWidth: "0 0 0 3px",
    borderStyle: "solid",
    borderColor: "transparent",
    contentVisibility: "auto",
    containIntrinsicHeight: "auto 60px",
  },
  selected: { borderColor: colors.accent, backgroundColor: colors.panelRaised },
  texts: { display: "flex", flexDirection: "column", flex: 1, gap: 2, minWidth: 0 },
  message: { fontSize: 13, lineHeight: "18px", color: colors.text, overflowWrap: "anywhere" },
  meta: { fontSize: 11, lineHeight: "16px", color: colors.muted, overflowWrap: "anywhere" },
  place: { whiteSpace: "nowrap" },
  rest: { padding: 12, fontSize: 12, lineHeight: "17px", color: colors.muted },
}));
