/**
 * The command `kwg` of terminal sessions. Databases are the host's business; everything else is done
 * by the engine's own command-line tool, which also runs where the database library is missing. The
 * host's data folder stands in this module's address.
 */
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { buatTampilan } from "../src/engine/cli/tampilan.ts";
import { cariAkarProyek } from "../src/engine/rute/akar-proyek.ts";
import { isRefused, UNTRUSTED } from "./trust.ts";

const args = process.argv.slice(2);
const data = new URL(import.meta.url).searchParams.get("data");
const { keluar, galat } = buatTampilan(process);
const isUntrusted = data !== null && isRefused(args[0], process.cwd(), data);
/** Without the library the engine's tool says what its own `db` needs. */
const database =
  args[0] === "db" && !isUntrusted ? await import("./migrations.ts").catch(() => null) : null;
if (isUntrusted) {
  galat.teks([UNTRUSTED]);
  process.exitCode = 1;
} else if (database) {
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
