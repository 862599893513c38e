/** The page that draws the terminal, as one text: it loads nothing. */
import type { TerminalColors } from "../../ui/theme/palettes.ts";
import pageScript from "./page/terminal-page.ts?script";
import {
  TERMINAL_CSS,
  TERMINAL_EMULATOR_JS,
  TERMINAL_FIT_JS,
  TERMINAL_FONT_BASE64,
} from "./terminal-assets.ts";
import type { TerminalLook } from "./web-messages.ts";

/**
 * Everything the page uses is inline or a data: URL, so only those are let through. A script,
 * style sheet or font given by address would be blocked, and so would any request the script
 * makes.
 */
const POLICY =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; font-src data:; " +
  "img-src data:; connect-src 'none'; base-uri 'none'; form-action 'none'";

/**
 * The theme goes in twice, as CSS for the page itself and inside `config` for the script. The font
 * size goes only into `config`.
 */
export function buildTerminalDocument(theme: TerminalColors, fontSize: number): string {
  const config: TerminalLook = { fontSize, theme, isReadAloud: false };
  return `<!doctype html>
<html lang="id">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
<meta http-equiv="Content-Security-Policy" content="${POLICY}">
<title>Terminal sistem</title>
<style>${pageStyles(theme)}</style>
</head>
<body>
<div id="terminal" role="textbox" aria-label="Terminal sistem" aria-multiline="true"></div>
<script>${TERMINAL_EMULATOR_JS}</script>
<script>${TERMINAL_FIT_JS}</script>
<script>(function () {
"use strict";
const config = ${JSON.stringify(config).replaceAll("<", "\\u003c")};
${pageScript}
})();</script>
</body>
</html>`;
}

/**
 * The emulator fills the whole width and height that CSS computes for its host, so the host's padding
 * must not be a part of them: the last line would be cut off.
 */
function pageStyles({ background, foreground }: TerminalColors): string {
  // The host keeps the default content-box sizing: in a page 600px high its computed height is 600
  // - 2 * 6 = 588px. With border-box it would be 600px. The slider's transparent left border makes
  // it look 10px narrower while that strip still takes touches.
  return `@font-face {
  font-family: "JetBrainsMono";
  src: url(data:font/woff2;base64,${TERMINAL_FONT_BASE64}) format("woff2");
}
${TERMINAL_CSS}
/* The app has scaled the text size already. */
html { -webkit-text-size-adjust: none; text-size-adjust: none; }
html, body { margin: 0; padding: 0; height: 100%; overflow: hidden; background: ${background}; color: ${foreground}; }
#terminal {
  position: absolute;
  inset: 0;
  padding: 6px 4px;
  touch-action: none;
  overscroll-behavior: none;
}
#terminal .xterm { height: 100%; }
#terminal .xterm-viewport { background: none; }
#terminal :is(.xterm-screen, .xterm-helpers, .composition-view) { background: inherit; color: inherit; }
#terminal .xterm-cursor { animation-play-state: paused; animation-delay: var(--cursor-animation); }
#terminal .composition-view { text-decoration: underline; }
#terminal .slider { box-sizing: border-box; border: 0 solid transparent; border-left-width: 10px; background-clip: padding-box; }`;
}
