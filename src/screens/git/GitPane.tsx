/** The workspace's repository: what changed, what goes into the next commit, and another one to clone. */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useAnnouncement } from "../../platform/announcer.ts";
import { useFocusEffect } from "../../platform/navigation.ts";
import { useStore } from "../../platform/store.ts";
import { useWindowSize } from "../../platform/window.ts";
import { Button } from "../../ui/controls/Button.tsx";
import { Icon } from "../../ui/controls/Icon.tsx";
import { TextField } from "../../ui/controls/TextField.tsx";
import { monoFamily } from "../../ui/layout/fonts.ts";
import { useKeyboardHeight } from "../../ui/layout/keyboard.ts";
import { isCompactHeight } from "../../ui/layout/metrics.ts";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { useWorkspace, workspaceDiskPath } from "../../workspace/store.ts";
import { ChangeGroups } from "./ChangeGroups.tsx";
import { CommitForm } from "./CommitForm.tsx";
import { EXAMPLE_CLONE_URL } from "./clone-url.ts";
import { GitPanel, type GitPanelState } from "./git-panel.ts";
import { Note } from "./Note.tsx";
import { cancelRunningClone } from "./running-clone.ts";
import type { Unfinished } from "./unfinished.ts";

const NOT_KNOWN_YET = "Git";

interface GitPaneProps {
  /** Gets a path of the workspace. */
  onOpenFile: (path: string) => void;
}

export function GitPane({ onOpenFile }: GitPaneProps) {
  const { styles } = useIdeStyles(createStyles);
  const [panel] = useState(() => new GitPanel());
  const state = useStore(panel.store);
  const trusted = useWorkspace((workspace) => workspace.trusted);
  useEffect(() => panel.open(), [panel]);
  // The terminal may have changed the repository meanwhile.
  useFocusEffect("/", () => {
    void panel.load();
    return panel.follow();
  });

  const { isRepository, status, unfinished, diff } = state;
  const canAct = trusted && !state.isBusy && workspaceDiskPath() !== null;
  const isOpening = isRepository === null && state.isLoading;
  return (
    <div style={styles.pane}>
      <Head panel={panel} state={state} />
      <Outcome state={state} />
      {trusted ? null : (
        <Note>
          Workspace belum dipercaya: status dan diff bisa dilihat; stage, commit, dan init ditahan
          sampai workspace dipercaya.
        </Note>
      )}
      {isRepository === false ? (
        <>
          <p style={styles.text}>Workspace ini belum repositori Git.</p>
          <Button
            kind="primary"
            label="Init repositori Git di workspace ini"
            disabled={!canAct}
            onPress={() => void panel.init()}
          >
            Init Git (branch main)
          </Button>
        </>
      ) : null}
      {isRepository ? <CommitForm panel={panel} state={state} canAct={canAct} /> : null}
      {isRepository && status ? (
        <>
          {status.entries.length === 0 && unfinished === null ? (
            <p style={styles.text}>Pohon kerja bersih. Tidak ada perubahan.</p>
          ) : null}
          {status.truncated ? (
            <Note>Status dipotong di batas keluaran; daftar berkas mungkin tidak lengkap.</Note>
          ) : null}
          <ChangeGroups
            panel={panel}
            entries={status.entries}
            diff={diff}
            canAct={canAct}
            onOpenFile={onOpenFile}
          />
          <OwnRepositories names={status.repositories} />
        </>
      ) : null}
      {unfinished ? <UnfinishedNote command={unfinished} /> : null}
      {/* What is read above it would push it down. */}
      {isOpening ? null : <CloneForm panel={panel} isBusy={state.isBusy} />}
    </div>
  );
}

/**
 * Stays in view, so that whoever has pressed a button further down sees what is being done. Beside the
 * soft keyboard in a low window it leaves the room to the field that is typed into.
 */
