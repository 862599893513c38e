/** The language server and the console's shell. Each start replaces both, over the engine active now. */
import {
  createShell,
  isEngineLoaded,
  loadEngine,
  type Shell,
} from "../../../host/engine-facade.ts";
import { basisDataQueryAt, kwgDbRunnerAt } from "../../disk/database-bridge.ts";
import { clearConsole, pushConsole, pushInfo } from "../console-lines.ts";
import { rememberByPath } from "../path-memory.ts";
import {
  absPath,
  currentProject,
  isInWorkspace,
  isRead,
  relativePath,
  workspaceDiskPath,
} from "../project/project.ts";
import { readSmallTextsAhead } from "../project/small-texts.ts";
import {
  clearConsoleHistory,
  loadConsoleHistory,
  saveConsoleHistory,
} from "../records/console-history.ts";
import { saidWhileSlow } from "../slow-work.ts";
import { getState, publish } from "../state.ts";
import { refreshFromDisk } from "../texts/disk-refresh.ts";
import {
  beginChecks,
  lspSession,
  startLanguageSession,
  stopLanguageSession,
} from "../texts/language-documents.ts";
import { openFile } from "../texts/tabs.ts";
import { publishTexts } from "../texts/text-changes.ts";
import { getText, isUnwritten } from "../texts/texts.ts";

/** A page that nobody sees draws nothing: there the services come by themselves. */
const UNSEEN_START_MS = 1000;
const GREETING = "Konsol workspace virtual · ketik bantuan. `kwg bantuan` menampilkan CLI Kawung.";

let shell: Shell | null = null;
let startTimer: ReturnType<typeof setTimeout> | undefined;
/** Command lines of earlier shells, the oldest first. */
let commandHistory: readonly string[] = [];

rememberByPath({
  // A folder that is gone the shell leaves by itself.
  forget() {},
  move(newPath) {
    shell?.ikuti((path) => (isInWorkspace(path) ? absPath(newPath(relativePath(path))) : path));
  },
});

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

/** Starts them once the project is on the screen: they keep a phone busy for a while. */
export function scheduleServices(): void {
  clearTimeout(startTimer);
  const isDrawn = "requestAnimationFrame" in globalThis && document.visibilityState === "visible";
  startTimer = setTimeout(startSoon, isDrawn ? UNSEEN_START_MS : 0);
  if (isDrawn) requestAnimationFrame(startSoon);
}

/** Behind the picture that is being drawn. */
function startSoon(): void {
  clearTimeout(startTimer);
  startTimer = setTimeout(() => {
    // Whoever asks the language server tries again, and hears why it fails.
    servicesReady().catch(() => {});
  });
}

/** Resolves when the language server can be asked, if a project is open. */
export async function servicesReady(): Promise<void> {
  await loadEngine();
  if (getState().ready) ensureServices();
}

/** The shell is there at once, the language server once the engine is. */
export function ensureServices(): void {
  if (currentProject() === null) return;
  if (shell === null) {
    shell = startShell();
    publish({ prompt: shell.prompt() });
  }
  if (lspSession() !== null || !isEngineLoaded()) return;
  startLanguageSession();
  void checkOpenFiles();
}

/** Of the tabs from the last visit only the active one has been read. */
async function checkOpenFiles(): Promise<void> {
  const session = lspSession();
  await readSmallTextsAhead(getState().openTabs);
  if (session !== lspSession()) return;
  for (const path of getState().openTabs) {
    if (isRead(path) || isUnwritten(path)) beginChecks(path, getText(path));
  }
}

export function startServices(): void {
  stopServices();
  ensureServices();
  if (!isEngineLoaded()) scheduleServices();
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
    cwd: getState().prompt,
    onKeluaran: ({ kind, text }) => (kind === "clear" ? clearConsole() : pushConsole(kind, text)),
    onBuka(path) {
      if (isInWorkspace(path)) void openFile(relativePath(path));
    },
    onCwd: () => publish({ prompt: created.prompt() }),
    lihatPerangkat: () => saidWhileSlow("Memeriksa berkas", refreshFromDisk()),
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
