/**
 * The command `kwg` of terminal sessions: the engine's own command-line tool, with the app's databases.
 * The host's data folder stands in this module's address.
 */
import { createRequire } from "node:module";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { AntreanKueri } from "../src/engine/basisdata/antrean.ts";
import type * as Sumber from "../src/engine/basisdata/sumber.ts";
import { menjalankanKodeProyek } from "../src/engine/cli/bantuan.ts";
import { buatTampilan } from "../src/engine/cli/tampilan.ts";
import { isRefused, UNTRUSTED } from "./trust.ts";

const data = new URL(import.meta.url).searchParams.get("data");
if (data !== null && isRefused(process.argv[2], process.cwd(), data)) {
  buatTampilan(process).galat.teks([UNTRUSTED]);
  process.exitCode = 1;
} else {
  const tool = join(import.meta.dirname, "..", "engine", "bin", "kwg.js");
  process.argv[1] = tool;
  if (menjalankanKodeProyek(process.argv[2])) await provideDatabases(tool);
  await import(pathToFileURL(tool).href);
}

/** Where the library could not be installed, the tool finds another one, or says what is missing. */
async function provideDatabases(tool: string): Promise<void> {
  const database = await import("./database.ts").catch(() => null);
  if (database === null) return;
  const { pakaiSumber }: typeof Sumber = createRequire(tool)("../src/basisdata/sumber.js");
  const queries = new AntreanKueri(join(import.meta.dirname, "query-process.js"), {});
  pakaiSumber({ penggerak: () => database.SQLITE, kueri: queries.kueri });
}
