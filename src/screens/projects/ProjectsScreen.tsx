/** The Proyek tab: the workspace, the projects in it, and the ways to new ones. */
import { useEffect, useMemo, useRef } from "react";
import { deviceInformation } from "../../platform/device.ts";
import { navigate } from "../../platform/navigation.ts";
import { formatCount } from "../../platform/numbers.ts";
import { IdeMark } from "../../ui/controls/IdeMark.tsx";
import { ResultLine } from "../../ui/controls/ResultLine.tsx";
import { Section } from "../../ui/controls/Section.tsx";
import { NamePrompt } from "../../ui/dialog/NamePrompt.tsx";
import { SafeArea } from "../../ui/layout/SafeArea.tsx";
import { ScrollColumn } from "../../ui/layout/ScrollColumn.tsx";
import { styleFactory, useIdeStyles } from "../../ui/theme/theme.ts";
import { parentPath } from "../../workspace/model/path-name.ts";
import { skippedText } from "../../workspace/model/skipped-item.ts";
import { saveText, useEngineState, useWorkspace } from "../../workspace/store.ts";
import { chooseFile } from "../editor/editor-view.ts";
import type { TransferView } from "../transfer/copy-progress.ts";
import { Action } from "./Action.tsx";
import {
  askNewProject,
  cancelFolderImport,
  closePrompt,
  type ProjectsView,
  pickDeviceFolder,
  pickProjectArchive,
  submitProject,
  useProjectsView,
} from "./project-actions.ts";

/**
 * Caps the rows that ProjectList draws. The notice below the list has the number 50 written into
 * its text, so the two have to change together.
 */
const MAX_LISTED_PROJECTS = 50;

export default function ProjectsScreen() {
  const { styles } = useIdeStyles(createStyles);
  // This state lives in a module-level store, so the progress and result of an import outlast this
  // screen being unmounted. The screen reads it once and passes it down: results and progress
  // appear at the top, while the buttons that cause them are in StartSection at the bottom.
  const view = useProjectsView();
  const { busy, progress, result } = view;
  const { source, version } = useEngineState();
  return (
    <SafeArea style={styles.screen}>
      <ScrollColumn>
        <header style={styles.header}>
          <IdeMark />
          <div>
            <h1 style={styles.title}>Kawung IDE</h1>
            <p style={styles.hint}>{`Engine ${source} ${version} · offline`}</p>
          </div>
        </header>
        {result ? <ResultLine {...result} /> : null}
        {busy && progress ? <RunningImport progress={progress} canCancel={view.canCancel} /> : null}
        <WorkspaceSection />
        <ProjectList />
        <StartSection {...view} />
      </ScrollColumn>
      <ProjectPrompt {...view} />
    </SafeArea>
  );
}

/** Comes into view once, from the button far below that has begun it. Then the user may look elsewhere. */
function RunningImport({ progress, canCancel }: TransferView) {
  const { styles } = useIdeStyles(createStyles);
  const box = useRef<HTMLDivElement>(null);
  // Runs on mount only, because the dependency list is empty. The box mounts when busy and
  // progress are both set, so later progress messages change its text without pulling the page
  // back to it.
  useEffect(() => {
    box.current?.scrollIntoView({ block: "nearest", behavior: "smooth" });
  }, []);
  return (
    <div ref={box} style={styles.running}>
      <p role="status" style={styles.progress}>
        {progress}
      </p>
      {canCancel ? (
        <Action
          icon="close"
          label="Batalkan impor folder"
          detail="Workspace lama tetap seperti semula"
          onPress={cancelFolderImport}
        />
      ) : null}
    </div>
  );
}

function WorkspaceSection() {
  const { styles } = useIdeStyles(createStyles);
  const { workspaceName, files, skippedFiles, save } = useWorkspace((state) => ({
    workspaceName: state.workspaceName,
    files: state.files,
    skippedFiles: state.skippedFiles,
    save: state.save,
  }));
  // The detail joins both counts and the save state: 12 editor files and 3 skipped ones read "12
  // berkas di editor · 3 tidak dibuka editor", followed by what saveText returns. Skipped files
  // are a list of their own and are not part of the first count.
  return (
    <Section title="Workspace aktif">
      <Action
        icon="folder"
        label={workspaceName}
        detail={`${formatCount(files.length)} berkas di editor · ${formatCount(skippedFiles.length)} tidak dibuka editor · ${saveText(save, "tersimpan lokal")}`}
        onPress={() => navigate("/")}
      />
      <p style={styles.hint}>
        Impor folder mengganti workspace ini. Impor ZIP menambah folder di dalamnya.
      </p>
    </Section>
  );
}

/**
 * Projects are not registered anywhere here: each rute.kwg in the workspace, at whatever depth,
 * counts as one project. Its parent folder names the row, and where parentPath gives an empty
 * result the workspace name stands in.
 */
