/** Adds a project as a new folder of the workspace, which otherwise stays as it is. */
import { reasonOf } from "../../../platform/failure.ts";
import { validateWorkspaceData } from "../../disk/workspace-limits.ts";
import { frontPage } from "../../model/front-page.ts";
import { validProjectName } from "../../model/project-name.ts";
import { compareTexts } from "../../model/text-order.ts";
import { knownPlaces, openQuestion, skippedCollision } from "../project/path-rules.ts";
import { currentProject } from "../project/project.ts";
import { saidWhileSlow } from "../slow-work.ts";
import { type OperationResult, refuse } from "../state.ts";
import { refreshFromDisk } from "../texts/disk-refresh.ts";
import { WORKSPACE_CHANGED } from "../texts/editor-flushers.ts";
import { whileNothingIsSaved } from "../texts/saving.ts";
import { showMadeFile, watchUser } from "../texts/waiting-user.ts";

export async function importProjectFiles(
  name: string,
  files: Readonly<Record<string, string>>,
  dirs: readonly string[] = [],
): Promise<OperationResult> {
  const project = currentProject();
  if (project === null) return refuse("Workspace belum siap.");
  if (!validProjectName(name)) {
    return refuse("Nama proyek tidak valid atau merupakan nama perangkat yang dicadangkan.");
  }
  const isWaiting = watchUser();
  const first = frontPage(Object.keys(files).sort(compareTexts));
  if (first === null) return refuse("Arsip tidak berisi berkas proyek.");
  const fault = validateWorkspaceData({ files, dirs });
  if (fault !== null) return refuse(fault);
  const done = whileNothingIsSaved(async (): Promise<OperationResult> => {
    await refreshFromDisk();
    if (currentProject() !== project) return refuse(WORKSPACE_CHANGED);
    const lower = name.toLowerCase();
    const taken = knownPlaces().find((path) => path.toLowerCase() === lower);
    if (taken !== undefined) return refuse(`Folder ${taken} sudah ada. Pilih nama proyek lain.`);
    const collision = skippedCollision(name) ?? openQuestion(name);
    if (collision !== null) return refuse(collision);
    try {
      await project.disk.importTree(name, files, dirs);
    } catch (error) {
      return refuse(`Impor gagal: ${reasonOf(error)}`);
    }
    await refreshFromDisk();
    if (isWaiting()) await showMadeFile(`${name}/${first}`);
    return { ok: true };
  });
  return saidWhileSlow(`Mengimpor ${name}`, done);
}
