/** What was found, file by file. Only the first rows are drawn; the arrows reach all. */
import { memo, useLayoutEffect, useMemo, useRef } from "react";
import type { FileMatches, SearchResult } from "../../search/search-files.ts";
import { excerptStart, type SearchMatch } from "../../search/search-text.ts";
import { Pressable } from "../../ui/controls/Pressable.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { RADIUS, styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { FileHeading, SkippedList } from "./PanelControls.tsx";
import type { ResultPlace } from "./result-place.ts";
import { limitRenderedGroups } from "./search-panel-model.ts";

interface SearchResultsProps {
  results: SearchResult;
  place: ResultPlace | null;
  /** The result that is shown in the editor comes into view here, too. */
  follows: boolean;
  onPress: (result: { path: string; match: SearchMatch }) => void;
}

const MAX_RENDERED_RESULTS = 300;

export const SearchResults = memo(function SearchResults({
  results,
  place,
  follows,
  onPress,
}: SearchResultsProps) {
  const { styles } = useIdeStyles(createStyles);
  const { perFile, skipped } = results;
  const groups = useMemo(() => limitRenderedGroups(perFile, MAX_RENDERED_RESULTS), [perFile]);
  const undrawn = perFile.length - groups.length;
  return (
    <>
      {groups.map(({ fileResult, shown }) => (
        <ResultGroup
          key={fileResult.path}
          fileResult={fileResult}
          shown={shown.length}
          current={place?.path === fileResult.path ? place.start : null}
          follows={follows}
          onPress={onPress}
        />
      ))}
      {undrawn > 0 ? (
        <p style={styles.rest}>
          {`…dan hasil di ${undrawn} berkas lainnya tidak dirender (batas ${MAX_RENDERED_RESULTS} baris); panah tetap menelusuri semua hasil, atau persempit kata/filter.`}
        </p>
      ) : null}
      <SkippedList skipped={skipped} />
    </>
  );
});

interface ResultGroupProps {
  fileResult: FileMatches;
  /** So many of its results are drawn. */
  shown: number;
  /** Where the result that the user was shown stands in this file. */
  current: number | null;
  follows: boolean;
  onPress: SearchResultsProps["onPress"];
}

/** Drawn once: while a search goes on, the groups before stay as they are. */
const ResultGroup = memo(function ResultGroup({
  fileResult: { path, count, matches },
  shown,
  current,
  follows,
  onPress,
}: ResultGroupProps) {
  const { styles } = useIdeStyles(createStyles);
  const rest = count - shown;
  return (
    <section>
      <FileHeading path={path} count={count} />
      {matches.slice(0, shown).map((match) => (
        <ResultRow
          key={match.start}
          path={path}
          match={match}
          isCurrent={match.start === current}
          follows={follows}
          onPress={onPress}
        />
      ))}
      {rest > 0 ? (
        <p style={styles.rest}>
          …dan {rest} hasil lagi di berkas ini (gunakan panah untuk menelusurinya).
        </p>
      ) : null}
    </section>
  );
});

interface ResultRowProps {
  path: string;
  match: SearchMatch;
  isCurrent: boolean;
  follows: boolean;
  onPress: SearchResultsProps["onPress"];
}

const ResultRow = memo(function ResultRow({
  path,
  match,
  isCurrent,
  follows,
  onPress,
}: ResultRowProps) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { line, column } = match;
  const from = excerptStart(0, match.previewStart);
  const excerpt = (from > 0 ? "…" : "") + match.preview.slice(from).trim();
  const preview = excerpt || match.text || "(hasil kosong)";
  const row = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    if (isCurrent && follows) row.current?.scrollIntoView({ block: "nearest" });
  }, [isCurrent, follows]);
  return (
    <Pressable
      ref={row}
      aria-label={`Hasil di ${path} baris ${line} kolom ${column}: ${preview}`}
      aria-current={isCurrent ? "location" : undefined}
      onPress={() => onPress({ path, match })}
      keepFocus
      pressedBackground={colors.panelRaised}
      style={isCurrent ? { ...styles.row, ...styles.current } : styles.row}
    >
      <span style={styles.place}>
        {line}:{column}
      </span>
      <span style={{ ...styles.preview, fontFamily: `${monoFamily()}, monospace` }}>{preview}</span>
    </Pressable>
  );
});

const createStyles = styleFactory((colors) => ({
  row: {
    display: "flex",
    alignItems: "center",
    gap: 10,
    boxSizing: "border-box",
    width: "100%",
    minHeight: 44,
    padding: "4px 8px",
    borderRadius: RADIUS.control,
    contentVisibility: "auto",
    containIntrinsicHeight: "auto 44px",
  },
  current: { backgroundColor: colors.selection },
  place: { flex: "none", minWidth: 44, fontSize: 11, color: colors.muted },
  preview: {
    display: "-webkit-box",
    WebkitBoxOrient: "vertical",
    WebkitLineClamp: 2,
    flex: 1,
    minWidth: 0,
    overflow: "hidden",
    fontSize: 12,
    lineHeight: "17px",
    color: colors.text,
    overflowWrap: "anywhere",
  },
  rest: { padding: "6px 0", fontSize: 12, lineHeight: "17px", color: colors.muted },
}));
