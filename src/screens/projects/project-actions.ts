/** The three ways to a project: a new one, one from a ZIP archive, and a folder of the device. */

import { announce } from "../../platform/announcer.ts";
import { pickFile, ZIP_FILES } from "../../platform/device-picker.ts";
import { reasonOf } from "../../platform/failure.ts";
import { navigate } from "../../platform/navigation.ts";
import { formatBytes, formatCount } from "../../platform/numbers.ts";
import { pickedFailure } from "../../platform/picked-failure.ts";
import { createStore, useStore } from "../../platform/store.ts";
import { noticeAppDialog } from "../../ui/dialog/queue.ts";
import { isHeavyDir } from "../../workspace/model/heavy-dirs.ts";
import {
  MAX_PROJECT_ZIP_BYTES,
  type ProjectArchive,
  readProjectArchive,
} from "../../workspace/model/project-archive.ts";
import {
  MAX_PROJECT_NAME,
  toProjectName,
  validProjectName,
} from "../../workspace/model/project-name.ts";
import { skippedText } from "../../workspace/model/skipped-item.ts";
import {
  currentEditorEpoch,
  getState,
  importProjectFiles,
  runCommand,
  WORKSPACE_CHANGED,
  watchUser,
} from "../../workspace/store.ts";
import { chooseFile, showNotice } from "../editor/editor-view.ts";
import { askAndImportFolder } from "../transfer/ask-and-import.ts";
import { cancellableTransfer } from "../transfer/copy-progress.ts";
import { runTransfer } from "../transfer/transfer.ts";

/** What the question for a name is about, and in which workspace it was asked. */
type PendingProject = { epoch: number } & (
  | { kind: "new" }
  | { kind: "import"; archive: ProjectArchive }
);

/**
 * The state behind the projects tab and its prompt. pending and refusal belong to the prompt, the
 * other fields to the screen behind it. It is replaced as a whole through show, never changed in
 * place.
 */
export interface ProjectsView {
  readonly pending: PendingProject | null;
  /** Why the last name was refused. */
  readonly refusal: string | null;
  /** How the last way to a project ended. */
  readonly result: { readonly ok: boolean; readonly message: string } | null;
  /** A project is on its way. */
  readonly busy: "new" | "zip" | "folder" | null;
  /**
   * Null until the running import has reported something, and again once it is over.
   */
  readonly progress: string | null;
  /** The import that runs can still be cancelled, and the old workspace stays. */
  readonly canCancel: boolean;
}

/** The console, which makes the new project, runs one command at a time. */
const RUNNING = "Perintah sedang berjalan. Hentikan dulu di Konsol, lalu buat proyek baru.";
/**
 * Leaves out busy on purpose: spreading this wipes old messages and closes the prompt without
 * declaring running work finished. Whoever sets busy has to reset it.
 */
const CLEARED = { pending: null, refusal: null, result: null, progress: null, canCancel: false };

const view = createStore<ProjectsView>({ ...CLEARED, busy: null });
/**
 * Set only while pickDeviceFolder is waiting for its import, so a cancel at another time does
 * nothing.
 */
let folderImport: { cancel: () => void } | null = null;

export function useProjectsView(): ProjectsView {
  return useStore(view);
}

/**
 * Remembers the workspace epoch at the time of asking. submitProject compares it later, and also
 * checks again for a running command, since one may start while the prompt is open.
 */
export function askNewProject(): void {
  show(CLEARED);
  if (getState().running) fail(RUNNING);
  else show({ pending: { kind: "new", epoch: currentEditorEpoch() } });
}

export function closePrompt(): void {
  show({ pending: null, refusal: null });
}

/**
 * busy covers both picking and reading. readArchive reports its own refusals through fail and
 * leaves the prompt pending on success; only thrown errors reach the catch. All these ways meet at
 * the last line, which frees the buttons. A null file means nothing was picked and ends without a
 * message.
 */
export async function pickProjectArchive(): Promise<void> {
  show({ ...CLEARED, busy: "zip" });
  try {
    const file = await pickFile(ZIP_FILES);
    if (file !== null) {
      announce("Memeriksa ZIP…");
      await readArchive(file);
    }
  } catch (error) {
    fail(`ZIP proyek gagal dibaca: ${pickedFailure(error)}. Workspace tidak berubah.`);
  }
  show({ busy: null });
}

export async function pickDeviceFolder(): Promise<void> {
  // The transfer writes its progress straight into the view through show. cancel is kept apart for
  // the cancel row, and the remaining options go to the import.
  const { cancel, ...options } = cancellableTransfer(show);
  folderImport = { cancel };
  // Taken before the long wait and asked after it, so that the editor is opened only for a user
  // who is still waiting.
  const isWaiting = watchUser();
  show({ ...CLEARED, busy: "folder", canCancel: true });
  const result = await askAndImportFolder("Ganti workspace", options);
  folderImport = null;
  show({ busy: null, progress: null, canCancel: false });
  // There are three endings: success goes to succeed, a failure shows its message, and a cancelled
  // import leaves no result line at all.
  if (result.ok) {
    const { count, totalBytes, name, skipped } = result;
    const size = formatBytes(totalBytes);
    const copied = `${formatCount(count)} berkas (${size}) dari "${name}".`;
    succeed(`Impor selesai: ${copied}${skippedText(skipped)}`, isWaiting());
  } else if (!result.cancelled) {
    fail(result.message);
  }
}

export function cancelFolderImport(): void {
  folderImport?.cancel();
}

/** What is being carried out: a second tap asks for nothing new. */
let submitted: PendingProject | null = null;

