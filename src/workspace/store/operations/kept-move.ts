/**
 * What the records tell of a file moves with it, but the page may end between the two. Then the next one finds here
 * what is left to do.
 */
import { parseObject } from "../../../platform/json.ts";
import { keyValue } from "../../../platform/key-value.ts";
import type { EditorSession } from "../../model/editor-session-format.ts";
import type { StepRecord } from "../../model/step-record.ts";
import { moveKeys, type PathMap } from "../path-memory.ts";
import { isAtOrBelow } from "../project/path-rules.ts";
import { absPath, currentProject } from "../project/project.ts";
import { rememberCursor } from "../records/editor-session.ts";
import { historyStored, remapHistory } from "../records/local-history.ts";
import { getState } from "../state.ts";
import type { KeptConflicts } from "./kept-conflicts.ts";
import { storeVisitNow } from "./visit.ts";

interface Move {
  readonly workspaceName: string;
  readonly from: string;
  readonly to: string;
}

interface Records {
  readonly conflicts: KeptConflicts | null;
  readonly session: EditorSession | null;
  readonly steps: StepRecord | null;
}

const KEY = "kawung-ide.move.v1";

export function movingFrom(from: string, to: string): PathMap {
  return (path) => (isAtOrBelow(path, from) ? to + path.slice(from.length) : path);
}

/** To be called before the file moves. Nobody waits for it: it is on its way before the move. */
export function keepMove(from: string, to: string): void {
  const move: Move = { workspaceName: getState().workspaceName, from, to };
  keyValue.set(KEY, JSON.stringify(move)).catch(() => {});
}

/** All that is kept by path has moved, or nothing has: once the records tell so there is nothing left to do. */
export async function forgetMove(): Promise<void> {
  storeVisitNow();
  await historyStored();
  await keyValue.settled();
  await keyValue.remove(KEY).catch(() => {});
}

/** Null without one. */
export async function loadMove(): Promise<Move | null> {
  const text = await keyValue.get(KEY).catch(() => null);
  const { workspaceName, from, to } = parseObject(text ?? "") ?? {};
  return typeof workspaceName === "string" && typeof from === "string" && typeof to === "string"
    ? { workspaceName, from, to }
    : null;
}

/** Gives the records as they are after the move, if it has happened. */
export async function finishMove(
  move: Move | null,
  workspaceName: string,
  records: Records,
): Promise<Records> {
  const { memory } = currentProject() ?? {};
  if (move === null || !memory || move.workspaceName !== workspaceName) return records;
  if (memory.exists(absPath(move.from)) || !memory.exists(absPath(move.to))) return records;
  const newPath = movingFrom(move.from, move.to);
  await remapHistory(workspaceName, newPath);
  for (const [path, offset] of records.session?.cursors ?? []) {
    rememberCursor(workspaceName, newPath(path), offset);
  }
  const { conflicts, session, steps } = records;
  const files = [...(steps?.files.values() ?? [])].map((one) => {
    const path = newPath(one.path);
    return [path, { ...one, path }] as const;
  });
  return {
    conflicts: conflicts && { ...conflicts, versions: moveKeys(conflicts.versions, newPath) },
    session: session && {
      ...session,
      openTabs: session.openTabs.map(newPath),
      activePath: session.activePath && newPath(session.activePath),
      cursors: moveKeys(session.cursors, newPath),
    },
    steps: steps && { ...steps, files: new Map(files) },
  };
}
