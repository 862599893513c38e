/** The process in which the queries of the app and of the terminal's programs run. */
import { jalankanKueri } from "../src/engine/basisdata/kueri.ts";
import { layaniKueri } from "../src/engine/basisdata/proses.ts";
import { SQLITE } from "./database.ts";
import { runTrialQuery } from "./trial.ts";

layaniKueri(({ folder, connection, action }, query) =>
  query.uji === undefined
    ? { hasil: jalankanKueri(SQLITE, folder, connection, action, query) }
    : runTrialQuery(query.uji, folder, connection, action, query),
);
