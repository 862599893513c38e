/** What a transfer leaves behind, and how questions and results tell it. */
import { formatCount } from "../../platform/numbers.ts";

export interface SkippedItem {
  path: string;
  reason: string;
}

/** Reasons that are told, and paths that are named for each. */
const TOLD = 4;
const NAMED = 2;

/** Begins with a space, or is empty: it follows another sentence. */
export function skippedText(skipped: readonly SkippedItem[]): string {
  if (skipped.length === 0) return "";
  const byReason = new Map<string, string[]>();
  for (const { path, reason } of skipped) {
    const paths = byReason.get(reason);
    if (paths) paths.push(path);
    else byReason.set(reason, [path]);
  }
  let rest = skipped.length;
  const told = [...byReason].slice(0, TOLD).map(([reason, paths]) => {
    rest -= paths.length;
    const more = paths.length > NAMED ? ` dan ${formatCount(paths.length - NAMED)} lainnya` : "";
    return `${paths.slice(0, NAMED).join(", ")}${more}: ${reason}`;
  });
  if (rest > 0) told.push(`${formatCount(rest)} lainnya`);
  return ` ${formatCount(skipped.length)} entri dilewati (${told.join("; ")}).`;
}
