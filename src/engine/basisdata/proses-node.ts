/** The process that runs the queries of `kwg`'s programs. */
import { jawabKueri, layaniKueri } from "./proses.ts";
import { penggerakSqlite } from "./sqlite.ts";

layaniKueri(jawabKueri(penggerakSqlite()));
