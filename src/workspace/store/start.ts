/** Opens the project on the device, or the example on a first start. */

import { bootVfs, WORKSPACE_ROOT } from "../../host/engine-facade.ts";
import { connectDevice } from "../../platform/device.ts";
import { DiskWorkspace } from "../disk/disk-workspace.ts";
import { SAMPLE_WORKSPACE_NAME } from "../model/app-constants.ts";
import { pushInfo } from "./console-lines.ts";
import { attachDiskServices } from "./disk-refresh.ts";
import { loadIndex } from "./file-list.ts";
import { takeInChange } from "./outside-changes.ts";
import { openProject } from "./project.ts";
import { forgetFailures, noteSuccess } from "./save-status.ts";
import { greet, scheduleServices } from "./services.ts";
import { getState, publish } from "./state.ts";
import { openFile } from "./tabs.ts";

const FIRST_PAGE = "halaman/beranda.indo";

let pendingInit: Promise<void> | null = null;

/** Never rejects: a failure shows in `initError`, and the next call starts anew. */
export function initWorkspace(restoreEngine?: () => Promise<void>): Promise<void> {
  if (getState().ready) return Promise.resolve();
  pendingInit ??= start(restoreEngine).finally(() => {
    pendingInit = null;
  });
  return pendingInit;
}

async function start(restoreEngine?: () => Promise<void>): Promise<void> {
  publish({ initError: null });
  try {
    await open(restoreEngine);
  } catch (error) {
    publish({ ready: false, initError: error instanceof Error ? error.message : String(error) });
  }
}

async function open(restoreEngine?: () => Promise<void>): Promise<void> {
  await connectDevice();
  const disk = new DiskWorkspace();
  const seed = { data: bootVfs().snapshotTree(WORKSPACE_ROOT), name: SAMPLE_WORKSPACE_NAME };
  const { index, name, notes } = disk.loadOrInitialize({ legacy: null, seed });
  openProject(disk, takeInChange);
  loadIndex(index);
  await restoreEngine?.();
  attachDiskServices();

  const { files, skippedFiles } = getState();
  if (skippedFiles.length > 0) {
    notes.push(
      `${skippedFiles.length} berkas tidak dibuka editor (biner/besar/folder besar), tetapi tetap ada untuk terminal/Node.`,
    );
  }
  greet();
  forgetFailures();
  publish({ ready: true, initError: null, workspaceName: name, save: noteSuccess() });
  const first = firstFile(files);
  if (first !== null) openFile(first);
  scheduleServices();
  for (const note of notes) pushInfo(`⚠ ${note}`);
}

/** What an opened project shows first. */
export function firstFile(files: readonly string[]): string | null {
  if (files.includes(FIRST_PAGE)) return FIRST_PAGE;
  return files.find((path) => path.toLowerCase().endsWith(".indo")) ?? files[0] ?? null;
}
