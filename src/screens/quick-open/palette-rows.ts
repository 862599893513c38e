/** The rows of the palette and every text on them. */
import type { IconName } from "../../ui/controls/Icon.tsx";
import type { PaletteCommand } from "../../workspace/model/command-palette.ts";
import { baseName, parentPath } from "../../workspace/model/path-name.ts";
import { orderRecentForQuickOpen } from "../../workspace/model/quick-open.ts";
import { fileIcon } from "../files/file-icon.ts";
import { type PaletteMode, parseFileLineQuery, parseQuickOpenQuery } from "./palette-query.ts";
import { rankCommands, rankFiles } from "./ranking.ts";

export type QuickOpenRow =
  | { kind: "file"; key: string; path: string; line?: number; column?: number | null }
  | { kind: "command"; key: string; command: PaletteCommand }
  | { kind: "line"; key: string; line: number; column: number | null };

export interface PaletteSource {
  files: readonly string[];
  /** Newest first. */
  recentPaths: readonly string[];
  activePath: string | null;
  commands: readonly PaletteCommand[];
}

export interface PaletteList {
  mode: PaletteMode;
  /** Without its prefix. */
  query: string;
  rows: readonly QuickOpenRow[];
  /** Matches, shown or not. */
  total: number;
}

export interface RowTexts {
  icon: IconName;
  title: string;
  detail: string;
  /** What a screen reader says. */
  label: string;
}

export const MAX_QUICK_OPEN_ROWS = 50;

const COMMAND_ICONS: Readonly<Record<string, IconName>> = {
  jalankan: "play-arrow",
  format: "auto-fix-high",
  "ke-baris": "my-location",
  "daftar-berkas": "folder-open",
  "berkas-baru": "note-add",
  "folder-baru": "create-new-folder",
  "cari-ganti": "find-replace",
  urungkan: "undo",
  ulangi: "redo",
  "tutup-tab": "close",
  "panel-konsol": "terminal",
  "panel-masalah": "error-outline",
  "panel-pratinjau": "visibility",
  "tab-proyek": "folder",
  "tab-konsol": "terminal",
  "terminal-sistem": "computer",
  dokumentasi: "menu-book",
  "bantuan-ide": "help-outline",
  "folder-penyimpanan": "folder-open",
  setelan: "settings",
};

export function listRows(text: string, source: PaletteSource): PaletteList {
  const { mode, query, line, column } = parseQuickOpenQuery(text);
  switch (mode) {
    case "file": {
      const atLine = parseFileLineQuery(query);
      const place = atLine && { line: atLine.line, column: atLine.column };
      const recent = orderRecentForQuickOpen(source.recentPaths, source.activePath);
      const paths = rankFiles(source.files, atLine?.fileQuery ?? query, recent);
      const rows = paths
        .slice(0, MAX_QUICK_OPEN_ROWS)
        .map((path) => ({ kind: "file" as const, key: `file:${path}`, path, ...place }));
      return { mode, query, rows, total: paths.length };
    }
    case "command": {
      const commands = rankCommands(source.commands, query);
      const rows = commands
        .slice(0, MAX_QUICK_OPEN_ROWS)
        .map((command) => ({ kind: "command" as const, key: `cmd:${command.id}`, command }));
      return { mode, query, rows, total: commands.length };
    }
    case "line": {
      if (line === null || source.activePath === null) return { mode, query, rows: [], total: 0 };
      return { mode, query, rows: [{ kind: "line", key: "line", line, column }], total: 1 };
    }
  }
}

export function rowTexts(row: QuickOpenRow, { recentPaths, activePath }: PaletteSource): RowTexts {
  switch (row.kind) {
    case "file": {
      const { path, line, column = null } = row;
      const status =
        line !== undefined
          ? `ke ${placeText(line, column)}`
          : path === activePath
            ? "berkas aktif"
            : recentPaths.includes(path)
              ? "terakhir dibuka"
              : "";
      return {
        icon: fileIcon(path),
        title: baseName(path),
        detail: [parentPath(path), status].filter(Boolean).join(" · "),
        label: `Buka berkas ${path}${line === undefined ? "" : ` ke baris ${line}`}`,
      };
    }
    case "command": {
      const { id, title } = row.command;
      const icon = Object.hasOwn(COMMAND_ICONS, id) ? COMMAND_ICONS[id] : undefined;
      return { icon: icon ?? "chevron-right", title, detail: id, label: title };
    }
    case "line": {
      const title = `Ke ${placeText(row.line, row.column)}`;
      const detail = activePath ?? "";
      return { icon: "my-location", title, detail, label: `${title} di ${detail}` };
    }
  }
}

export function headerText(
  { mode, query, rows, total }: PaletteList,
  { recentPaths, activePath }: PaletteSource,
): string {
  const more = total > rows.length ? ` · ${rows.length} teratas` : "";
  switch (mode) {
    case "command":
      return `Perintah · ${total} hasil${more}`;
    case "line":
      return activePath === null
        ? "Tidak ada berkas aktif untuk lompat baris"
        : `Lompat baris di ${activePath}`;
    case "file":
      return query === "" && recentPaths.length > 0
        ? "Berkas terakhir dibuka di atas · > perintah · : baris"
        : `Berkas · ${total} hasil${more} · > perintah · : baris`;
  }
}

/** Stands in place of a list without rows. */
export function emptyText(
  { mode, query }: Pick<PaletteList, "mode" | "query">,
  activePath: string | null,
): string {
  switch (mode) {
    case "file":
      return query === "" ? "Workspace ini masih kosong." : "Tidak ada berkas yang cocok.";
    case "command":
      return "Tidak ada perintah yang cocok.";
    case "line":
      return activePath === null
        ? "Buka berkas dulu, lalu lompat ke barisnya dengan :42."
        : "Tulis nomor baris, mis. :42 atau :42:7.";
  }
}

function placeText(line: number, column: number | null): string {
  return column === null ? `baris ${line}` : `baris ${line}, kolom ${column}`;
}
