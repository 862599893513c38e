/** Runs the active file in the console, and commands in its project. */
import { isRunnablePath } from "../../model/language-packs.ts";
import { baseName } from "../../model/path-name.ts";
import { findRouteProjectRoot } from "../../model/project-root.ts";
import { pushConsole, pushInfo } from "../console-lines.ts";
import { absPath } from "../project/project.ts";
import { getState } from "../state.ts";
import { runCommand } from "./commands.ts";

export type RunGate = { ok: true } | { ok: false; reason: string };

/** As the shell reports a line that the user has stopped. */
const STOPPED = 130;

/** Whether the active file can run. */
export function gateActive(): RunGate {
  const { activePath } = getState();
  const reason = activePath === null ? "Tidak ada berkas aktif." : reasonNotToRun(activePath);
  return reason === null ? { ok: true } : { ok: false, reason };
}

export async function runActive(): Promise<RunGate> {
  const gate = gateActive();
  const { activePath } = getState();
  if (!gate.ok || activePath === null) {
    if (!gate.ok) pushConsole("err", `✖ Tidak dapat dijalankan: ${gate.reason}`);
    return gate;
  }
  const startedAt = Date.now();
  const code = await runCommand(`kwg run ${shellWord(absPath(activePath))}`);
  const time = `${Date.now() - startedAt} ms`;
  if (code === 0) pushInfo(`✓ Selesai · ${time}`);
  else if (code === STOPPED) pushInfo(`■ Dihentikan · ${time}`);
  else if (code !== null) pushConsole("err", `✖ Gagal (kode ${code}) · ${time}`);
  return gate;
}

/** Whatever folder the console stands in: it goes to the project, as its user can read. */
export function runInActiveProject(command: string): Promise<number | null> {
  const { activePath, files, prompt } = getState();
  if (activePath === null) return runCommand(command);
  const root = findRouteProjectRoot(files, activePath) ?? "";
  const folder = root === "" ? "~" : `~/${root.slice(0, -1)}`;
  return runCommand(folder === prompt ? command : `cd ${shellWord(folder)} && ${command}`);
}

/** In quotes "~" would be a name like any other. */
function shellWord(text: string): string {
  if (/^[\w~/.-]+$/.test(text)) return text;
  return text.replace(/^(~\/)?(.*)$/s, (_, home = "", rest) => {
    return `${home}'${rest.replaceAll("'", "'\\''")}'`;
  });
}

function reasonNotToRun(path: string): string | null {
  if (isRunnablePath(path)) return null;
  if (baseName(path) === "rute.kwg") {
    return "rute.kwg mengatur halaman mana yang dibuka tiap alamat situs. Buka Pratinjau untuk melihat berandanya.";
  }
  return path.toLowerCase().endsWith(".kwg")
    ? "Komponen .kwg dirender oleh halaman .indo yang memakainya; tidak dijalankan sendiri."
    : `Hanya berkas .indo yang dapat dijalankan (aktif: ${path}).`;
}
