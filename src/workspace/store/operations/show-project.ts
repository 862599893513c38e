/** Shows a project that was just loaded: its tabs, its name, and whether its code may run. */
import { frontPage } from "../../model/front-page.ts";
import { readAhead } from "../project/project.ts";
import { getState, type WorkspaceState } from "../state.ts";
import { noteSuccess } from "../texts/save-status.ts";
import { openFile, resetTabs } from "../texts/tabs.ts";
import { publishTexts } from "../texts/text-changes.ts";
import { decideTrust } from "./trust.ts";

/** Without tabs of an earlier visit it opens with its first page. */
export async function showProject(
  workspaceName: string,
  trusted: boolean,
  visit: Pick<WorkspaceState, "openTabs" | "activePath"> | null = null,
): Promise<void> {
  const first = frontPage(getState().files);
  const { openTabs, activePath } = visit ?? {
    openTabs: first === null ? [] : [first],
    activePath: first,
  };
  // Whoever shows it must not wait for the device.
  if (activePath !== null) await readAhead([activePath]).catch(() => {});
  resetTabs(openTabs, activePath);
  publishTexts({ ready: true, workspaceName, ...decideTrust(trusted), save: noteSuccess() });
  const active = getState().activePath;
  if (active !== null) void openFile(active);
}
