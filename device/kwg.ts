/**
 * The command `kwg` of terminal sessions: the engine's own command-line tool. The host's data folder
 * stands in this module's address.
 */
import { realpathSync } from "node:fs";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { buatTampilan } from "../src/engine/cli/tampilan.ts";
import { isRefused, UNTRUSTED } from "./trust.ts";

const data = new URL(import.meta.url).searchParams.get("data");
if (data !== null && isRefused(process.argv[2], process.cwd(), data)) {
  buatTampilan(process).galat.teks([UNTRUSTED]);
  process.exitCode = 1;
} else {
  const tool = join(import.meta.dirname, "..", "engine", "bin", "kwg.js");
  process.argv[1] = tool;
  if (data !== null) process.env.KWG_RUANG_KERJA = workspaceOf(data);
  await import(pathToFileURL(tool).href);
}

/** All that has no route file of its own belongs to it, as it does in the app. */
function workspaceOf(data: string): string {
  return join(realpathSync(join(data, "documents")), "kawung-ide", "workspace");
}
