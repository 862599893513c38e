/** Tells those who show texts, undo and redo that something changed. */
import { getState, publish, type WorkspaceState } from "../state.ts";
import { hasSteps } from "./histories.ts";

type HistoryFlags = Pick<WorkspaceState, "canUndo" | "canRedo">;

/** After a change of texts, whatever else changes with it. */
export function publishTexts(fields: Partial<WorkspaceState> = {}): void {
  const next = { ...getState(), ...fields };
  publish({
    ...fields,
    textVersion: next.textVersion + 1,
    ...historyAvailability(next.activePath),
  });
}

export function publishHistoryAvailability(): void {
  const { activePath, canUndo, canRedo } = getState();
  const next = historyAvailability(activePath);
  if (next.canUndo !== canUndo || next.canRedo !== canRedo) publish(next);
}

export function historyAvailability(path: string | null): HistoryFlags {
  if (path === null) return { canUndo: false, canRedo: false };
  return { canUndo: hasSteps(path, "undo"), canRedo: hasSteps(path, "redo") };
}
