/** The commit message that is being written. It outlasts the panel, which its user may close to look at his code. */
import { createStore } from "../../platform/store.ts";

interface CommitDraft {
  readonly workspaceName: string;
  readonly message: string;
}

export const commitDraft = createStore<CommitDraft>({ workspaceName: "", message: "" });

/** Another workspace's message is none for this one. */
export function draftFor(workspaceName: string): string {
  const draft = commitDraft.get();
  return draft.workspaceName === workspaceName ? draft.message : "";
}
