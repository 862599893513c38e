/** The process that runs the queries of a program where Node.js itself brings SQLite. */
import { penggerakNode } from "./node-sqlite.ts";
import { jawabKueri, layaniKueri } from "./proses.ts";

layaniKueri(jawabKueri(penggerakNode()));
