import { BUILTIN_ENGINE_VERSION, RUNTIME_PROFILE } from "./app-constants.ts";
import { baseName } from "./path-name.ts";

/** A language that the IDE knows by its file extensions, and what the IDE offers for it. */
export type LanguagePack = {
  readonly id: string;
  /** Also the language's key everywhere in the IDE: highlighter, editor, preview. */
  readonly displayName: string;
  readonly version: string;
  /** With the leading dot, in lower case. */
  readonly extensions: readonly string[];
  readonly source: "bundled";
  readonly engine: string;
  readonly supported: readonly string[];
  readonly planned: readonly string[];
  readonly artifacts: {
    readonly grammar?: string;
    readonly languageConfiguration?: string;
    readonly runtimeTargets: readonly string[];
  };
  /** Colour in the dark theme. */
  readonly accent: string;
  /** Colour in the light theme. */
  readonly accentLight: string;
  readonly summary: string;
};

const KAWUNG_PACK: LanguagePack = {
  id: "kawung",
  displayName: "Kawung",
  version: BUILTIN_ENGINE_VERSION,
  extensions: [".indo", ".kwg"],
  source: "bundled",
  engine: "kawung-engine",
  supported: [
    "diagnostik",
    "saran kode",
    "pemformat",
    "Info/definisi/rujukan",
    "ganti nama",
    "perbaikan cepat",
    "daftar simbol",
    "riwayat lokal",
  ],
  planned: [],
  artifacts: {
    grammar: "editor/syntaxes/kawung.tmLanguage.json",
    languageConfiguration: "editor/language-configuration.json",
    runtimeTargets: [RUNTIME_PROFILE],
  },
  accent: "#B8F06A",
  accentLight: "#386F0E",
  summary: "Bahasa utama: editor, Konsol, Pratinjau.",
};

export const languagePacks: readonly LanguagePack[] = [
  KAWUNG_PACK,
  {
    id: "html",
    displayName: "HTML",
    version: "5",
    extensions: [".html", ".htm"],
    source: "bundled",
    engine: "web-platform",
    supported: ["pewarnaan sintaks dasar", "Pratinjau WebView"],
    planned: [],
    artifacts: { runtimeTargets: [RUNTIME_PROFILE] },
    accent: "#FF8A65",
    accentLight: "#C2410C",
    summary: "Pewarnaan dasar untuk HTML.",
  },
  {
    id: "css",
    displayName: "CSS",
    version: "3",
    extensions: [".css"],
    source: "bundled",
    engine: "web-platform",
    supported: ["pewarnaan sintaks dasar"],
    planned: [],
    artifacts: { runtimeTargets: [RUNTIME_PROFILE] },
    accent: "#7BA7FF",
    accentLight: "#1B5CC4",
    summary: "Pewarnaan dasar untuk CSS.",
  },
  {
    id: "javascript",
    displayName: "JavaScript",
    version: "ES2024",
    extensions: [".js", ".mjs"],
    source: "bundled",
    engine: "web-platform",
    supported: ["pewarnaan sintaks dasar"],
    planned: [],
    artifacts: { runtimeTargets: [RUNTIME_PROFILE] },
    accent: "#F4D35E",
    accentLight: "#8F5700",
    summary: "Pewarnaan dasar untuk JavaScript.",
  },
  {
    id: "json",
    displayName: "JSON",
    version: "-",
    extensions: [".json"],
    source: "bundled",
    engine: "web-platform",
    supported: ["pewarnaan sintaks dasar"],
    planned: [],
    artifacts: { runtimeTargets: [] },
    accent: "#C792EA",
    accentLight: "#7434B8",
    summary: "Pewarnaan dasar untuk JSON.",
  },
  {
    id: "markdown",
    displayName: "Markdown",
    version: "CommonMark",
    extensions: [".md"],
    source: "bundled",
    engine: "web-platform",
    supported: ["pewarnaan sintaks dasar"],
    planned: [],
    artifacts: { runtimeTargets: [] },
    accent: "#B9C5D6",
    accentLight: "#4E6276",
    summary: "Pewarnaan dasar untuk Markdown.",
  },
];

/** The language of files that no pack claims. */
const PLAIN_TEXT = "Teks";

/** The pack with this id; the Kawung pack when there is none. */
export function packForId(id: string): LanguagePack {
  return languagePacks.find((pack) => pack.id === id) ?? KAWUNG_PACK;
}

export function packForPath(path: string): LanguagePack | null {
  const name = baseName(path).toLowerCase();
  const dot = name.lastIndexOf(".");
  if (dot < 0) return null;
  const extension = name.slice(dot);
  return languagePacks.find((pack) => pack.extensions.includes(extension)) ?? null;
}

export function languageOf(path: string): string {
  return packForPath(path)?.displayName ?? PLAIN_TEXT;
}

/** Sources of the language: programs, pages and components. */
export function isKawungPath(path: string): boolean {
  return /\.(?:indo|kwg)$/i.test(path);
}

/** Components are sources too, but only programs and pages run. */
export function isRunnablePath(path: string): boolean {
  return /\.indo$/i.test(path);
}
