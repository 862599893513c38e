/** The commands that the quick-open box offers in a situation. */

export interface PaletteCommand {
  id: CommandId;
  title: string;
  /** Further words that find the command. */
  keywords: readonly string[];
}

export interface PaletteSituation {
  hasActiveFile: boolean;
  /** Of the active file. */
  canUndo: boolean;
  canRedo: boolean;
  /** The panel shown under the editor. */
  panel: WorkbenchPanel | null;
}

/** In the order of their tabs. */
export const WORKBENCH_PANELS = ["konsol", "masalah", "git", "pratinjau"] as const;
export type WorkbenchPanel = (typeof WORKBENCH_PANELS)[number];

interface CommandRow {
  id: string;
  title: string;
  keywords: readonly string[];
  /** The panel that the command shows, and its title while that panel is shown. */
  toggles?: { panel: WorkbenchPanel; title: string };
  /** Always, when absent. */
  needs?: "hasActiveFile" | "canUndo" | "canRedo";
}

const COMMANDS = [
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
    title: "Tampilkan panel Konsol",
    keywords: ["console", "output", "keluaran"],
    toggles: { panel: "konsol", title: "Sembunyikan panel Konsol" },
  },
  {
    id: "panel-masalah",
    title: "Tampilkan panel Masalah",
    keywords: ["problems", "diagnostik", "error", "peringatan"],
    toggles: { panel: "masalah", title: "Sembunyikan panel Masalah" },
  },
  {
    id: "panel-git",
    title: "Tampilkan panel Git",
    keywords: ["git", "commit", "stage", "diff", "clone", "status"],
    toggles: { panel: "git", title: "Sembunyikan panel Git" },
  },
  {
    id: "panel-pratinjau",
    title: "Tampilkan panel Pratinjau",
    keywords: ["preview", "hasil", "render"],
    toggles: { panel: "pratinjau", title: "Sembunyikan panel Pratinjau" },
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
] as const satisfies readonly CommandRow[];

export type CommandId = (typeof COMMANDS)[number]["id"];

export function availableCommands(situation: PaletteSituation): PaletteCommand[] {
  const rows: readonly (CommandRow & { id: CommandId })[] = COMMANDS;
  return rows
    .filter(({ needs }) => needs === undefined || situation[needs])
    .map(({ id, title, keywords, toggles }) => ({
      id,
      title: toggles && toggles.panel === situation.panel ? toggles.title : title,
      keywords,
    }));
}