/** A refused name stays in the field, with the reason. */
export async function submitProject(text: string): Promise<void> {
  const { pending } = view.get();
  // Compared by identity. show copies the view only shallowly, so the pending object stays the
  // same one through a refusal, and a double tap on the same question is recognised.
  if (!pending || pending === submitted) return;
  const name = text.trim();
  const refusal = reasonAgainst(name, pending);
  if (refusal !== null) {
    show({ refusal });
    return;
  }
  // Set before the first await, and reset in finally so that a refused or failed attempt can be
  // submitted again.
  submitted = pending;
  try {
    if (pending.kind === "new") await createProject(name);
    else await importArchive(name, pending.archive);
  } finally {
    submitted = null;
  }
}

async function readArchive(file: File): Promise<void> {
  if (!file.name.toLowerCase().endsWith(".zip")) {
    return fail("Pilih arsip proyek berakhiran .zip.");
  }
  // Checked before arrayBuffer, which would load the whole file into memory.
  if (file.size > MAX_PROJECT_ZIP_BYTES) {
    return fail(`Ukuran ZIP melampaui batas impor ${formatBytes(MAX_PROJECT_ZIP_BYTES)}.`);
  }
  const result = readProjectArchive(new Uint8Array(await file.arrayBuffer()), file.name);
  if (!result.ok) return fail(result.message);
  show({ pending: { kind: "import", archive: result.archive, epoch: currentEditorEpoch() } });
}

/**
 * Returns the text to show, or null when the name may be used. What blocks any name comes first: a
 * running import, a changed workspace, a busy console. Only then is the name itself judged.
 */
function reasonAgainst(name: string, { epoch, kind }: PendingProject): string | null {
  if (view.get().busy !== null) return "Impor sedang berjalan. Tunggu selesai, lalu coba lagi.";
  if (epoch !== currentEditorEpoch()) return WORKSPACE_CHANGED;
  if (kind === "new" && getState().running) return RUNNING;
  // Asked separately from validProjectName, because a well-formed name can still be one whose
  // folder the editor does not show.
  if (isHeavyDir(name)) {
    return `Folder bernama "${name}" tidak ditampilkan editor. Pilih nama proyek lain.`;
  }
  if (validProjectName(name)) return null;
  const nearest = toProjectName(name);
  return nearest === null
    ? `Nama proyek harus 1–${MAX_PROJECT_NAME} karakter: huruf, angka, titik, _ dan -. Hindari titik di akhir dan nama perangkat seperti CON atau NUL.`
    : `Nama proyek harus 1–${MAX_PROJECT_NAME} karakter: huruf, angka, titik, _ dan -, tanpa spasi. Coba "${nearest}".`;
}

async function importArchive(name: string, archive: ProjectArchive): Promise<void> {
  const { files, dirs, skipped } = archive;
  const isWaiting = watchUser();
  const result = await runTransfer("Impor ZIP", "Workspace tidak berubah.", async () =>
    importProjectFiles(name, files, dirs),
  );
  if (result.ok) {
    const message = `Proyek “${name}” terimpor ke workspace aktif.${skippedText(skipped)}`;
    // After a success the view is cleared, which also closes the prompt. After a failure the
    // reason goes into the prompt if it still shows this very import, and otherwise becomes the
    // result line on the screen.
    succeed(message, isWaiting());
  } else if (view.get().pending === submitted) show({ refusal: result.message });
  // The prompt was closed meanwhile.
  else fail(result.message);
}

async function createProject(name: string): Promise<void> {
  const lower = name.toLowerCase();
  const { files, dirs, skippedFiles } = getState();
  // Case is ignored and skipped files count too: with a folder "toko" present, "Toko" is refused,
  // and the message quotes the existing spelling.
  const taken = [...dirs, ...files, ...skippedFiles.map(({ path }) => path)].find(
    (path) => path.toLowerCase() === lower,
  );
  if (taken !== undefined) {
    show({ refusal: `${taken} sudah ada di workspace. Pilih nama proyek lain.` });
    return;
  }
  closePrompt();
  const isWaiting = watchUser();
  show({ busy: "new" });
  try {
    // The name stands unquoted in the command line, so it must have passed reasonAgainst first.
    const code = await runCommand(`cd ~ && kwg buat-proyek ${name}`);
    const route = `${name}/rute.kwg`;
    // An exit code of 0 is not enough: the route file must also have turned up in the workspace.
    // The start page is opened if it exists, otherwise the route file.
    if (code === 0 && getState().files.includes(route)) {
      if (isWaiting()) {
        const page = `${name}/halaman/beranda.indo`;
        chooseFile(getState().files.includes(page) ? page : route);
        navigate("/");
      } else succeed(`Proyek “${name}” dibuat.`, false);
      // Returning here skips the jump to the console at the end, while finally still clears busy.
      return;
    }
    noticeAppDialog(
      "Proyek belum dibuat",
      `Perintah tidak menghasilkan ${route}. Periksa keluaran konsol.`,
    );
  } catch (error) {
    noticeAppDialog("Gagal membuat proyek", reasonOf(error));
  } finally {
    show({ busy: null });
  }
  // Reached only after a failure, to bring a waiting user to the command's output.
  if (isWaiting()) navigate("/console");
}

/** The way leads on to the editor for whoever still waits, so it is said there, too. */
function succeed(message: string, isWaiting: boolean): void {
  show({ ...CLEARED, result: { ok: true, message } });
  showNotice(message);
  if (isWaiting) navigate("/");
}

/**
 * Keeps pending, busy and progress as they are; callers that end work reset busy themselves.
 */
function fail(message: string): void {
  show({ result: { ok: false, message } });
}

function show(fields: Partial<ProjectsView>): void {
  // Fields that are not named keep their current value.
  view.set({ ...view.get(), ...fields });
}
