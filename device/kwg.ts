/**
 * The command `kwg` of terminal sessions: the engine's own command-line tool. The host's data folder
 * stands in this module's address.
 */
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
  await import(pathToFileURL(tool).href);
}
