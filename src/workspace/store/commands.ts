/** Command lines of the console, one at a time. */
import { pushConsole } from "./console-lines.ts";
import { flushPendingEditorEdits } from "./editor-flushers.ts";
import { currentShell, ensureServices } from "./services.ts";
import { getState, publish } from "./state.ts";

/** The shell's answer to Tab: what replaces the characters `dari` to `sampai`. */
export interface ShellCompletion {
  dari: number;
  sampai: number;
  pilihan: string[];
}

let running: AbortController | null = null;

/** The exit code, or null when the line was refused. */
export async function runCommand(line: string): Promise<number | null> {
  flushPendingEditorEdits();
  ensureServices();
  const shell = currentShell();
  if (getState().running) {
    return refuse(
      "Perintah sedang berjalan; tunggu selesai atau hentikan (tombol ■ / Ctrl+C), lalu jalankan lagi.",
    );
  }
  if (shell === null) {
    return refuse("Konsol belum siap; tunggu workspace selesai dimuat, lalu coba lagi.");
  }
  running = new AbortController();
  publish({ running: true });
  try {
    return await shell.jalankan(line, { signal: running.signal });
  } finally {
    running = null;
    publish({ running: false, prompt: shell.prompt() });
  }
}

export function stopRun(): void {
  running?.abort();
}

export function completeLine(line: string, cursor: number): ShellCompletion {
  ensureServices();
  return currentShell()?.lengkapi(line, cursor) ?? { dari: 0, sampai: line.length, pilihan: [] };
}

function refuse(reason: string): null {
  pushConsole("err", `✖ ${reason}`);
  return null;
}
