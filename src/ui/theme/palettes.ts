/**
 * The app's two palettes and the colours of code. Every role carries one meaning on every screen;
 * the colours are fixed data.
 */

export type ThemeName = "gelap" | "terang";

/** Colours of the system terminal, under the names that its emulator uses. */
export interface TerminalColors {
  background: string;
  foreground: string;
  cursor: string;
  selectionBackground: string;
  black: string;
  red: string;
  green: string;
  yellow: string;
  blue: string;
  magenta: string;
  cyan: string;
  white: string;
  brightBlack: string;
  brightRed: string;
  brightGreen: string;
  brightYellow: string;
  brightBlue: string;
  brightMagenta: string;
  brightCyan: string;
  brightWhite: string;
}

export interface IdeColors {
  /** Background of every screen, of the scene behind the tabs and of the system window behind the app. */
  canvas: string;
  /** Tab bar, toolbars, key rows. */
  bar: string;
  /** Code editor area and the active editor tab. */
  editor: string;
  /** Recessed areas: around web views, tab strips, side panels. */
  sunken: string;
  /** Cards and panels. */
  panel: string;
  /** Selected, highlighted or pressed rows, chips and buttons. */
  panelRaised: string;
  /** Borders and dividers. */
  line: string;
  /** Main text and icons. */
  text: string;
  /** Secondary text, hints, inactive tab icons and labels. */
  muted: string;
  /** Active tab, primary buttons, selected chips, success, running state. */
  accent: string;
  /** Text and icons drawn on accent. */
  onAccent: string;
  /** Links, text actions, informational marks. */
  blue: string;
  /** Warnings. */
  amber: string;
  /** Errors, destructive actions, stop buttons. */
  coral: string;
  /** Spare purple; no screen draws with it. */
  purple: string;
  /** Dimmed layer behind modal sheets and dialogs. */
  backdrop: string;
  /** Faint accent tint: toggles that are on, successful results, added lines. */
  accentSoft: string;
  /** Faint warning tint: notes, warning lines in the editor. */
  amberSoft: string;
  /** Faint error tint: error lines in the editor, dangerous tools, destructive choices. */
  coralSoft: string;
  /** Background of what warns above a screen: an untrusted project, the terminal. */
  warningBg: string;
  /** Line numbers in the editor gutter. */
  gutter: string;
  /** Text selection in inputs and in the editor. */
  selection: string;
  /** The almost invisible text of the editor's input layer, which lies over the highlighted text. */
  inputText: string;
  /** Added lines in change previews. */
  diffAdd: string;
  /** Removed lines in change previews. */
  diffDel: string;
  /** Tile behind the logo; dark in both themes. */
  markBackground: string;
  terminal: TerminalColors;
}

/** What the highlighter tells apart in a line of code. */
export type TokenKind =
  "plain" | "comment" | "string" | "keyword" | "number" | "tag" | "heading" | "key" | "variable";

export const IDE_DARK: IdeColors = {
  canvas: "#0B111A",
  bar: "#0E1722",
  editor: "#0D151F",
  sunken: "#091019",
  panel: "#111A25",
  panelRaised: "#162231",
  line: "#253343",
  text: "#E8EEF6",
  muted: "#8796AB",
  accent: "#B8F06A",
  onAccent: "#0B111A",
  blue: "#7BA7FF",
  amber: "#FFB86B",
  coral: "#FF7185",
  purple: "#C792EA",
  backdrop: "rgba(3,7,12,0.6)",
  accentSoft: "rgba(184,240,106,0.08)",
  amberSoft: "rgba(255,184,107,0.08)",
  coralSoft: "rgba(255,113,133,0.14)",
  warningBg: "#2A2113",
  gutter: "#7E90A8",
  selection: "rgba(184,240,106,0.28)",
  inputText: "rgba(242,246,252,0.01)",
  diffAdd: "#C6F58A",
  diffDel: "#FF9DB0",
  markBackground: "#0B111A",
  terminal: {
    background: "#091019",
    foreground: "#E8EEF6",
    cursor: "#B8F06A",
    selectionBackground: "rgba(184,240,106,0.28)",
    black: "#4E6378",
    red: "#FF7185",
    green: "#B8F06A",
    yellow: "#FFD479",
    blue: "#7BA7FF",
    magenta: "#C792EA",
    cyan: "#6FE3D4",
    white: "#E8EEF6",
    brightBlack: "#76889E",
    brightRed: "#FF9DB0",
    brightGreen: "#C6F58A",
    brightYellow: "#FFE3A3",
    brightBlue: "#A8C6FF",
    brightMagenta: "#DDB8FF",
    brightCyan: "#9FF0E4",
    brightWhite: "#FFFFFF",
  },
};

export const IDE_LIGHT: IdeColors = {
  canvas: "#EDF1F5",
  bar: "#F7F9FB",
  editor: "#FFFFFF",
  sunken: "#E3EAF1",
  panel: "#FFFFFF",
  panelRaised: "#E7EEF5",
  line: "#C3D0DD",
  text: "#15222E",
  muted: "#4E6276",
  accent: "#386F0E",
  onAccent: "#FFFFFF",
  blue: "#1B5CC4",
  amber: "#8A5400",
  coral: "#B82042",
  purple: "#7434B8",
  backdrop: "rgba(13,22,32,0.45)",
  accentSoft: "rgba(56,111,14,0.12)",
  amberSoft: "rgba(143,87,0,0.12)",
  coralSoft: "rgba(190,36,68,0.10)",
  warningBg: "#FDF0D7",
  gutter: "#4E6276",
  selection: "rgba(56,111,14,0.25)",
  inputText: "rgba(21,34,46,0.01)",
  diffAdd: "#256B2E",
  diffDel: "#B82042",
  markBackground: "#0B111A",
  terminal: {
    background: "#E3EAF1",
    foreground: "#15222E",
    cursor: "#386F0E",
    selectionBackground: "rgba(56,111,14,0.25)",
    black: "#15222E",
    red: "#B82042",
    green: "#256B2E",
    yellow: "#8A5400",
    blue: "#1B5CC4",
    magenta: "#7434B8",
    cyan: "#0B6FA4",
    white: "#4E6276",
    brightBlack: "#55687A",
    brightRed: "#C0274B",
    brightGreen: "#386F0E",
    brightYellow: "#9E5200",
    brightBlue: "#1F63C8",
    brightMagenta: "#7E3FC4",
    brightCyan: "#0E6E9E",
    brightWhite: "#15222E",
  },
};

export const IDE_TOKEN_COLORS: Record<ThemeName, Record<TokenKind, string>> = {
  gelap: {
    plain: "#F2F6FC",
    comment: "#93A5BB",
    string: "#C6F58A",
    keyword: "#DDB8FF",
    number: "#FFC98A",
    tag: "#FF9DB0",
    heading: "#A8C6FF",
    key: "#A8C6FF",
    variable: "#B5DEFF",
  },
  terang: {
    plain: "#1B2A38",
    comment: "#55687A",
    string: "#256B2E",
    keyword: "#7B2CBF",
    number: "#9E5200",
    tag: "#C21847",
    heading: "#1B5CC4",
    key: "#1B5CC4",
    variable: "#0B6FA4",
  },
};
