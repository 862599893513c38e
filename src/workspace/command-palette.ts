/** The commands that the quick-open box offers in a situation. */

export interface PaletteCommand {
  /**
   * Copied unchanged from the row, so a panel's command has the same id whether it would show or
   * hide the panel.
   */
  id: string;
  /**
   * Ready for display: a panel's command already has its verb in front, as in "Tampilkan panel
   * Git".
   */
  title: string;
  /** Further words that find the command. */
  keywords: readonly string[];
}

/**
 * A row's `needs` names one of the boolean fields here and is looked up by that name, so renaming
 * a field means changing the union in `CommandRow` and the rows too.
 */
export interface PaletteSituation {
  hasActiveFile: boolean;
  /** Of the active file. */
  canUndo: boolean;
  /**
   * Tested without regard to `hasActiveFile`, as is `canUndo`: with no file open, the command goes
   * away only if this is false.
   */
  canRedo: boolean;
  /** The panel shown under the editor. */
  panel: WorkbenchPanel | null;
}

/**
 * Each value has its row in `COMMANDS`. The compiler does not demand one, so a new panel without a
 * row simply gets no command.
 */
export type WorkbenchPanel = "konsol" | "masalah" | "git" | "pratinjau";

interface CommandRow {
  id: string;
  /** For a panel, what follows "Tampilkan" or "Sembunyikan". */
  title: string;
  /**
   * Handed out as the same array on every call, not as a copy; `readonly` keeps callers from
   * changing the table through it.
   */
  keywords: readonly string[];
  /**
   * Decides the verb in the title, not whether the row is offered: an open panel stays in the list
   * so that it can be hidden.
   */
  panel?: WorkbenchPanel;
  /** Always, when absent. */
  needs?: "hasActiveFile" | "canUndo" | "canRedo";
}

/**
 * Filtering and mapping keep this order, so it is also the order of the result. Keywords may
 * repeat between rows: "preview" belongs to both the panel and `kwg preview`.
 */
const COMMANDS: readonly CommandRow[] = [
  {
    id: "jalankan",
    title: "Jalankan berkas aktif",
    keywords: ["run", "eksekusi", "kwg run"],
    needs: "hasActiveFile",
  },
  {
    id: "format",
    title: "Format berkas aktif",
    keywords: ["rapikan", "formatter", "prettier"],
    needs: "hasActiveFile",
  },
  {
    id: "ke-baris",
    title: "Ke baris…",
    keywords: ["lompat", "go to line", "baris", "kolom"],
    needs: "hasActiveFile",
  },
  {
    id: "daftar-berkas",
    title: "Buka daftar berkas",
    keywords: ["explorer", "pohon berkas", "folder"],
  },
  { id: "berkas-baru", title: "Berkas baru", keywords: ["buat berkas", "new file", "tambah"] },
  { id: "folder-baru", title: "Folder baru", keywords: ["buat folder", "new folder", "direktori"] },
  {
    id: "cari-ganti",
    title: "Cari & Ganti teks",
    keywords: ["cari-ganti", "cari ganti", "cari", "ganti", "replace", "search", "temukan"],
  },
  {
    id: "urungkan",
    title: "Urungkan perubahan",
    keywords: ["undo", "batalkan"],
    needs: "canUndo",
  },
  { id: "ulangi", title: "Ulangi perubahan", keywords: ["redo"], needs: "canRedo" },
  {
    id: "tutup-tab",
    title: "Tutup tab aktif",
    keywords: ["close tab", "tutup berkas"],
    needs: "hasActiveFile",
  },
  {
    id: "panel-konsol",
    title: "panel Konsol",
    keywords: ["console", "output", "keluaran"],
    panel: "konsol",
  },
  {
    id: "panel-masalah",
    title: "panel Masalah",
    keywords: ["problems", "diagnostik", "error", "peringatan"],
    panel: "masalah",
  },
  {
    id: "panel-git",
    title: "panel Git",
    keywords: ["git", "commit", "stage", "diff", "clone", "status"],
    panel: "git",
  },
  {
    id: "panel-pratinjau",
    title: "panel Pratinjau",
    keywords: ["preview", "hasil", "render"],
    panel: "pratinjau",
    needs: "hasActiveFile",
  },
  {
    id: "kwg-init",
    title: "kwg init — jadikan workspace proyek Kawung",
    keywords: ["init", "inisialisasi", "proyek baru", "rute.kwg"],
  },
  {
    id: "kwg-build",
    title: "kwg build — bangun dist/",
    keywords: ["build", "dist", "produksi"],
  },
  {
    id: "kwg-lisensi-periksa",
    title: "kwg lisensi periksa",
    keywords: ["lisensi", "license", "paket"],
  },
  {
    id: "kwg-lisensi-catatan",
    title: "kwg lisensi catatan (dari dist/)",
    keywords: ["lisensi", "license", "catatan", "notices"],
  },
  {
    id: "kwg-db-status",
    title: "kwg db status — migrasi SQLite via Node terbundel",
    keywords: ["db", "database", "sqlite", "migrasi", "basisdata"],
  },
  {
    id: "kwg-preview",
    title: "kwg preview — perlu Node di Terminal sistem",
    keywords: ["preview", "server produksi", "dist", "sajikan"],
  },
  { id: "tab-proyek", title: "Buka tab Proyek", keywords: ["projects", "daftar proyek"] },
  { id: "tab-konsol", title: "Buka tab Konsol", keywords: ["console", "shell virtual", "cli"] },
  {
    id: "terminal-sistem",
    title: "Buka Terminal sistem",
    keywords: ["terminal", "shell android", "sh"],
  },
  { id: "dokumentasi", title: "Buka Dokumentasi", keywords: ["docs", "referensi", "bahasa"] },
  {
    id: "bantuan-ide",
    title: "Buka Bantuan IDE",
    keywords: ["bantuan", "mulai cepat", "panduan", "help", "onboarding"],
  },
  {
    id: "folder-penyimpanan",
    title: "Folder & penyimpanan",
    keywords: ["impor", "ekspor", "workspace", "saf"],
  },
  {
    id: "setelan",
    title: "Buka Setelan",
    keywords: ["settings", "pengaturan", "engine", "font"],
  },
];

/**
 * With no active file, nothing to undo or redo and `panel` "git", the seven rows with `needs` drop
 * out and 20 of 27 remain; Git reads "Sembunyikan panel Git", Konsol "Tampilkan panel Konsol".
 */
export function availableCommands(situation: PaletteSituation): PaletteCommand[] {
  // The test for undefined keeps rows without a condition; the lookup alone would find nothing for
  // them and drop them.
  return COMMANDS.filter(({ needs }) => needs === undefined || situation[needs]).map(
    ({ id, title, keywords, panel }) => ({
      id,
      title: panel ? `${situation.panel === panel ? "Sembunyikan" : "Tampilkan"} ${title}` : title,
      keywords,
    }),
  );
}
