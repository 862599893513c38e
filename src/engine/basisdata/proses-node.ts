/** The process that runs the queries of a program where Node.js itself brings SQLite. */
import { jalankanKueri } from "./kueri.ts";
import { penggerakNode } from "./node-sqlite.ts";
import { layaniKueri } from "./proses.ts";

layaniKueri(({ folder, connection, action }, kueri) => ({
  hasil: jalankanKueri(penggerakNode(), folder, connection, action, kueri),
}));
