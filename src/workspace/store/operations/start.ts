/** Opens the project on the device, as the user left it, or the example on a first start. */
import { activeEngine, bootVfs, WORKSPACE_ROOT } from "../../../host/engine-facade.ts";
import { connectDevice } from "../../../platform/device.ts";
import { reasonOf } from "../../../platform/failure.ts";
import { DiskWorkspace, type LoadedWorkspace } from "../../disk/disk-workspace.ts";
import { SAMPLE_WORKSPACE_NAME } from "../../model/app-constants.ts";
import type { ConsoleRecord } from "../../model/console-record.ts";
import { type EditorSession, restoreSession } from "../../model/editor-session-format.ts";
import type { StepRecord } from "../../model/step-record.ts";
import { pushInfo, warn } from "../console-lines.ts";
import { loadIndex } from "../project/file-list.ts";
import { openProject } from "../project/project.ts";
import { undrawnFile } from "../records/drawn-file.ts";
import { loadEditorSession } from "../records/editor-session.ts";
import {
  backupAndClearLegacy,
  type LegacySnapshot,
  loadLegacySnapshot,
} from "../records/legacy-snapshot.ts";
import {
  isTrusted,
  loadTrustRecordState,
  type StoredTrust,
  saveTrustRecord,
} from "../records/workspace-trust.ts";
import { restoreImportedEngine } from "../services/engine-state.ts";
import { noteWorkingEngine } from "../services/engine-trust.ts";
import { greet, loadCommandHistory, scheduleServices } from "../services/services.ts";
import { getState, publish } from "../state.ts";
import { attachDiskServices } from "../texts/disk-refresh.ts";
import { takeInChange } from "../texts/outside-changes.ts";
import { forgetFailures } from "../texts/save-status.ts";
import { NOT_OPENED, notOpened } from "../texts/tabs.ts";
import { tellOfDamagedRecords } from "./damaged-records.ts";
import { loadLines, restoreConsole } from "./kept-lines.ts";
import { loadSteps, restoreSteps } from "./kept-steps.ts";
import { loadTexts, restoreTexts } from "./kept-texts.ts";
import { showProject } from "./show-project.ts";
import { keepVisit } from "./visit.ts";

let pendingInit: Promise<void> | null = null;

/** Never rejects: a failure shows in `initError`, and the next call starts anew. */
export function initWorkspace(): Promise<void> {
  if (getState().ready) return Promise.resolve();
  pendingInit ??= start().finally(() => {
    pendingInit = null;
  });
  return pendingInit;
}

/** Settles when no start is under way. */
export async function startEnded(): Promise<void> {
  await pendingInit;
}

async function start(): Promise<void> {
  publish({ initError: null });
  try {
    await connectDevice();
    // All records travel at once; none of them fails to its caller.
    const legacy = loadLegacySnapshot();
    const records = Promise.all([
      loadTexts(),
      loadEditorSession(),
      loadTrustRecordState(),
      loadSteps(),
      loadLines(),
      loadCommandHistory(),
    ] as const);
    const disk = new DiskWorkspace();
    const { index, name, source, notes } = await loadWorkspace(disk, await legacy);
    openProject(disk, takeInChange);
    loadIndex(index);
    notes.push(...(await restoreImportedEngine()));
    attachDiskServices();
    const [texts, session, trust, steps, lines] = await records;
    forgetFailures();
    // The local history keeps under it what these texts replace.
    publish({ workspaceName: name });
    await restoreTexts(texts, name);
    await show(name, disk.treeId, notes, [session, trust, steps, lines]);
    keepVisit();
    tellOfDamagedRecords();
    if (activeEngine() === "impor") void noteWorkingEngine();
    if (source === "migrated") {
      pushInfo(
        "Workspace lama dimigrasikan ke folder proyek nyata; salinan lama disimpan sebagai cadangan.",
      );
    }
  } catch (error) {
    publish({ ready: false, initError: reasonOf(error) });
  }
}

