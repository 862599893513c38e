/**
 * The command `kwg` of terminal sessions. Databases are the host's business; everything else is done
 * by the engine's own command-line tool.
 */
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { cariAkarProyek } from "../src/engine/rute/akar-proyek.ts";
import { runDatabaseCommand } from "./migrations.ts";

const args = process.argv.slice(2);
if (args[0] === "db") {
  process.exitCode = runDatabaseCommand(
    cariAkarProyek(process.cwd()) ?? process.cwd(),
    args.slice(1),
    {
      out: (line) => console.log(line),
      err: (line) => console.error(line),
    },
  );
} else {
  const tool = join(import.meta.dirname, "..", "engine", "bin", "kwg.js");
  process.argv[1] = tool;
  await import(pathToFileURL(tool).href);
}
