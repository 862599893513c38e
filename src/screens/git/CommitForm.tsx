/** The message of the next commit, and whose it will be. */
import { useEffect, useRef, useState } from "react";
import { formatCount } from "../../platform/numbers.ts";
import { useStore } from "../../platform/store.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { useWorkspace } from "../../workspace/store.ts";
import { commitDraft, draftFor } from "./commit-draft.ts";
import type { GitPanel, GitPanelState } from "./git-panel.ts";
import { groupGitEntries } from "./git-status.ts";
import { Note } from "./Note.tsx";

const ROW = { display: "flex", flexWrap: "wrap", gap: 10 } as const;
const FIELD = { flex: "1 1 140px", minWidth: 0 } as const;

interface CommitFormProps {
  panel: GitPanel;
  state: GitPanelState;
  canAct: boolean;
}

/** What the next commit would be made of. */
function nextCommit({ status, unfinished }: GitPanelState) {
  const entries = status?.entries ?? [];
  const conflicts = entries.filter(({ conflict }) => conflict).length;
  const staged = conflicts > 0 ? 0 : groupGitEntries(entries).staged.length;
  // Whoever has kept his own version everywhere has nothing to stage, and the merge still needs its commit.
  const isBareMerge = unfinished === "merge" && status !== null && conflicts + staged === 0;
  const isPossible = staged > 0 || isBareMerge;
  const hasAll = isPossible && entries.every(({ worktree }) => worktree === ".");
  return { conflicts, staged, isBareMerge, isPossible, hasAll };
}

export function CommitForm({ panel, state, canAct }: CommitFormProps) {
  const workspaceName = useWorkspace((workspace) => workspace.workspaceName);
  const message = useStore(commitDraft, () => draftFor(workspaceName));
  const setMessage = (message: string) => commitDraft.set({ workspaceName, message });
  const { identity } = state;
  const { conflicts, staged, isBareMerge, isPossible, hasAll } = nextCommit(state);
  const row = useRef<HTMLDivElement>(null);
  // Whoever has staged the last file, maybe far below, writes the message next.
  useEffect(() => {
    if (hasAll) row.current?.scrollIntoView({ block: "nearest" });
  }, [hasAll]);
  const isReady = canAct && isPossible && message.trim() !== "";
  const commit = async () => {
    // What is typed meanwhile is for the next one.
    if (isReady && (await panel.commit(message)) && draftFor(workspaceName) === message) {
      setMessage("");
    }
  };
  return (
    <>
      <div ref={row} style={ROW}>
        <div style={FIELD}>
          <TextField
            label="Pesan commit"
            placeholder="Pesan commit"
            value={message}
            onChange={setMessage}
          />
        </div>
        <Button
          kind="primary"
          label={isBareMerge ? "Commit merge" : `Commit ${staged} berkas ter-stage`}
          disabled={!isReady}
          onPress={() => void commit()}
        >
          {isBareMerge ? "Commit merge" : staged > 0 ? `Commit (${staged} ter-stage)` : "Commit"}
        </Button>
      </div>
      {conflicts > 0 ? (
        <Note>
          {`Ada konflik di ${formatCount(conflicts)} berkas. Selesaikan dan stage dulu, baru commit.`}
        </Note>
      ) : null}
      {identity && (identity.name === "" || identity.email === "") ? (
        <IdentityForm panel={panel} canAct={canAct} />
      ) : null}
      {identity?.name && identity.email ? (
        <Note>{`Commit sebagai ${identity.name} <${identity.email}>`}</Note>
      ) : null}
    </>
  );
}

function IdentityForm({ panel, canAct }: { panel: GitPanel; canAct: boolean }) {
  const [name, setName] = useState("");
  const [email, setEmail] = useState("");
  return (
    <>
      <Note>
        Identitas commit belum diatur. Disimpan di repo ini (git config user.name/user.email).
      </Note>
      <div style={ROW}>
        <div style={FIELD}>
          <TextField
            label="Nama untuk commit"
            placeholder="Nama"
            autoCapitalize="words"
            value={name}
            onChange={setName}
          />
        </div>
        <div style={FIELD}>
          <TextField
            label="Email untuk commit"
            placeholder="Email"
            inputMode="email"
            autoCapitalize="none"
            value={email}
            onChange={setEmail}
          />
        </div>
      </div>
      <Button
        label="Simpan identitas commit"
        disabled={!canAct || name.trim() === "" || email.trim() === ""}
        onPress={() => void panel.saveIdentity(name, email)}
      >
        Simpan identitas
      </Button>
    </>
  );
}