async function show(
  workspaceName: string,
  tree: string,
  notes: string[],
  [session, trust, steps, lines]: [
    EditorSession | null,
    StoredTrust,
    StepRecord | null,
    ConsoleRecord | null,
  ],
): Promise<void> {
  const { files, skippedFiles, externalConflicts } = getState();
  const printed = restoreConsole(lines, workspaceName);
  const isUnknown = trust.readFailed && workspaceName !== SAMPLE_WORKSPACE_NAME;
  if (isUnknown) {
    notes.push(
      "Catatan kepercayaan workspace gagal dibaca; workspace diperlakukan sebagai belum dipercaya sampai aplikasi dibuka ulang.",
    );
  }
  if (printed.size === 0) greet();
  await restoreSteps(steps, workspaceName);
  const trusted = !isUnknown && isTrusted(trust, tree, workspaceName);
  // From now on the decision belongs to these files, whatever project bears their name later.
  if (trust.earlier.length > 0) saveTrustRecord({ tree, trusted, at: Date.now() }, workspaceName);
  // A file in conflict may be gone from the disk.
  const openable = [...files, ...externalConflicts.keys()];
  const visit = restoreSession(session, workspaceName, openable);
  const undrawn = undrawnFile();
  if (undrawn === null) {
    await showProject(workspaceName, trusted, visit);
  } else {
    const openTabs = (visit?.openTabs ?? []).filter((path) => path !== undrawn);
    await showProject(workspaceName, trusted, { openTabs, activePath: null });
    warn(NOT_OPENED, [notOpened(undrawn, "browser macet saat terakhir menampilkannya")]);
  }
  scheduleServices();
  // What the user has read at an earlier start stands there already.
  const count = `⚠ ${skippedFiles.length} berkas tidak dibuka editor (biner/besar/folder dilipat), tetapi tetap ada untuk terminal/Node.`;
  const isNew = skippedFiles.some(({ path, reason }) => !printed.has(notOpened(path, reason)));
  if (isNew && !printed.has(count)) pushInfo(count);
  const warnings = notes.map((note) => `⚠ ${note}`).filter((text) => !printed.has(text));
  warn("Catatan saat memulai", warnings);
}

/**
 * Earlier versions kept the workspace in one stored text. It becomes the folder on the device, unless
 * there already is one, and is only put aside once that has succeeded.
 */
async function loadWorkspace(
  disk: DiskWorkspace,
  legacy: LegacySnapshot,
): Promise<LoadedWorkspace> {
  const whole = legacy.kind === "none" ? await disk.fetchWhole() : null;
  if (whole !== null) return whole;
  const seed = { data: bootVfs().snapshotTree(WORKSPACE_ROOT), name: SAMPLE_WORKSPACE_NAME };
  const first = legacy.kind === "none" ? await disk.fetchFirst(seed) : null;
  if (first !== null) return first;
  const notes: string[] = [];
  if (legacy.kind === "error") {
    if (!hasWorkspace(disk)) {
      throw new Error(
        `Gagal membaca snapshot workspace lama (${legacy.reason}). Workspace contoh tidak dibuat agar migrasi tidak hilang; coba lagi.`,
      );
    }
    notes.push(
      `Snapshot lama tidak dapat dibaca (${legacy.reason}); workspace disk tetap dipakai dan snapshot dibiarkan utuh untuk dicoba lagi boot berikutnya.`,
    );
  }
  const loaded = await disk.loadOrInitialize({
    legacy: legacy.kind === "ok" ? legacy : null,
    seed,
  });
  notes.push(...loaded.notes, ...(await putLegacyAside(legacy, loaded.source)));
  return { ...loaded, notes };
}

async function putLegacyAside(
  legacy: LegacySnapshot,
  source: LoadedWorkspace["source"],
): Promise<string[]> {
  if (legacy.kind === "none" || legacy.kind === "error") return [];
  const backup = await backupAndClearLegacy(legacy.raw, legacy.kind === "corrupt");
  if (legacy.kind === "corrupt") {
    return [
      backup.ok
        ? `Snapshot lama rusak (${legacy.reason}); salinan mentahnya disimpan sebagai backup dan tidak ditimpa.`
        : `Snapshot lama rusak (${legacy.reason}) dan backup gagal (${backup.reason}); snapshot asli dibiarkan utuh.`,
    ];
  }
  if (backup.ok) return [];
  const what =
    source === "migrated" ? "Migrasi selesai, tetapi backup snapshot lama" : "Backup snapshot lama";
  return [`${what} gagal (${backup.reason}); snapshot asli dibiarkan utuh.`];
}

/** Also one whose swap broke off: its old folder still stands aside. */
function hasWorkspace(disk: DiskWorkspace): boolean {
  if (disk.root.exists) return true;
  try {
    return disk.base.list().some(({ name }) => name.startsWith("previous-"));
  } catch {
    return false;
  }
}