function ProjectList() {
  const { styles } = useIdeStyles(createStyles);
  const { workspaceName, files } = useWorkspace((state) => ({
    workspaceName: state.workspaceName,
    files: state.files,
  }));
  // The slash in the suffix matters: toko/rute.kwg matches, toko/lama-rute.kwg does not. Memoising
  // on files saves scanning the whole list again on renders that leave it unchanged.
  const routes = useMemo(
    () => files.filter((path) => path === "rute.kwg" || path.endsWith("/rute.kwg")),
    [files],
  );
  return (
    <Section title="Proyek Kawung di workspace">
      {routes.length === 0 ? (
        <p style={styles.hint}>
          Belum ada rute.kwg. Buat proyek baru di bawah, atau jalankan `kwg init` di Konsol.
        </p>
      ) : null}
      {routes.slice(0, MAX_LISTED_PROJECTS).map((route) => (
        <Action
          key={route}
          icon="account-tree"
          label={parentPath(route) || workspaceName}
          detail={route}
          onPress={() => {
            // The file is chosen before the navigation, so the choice already stands when the
            // editor comes up.
            chooseFile(route);
            navigate("/");
          }}
        />
      ))}
      {routes.length > MAX_LISTED_PROJECTS ? (
        <p style={styles.hint}>
          {`${formatCount(routes.length)} proyek; 50 pertama ditampilkan. Sisanya lewat pencarian cepat di editor.`}
        </p>
      ) : null}
    </Section>
  );
}

/**
 * The first three rows start work that shares one busy state, so any of them running disables all
 * three. The last three only navigate and stay usable meanwhile.
 */
function StartSection({ busy, progress }: ProjectsView) {
  const { node, processor } = deviceInformation();
  const isBusy = busy !== null;
  // Separates the project being made from an import in the way. With busy "zip" or "folder" the
  // first row asks the user to wait; with "new" or null it shows slowWork when there is any, and
  // otherwise the usual description.
  const isMaking = busy === "new";
  const slowWork = useWorkspace((state) => state.slowWork);
  // pickDeviceFolder starts with progress null, so null here is shown as the folder picker still
  // being open. The first progress text switches the label to importing.
  const importing = progress === null ? "Membuka pemilih folder…" : "Mengimpor folder…";
  return (
    <Section title="Mulai">
      <Action
        icon="create-new-folder"
        label={isMaking ? "Membuat proyek…" : "Proyek baru"}
        detail={
          isBusy && !isMaking
            ? "Tunggu impor selesai dulu"
            : (slowWork ?? "Kerangka proyek Kawung di workspace ini")
        }
        disabled={isBusy}
        onPress={askNewProject}
      />
      <Action
        icon="archive"
        label={busy === "zip" ? "Memeriksa ZIP…" : "Impor proyek ZIP"}
        detail="Impor sebagai folder proyek baru"
        disabled={isBusy}
        onPress={pickProjectArchive}
      />
      <Action
        icon="folder-open"
        label={busy === "folder" ? importing : "Impor folder perangkat"}
        detail="Android 11+ · mengganti workspace setelah konfirmasi"
        disabled={isBusy}
        onPress={pickDeviceFolder}
      />
      <Action
        icon="terminal"
        label="Buka Konsol"
        detail="Perintah kwg di workspace"
        onPress={() => navigate("/console")}
      />
      <Action
        icon="computer"
        label="Terminal sistem"
        detail={`Shell Android · Node ${node}, kwg, npm, git, curl (${processor})`}
        onPress={() => navigate("/terminal")}
      />
      <Action
        icon="menu-book"
        label="Dokumentasi"
        detail="Referensi bahasa + Bantuan IDE, offline"
        onPress={() => navigate("/docs")}
      />
    </Section>
  );
}

/**
 * The prompt is visible exactly as long as pending is set. A refusal leaves pending alone, so the
 * dialog stays open with the reason, while closePrompt and a successful import clear it.
 */
function ProjectPrompt({ pending, refusal }: ProjectsView) {
  const slowWork = useWorkspace((state) => state.slowWork);
  return (
    <NamePrompt
      visible={pending !== null}
      {...promptTexts(pending)}
      error={refusal}
      progress={slowWork}
      onSubmit={submitProject}
      onClose={closePrompt}
    />
  );
}

function promptTexts(pending: ProjectsView["pending"]) {
  // A null pending also takes this branch, so the dialog has a complete set of texts while it is
  // hidden.
  if (pending?.kind !== "import") {
    return {
      title: "Proyek baru",
      hint: "Folder proyek baru di workspace aktif.",
      initial: "",
      confirmLabel: "Buat",
    };
  }
  // The archive's name only fills the field as a start. The user may edit it, and submitProject
  // checks whatever is finally sent.
  const { name, files, skipped } = pending.archive;
  return {
    title: "Impor proyek ZIP",
    hint: `${formatCount(Object.keys(files).length)} berkas teks.${skippedText(skipped)} Nama ini jadi folder baru.`,
    initial: name,
    confirmLabel: "Impor",
  };
}

/**
 * In these styles, pre-line keeps the line breaks of a progress message, and scrollMargin leaves
 * 16 pixels between the running box and the edge when it is scrolled into view.
 */
const createStyles = styleFactory((colors) => ({
  screen: { backgroundColor: colors.canvas },
  header: { display: "flex", alignItems: "center", gap: 12 },
  title: { fontSize: 20, fontWeight: 900, color: colors.text },
  hint: { fontSize: 12, lineHeight: "17px", color: colors.muted },
  running: { display: "flex", flexDirection: "column", gap: 12, scrollMargin: 16 },
  progress: {
    fontSize: 13,
    lineHeight: "18px",
    whiteSpace: "pre-line",
    overflowWrap: "anywhere",
    color: colors.muted,
  },
}));
