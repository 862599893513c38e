/** Whether the workspace's code may run. The device host hears of it too: git asks there. */
import { setWorkspaceTrusted } from "../../../platform/native.ts";
import { pushInfo } from "../console-lines.ts";
import { currentProject } from "../project/project.ts";
import { saveTrustRecord } from "../records/workspace-trust.ts";
import { getState, publish } from "../state.ts";
import { currentEditorEpoch } from "../texts/editor-flushers.ts";
import { filesInMotion } from "../texts/saving.ts";

/** What to publish for the decision, which holds on the device from now on. */
export function decideTrust(trusted: boolean): { trusted: boolean } {
  setWorkspaceTrusted(trusted);
  return { trusted };
}

export async function trustWorkspace(): Promise<void> {
  // The user means the project that he sees. Another one may be taking its place.
  const epoch = currentEditorEpoch();
  while (filesInMotion()) await filesInMotion();
  if (epoch !== currentEditorEpoch()) return;
  const project = currentProject();
  if (project === null) return;
  saveTrustRecord(
    { tree: project.disk.treeId, trusted: true, at: Date.now() },
    getState().workspaceName,
  );
  publish(decideTrust(true));
  pushInfo(
    `Workspace ${getState().workspaceName} dipercaya; menjalankan kode workspace diizinkan.`,
  );
}
