/** All that the IDE remembers about a path goes with the file when it moves, and away when it is deleted. */

import { isAtOrBelow } from "../project/path-rules.ts";
import { purgeEditorSessionCursors, remapEditorSessionCursors } from "../records/editor-session.ts";
import { purgeHistory, remapHistory } from "../records/local-history.ts";
import {
  closeDocument,
  dropDiagnostics,
  openDocumentPaths,
  syncDocument,
} from "../services/language-documents.ts";
import { getState, publish } from "../state.ts";
import { conflictsWithout, moveConflicts } from "./conflicts.ts";
import { forgetHistories, moveHistories, rekeyed } from "./histories.ts";
import { forgetTexts, moveTexts } from "./known-texts.ts";
import { forgetFailures, moveFailures, noteSuccess } from "./save-status.ts";
import { getText } from "./texts.ts";
import { forgetUnsavedTexts, moveUnsavedTexts } from "./unsaved-texts.ts";

type PathMap = (path: string) => string;

/** For a path that the user has deleted, and everything below it. */
export function purgePathState(path: string): void {
  const { workspaceName } = getState();
  const isGone = (other: string) => isAtOrBelow(other, path);
  purgeHistory(workspaceName, path);
  purgeEditorSessionCursors(workspaceName, path);
  forgetHistories(isGone);
  forgetTexts(isGone);
  forgetUnsavedTexts(isGone);
  forgetFailures(isGone);
  publish({ externalConflicts: conflictsWithout(isGone), save: noteSuccess() });
  for (const document of openDocumentPaths().filter(isGone)) closeDocument(document);
  dropDiagnostics(isGone);
}

export function remapPathState(map: PathMap): void {
  const { workspaceName, diagnostics } = getState();
  remapHistory(workspaceName, map);
  remapEditorSessionCursors(workspaceName, map);
  moveHistories(map);
  moveTexts(map);
  moveUnsavedTexts(map);
  moveFailures(map);
  moveConflicts(map);
  publish({ diagnostics: rekeyed(diagnostics, map) });
  for (const document of openDocumentPaths()) {
    if (map(document) === document) continue;
    closeDocument(document);
    syncDocument(map(document), getText(map(document)));
  }
}
