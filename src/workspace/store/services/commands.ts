/** Command lines of the console, one at a time. */
import type { HasilLengkapi } from "../../../host/engine-facade.ts";
import { isWorkspaceExecution } from "../../../host/shell/perintah.ts";
import { pushConsole } from "../console-lines.ts";
import { getState, publish } from "../state.ts";
import { editsSaved, filesInMotion } from "../texts/saving.ts";
import { currentShell, ensureServices } from "./services.ts";

/** The shell's answer to Tab: what replaces the characters `dari` to `sampai`. */
export type ShellCompletion = HasilLengkapi;

/** A stopped command ends at its next check; nobody waits longer for one that has none. */
const STOP_LIMIT_MS = 2000;

let running: AbortController | null = null;
let ended: Promise<unknown> = Promise.resolve();

/** The exit code, or null when the line was refused. The history has it in any case. */
export async function runCommand(line: string): Promise<number | null> {
  // Another project may come, which is not trusted.
  while (filesInMotion()) await filesInMotion();
  ensureServices();
  const shell = currentShell();
  const refuse = (reason: string): null => {
    shell?.ingat(line);
    pushConsole("err", `✖ ${reason}`);
    return null;
  };
  if (getState().running) {
    return refuse(
      "Perintah sedang berjalan; tunggu selesai atau hentikan (tombol ■ / Ctrl+C), lalu jalankan lagi.",
    );
  }
  if (shell === null) {
    return refuse("Konsol belum siap; tunggu workspace selesai dimuat, lalu coba lagi.");
  }
  if (!getState().trusted && isWorkspaceExecution(line)) {
    return refuse(
      "Workspace ini hasil impor dan belum dipercaya, jadi kode workspace tidak dijalankan. Periksa isinya, lalu ketuk Percayai pada banner editor atau di Setelan.",
    );
  }
  running = new AbortController();
  publish({ running: true });
  const { signal } = running;
  // The program reads the files as they are shown.
  const run = editsSaved().then(() => shell.jalankan(line, { signal }));
  ended = run.catch(() => {});
  try {
    return await run;
  } finally {
    running = null;
    publish({ running: false, prompt: currentShell()?.prompt() ?? "~" });
  }
}

export function stopRun(): void {
  running?.abort();
}

/** Whoever takes the project away from under a command waits for its end. */
export async function commandEnded(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise((resolve) => {
    timer = setTimeout(resolve, STOP_LIMIT_MS);
  });
  await Promise.race([ended, limit]);
  clearTimeout(timer);
}

export function completeLine(line: string, cursor: number): ShellCompletion {
  ensureServices();
  return currentShell()?.lengkapi(line, cursor) ?? { dari: 0, sampai: line.length, pilihan: [] };
}
