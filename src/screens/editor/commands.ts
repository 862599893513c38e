/** What the palette's commands, the menu and the action bar do. */
import { stepThroughEdits } from "../../editor/undo-steps.ts";
import { navigate, push } from "../../platform/navigation.ts";
import { changeSetting, SETTINGS } from "../../ui/settings.ts";
import type { CommandId } from "../../workspace/model/command-palette.ts";
import {
  closeTab,
  formatActive,
  getState,
  runActive,
  runCommand,
  runInActiveProject,
} from "../../workspace/store.ts";
import { askName, openPalette, openSearch, show, showNotice, togglePanel } from "./editor-view.ts";

/**
 * The type asks for an entry for each CommandId, so a new id does not compile until it has its
 * action here. The entries made by `inConsole` are built once, while the module loads.
 */
const COMMANDS: Readonly<Record<CommandId, () => void>> = {
  jalankan: run,
  format,
  // The palette's own line mode.
  "ke-baris": () => openPalette(":"),
  "daftar-berkas": () => show({ drawer: true }),
  "berkas-baru": () => askName({ kind: "file", initial: "" }),
  "folder-baru": () => askName({ kind: "folder", initial: "" }),
  "cari-ganti": openSearch,
  urungkan: () => stepThroughEdits("undo"),
  ulangi: () => stepThroughEdits("redo"),
  "tutup-tab": () => {
    // Read at the press, as the active file changes after this table is built. Without an active
    // file nothing is closed.
    const { activePath } = getState();
    if (activePath !== null) closeTab(activePath);
  },
  "panel-konsol": () => togglePanel("konsol"),
  "panel-masalah": () => togglePanel("masalah"),
  "panel-git": () => togglePanel("git"),
  "panel-pratinjau": () => togglePanel("pratinjau"),
  "kwg-init": inConsole(() => runCommand("cd ~ && kwg init")),
  "kwg-build": inConsole(() => runInActiveProject("kwg build")),
  "kwg-lisensi-periksa": inConsole(() => runInActiveProject("kwg lisensi periksa")),
  "kwg-lisensi-catatan": inConsole(() => runInActiveProject("kwg lisensi catatan")),
  "kwg-db-status": inConsole(() => runInActiveProject("kwg db status")),
  "kwg-preview": inConsole(() => runInActiveProject("kwg preview")),
  "tab-proyek": () => navigate("/projects"),
  "tab-konsol": () => navigate("/console"),
  "terminal-sistem": () => navigate("/terminal"),
  dokumentasi: () => navigate("/docs"),
  "bantuan-ide": openIdeHelp,
  "folder-penyimpanan": () => show({ folders: true }),
  setelan: () => push("/settings"),
};
export function runPaletteCommand(id: CommandId): void {
  // The palette closes before the command runs. The other way round, "ke-baris" would open its
  // line mode and lose it at once.
  show({ palette: null });
  COMMANDS[id]();
}

/** Also when the file cannot run: the console says why. */
export function run(): void {
  // Shown before the run starts, so that its refusal has a place to appear. `show` counts the
  // request even where this panel is open already.
  show({ panel: "konsol" });
  void runActive();
}

export async function format(): Promise<void> {
  // A notice equal to the one still on view is dropped by `showNotice`, so formatting twice in a
  // row tells of it once.
  const result = await formatActive();
  if (!result.ok) showNotice(result.message);
  else showNotice(result.changed ? "Sudah dirapikan." : "Sudah rapi.");
}

export function openIdeHelp(): void {
  // Whoever opens the help, from wherever, counts as having seen the onboarding.
  changeSetting(SETTINGS.onboardingSeen, true);
  // The time makes a request that is repeated a new one.
  navigate("/docs", { halaman: "ide-mulai", buka: String(Date.now()) });
}

/**
 * Takes a function and not a promise: the commands would otherwise start while the table is being
 * built.
 */
function inConsole(run: () => Promise<unknown>): () => void {
  return () => {
    show({ panel: "konsol" });
    void run();
  };
}
