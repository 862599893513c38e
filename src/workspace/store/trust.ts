/** Whether the workspace's code may run. The device host hears of it too: git asks there. */
import { setWorkspaceTrusted } from "../../platform/native.ts";
import { SAMPLE_WORKSPACE_NAME } from "../model/app-constants.ts";
import { pushInfo } from "./console-lines.ts";
import { getState, publish } from "./state.ts";
import { isTrusted, loadTrustRecordState, saveTrustRecord } from "./workspace-trust.ts";

/** What to publish for the decision, which holds on the device from now on. */
export function decideTrust(trusted: boolean): { trusted: boolean } {
  setWorkspaceTrusted(trusted);
  return { trusted };
}

/** The stored decision. Without an answer nobody is trusted but the app's own example. */
export async function loadTrust(name: string): Promise<{ trusted: boolean; isUnknown: boolean }> {
  const { record, readFailed } = await loadTrustRecordState();
  const isUnknown = readFailed && name !== SAMPLE_WORKSPACE_NAME;
  return { trusted: !isUnknown && isTrusted(record, name), isUnknown };
}

export function trustWorkspace(): void {
  const { workspaceName: name } = getState();
  saveTrustRecord({ name, trusted: true, at: Date.now() });
  publish(decideTrust(true));
  pushInfo(`Workspace ${name} dipercaya; menjalankan kode workspace diizinkan.`);
}
