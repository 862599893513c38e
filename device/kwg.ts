/**
 * The command `kwg` of terminal sessions. Databases are the host's business; everything else is done
 * by the engine's own command-line tool, which also runs where the database library is missing.
 */
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { buatTampilan } from "../src/engine/cli/tampilan.ts";
import { cariAkarProyek } from "../src/engine/rute/akar-proyek.ts";

const args = process.argv.slice(2);
/** Without the library the engine's tool says what its own `db` needs. */
const database = args[0] === "db" ? await import("./migrations.ts").catch(() => null) : null;
if (database) {
  const { keluar, galat } = buatTampilan(process);
  process.exitCode = database.runDatabaseCommand(
    cariAkarProyek(process.cwd()) ?? process.cwd(),
    args.slice(1),
    {
      out: (text) => keluar.teks(text.split("\n")),
      err: (text) => galat.teks(text.split("\n")),
    },
  );
} else {
  const tool = join(import.meta.dirname, "..", "engine", "bin", "kwg.js");
  process.argv[1] = tool;
  await import(pathToFileURL(tool).href);
}