function Head({ panel, state }: { panel: GitPanel; state: GitPanelState }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const { height } = useWindowSize();
  const keyboard = useKeyboardHeight();
  const position = isCompactHeight(height) && keyboard > 0 ? "relative" : "sticky";
  const { isBusy, isLoading } = state;
  const job = state.job ?? (isLoading ? "Memuat status Git…" : null);
  useAnnouncement(state.job);
  const branch = branchLine(state);
  useAnnouncement(branch === NOT_KNOWN_YET ? null : branch);
  return (
    <header style={{ ...styles.head, position }}>
      <div style={styles.headRow}>
        <Icon name="account-tree" size={20} color={colors.muted} />
        <div style={styles.headTexts}>
          <h2 style={{ ...styles.branch, fontFamily: monoFamily() }}>{branch}</h2>
          <p style={styles.job}>
            {job === null ? null : <span className="appear-late">{job}</span>}
          </p>
        </div>
        <Button
          icon="refresh"
          label="Muat ulang status Git"
          disabled={isBusy || isLoading}
          onPress={() => void panel.load()}
        />
      </div>
    </header>
  );
}

/**
 * What the last job has come to. A hook's output can be higher than the panel, so it scrolls with the rest; it comes
 * into view with its end, where the reason stands.
 */
function Outcome({ state: { error, notice } }: { state: GitPanelState }) {
  const { colors, styles } = useIdeStyles(createStyles);
  const place = useRef<HTMLDivElement>(null);
  useAnnouncement(error);
  useAnnouncement(notice);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message comes into view
  useLayoutEffect(() => {
    place.current?.scrollIntoView({ block: "end" });
  }, [error, notice]);
  if (error === null && notice === null) return null;
  return (
    <div ref={place} className="selectable" style={styles.outcome}>
      {error === null ? null : <p style={{ color: colors.coral }}>{error}</p>}
      {notice === null ? null : <p style={{ color: colors.accent }}>{notice}</p>}
    </div>
  );
}

/**
 * A commit ends a merge; all others may have more commits to bring. Git would open an editor for the message of each,
 * which few know how to leave.
 */
function UnfinishedNote({ command }: { command: Unfinished }) {
  const { styles } = useIdeStyles(createStyles);
  return (
    <section aria-label="Belum selesai">
      <p style={styles.text}>
        {command === "merge"
          ? "git merge belum selesai. Selesaikan dan stage konfliknya, lalu Commit. Di Terminal sistem Anda juga dapat melanjutkan atau membatalkannya:"
          : `git ${command} belum selesai: masih ada commit yang belum masuk. Selesaikan dan stage konfliknya, lalu lanjutkan di Terminal sistem, atau batalkan:`}
      </p>
      <p className="selectable" style={{ ...styles.commands, fontFamily: monoFamily() }}>
        {`GIT_EDITOR=true git ${command} --continue\ngit ${command} --abort`}
      </p>
    </section>
  );
}

/** What the terminal's "git clone" has left in the workspace. */
function OwnRepositories({ names }: { names: readonly string[] }) {
  const { styles } = useIdeStyles(createStyles);
  if (names.length === 0) return null;
  return (
    <section aria-label="Repositori sendiri">
      <h3 style={styles.sectionTitle}>Repositori sendiri</h3>
      <p style={{ ...styles.names, fontFamily: monoFamily() }}>{names.join("\n")}</p>
      <Note>
        Isinya tidak ikut di-stage di sini. Commit-lah di Terminal sistem, atau clone alamatnya di
        bawah agar menjadi workspace.
      </Note>
    </section>
  );
}

