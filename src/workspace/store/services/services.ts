/** The language server and the console's shell. Each start replaces both, over the engine active now. */
import { createShell, type Shell } from "../../../host/engine-facade.ts";
import { basisDataQueryAt, kwgDbRunnerAt } from "../../disk/database-bridge.ts";
import { isKawungPath } from "../../model/language-packs.ts";
import { refreshFromDisk } from "../project/disk-refresh.ts";
import {
  currentProject,
  isInWorkspace,
  relativePath,
  workspaceDiskPath,
} from "../project/project.ts";
import { openFile } from "../project/tabs.ts";
import {
  clearConsoleHistory,
  loadConsoleHistory,
  saveConsoleHistory,
} from "../records/console-history.ts";
import { getState, publish } from "../state.ts";
import { publishTexts } from "../texts/text-changes.ts";
import { getText } from "../texts/texts.ts";
import { clearConsole, pushConsole, pushInfo } from "./console-lines.ts";
import {
  isDocumentOpen,
  lspSession,
  startLanguageSession,
  stopLanguageSession,
  syncDocument,
} from "./language-documents.ts";

const GREETING = "Konsol workspace virtual · ketik bantuan. `kwg bantuan` menampilkan CLI Kawung.";

let shell: Shell | null = null;
let startTimer: ReturnType<typeof setTimeout> | undefined;
/** Command lines of earlier shells, the oldest first. */
let commandHistory: readonly string[] = [];

export async function loadCommandHistory(): Promise<void> {
  commandHistory = await loadConsoleHistory();
}

export function clearCommandHistory(): void {
  commandHistory = [];
  clearConsoleHistory();
}

export function greet(): void {
  pushInfo(GREETING);
}

/** Starts them once the current step is over, so that what the user sees comes first. */
export function scheduleServices(): void {
  clearTimeout(startTimer);
  startTimer = setTimeout(() => {
    if (getState().ready) ensureServices();
  });
}

export function ensureServices(): void {
  if (lspSession() === null || shell === null) startServices();
}

export function startServices(): void {
  clearTimeout(startTimer);
  if (currentProject() === null) return;
  startLanguageSession();
  shell = startShell();
  publish({ prompt: shell.prompt() });
  for (const path of getState().openTabs) {
    if (isKawungPath(path) && !isDocumentOpen(path)) syncDocument(path, getText(path));
  }
}

export function stopServices(): void {
  clearTimeout(startTimer);
  stopLanguageSession();
  shell = null;
}

/** Language server and shell start again with the engine that is active now. */
export function reloadEngineServices(): void {
  if (currentProject() === null) return;
  // Whoever shows what an engine makes of the texts asks again.
  publishTexts({ diagnostics: new Map() });
  startServices();
  greet();
}

export function currentShell(): Shell | null {
  return shell;
}

/** Oldest first. */
export function historyOf(): readonly string[] {
  ensureServices();
  return shell?.riwayat ?? commandHistory;
}

function startShell(): Shell {
  const created = createShell({
    onKeluaran: ({ kind, text }) => (kind === "clear" ? clearConsole() : pushConsole(kind, text)),
    onBuka(path) {
      if (isInWorkspace(path)) openFile(relativePath(path));
    },
    onCwd: () => publish({ prompt: created.prompt() }),
    riwayatAwal: commandHistory,
    onRiwayat(history) {
      commandHistory = history;
      saveConsoleHistory(history);
    },
    basisDataQuery: (...query) => basisDataQueryAt(workspaceDiskPath())(...query),
    kwgDbRunner: (...run) => kwgDbRunnerAt(workspaceDiskPath(), undefined, refreshFromDisk)(...run),
  });
  return created;
}
