/**
 * The language server's documents, kept in step with the project. Typing is sent 250 ms after the last
 * change, or when somebody asks the server; large files are kept away from it. Of files in other languages only
 * the marks of a conflict are told, and that at once.
 */
import type { Diagnostik } from "../../../engine/lsp/protokol.ts";
import { createLspSession, type SesiLsp, uriToPath } from "../../../host/engine-facade.ts";
import { conflictMarks } from "../../model/conflict-marks.ts";
import { isKawungPath } from "../../model/language-packs.ts";
import { isLargeFileText } from "../../model/large-file.ts";
import { diagnosticsEqual } from "../../model/problems.ts";
import { keysWithout, rememberByPath } from "../path-memory.ts";
import { absPath, fileExists, isInWorkspace, relativePath } from "../project/project.ts";
import { getState, publish } from "../state.ts";

const CHANGE_DELAY_MS = 250;

let session: SesiLsp | null = null;
/** By path, with the text that the server has. */
const openDocuments = new Map<string, string>();
/** The newest text of each file that the server doesn't have yet. */
const pendingChanges = new Map<string, string>();
let changeTimer: ReturnType<typeof setTimeout> | undefined;
rememberByPath({
  forget(isGone) {
    for (const path of openDocumentPaths()) if (isGone(path)) closeDocument(path);
  },
  move(newPath) {
    for (const [path, sent] of [...openDocuments]) {
      const moved = newPath(path);
      if (moved === path) continue;
      const text = pendingChanges.get(path) ?? sent;
      closeDocument(path);
      if (isKawungPath(moved)) syncDocument(moved, text);
      else checkMarks(moved, text);
    }
  },
});

export function lspSession(): SesiLsp | null {
  return session;
}

/** A new server of the engine that is active now, without documents. */
export function startLanguageSession(): void {
  stopLanguageSession();
  const started = createLspSession({
    onDiagnostik(uri, diagnostics) {
      if (started !== session) return;
      const path = uriToPath(uri);
      if (!isInWorkspace(path)) return;
      const file = relativePath(path);
      if (!openDocuments.has(file) || !fileExists(file)) {
        // The empty list for a document that was closed says nothing about the file.
        dropDiagnostics((other) => other === file);
        return;
      }
      publishDiagnostics(file, diagnostics);
    },
  });
  session = started;
}

export function stopLanguageSession(): void {
  session?.berhenti();
  session = null;
  openDocuments.clear();
  pendingChanges.clear();
  clearTimeout(changeTimer);
}

export function isDocumentOpen(path: string): boolean {
  return openDocuments.has(path);
}

export function openDocumentPaths(): readonly string[] {
  return [...openDocuments.keys()];
}

/** For a file that the editor shows from now on. */
export function beginChecks(path: string, text: string): void {
  if (!isKawungPath(path)) checkMarks(path, text);
  else if (!openDocuments.has(path)) syncDocument(path, text);
}

/** False when the server doesn't get the text. */
export function syncDocument(path: string, text: string): boolean {
  if (session === null) return false;
  if (isLargeFileText(text)) {
    closeDocument(path);
    dropDiagnostics((other) => other === path);
    return false;
  }
  pendingChanges.delete(path);
  const isKnown = openDocuments.has(path);
  openDocuments.set(path, text);
  if (isKnown) session.ubah(absPath(path), text);
  else session.buka(absPath(path), text);
  return true;
}

/** For files that the server has or the editor shows; of others it reads the file when it needs to. */
export function scheduleDocumentChange(path: string, text: string): void {
  if (!isKawungPath(path)) {
    const { openTabs, diagnostics } = getState();
    if (openTabs.includes(path) || diagnostics.has(path)) checkMarks(path, text);
    return;
  }
  if (session === null) return;
  if (!openDocuments.has(path) && !getState().openTabs.includes(path)) return;
  if (isLargeFileText(text)) {
    syncDocument(path, text);
    return;
  }
  pendingChanges.set(path, text);
  clearTimeout(changeTimer);
  changeTimer = setTimeout(flushLspChanges, CHANGE_DELAY_MS);
}

/** Sends every change that is still waiting. */
export function flushLspChanges(): void {
  clearTimeout(changeTimer);
  for (const [path, text] of [...pendingChanges]) syncDocument(path, text);
  pendingChanges.clear();
}

export function closeDocument(path: string): void {
  pendingChanges.delete(path);
  if (openDocuments.delete(path)) session?.tutup(absPath(path));
}

/** Publishes the diagnostics without those of the files that are meant. */
export function dropDiagnostics(isMeant: (path: string) => boolean): void {
  const { diagnostics } = getState();
  const kept = keysWithout(diagnostics, isMeant);
  if (kept !== diagnostics) publish({ diagnostics: kept });
}

function checkMarks(path: string, text: string): void {
  const marks = conflictMarks(text);
  if (marks.length > 0) publishDiagnostics(path, marks);
  else dropDiagnostics((other) => other === path);
}

function publishDiagnostics(path: string, diagnostics: readonly Diagnostik[]): void {
  const known = getState().diagnostics;
  const before = known.get(path);
  if (before && diagnosticsEqual(before, diagnostics)) return;
  publish({ diagnostics: new Map(known).set(path, diagnostics) });
}