function CloneForm({ panel, isBusy }: { panel: GitPanel; isBusy: boolean }) {
  const { styles } = useIdeStyles(createStyles);
  const [url, setUrl] = useState("");
  const cancel = useStore(cancelRunningClone);
  const isReady = !isBusy && url.trim() !== "";
  const clone = async () => {
    if (isReady && (await panel.clone(url))) setUrl("");
  };
  return (
    <section aria-label="Clone HTTPS" style={styles.clone}>
      <h3 style={styles.sectionTitle}>Clone HTTPS</h3>
      <TextField
        label="URL repositori HTTPS untuk clone"
        placeholder={EXAMPLE_CLONE_URL}
        inputMode="url"
        autoCapitalize="none"
        value={url}
        onChange={setUrl}
        style={styles.address}
      />
      {cancel ? (
        <Button label="Batalkan clone yang sedang berjalan" onPress={cancel}>
          Batalkan clone
        </Button>
      ) : (
        <Button
          label="Clone repositori HTTPS menggantikan workspace aktif"
          disabled={!isReady}
          onPress={() => void clone()}
        >
          Clone ke workspace baru
        </Button>
      )}
      <Note>
        Hanya HTTPS publik; SSH tidak didukung git terbundel. Hasil clone menggantikan workspace
        aktif dan mulai belum dipercaya. Git terbundel hanya arm64.
      </Note>
    </section>
  );
}

function branchLine({ isRepository, status, unfinished }: GitPanelState): string {
  if (isRepository === null) return NOT_KNOWN_YET;
  if (!isRepository) return "Belum repositori Git";
  if (status === null) return NOT_KNOWN_YET;
  if (status.unborn) return `${status.branch ?? "main"} · belum ada commit`;
  if (!status?.branch && unfinished) return `${unfinished} belum selesai`;
  if (!status?.branch) return "HEAD terlepas (detached)";
  const { branch, upstream, ahead, behind } = status;
  return [
    branch,
    upstream && ` → ${upstream}`,
    ahead > 0 && ` ↑${ahead}`,
    behind > 0 && ` ↓${behind}`,
  ]
    .filter(Boolean)
    .join("");
}

const PADDING = 12;

const createStyles = styleFactory((colors) => ({
  pane: {
    position: "relative",
    display: "flex",
    flexDirection: "column",
    flex: 1,
    gap: 10,
    minHeight: 0,
    padding: `0 ${PADDING}px ${PADDING}px`,
    overflowY: "auto",
    // The head covers what is scrolled under it.
    scrollPaddingTop: 58,
    backgroundColor: colors.panel,
  },
  head: {
    // Some screens would show a line of what is scrolled under it.
    top: -1,
    zIndex: 1,
    flex: "none",
    margin: `0 ${-PADDING}px`,
    padding: `0 0 0 ${PADDING}px`,
    borderBottom: `1px solid ${colors.line}`,
    backgroundColor: colors.panel,
  },
  headRow: { display: "flex", alignItems: "center", gap: 10, height: 48 },
  headTexts: { position: "relative", flex: 1, minWidth: 0 },
  branch: {
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    fontSize: 14,
    fontWeight: 700,
    color: colors.text,
  },
  // Below the branch, where nothing has to move for it.
  job: {
    position: "absolute",
    top: "100%",
    left: 0,
    right: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    fontSize: 11,
    lineHeight: "14px",
    color: colors.muted,
  },
  outcome: {
    flex: "none",
    // The field for the commit message comes into view with it.
    scrollMarginBottom: 64,
    fontSize: 13,
    lineHeight: 1.45,
    whiteSpace: "pre-line",
    overflowWrap: "anywhere",
  },
  text: { flex: "none", fontSize: 14, color: colors.text },
  // The button below comes into view with it.
  address: { scrollMarginBottom: 64 },
  clone: {
    display: "flex",
    flexDirection: "column",
    flex: "none",
    gap: 10,
    marginTop: 6,
    paddingTop: 14,
    borderTop: `1px solid ${colors.line}`,
  },
  names: { whiteSpace: "pre-wrap", overflowWrap: "anywhere", fontSize: 14, color: colors.text },
  commands: {
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
    fontSize: 12,
    lineHeight: 1.5,
    color: colors.text,
  },
  sectionTitle: { fontSize: 13, fontWeight: 800, color: colors.text },
}));
