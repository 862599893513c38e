/** The process in which the queries of the app and of the terminal's programs run. */
import { jawabKueri, layaniKueri } from "../src/engine/basisdata/proses.ts";
import { penggerakSqlite } from "../src/engine/basisdata/sqlite.ts";
import { runTrialQuery } from "./trial.ts";

const answer = jawabKueri(penggerakSqlite());

layaniKueri((request, query) => {
  const { folder, connection, action } = request;
  return query.uji === undefined
    ? answer(request, query)
    : runTrialQuery(query.uji, folder, connection, action, query);
});
