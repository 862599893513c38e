/**
 * Tells of a mistake that comes into the open file while its user types. Others see its line marked. He hears of it once
 * he pauses: half a word is a mistake, too.
 */
import { announce } from "../../platform/announcer.ts";
import { type Diagnostic, severityOf } from "../../workspace/model/problems.ts";
import { getState, subscribeEditorEdits, subscribeWorkspace } from "../../workspace/store.ts";
import { SEVERITY_LOOKS } from "../problems/severity-looks.ts";

const PAUSE_MS = 1000;
/** Hints are no mistakes. */
const LEAST_SEVERITY = 2;

/** Returns the function that ends it. */
export function followProblemNews(): () => void {
  let path: string | null = null;
  let found: readonly Diagnostic[] | undefined;
  let told: readonly Diagnostic[] | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const tell = () => {
    timer = undefined;
    const news = newProblems(told ?? [], found ?? []);
    told = found;
    const [first] = news;
    if (first === undefined) return;
    const { label } = SEVERITY_LOOKS[severityOf(first)];
    const others = news.length > 1 ? ` Dan ${news.length - 1} masalah lain.` : "";
    announce(`Baris ${first.range.start.line + 1}, ${label}: ${first.message}${others}`);
  };
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(tell, PAUSE_MS);
  };

  const stopTyping = subscribeEditorEdits(() => {
    if (timer !== undefined) wait();
  });
  const stopFinding = subscribeWorkspace(() => {
    const { activePath, diagnostics } = getState();
    const now = activePath === null ? undefined : diagnostics.get(activePath);
    if (activePath === path && now === found) return;
    // What a file has brought along is no news.
    const isFirst = activePath !== path || found === undefined;
    path = activePath;
    found = now;
    if (isFirst) {
      told = now;
      clearTimeout(timer);
      timer = undefined;
    } else wait();
  });
  return () => {
    clearTimeout(timer);
    stopTyping();
    stopFinding();
  };
}

/** A known one may stand on another line by now. */
function newProblems(known: readonly Diagnostic[], found: readonly Diagnostic[]): Diagnostic[] {
  const messages = known.map(({ message }) => message);
  return found.filter((problem) => {
    if (severityOf(problem) > LEAST_SEVERITY) return false;
    const place = messages.indexOf(problem.message);
    if (place < 0) return true;
    messages.splice(place, 1);
    return false;
  });
}
