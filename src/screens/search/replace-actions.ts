/** Replaces one result or all of them, through the search panel's owner and never unseen. */
import { reasonOf } from "../../platform/failure.ts";
import { applyPlan, joinPlans, type ReplacePlan } from "../../search/replace-plan.ts";
import type { FileRecord } from "../../search/search-filter.ts";
import { certainPart, type SearchOptions } from "../../search/search-query.ts";
import type { OperationResult } from "../../workspace/store.ts";
import {
  NO_RESULTS,
  type PanelStatus,
  type SearchPanelState,
  withFileResults,
} from "./panel-state.ts";
import { readInSteps } from "./read-in-steps.ts";
import { indexAtPlace } from "./result-place.ts";
import { type FlatResult, SEARCH_SCOPE_LABELS } from "./search-panel-model.ts";
import type { SearchSession } from "./search-session.ts";

const DESCRIPTION_QUERY_MAX = 40;

/** Only shows a result at first; then replaces the one that is shown and shows the next. */
export function replaceCurrent(session: SearchSession): Promise<void> {
  return session.whenFound(async () => {
    const results = session.flatResults();
    const current = results[indexAtPlace(results, session.state.place)];
    if (!current) {
      session.step(1);
      const text = "Hasil pertama dipilih. Tekan Ganti lagi untuk menggantinya.";
      session.set({ status: { kind: "info", text } });
      return;
    }
    session.stopSearch();
    session.set({ busy: true, status: null });
    try {
      await replaceResult(session, current);
    } catch (error) {
      session.set({ busy: false, status: { kind: "error", text: reasonOf(error) } });
      session.searchSoon();
    }
  });
}

/** Builds the plan of all replacements, which opens its preview. */
export function openPreview(session: SearchSession): Promise<void> {
  return session.whenFound(() => {
    session.set({ status: { kind: "info", text: "Menyiapkan pratinjau…" } });
    return buildPlan(session);
  });
}

export function closePreview(session: SearchSession): void {
  if (!session.state.busy) session.set({ plan: null, planError: null });
}

/** After a refusal the preview is made anew first: nothing is written that was not shown. */
export async function confirmPreview(session: SearchSession): Promise<void> {
  const { plan, planError, busy, scope } = session.state;
  if (!plan || busy) return;
  if (planError !== null) {
    await buildPlan(session);
    return;
  }
  session.stopSearch();
  session.set({ busy: true });
  const refusal = await applyAll(session, plan, SEARCH_SCOPE_LABELS[scope]).catch(
    (error: unknown) => `Penerapan gagal: ${reasonOf(error)}. Tidak ada berkas yang diubah.`,
  );
  if (refusal !== null) {
    session.set({ busy: false, planError: refusal });
    return;
  }
  const written = `${plan.totalCount} hasil diganti di ${plan.changedFileCount} berkas.`;
  session.set({
    busy: false,
    plan: null,
    place: null,
    wrapNote: null,
    results: NO_RESULTS,
    status: { kind: "success", text: written },
  });
  session.searchSoon();
}

async function replaceResult(session: SearchSession, { path, match }: FlatResult): Promise<void> {
  const { owner, thread } = session;
  // The user may type on while the file is read.
  const { replacement } = session.state;
  const options = replaceOptions(session.state);
  const isStillAsked = session.watchQuestion();
  const [file] = await readAll(session, [path]);
  if (!file) throw new Error(`Berkas "${path}" tidak ditemukan lagi. Tidak ada yang diubah.`);
  const replaced = await thread.run("replaceOne", file.text, match, replacement, options);
  const description = `Ganti 1 hasil "${shortQuery(options)}" di ${path}`;
  const change = { path, before: file.text, after: replaced.text, count: 1 };
  let result: OperationResult;
  try {
    result = await (owner.onReplaceOne
      ? owner.onReplaceOne(path, replaced.text, match)
      : owner.onApplyChanges([change], description));
  } catch (error) {
    throw new Error(`Penggantian gagal: ${reasonOf(error)}`);
  }
  if (!result.ok) throw new Error(result.message);

  // Only this file has changed, so the next result can be shown without searching the others.
  const texts = [{ path, text: replaced.text }];
  const { perFile } = await thread.run("searchInFiles", texts, options, session.filter());
  const isWaiting = isStillAsked();
  session.set({
    busy: false,
    results: withFileResults(session.state.results, path, perFile),
    place: { path, start: replaced.end },
    status: { kind: "success", text: `1 hasil diganti di ${path}.` },
  });
  if (isWaiting) session.step(1);
  session.searchSoon();
}

async function buildPlan(session: SearchSession): Promise<void> {
  const asked = session.state;
  const isStillAsked = session.watchQuestion();
  session.stopSearch();
  session.set({ busy: true, planError: null });
  const { paths, setAside } = session.scope();
  let plan: ReplacePlan | null = null;
  let status: PanelStatus | null = null;
  try {
    for await (const files of readInSteps(session.owner, paths, {
      holding: certainPart(asked.settled),
    })) {
      const step = await session.thread.run(
        "planReplaceAll",
        files,
        replaceOptions(asked),
        asked.replacement,
        session.filter(),
      );
      plan = plan ? joinPlans(plan, step) : step;
    }
    if (plan && plan.totalCount > 0) {
      plan = { ...plan, skipped: [...setAside, ...plan.skipped] };
    } else {
      plan = null;
      const text = "Tidak ada hasil yang bisa diganti pada isi terkini.";
      status = { kind: "info", text };
    }
  } catch (error) {
    plan = null;
    status = { kind: "error", text: reasonOf(error) };
  }
  session.set(isStillAsked() ? { busy: false, plan, status } : { busy: false, status: null });
  session.searchSoon();
}

/** Null when everything was written, else why nothing was. */
async function applyAll(
  session: SearchSession,
  plan: ReplacePlan,
  scopeLabel: string,
): Promise<string | null> {
  const paths = plan.perFile.map(({ path }) => path);
  const checked = applyPlan(plan, await readAll(session, paths));
  if (!checked.ok) return checked.error;
  const description = `Ganti ${plan.totalCount} hasil "${shortQuery(plan.options)}" di ${plan.changedFileCount} berkas (${scopeLabel})`;
  const result = await session.owner.onApplyChanges(checked.changes, description);
  return result.ok ? null : result.message;
}

async function readAll(session: SearchSession, paths: readonly string[]): Promise<FileRecord[]> {
  const files: FileRecord[] = [];
  for await (const batch of readInSteps(session.owner, paths)) files.push(...batch);
  return files;
}

function replaceOptions({ settled, preserveCase }: SearchPanelState): SearchOptions {
  const { query, caseSensitive, wholeWord, regex } = settled;
  return { query, caseSensitive, wholeWord, regex, preserveCase };
}

function shortQuery({ query }: SearchOptions): string {
  return query.length > DESCRIPTION_QUERY_MAX ? `${query.slice(0, DESCRIPTION_QUERY_MAX)}…` : query;
}
